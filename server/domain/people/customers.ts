import { and, desc, eq, gte, sql } from 'drizzle-orm'
import type { TransactionClient } from '@contract/families/shoppingMall/visitors'
import { mallStates, type MallState } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { daysSince, dayText, now, startOf, timeText } from '../../clock'
import type { Caller } from '../../context'
import { bare, bareList, brought } from '../../db/columns'
import { type Db } from '../../db/connection'
import { type PageWish } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { account, customer, notice, orderParcel, shopOrder, type Side } from '../../db/schema'
import { onErase } from '../accounts/leaving'
import { bookOf, countUp, figuresSince } from '../figures'

const [buyerId, orderId, time, side] = ['buyerId', 'orderId', 'time', 'side'].map(given)

const isWanted = sql`${customer.shopId} = any(${given('shopIds')})
  and ${customer.side} = ${side} and ${customer.buyerId} = ${buyerId}`

// Joined with what it writes to, so that the row is held before it changes.
const note = preparedSql<{ shopId: string; first: boolean; before: string | null }>(sql`
  with before as materialized (
    select ${customer.shopId} as shop_id, ${customer.time} as time from ${customer}
    where ${isWanted} order by ${customer.shopId} for update
  )
  insert into ${customer} (${bareList(
    customer.shopId,
    customer.side,
    customer.buyerId,
    customer.orderId,
    customer.time,
  )})
  select wanted.shop_id, ${side}, ${buyerId}, ${orderId}, ${time}::timestamptz
  from unnest(${given('shopIds')}::text[]) wanted (shop_id) left join before using (shop_id)
  order by 1
  on conflict (${bareList(customer.shopId, customer.side, customer.buyerId)}) do update
    set ${bare(customer.orderId)} = ${brought(customer.orderId)},
      ${bare(customer.time)} = ${brought(customer.time)}
  returning ${customer.shopId} as "shopId", xmax = 0 as first,
    (select time::text from before where before.shop_id = ${customer.shopId}) as before`)

interface Sale {
  side: Side
  /** The seller's, and the names of its staff through whom it came. */
  shopIds: string[]
  buyerId: string
}

export async function noteOrder(db: Db, order: Sale & { orderId: string }) {
  const today = dayText(now())
  const noted = await note(db, { ...order, time: now().toISOString() })
  if (order.side === 'album') return
  const changes: Parameters<typeof countUp>[1] = []
  for (const { shopId, first, before } of noted) {
    const last = before && dayText(new Date(before))
    // A second order of the same moment finds a row that wasn't there when it looked.
    if (last === today || (!last && !first)) continue
    changes.push({ shopId, day: today, customers: 1 })
    // Somebody who orders again counts on the later day alone.
    if (last) changes.push({ shopId, day: last, customers: -1 })
  }
  await countUp(db, changes)
}

const add = preparedSql(sql`
  update ${customer} set
    ${bare(customer.paidOrders)} = ${customer.paidOrders} + ${given('orders')}::int,
    ${bare(customer.paid)} = ${customer.paid} + ${given('paid')}::bigint
  where ${isWanted}`)

export const notePayment = (db: Db, sale: Sale & { paid: number }) =>
  add(db, { ...sale, orders: 1 })

/** Notes money that is given back; once nothing of it is `left`, the order doesn't count as paid. */
export const noteRefund = (
  db: Db,
  { returned, left, ...sale }: Sale & { returned: number; left: boolean },
) => add(db, { ...sale, orders: left ? 0 : -1, paid: -returned })

/** Staff who have left a company hear no more of what they sold for it. */
onErase('customers', {
  ends: {
    job: (db, staffId, companyId) =>
      db.execute(sql`
        delete from ${notice} using ${orderParcel}
        where ${notice.userId} = ${staffId} and ${notice.kind} = 'order'
          and ${orderParcel.orderId} = ${notice.orderId} and ${orderParcel.staffId} = ${staffId}
          and ${orderParcel.supplierId} = ${companyId}`),
  },
})

/** The day since which a last order counts, by the position of the filter. */
const sinceOf = (filter: number) =>
  [undefined, startOf('month'), startOf('day')][filter] ?? undefined

/** The buyers of a shop, the last one first, and how many they are. */
export async function buyersOf(
  db: Db,
  caller: Caller,
  filter: number,
  { limit = 20, offset = 1 }: PageWish,
) {
  const since = sinceOf(filter)
  const shopId = bookOf(caller)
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
    .orderBy(desc(customer.time), desc(customer.buyerId))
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
    .orderBy(desc(page.time), desc(page.buyerId))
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
      // Nobody has refunded what wasn't paid, or what the parties settled themselves.
      state:
        state === mallStates.closed && (!wasPaid || order.offline) ? mallStates.cancelled : state,
      receiving_name: order.receivingName,
      receiving_phone: order.receivingPhone,
      receiving_address: order.receivingAddress,
    }
  })
  return { list, num }
}
