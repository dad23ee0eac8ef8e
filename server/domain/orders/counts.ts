import { and, countDistinct, eq, sql, type SQL } from 'drizzle-orm'
import type { OrderCounters } from '@contract/families/shoppingMall/owner'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { afterSale, parcel, shopOrder } from '../../db/schema'
import type { Figures } from '../storefront/figures'
import { sentBy } from './order'

// The states stand in the text, because only then their own small indexes serve.
const goesOn = (state: typeof parcel.state | typeof shopOrder.status) =>
  sql`${state} in ('unpaid', 'paid', 'shipped')`
const openCase = sql`${afterSale.state} in ('applied', 'approved', 'posted', 'owed')`

async function counters(
  db: Db,
  open: { state: string; orders: number }[],
  ended: number,
  cases: SQL | undefined,
): Promise<OrderCounters> {
  const of = (state: string) => open.find((row) => row.state === state)?.orders ?? 0
  return {
    all: String(open.reduce((total, { orders }) => total + orders, ended)),
    payNum: String(of('unpaid')),
    deliverNum: String(of('paid')),
    receivingNum: String(of('shipped')),
    saleAfterNum: String(await db.$count(afterSale, and(cases, openCase))),
  }
}

/** What somebody bought, as its list shows it. `ever` are the figures of all days. */
export async function countBought(db: Db, userId: string, ever: Figures) {
  const open = await db
    .select({ state: shopOrder.status, orders: countDistinct(shopOrder.id) })
    .from(shopOrder)
    .where(and(eq(shopOrder.buyerId, userId), eq(shopOrder.side, 'mall'), goesOn(shopOrder.status)))
    .groupBy(shopOrder.status)
  return counters(db, open, ever.endedPurchases, eq(afterSale.buyerId, userId))
}

/** What the caller's shop sends. */
export async function countSales(db: Db, caller: Caller, ever: Figures) {
  const open = await db
    .select({ state: parcel.state, orders: countDistinct(parcel.orderId) })
    .from(parcel)
    .where(and(sentBy(caller), eq(parcel.side, 'mall'), goesOn(parcel.state)))
    .groupBy(parcel.state)
  return counters(db, open, ever.endedSales, sentBy(caller, afterSale))
}

/** What the caller's shop sold for others. */
export async function countDistributions(db: Db, { shopId }: Caller, ever: Figures) {
  const open = await db
    .select({ state: shopOrder.status, orders: countDistinct(shopOrder.id) })
    .from(shopOrder)
    .where(and(eq(shopOrder.sellerId, shopId), shopOrder.distributed, goesOn(shopOrder.status)))
    .groupBy(shopOrder.status)
  return counters(db, open, ever.endedDistributions, eq(afterSale.distributorId, shopId))
}
