/*
 * Counts orders by stage, and open after-sale cases, for the badges of a buyer, a sending shop and
 * a distributor. Each of the four prepared queries returns rows of a state and a number, with one
 * extra row named 'case', and `counters` turns these rows into the texts of the API. Three queries
 * read only orders under way and get the number of ended ones from the caller's figures; the query
 * for experts reads all states and takes the ended ones from its own rows.
 */
import { sql, type SQL } from 'drizzle-orm'
import type { OrderCounters } from '@contract/families/shoppingMall/owner'
import { openCases } from '@contract/rules/afterSale'
import { mallStates, type MallState } from '@contract/rules/mallOrder'
import { isIn, isOver, statesIn, type OrderStage } from '@contract/rules/orderStages'
import { sum } from '@contract/rules/sum'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { afterSale, orderParcel, shopOrder } from '../../db/schema'
import type { Figures } from '../figures'
import { isBroughtBy, isCaseOf } from './order'

/**
 * The row with 'case' holds the number of open cases and no orders, so sums over orders have to
 * leave it out.
 */
type Counted = { state: MallState | 'case'; num: number }

/**
 * Ended orders stay out of the queries that use this, since `counters` adds them from stored
 * figures and would otherwise count them twice.
 */
const goesOn = statesIn(mallStates, 'unpaid', 'unsent', 'travelling')
const isOpenCase = isOneOf(afterSale.state, openCases)
/**
 * Placeholders that are filled at each call, so the queries below are built once when the module
 * loads.
 */
const [theUser, theShop] = [given('userId'), given('shopId')]
/** As `sentBy` says it: staff send what came through their own shop. */
const sent = ({ supplierId, staffId }: typeof orderParcel | typeof afterSale) =>
  sql`${supplierId} = ${theShop} and (${theUser}::text = ${theShop} or ${staffId} = ${theUser})`

/**
 * Has to come second in a union: its columns have no names, and Postgres takes those from the
 * first select. Without a `group by` it gives one row even when there is no case.
 */
const casesWhere = (whose: SQL) => sql`
  select 'case', count(*)::int from ${afterSale} where ${whose} and ${isOpenCase}`
const ordersWhere = (whose: SQL) => sql`
  select ${shopOrder.status} as state, count(*)::int as num from ${shopOrder}
  where ${whose} and ${isOneOf(shopOrder.status, goesOn)} group by ${shopOrder.status}`

const bought = preparedSql<Counted>(sql`
  ${ordersWhere(sql`${shopOrder.buyerId} = ${theUser} and ${shopOrder.side} = 'mall'`)}
  union all ${casesWhere(sql`${afterSale.buyerId} = ${theUser}`)}`)
/**
 * Goes by parcels, since a shop sends only its part of an order. Two parcels of one order in the
 * same state count once; in different states they count once under each.
 */
const sales = preparedSql<Counted>(sql`
  select ${orderParcel.state}, count(distinct ${orderParcel.orderId})::int as num from ${orderParcel}
  where ${sent(orderParcel)} and ${orderParcel.side} = 'mall' and ${isOneOf(orderParcel.state, goesOn)}
  group by ${orderParcel.state}
  union all ${casesWhere(sent(afterSale))}`)
const distributions = preparedSql<Counted>(sql`
  ${ordersWhere(sql`${shopOrder.sellerId} = ${theShop} and ${shopOrder.distributed}`)}
  union all ${casesWhere(sql`${afterSale.distributorId} = ${theShop}`)}`)

const isBrought = isBroughtBy(theUser)
/**
 * Has no filter on states, because `countDistributions` gets the ended orders from these rows too.
 */
const brought = preparedSql<Counted>(sql`
  select ${shopOrder.status} as state, count(*)::int as num from ${shopOrder}
  where ${isBrought} group by ${shopOrder.status}
  union all select 'case', count(*)::int from ${shopOrder}
  join ${afterSale} on ${afterSale.buyerId} = ${shopOrder.buyerId}
    and ${afterSale.orderId} = ${shopOrder.id}
  where ${isBrought} and ${isCaseOf(theUser)} and ${isOpenCase}`)

const numOf = (rows: Counted[], which: (state: MallState) => boolean) =>
  sum(
    rows.filter(({ state }) => state !== 'case' && which(state)),
    ({ num }) => num,
  )

/** Orders under way are counted now, those that are over were counted when they ended. */
function counters(rows: Counted[], ended: number): OrderCounters {
  // With 7 ended, 1 unpaid and 2 unsent orders, `all` is '10', `payNum` '1' and `deliverNum` '2'.
  const at = (stage: OrderStage) => numOf(rows, (state) => isIn(state, stage))
  return {
    all: String(ended + numOf(rows, (state) => !isOver(state))),
    payNum: String(at('unpaid')),
    deliverNum: String(at('unsent')),
    receivingNum: String(at('travelling')),
    saleAfterNum: String(rows.find(({ state }) => state === 'case')?.num ?? 0),
  }
}

/** The orders of a buyer, as their list shows them. `ever` are the figures of all days. */
export const countBought = async (db: Db, { userId }: Caller, ever: Figures) =>
  counters(await bought(db, { userId }), ever.endedPurchases)

/** The orders that the caller's shop sends. */
export const countSales = async (db: Db, { userId, shopId }: Caller, ever: Figures) =>
  counters(await sales(db, { userId, shopId }), ever.endedSales)

/** The orders that the caller's shop sold for others, or the caller as an expert. */
export async function countDistributions(db: Db, { kind, userId, shopId }: Caller, ever: Figures) {
  if (kind !== 'expert')
    return counters(await distributions(db, { shopId }), ever.endedDistributions)
  // No stored figure is used for an expert: the rows that are over are summed here and passed as
  // `ended`, and `counters` adds those that aren't.
  const rows = await brought(db, { userId })
  return counters(rows, numOf(rows, isOver))
}
