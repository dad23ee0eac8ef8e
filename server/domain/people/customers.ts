import { and, desc, eq, gte, sql } from 'drizzle-orm'
import type { TransactionClient } from '@contract/families/shoppingMall/visitors'
import { mallStates, type MallState } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { daysSince, dayText, now, startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { account, customer, orderParcel, shopOrder, type Side } from '../../db/schema'
import { countUp, figuresSince } from '../figures'

const [buyerId, orderId, time, side] = ['buyerId', 'orderId', 'time', 'side'].map(given)

// Joined with what it writes to, so that the row is held before it changes.
const note = preparedSql<{ shopId: string; first: boolean; before: string | null }>(sql`
  with before as materialized (
    select shop_id, time from ${customer}
    where shop_id = any(${given('shopIds')}) and side = ${side} and buyer_id = ${buyerId}
    order by shop_id for update
  )
  insert into ${customer} (shop_id, side, buyer_id, order_id, time)
  select wanted.shop_id, ${side}, ${buyerId}, ${orderId}, ${time}::timestamptz
  from unnest(${given('shopIds')}::text[]) wanted (shop_id) left join before using (shop_id)
  order by 1
  on conflict (shop_id, side, buyer_id) do update set order_id = excluded.order_id, time = excluded.time
  returning shop_id as "shopId", xmax = 0 as first,
    (select time::text from before where before.shop_id = ${customer}.shop_id) as before`)

interface Sale {
  side: Side
  /** The seller's, and its staff's whose it came through. */
  shopIds: string[]
  buyerId: string
}

/** Somebody has ordered in these shops. */
export async function noteOrder(db: Db, order: Sale & { orderId: string }) {
  const today = dayText(now())
  const noted = await note(db, { ...order, time: now().toISOString() })
  if (order.side === 'album') return
  // Who orders again counts on the later day alone.
  const changes = noted.flatMap(({ shopId, first, before }) => {
    const last = before ? dayText(new Date(before)) : first ? '' : today
    if (last === today) return []
    const came = { shopId, day: today, customers: 1 }
    return last ? [came, { shopId, day: last, customers: -1 }] : [came]
  })
  await countUp(db, changes)
}

const add = preparedSql(sql`
  update ${customer} set paid_orders = paid_orders + ${given('orders')}::int, paid = paid + ${given('paid')}::bigint
  where shop_id = any(${given('shopIds')}) and side = ${side} and buyer_id = ${buyerId}`)

export const notePayment = (db: Db, sale: Sale & { paid: number }) =>
  add(db, { ...sale, orders: 1 })

/** Money is given back; once nothing of it is `left`, the order isn't one that was paid any more. */
export const noteRefund = (
  db: Db,
  { returned, left, ...sale }: Sale & { returned: number; left: boolean },
) => add(db, { ...sale, orders: left ? 0 : -1, paid: -returned })

/** Since when somebody's last order counts, by the position of the filter. */
const sinceOf = (filter: number) =>
  [undefined, startOf('month'), startOf('day')][filter] ?? undefined

/** Who has bought from a shop, the last one first, and how many they are. */
export async function customersOf(
  db: Db,
  shopId: string,
  filter: number,
  { limit = 20, offset = 1 }: PageWish,
) {
  const since = sinceOf(filter)
  // The page first: nobody joins the orders of all others.
  const page = db
    .select()
    .from(customer)
    .where(
      and(
        eq(customer.shopId, shopId),
        eq(customer.side, 'mall'),
        since && gte(customer.time, since),
      ),
    )
    .orderBy(desc(customer.time))
    .limit(limit)
    .offset((offset - 1) * limit)
    .as('page')
  const rows = await db
    .select({
      buyerId: page.buyerId,
      time: page.time,
      paidOrders: page.paidOrders,
      paid: page.paid,
      order: shopOrder,
      person: { name: account.name, head: account.head },
      wasPaid: sql<boolean>`exists (select 1 from ${orderParcel}
        where ${orderParcel.orderId} = ${shopOrder.id} and ${orderParcel.payTime} is not null)`,
    })
    .from(page)
    .innerJoin(shopOrder, eq(shopOrder.id, page.orderId))
    .innerJoin(account, eq(account.id, page.buyerId))
    .orderBy(desc(page.time))
  const days = { since: since ? dayText(since) : '' }
  const num = (await figuresSince(db, [shopId], days))(shopId).since.customers
  const list = rows.map(({ order, person, wasPaid, ...row }): TransactionClient => {
    const state = mallStates[order.status as MallState]
    return {
      ...person,
      userId: row.buyerId,
      lastDate: timeText(row.time),
      fromLastDate: daysSince(row.time),
      allOrderNum: row.paidOrders,
      allPrice: yuan(row.paid),
      price: yuan(order.total),
      state: state === mallStates.closed && !wasPaid ? mallStates.cancelled : state,
      receiving_name: order.receivingName,
      receiving_phone: order.receivingPhone,
      receiving_address: order.receivingAddress,
    }
  })
  return { list, num }
}
