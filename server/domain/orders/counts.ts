import { sql } from 'drizzle-orm'
import type { OrderCounters } from '@contract/families/shoppingMall/owner'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { afterSale, parcel, shopOrder } from '../../db/schema'
import type { Figures } from '../figures'
import { sum } from './order'

type Counted = { state: string; num: number }

// The states stand in the text, because only then their own small indexes serve.
const goesOn = sql`in ('unpaid', 'paid', 'shipped')`
const isOpen = sql`in ('applied', 'approved', 'posted', 'owed')`
const [userId, shopId] = [given('userId'), given('shopId')]
/** As `sentBy` says it: staff send what came through their own shop. */
const sent = sql`supplier_id = ${shopId} and (${userId}::text = ${shopId} or staff_id = ${userId})`

const bought = preparedSql<Counted>(sql`
  select status as state, count(*)::int as num from ${shopOrder}
    where buyer_id = ${userId} and side = 'mall' and status ${goesOn} group by status
  union all select 'case', count(*)::int from ${afterSale}
    where buyer_id = ${userId} and state ${isOpen}`)
const sales = preparedSql<Counted>(sql`
  select state, count(distinct order_id)::int as num from ${parcel}
    where ${sent} and side = 'mall' and state ${goesOn} group by state
  union all select 'case', count(*)::int from ${afterSale} where ${sent} and state ${isOpen}`)
const distributions = preparedSql<Counted>(sql`
  select status as state, count(*)::int as num from ${shopOrder}
    where seller_id = ${shopId} and distributed and status ${goesOn} group by status
  union all select 'case', count(*)::int from ${afterSale}
    where distributor_id = ${shopId} and state ${isOpen}`)

const brought = preparedSql<Counted>(sql`
  select status as state, count(*)::int as num from ${shopOrder}
    where expert_id = ${userId} and expert_id <> '' group by status
  union all select 'case', count(*)::int from ${shopOrder} sold
    join ${afterSale} wish on wish.buyer_id = sold.buyer_id and wish.order_id = sold.id
    where expert_id = ${userId} and expert_id <> '' and wish.state ${isOpen}`)

/** What goes on is counted now, what is over was counted when it ended. */
function counters(rows: Counted[], ended: number): OrderCounters {
  const of = (state: string) => rows.find((row) => row.state === state)?.num ?? 0
  return {
    all: String(ended + of('unpaid') + of('paid') + of('shipped')),
    payNum: String(of('unpaid')),
    deliverNum: String(of('paid')),
    receivingNum: String(of('shipped')),
    saleAfterNum: String(of('case')),
  }
}

/** What somebody bought, as its list shows it. `ever` are the figures of all days. */
export const countBought = async (db: Db, { userId }: Caller, ever: Figures) =>
  counters(await bought(db, { userId }), ever.endedPurchases)

/** What the caller's shop sends. */
export const countSales = async (db: Db, { userId, shopId }: Caller, ever: Figures) =>
  counters(await sales(db, { userId, shopId }), ever.endedSales)

/** What the caller's shop sold for others, or the caller as an expert. */
export async function countDistributions(db: Db, { kind, userId, shopId }: Caller, ever: Figures) {
  if (kind !== 'expert')
    return counters(await distributions(db, { shopId }), ever.endedDistributions)
  const rows = await brought(db, { userId })
  const ended = rows.filter(({ state }) => !['unpaid', 'paid', 'shipped', 'case'].includes(state))
  return counters(
    rows,
    sum(ended, ({ num }) => num),
  )
}
