import { and, countDistinct, eq, sql, type SQL } from 'drizzle-orm'
import type { OrderCounters } from '@contract/families/shoppingMall/owner'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { afterSale, parcel, shopOrder } from '../../db/schema'
import { hiddenMark, sentBy } from './order'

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
const isOpen = sql`${parcel.state} in ('unpaid', 'paid', 'shipped')`
const casesOf = (db: Db, whose: SQL) =>
  db.$count(
    afterSale,
    and(whose, sql`${afterSale.state} in ('applied', 'approved', 'posted', 'owed')`),
  )

/** What somebody bought, as its list shows it: without what was deleted there. */
export async function countBought(db: Db, userId: string) {
  const rows: Rows = await db
    .select({ state: shopOrder.status, num: countDistinct(shopOrder.id) })
    .from(shopOrder)
    .where(
      and(
        eq(shopOrder.buyerId, userId),
        eq(shopOrder.side, 'mall'),
        eq(shopOrder.hiddenForBuyer, false),
      ),
    )
    .groupBy(shopOrder.status)
  const all = rows.reduce((total, { num }) => total + num, 0)
  return counters(rows, all, await casesOf(db, eq(afterSale.buyerId, userId)))
}

/** What the caller's shop sends, or sold for others. */
export async function countSold(db: Db, caller: Caller, role: 'supplier' | 'distributor') {
  const supplies = role === 'supplier'
  const hidden = supplies ? hiddenMark(caller) : 'hiddenForDistributor'
  const whose = supplies ? sentBy(caller) : eq(parcel.distributorId, caller.shopId)
  const listed = and(whose, eq(parcel.side, 'mall'), eq(parcel[hidden], false))
  const open: Rows = await db
    .select({ state: parcel.state, num: countDistinct(parcel.orderId) })
    .from(parcel)
    .where(and(listed, isOpen))
    .groupBy(parcel.state)
  const [row] = await db
    .select({ all: countDistinct(parcel.orderId) })
    .from(parcel)
    .where(listed)
  const { supplierId, distributorId } = afterSale
  const cases = await casesOf(db, eq(supplies ? supplierId : distributorId, caller.shopId))
  return counters(open, row!.all, cases)
}
