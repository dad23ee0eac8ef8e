/*
 * Answers what buyers, sellers and distributors see of mall orders, as pages and as single orders,
 * and tells which of these roles a caller has. Queries pick the orders, gather loads what belongs
 * to them, and the record builders turn that into rows. For sellers and distributors the gathered
 * parcels are then cut down to their own, and commissions are blanked for callers who may not know
 * them. The conditions of a query and the filters on its gathered rows must agree, or a page could
 * hold orders in which the caller has no parcel.
 */
import { and, desc, eq, exists, inArray, sql, type SQL } from 'drizzle-orm'
import type {
  BuyerOrderDetail,
  BuyerOrderRow,
  DistributorOrderDetail,
  DistributorOrderRow,
  MallOrderItem,
  MallOrderPackage,
  SellerOrderDetail,
  SellerOrderRow,
} from '@contract/families/mallOrderApi'
import { applicationStates } from '@contract/rules/application'
import { orderKinds, orderRoles, statesOfQuery } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { isStanding } from '@contract/rules/payment'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { behind, containing, holds, partsOf, placeOf, wordsIn, type PageWish } from '../../db/lists'
import { orderParcel, shopOrder } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { listingWords } from '../products/listings'
import { leftAmong } from '../accounts/accounts'
import { waysBack } from '../wallet/refunds'
import { expertShares, sharesOf, type Share } from '../wallet/shares'
import {
  countedParcels,
  expertOf,
  hiddenMark,
  isBroughtBy,
  itemsOf,
  parcelsOf,
  sends,
  sentBy,
  type Parcel,
} from './order'
import {
  stateCode,
  commissionOf,
  detailFacts,
  facts,
  gather,
  itemRecords,
  parcelRecord,
  phonesFor,
  type Gathered,
} from './records'

interface ListWish extends PageWish {
  queryStatus?: number
  queryKey: string
}

/**
 * Serves as the join condition and as the link from a subquery to the order outside it, so it only
 * works where shopOrder is part of the surrounding query.
 */
const ofOrder = (part: typeof orderParcel) => eq(part.orderId, shopOrder.id)

/** Finds parcels by the order's number, or by names and article numbers of their goods. */
export function holding(queryKey: string, shopId?: string): SQL | undefined {
  // An article's number is shorter.
  if (/^\d{15,}$/.test(queryKey.trim())) return eq(orderParcel.orderId, queryKey.trim())
  const parts = partsOf(queryKey)
  // A key without searchable parts sets no condition at all, because and() leaves out what is
  // undefined; the list then shows everything else that fits.
  if (!parts.length) return undefined
  // The words depend on the shop, so they can narrow the search only where one is given. Buyers
  // and experts search by the text alone. sql.param binds the array as one value; without it the
  // template would spread it into a list.
  const words = shopId && sql.param(listingWords(shopId, parts.flatMap(wordsIn)))
  return and(
    words ? sql`${orderParcel.words} @> ${words}::text[]` : undefined,
    holds(orderParcel.text, sql.param(parts.map(containing))),
  )
}

const statesOf = ({ queryStatus = 0 }: ListWish) => statesOfQuery(queryStatus)

/**
 * Being an exists, it yields an order once however many of its parcels match, which a join would
 * not. Without a condition it still asks for at least one parcel.
 */
export const withParcel = (db: Db, what: SQL | undefined) =>
  exists(
    db
      .select({ id: orderParcel.id })
      .from(orderParcel)
      .where(and(ofOrder(orderParcel), what)),
  )

/** Orders by conditions of their own. */
async function page(db: Db, wish: ListWish, ...conditions: (SQL | undefined)[]) {
  // The id breaks ties between orders of the same time. The sort and the cursor in behind use the
  // same pair of columns; if they differed, orders could be skipped or repeated between pages.
  const { limit, skipped } = placeOf(wish)
  const orders = await db
    .select()
    .from(shopOrder)
    .where(
      and(
        eq(shopOrder.side, 'mall'),
        behind(shopOrder.createTime, shopOrder.id, wish.after),
        ...conditions,
      ),
    )
    .orderBy(desc(shopOrder.createTime), desc(shopOrder.id))
    .limit(limit)
    .offset(skipped)
  return gather(db, orders)
}

export async function listForBuyer(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<BuyerOrderRow[]> {
  // The state is the whole order's here, while a seller's list goes by the state of the seller's
  // own parcel. An empty key skips the subquery instead of running it without a condition.
  const rows = await page(
    db,
    wish,
    eq(shopOrder.buyerId, caller.userId),
    eq(shopOrder.hiddenForBuyer, false),
    inArray(shopOrder.status, statesOf(wish)),
    wish.queryKey.trim() ? withParcel(db, holding(wish.queryKey)) : undefined,
  )
  // The facts get every parcel and choose the counted ones for their sums themselves; the goods
  // have to be narrowed here. A buyer never reads the commission on them.
  return rows.map((row) => ({
    ...facts(row, row.parcels),
    orderStatus: stateCode(row.order.status),
    state: addressWish(row).state,
    addressModificationId: row.change?.id ?? '',
    list: untold(itemRecords(row, countedParcels(row.parcels))),
  }))
}

/** An order holds one parcel of a supplier, so that their own times lead to the page. */
export async function listForSeller(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<SellerOrderRow[]> {
  const { limit, skipped } = placeOf(wish)
  // Starts from the parcels, since state, hidden mark and time are all the parcel's own. The join
  // repeats an order for each matching parcel, so a second parcel of the same supplier in one
  // order would show that order twice.
  const sent = await db
    .select({ order: shopOrder })
    .from(orderParcel)
    .innerJoin(shopOrder, ofOrder(orderParcel))
    .where(
      and(
        sentBy(caller),
        eq(orderParcel.side, 'mall'),
        eq(orderParcel[hiddenMark(caller)], false),
        inArray(orderParcel.state, statesOf(wish)),
        holding(wish.queryKey, caller.shopId),
        behind(orderParcel.createTime, orderParcel.orderId, wish.after),
      ),
    )
    .orderBy(desc(orderParcel.createTime), desc(orderParcel.orderId))
    .limit(limit)
    .offset(skipped)
  // The answer of gather keeps the order of what it is given, so the sorting of the query
  // survives.
  const rows = await gather(
    db,
    sent.map(({ order }) => order),
  )
  return rows.map((row) => {
    const parcel = partOf(row, caller)
    return {
      ...facts(row, [parcel]),
      orderStatus: stateCode(parcel.state),
      distributionOrderId: row.order.distributed ? parcel.id : '',
      map: addressWish(row),
      list: itemRecords(row, [parcel]),
    }
  })
}

/**
 * Without a change all three are empty texts, so that screens need not tell a missing record from
 * an empty one.
 */
const addressWish = ({ change }: Gathered) => ({
  addressModificationId: change?.id ?? '',
  state: change ? applicationStates[change.state] : '',
  allAddress: change?.address ?? '',
})

/**
 * A parcel that isn't the caller's gets the same words as an unknown order, so the answer doesn't
 * tell that the order exists.
 */
const partOf = ({ parcels }: Gathered, caller: Caller) =>
  found(
    parcels.find((row) => sends(caller, row)),
    '订单不存在',
  )

/** The caller sold it for others: a partner in its own shop, an expert by bringing the buyer. */
const soldBy = (
  { kind, userId, shopId }: Caller,
  { order, items }: Pick<Gathered, 'order' | 'items'>,
  { id, distributorId }: Parcel,
) =>
  kind === 'expert'
    ? items.some((item) => item.parcelId === id && expertOf(order, item) === userId)
    : distributorId === shopId

export async function listForDistributor(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<DistributorOrderRow[]> {
  // For a partner, the shop, the hidden mark and the key stand in one subquery, so a single parcel
  // must meet them all. In separate ones a hidden parcel could match the key while another one
  // lets the order through.
  const whose =
    caller.kind === 'expert'
      ? [isBroughtBy(caller.userId), withParcel(db, holding(wish.queryKey))]
      : [
          // Its seller is the partner who sold it.
          eq(shopOrder.sellerId, caller.shopId),
          eq(shopOrder.distributed, true),
          withParcel(
            db,
            and(
              eq(orderParcel.distributorId, caller.shopId),
              eq(orderParcel.hiddenForDistributor, false),
              holding(wish.queryKey, caller.shopId),
            ),
          ),
        ]
  const rows = await page(db, wish, ...whose, inArray(shopOrder.status, statesOf(wish)))
  const phones = await phonesFor(db, rows)
  const earned = await earningsOf(db, caller, rows)
  // Sums and counts cover only the parcels that the caller sold. The caller's earnings are written
  // after toldTo, so an expert reads an own amount where the partner's commission was blanked; the
  // items below stay blank.
  return rows.map((row) => {
    const parcels = row.parcels.filter((parcel) => soldBy(caller, row, parcel))
    const short = facts(row, parcels)
    return {
      ...short,
      orderStatus: stateCode(row.order.status),
      orderGoodsNum: short.num,
      orderRebate: yuan(sum(parcels, (parcel) => earned(row, parcel))),
      list: parcels.map((parcel) => ({
        ...toldTo(caller, parcel, parcelRecord(row, parcel, phones)),
        rebate: yuan(earned(row, parcel)),
      })),
    }
  })
}

/** What a partner earns is the partner's and the supplier's to know, not the buyer's or an expert's. */
const hearsOfCommission = ({ kind, shopId }: Caller, { distributorId }: Parcel) =>
  kind !== 'expert' && distributorId === shopId

const untold = (items: MallOrderItem[]) => items.map((item) => ({ ...item, rebate: '' }))

/**
 * The commission stands on the parcel and on each of its items, and both have to go, since the
 * items' amounts would add up to the parcel's.
 */
const toldTo = (caller: Caller, parcel: Parcel, record: MallOrderPackage): MallOrderPackage =>
  hearsOfCommission(caller, parcel) ? record : { ...record, rebate: '', list: untold(record.list) }

/** The caller's earnings by a parcel: a partner's commission, or an expert's part of what was paid. */
async function earningsOf(db: Db, { kind, userId }: Caller, rows: Gathered[]) {
  // Both branches give a function of row and parcel, so the list needn't know who asks. A
  // partner's commission comes from the gathered rows without another query.
  if (kind !== 'expert' || !rows.length) return commissionOf
  const ids = rows.map(({ order }) => order.id)
  // One query for the whole page; the shares are then told apart by parcel, and those that no
  // longer stand count nothing.
  const shares = await expertShares(db, userId, ids)
  return (_: Gathered, { id }: Parcel) =>
    sum(
      shares.filter((share) => share.parcelId === id && isStanding(share)),
      ({ cents }) => cents,
    )
}

export async function gatheredOrder(db: Db, orderId: string) {
  const [row] = await gather(db, await db.select().from(shopOrder).where(eq(shopOrder.id, orderId)))
  return found(row, '订单不存在')
}

const wayBack = async (db: Db, { order: { id } }: Gathered) => (await waysBack(db, [id]))(id)

async function withParcels(
  db: Db,
  caller: Caller,
  row: Gathered,
  parcels: Parcel[],
): Promise<BuyerOrderDetail> {
  const phones = await phonesFor(db, [row])
  const left = await leftAmong(db, [...new Set(parcels.map(({ supplierId }) => supplierId))])
  // Later entries win: the rebate of detailFacts is replaced by an empty text if the caller
  // distributes none of these parcels, and otherwise the false spreads to nothing.
  return {
    ...detailFacts(row, parcels, phones),
    wayBack: await wayBack(db, row),
    ...(!parcels.some((parcel) => hearsOfCommission(caller, parcel)) && { rebate: '' }),
    orderStatue: stateCode(row.order.status),
    map: addressWish(row),
    list: parcels.map((parcel) => ({
      ...toldTo(caller, parcel, parcelRecord(row, parcel, phones)),
      supplierHasLeft: left.includes(parcel.supplierId),
    })),
  }
}

/** The distributor of an order may ask this one too, to follow its parcels. */
export async function detailForBuyer(db: Db, caller: Caller, orderId: string) {
  const row = await gatheredOrder(db, orderId)
  // Having sold one parcel is enough to see them all here, while detailForDistributor shows only
  // the caller's own.
  const mine =
    row.order.buyerId === caller.userId || row.parcels.some((parcel) => soldBy(caller, row, parcel))
  return mine ? withParcels(db, caller, row, row.parcels) : refuse('订单不存在')
}

/** The expert's earnings by an order, and the rest for the partner or the supplier who asks. */
async function expertFacts(
  db: Db,
  caller: Caller,
  { order }: Gathered,
  parcels: Parcel[],
  role: 'partner' | 'supplier',
) {
  // An empty answer leaves the blank expert fields of detailFacts in place, so callers must spread
  // this one after it.
  if (!order.expertId) return {}
  const all = (await sharesOf(db, order.id)).filter(isStanding)
  const own = all.filter(
    ({ role: earner, userId }) => earner === 'expert' && userId === caller.userId,
  )
  // Of several experts each reads the own part.
  const shares = own.length ? own : all
  // With standing shares of 300 for the expert and 500 for the partner on a parcel, the partner
  // gets 300 as expertRebate and 500 as specialDisplayAmount. An expert whose own share is 200 of
  // those 300 gets 200, and an empty text for the rest.
  const total = (earner: Share['role']) =>
    sum(
      shares.filter((one) => one.role === earner && parcels.some(({ id }) => id === one.parcelId)),
      ({ cents }) => cents,
    )
  const earned = total('expert')
  if (!earned) return {}
  return {
    expertRebate: yuan(earned),
    expertMyself: own.length > 0,
    specialDisplayAmount: own.length ? '' : yuan(total(role)),
  }
}

export async function detailForSeller(
  db: Db,
  caller: Caller,
  orderId: string,
): Promise<SellerOrderDetail> {
  const row = await gatheredOrder(db, orderId)
  const parcel = partOf(row, caller)
  return {
    ...detailFacts(row, [parcel], await phonesFor(db, [row])),
    wayBack: await wayBack(db, row),
    ...(await expertFacts(db, caller, row, [parcel], 'supplier')),
    orderStatus: stateCode(parcel.state),
    map: addressWish(row),
    logisticsCode: parcel.logisticsCode,
    logisticsCompany: parcel.logisticsCompany,
    logisticsName: parcel.logisticsCompany,
    logisticsNumber: parcel.logisticsNumber,
    list: itemRecords(row, [parcel]),
  }
}

export async function detailForDistributor(
  db: Db,
  caller: Caller,
  orderId: string,
): Promise<DistributorOrderDetail> {
  const row = await gatheredOrder(db, orderId)
  const parcels = row.parcels.filter((parcel) => soldBy(caller, row, parcel))
  if (!parcels.length) refuse('订单不存在')
  // The order of the spreads matters: withParcels fills in all fields, and an expert's order type
  // and earnings then replace what stands there.
  return {
    ...(await withParcels(db, caller, row, parcels)),
    ...(caller.kind === 'expert' && { orderType: orderKinds.own }),
    ...(await expertFacts(db, caller, row, parcels, 'partner')),
    deliveryTimeList: parcels.map(({ payTime, supplierName }) => ({
      time: timeText(payTime),
      name: supplierName,
    })),
  }
}

/** Somebody who buys from their own shop is the buyer. */
export async function roleIn(db: Db, caller: Caller, orderId: string) {
  const [order] = await db.select().from(shopOrder).where(eq(shopOrder.id, orderId))
  // An album's order compares its seller with the user, a mall's order asks its parcels who sends
  // them. That is why the side is settled before any parcel is read.
  const album = order?.side === 'album'
  if (!order) return { role: orderRoles.none, album }
  if (order.buyerId === caller.userId) return { role: orderRoles.buyer, album }
  if (album)
    return { role: order.sellerId === caller.userId ? orderRoles.seller : orderRoles.none, album }
  const parcels = await parcelsOf(db, orderId)
  // Sending comes before distributing, so a caller who does both is the seller. The items are read
  // only when this fails, because soldBy needs them for an expert.
  if (parcels.some((row) => sends(caller, row))) return { role: orderRoles.seller, album }
  const items = await itemsOf(db, orderId)
  const isDistributor = parcels.some((row) => soldBy(caller, { order, items }, row))
  return { role: isDistributor ? orderRoles.distributor : orderRoles.none, album }
}
