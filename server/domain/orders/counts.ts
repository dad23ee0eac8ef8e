import { and, count, countDistinct, eq, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { OrderCounters } from '@contract/families/shoppingMall/owner'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { afterSale, parcel, shopOrder } from '../../db/schema'
import { figuresSince } from '../storefront/figures'
import { sentBy } from './order'

type Rows = { state: string; num: number }[]

function counters(open: Rows, all: number, cases: number): OrderCounters {
  const of = (state: string) => String(open.find((row) => row.state === state)?.num ?? 0)
  return {
    all: String(all),
    payNum: of('unpaid'),
    deliverNum: of('paid'),
    receivingNum: of('shipped'),
    saleAfterNum: String(cases),
  }
}

// The states stand in the text, because only then their own small indexes serve.
const isOpen = (state: AnyPgColumn) => sql`${state} in ('unpaid', 'paid', 'shipped')`
const casesOf = (db: Db, whose: SQL) =>
  db.$count(
    afterSale,
    and(whose, sql`${afterSale.state} in ('applied', 'approved', 'posted', 'owed')`),
  )

/** Of all that the lists show, also what ended long ago. */
const counted = async (db: Db, userId: string) =>
  (await figuresSince(db, [userId], { all: '' }))(userId).all

/** What somebody bought, as its list shows it: without what was deleted there. */
export async function countBought(db: Db, userId: string) {
  const open: Rows = await db
    .select({ state: shopOrder.status, num: count() })
    .from(shopOrder)
    .where(and(eq(shopOrder.buyerId, userId), eq(shopOrder.side, 'mall'), isOpen(shopOrder.status)))
    .groupBy(shopOrder.status)
  const { bought } = await counted(db, userId)
  return counters(open, bought, await casesOf(db, eq(afterSale.buyerId, userId)))
}

/** What the caller's shop sends, or sold for others. */
export async function countSold(db: Db, caller: Caller, role: 'supplier' | 'distributor') {
  const supplies = role === 'supplier'
  const whose = supplies ? sentBy(caller) : eq(parcel.distributorId, caller.shopId)
  const open: Rows = await db
    .select({ state: parcel.state, num: countDistinct(parcel.orderId) })
    .from(parcel)
    .where(and(whose, eq(parcel.side, 'mall'), isOpen(parcel.state)))
    .groupBy(parcel.state)
  const { sold, distributed } = await counted(db, supplies ? caller.userId : caller.shopId)
  const { supplierId, distributorId } = afterSale
  const cases = await casesOf(db, eq(supplies ? supplierId : distributorId, caller.shopId))
  return counters(open, supplies ? sold : distributed, cases)
}
