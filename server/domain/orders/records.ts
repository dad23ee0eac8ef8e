/*
 * Loads orders together with their parcels, items, cases and address changes, and turns them into
 * the records that lists and details show. Everything starts with gather; the builders after it
 * are plain functions of its rows and ask the database nothing, except for phonesFor, whose lookup
 * is handed to them. Amounts stay in cents through all sums and become text through yuan only in
 * the finished record. Callers pass the parcels that a reader may see, and the sums follow that
 * choice.
 */
import { sql } from 'drizzle-orm'
import type { MallOrderItem, MallOrderPackage } from '@contract/families/mallOrderApi'
import { afterSaleKinds, afterSaleStates } from '@contract/rules/afterSale'
import {
  caseStates,
  mallStates,
  orderKinds,
  paymentCodes,
  type MallState,
} from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { isStanding, type AheadBack } from '@contract/rules/payment'
import { paidForLines } from '@contract/rules/orderMoney'
import { isIn } from '@contract/rules/orderStages'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { account, addressChange, orderItem, orderParcel } from '../../db/schema'
import { isPlayed } from '../wallet/payments'
import { bonusIn, settledAhead } from '../wallet/shares'
import {
  casesWith,
  countedParcels,
  refundDue,
  refundStateOf,
  sumsOf,
  type Item,
  type Order,
  type Parcel,
} from './order'

/**
 * The ids travel as one array, so the same prepared statement serves one order or a whole page.
 * Sorting by id keeps parcels in the same sequence on each reading.
 */
const parcelsWith = prepared((db) =>
  db
    .select()
    .from(orderParcel)
    .where(sql`${orderParcel.orderId} = any(${given('ids')})`)
    .orderBy(orderParcel.id),
)
const itemsWith = prepared((db) =>
  db
    .select()
    .from(orderItem)
    .where(sql`${orderItem.orderId} = any(${given('ids')})`)
    .orderBy(orderItem.id),
)
/**
 * The sequence matters: gather keeps the last row of each order, which has to be the one with the
 * highest id.
 */
const changesWith = prepared((db) =>
  db
    .select()
    .from(addressChange)
    .where(sql`${addressChange.orderId} = any(${given('ids')})`)
    .orderBy(addressChange.id),
)

/**
 * Rows keep their sequence within a group, so the sorting of the queries carries through to the
 * records. Orders without rows have no entry, and gather gives them an empty list.
 */
function byOrder<Row extends { orderId: string }>(rows: Row[]) {
  const orders = new Map<string, Row[]>()
  for (const row of rows) {
    const ofOrder = orders.get(row.orderId)
    if (ofOrder) ofOrder.push(row)
    else orders.set(row.orderId, [row])
  }
  return orders
}

/** Orders with everything that any screen shows of them. */
export async function gather(db: Db, orders: Order[]) {
  const ids = orders.map(({ id }) => id)
  // Without orders none of the queries below is sent.
  if (!ids.length) return []
  // One after the other: a transaction has one connection, which takes one question at a time.
  const parcels = await parcelsWith(db, { ids })
  const items = await itemsWith(db, { ids })
  const changes = await changesWith(db, { ids })
  // A later pair overwrites an earlier one with the same key, so the newest address change of an
  // order remains.
  const change = new Map(changes.map((row) => [row.orderId, row]))
  const cases = await casesWith(db, { ids })
  const [parcelsBy, itemsBy, casesBy] = [byOrder(parcels), byOrder(items), byOrder(cases)]
  // Only these two ways of paying are looked up for settled shares; orders paid otherwise get an
  // empty list, and their refunds are reduced by no bonus.
  const paidAhead = orders.filter(
    ({ paidBy }) => paidBy === 'storedValue' || paidBy === 'goodsMoney',
  )
  const settled = await settledAhead(db, idsOf(paidAhead))
  return orders.map((order) => ({
    order,
    settled: settled.filter(({ ofId }) => ofId === order.id),
    parcels: parcelsBy.get(order.id) ?? [],
    items: itemsBy.get(order.id) ?? [],
    cases: casesBy.get(order.id) ?? [],
    change: change.get(order.id),
  }))
}

/**
 * Derived from gather, so a field added there is known to every builder at once.
 */
export type Gathered = Awaited<ReturnType<typeof gather>>[number]

const phonesWith = prepared((db) =>
  db
    .select({ id: account.id, telephone: account.telephone })
    .from(account)
    .where(sql`${account.id} = any(${given('ids')})`),
)

/** The phone numbers of buyers, sellers and suppliers, as they are today. */
export async function phonesFor(db: Db, rows: Gathered[]) {
  // The same person may stand here several times, as somebody who sells and supplies does; the
  // query still finds each account once.
  const ids = rows.flatMap(({ order, parcels }) => [
    order.buyerId,
    order.sellerId,
    ...parcels.map(({ supplierId }) => supplierId),
  ])
  const people = await phonesWith(db, { ids })
  // Answers with a list that is empty for an unknown id, an empty id or an account without a
  // number, so no caller has to check for null.
  return (id: string) =>
    people.flatMap(({ telephone, ...one }) => (one.id === id && telephone ? [telephone] : []))
}
type Phones = Awaited<ReturnType<typeof phonesFor>>

/**
 * Takes an order's status and a parcel's state alike. The cast tells the compiler that the state
 * is one of the mall's; it checks nothing when the code runs.
 */
export const stateCode = (state: Order['status']) => mallStates[state as MallState]

/**
 * The items come in the sequence of the row, not of the parcels given. To list goods parcel by
 * parcel, itemRecords calls it once for each.
 */
const itemsIn = ({ items }: Gathered, parcels: Parcel[]) =>
  items.filter(({ parcelId }) => parcels.some(({ id }) => id === parcelId))

/** The goods of some parcels, one after the other. */
export const itemRecords = (row: Gathered, parcels: Parcel[]) =>
  parcels.flatMap((parcel) => {
    // Commissions are worked out for the parcel as a whole and matched to the items by position.
    // Both sides must come from the same call of itemsIn, or an item would show its neighbour's
    // commission.
    const commissions = commissionsOf(row, parcel)
    return itemsIn(row, [parcel]).map((item, n) => itemRecord(row, parcel, item, commissions[n]!))
  })

/** Less was paid for an item than its price says. */
export const savedOn = ({ price, num, pieces, paid }: Item, { payTime }: Parcel) =>
  payTime ? Math.max(0, price * num * pieces - paid) : 0

function refundFacts({ order, cases }: Gathered, parcel: Parcel, item: Item) {
  // An item can have several cases. The last one in the sequence of casesWith gives the id, kind
  // and state, while refundStateOf gets all cases of the order.
  const latest = cases.findLast(({ itemId }) => itemId === item.id)
  return {
    state: caseStates[refundStateOf(order, parcel, item, cases)],
    afterSaleId: latest?.id ?? '',
    isReturnGoods: latest ? afterSaleKinds[latest.kind] : '',
    caseState: latest ? afterSaleStates[latest.state] : '',
  }
}

/**
 * The commission is handed in because an unpaid item can't tell its own: it comes from a
 * calculation over all lines of the parcel.
 */
const itemRecord = (
  row: Gathered,
  parcel: Parcel,
  item: Item,
  commission: number,
): MallOrderItem => ({
  ...refundFacts(row, parcel, item),
  orderDetailId: item.id,
  productId: item.productId,
  mainImage: item.image,
  productName: item.name,
  productCode: item.code,
  color: item.color,
  size: item.size,
  num: String(item.num),
  price: yuan(item.price),
  goodsPrice: yuan(item.price),
  originalGoodsPrice: yuan(item.regularPrice),
  tagPrice: yuan(item.tagPrice),
  rebate: yuan(commission),
  returnPrice: yuan(dueFor(row, item, parcel)),
  savedPrice: yuan(savedOn(item, parcel)),
  packageState: stateCode(parcel.state),
})

/**
 * The partner's commission on each item of a parcel: as it was paid, or as it would be now; 0 for items
 * that were given back or closed.
 */
function commissionsOf(row: Gathered, parcel: Parcel) {
  const items = itemsIn(row, [parcel])
  // Has to come before the calculation below, which would give an unpaid parcel a commission
  // although it was called off.
  if (!parcel.payTime && isIn(parcel.state, 'calledOff')) return items.map(() => 0)
  // With 5000 paid, a refund of 5000 leaves no commission, while one of 2000 leaves the stored
  // amount untouched. The first test keeps an item that cost nothing from counting as given back,
  // since there 0 equals 0.
  return parcel.payTime
    ? items.map(({ commission, refunded, paid }) =>
        refunded && refunded === paid ? 0 : commission,
      )
    : paidForLines(parcel, items).map(({ commission }) => commission)
}

export const commissionOf = (row: Gathered, parcel: Parcel) =>
  sum(commissionsOf(row, parcel), (cents) => cents)

export const parcelRecord = (row: Gathered, parcel: Parcel, phones: Phones): MallOrderPackage => ({
  id: parcel.id,
  supplierUserId: parcel.supplierId,
  supplierUserName: parcel.supplierName,
  supplierUserPhone: phones(parcel.supplierId),
  state: stateCode(parcel.state),
  reason: parcel.reason,
  rebate: yuan(commissionOf(row, parcel)),
  logisticsCode: parcel.logisticsCode,
  logisticsCompany: parcel.logisticsCompany,
  logisticsName: parcel.logisticsCompany,
  logisticsNumber: parcel.logisticsNumber,
  list: itemRecords(row, [parcel]),
})

/**
 * The money that came back of some parcels, with the freight where nothing was sent; of a bonus that ended
 * nothing did. What the parties have settled themselves the app doesn't know.
 */
const refundedOf = (row: Gathered, parcels: Parcel[]) =>
  row.order.offline
    ? 0
    : sum(itemsIn(row, parcels), ({ refunded }) => refunded) +
      sum(parcels, ({ state, payTime, freight }) =>
        payTime && isIn(state, 'calledOff') ? freight : 0,
      ) -
      bonusIn(row.settled.filter((share) => !isStanding(share)))

/** How what was paid ahead comes back, where it can't go where it was. */
export const aheadBack = (settled: Gathered['settled']): AheadBack | undefined => {
  // Undefined where nothing was settled ahead. One bonus among the shares is enough for the answer
  // without bonus, even if others had none.
  if (settled.length) return bonusIn(settled) ? 'withoutBonus' : 'inWallet'
}

/** What comes back of an item today. */
export const dueFor = ({ items, settled }: Gathered, item: Item, parcel: Parcel) =>
  refundDue(item, parcel, items) - bonusIn(settled.filter(({ itemId }) => itemId === item.id))

/** An order for somebody who sees only these parcels of it. */
export function facts(row: Gathered, parcels: Parcel[]) {
  const { order } = row
  // Amounts, refunds and the number of goods cover the counted parcels only; the time of payment,
  // the reason and the distributor are looked for among all that were given.
  const counted = countedParcels(parcels)
  const amounts = sumsOf(counted)
  const distributed = parcels.find(({ distributorId }) => distributorId)
  // An open parcel counts as time 0 and sorts behind the closed ones. If none is closed, the first
  // parcel stays in front and gives its reason. toSorted works on a copy, so the gathered row
  // keeps its sequence.
  const lastClosed = parcels.toSorted((a, b) => +(b.closeTime ?? 0) - +(a.closeTime ?? 0))[0]
  // What the parties settle themselves goes before any way of payment, and an order that isn't
  // paid keeps its empty paidBy instead of a code.
  return {
    orderId: order.id,
    orderType: order.distributed ? orderKinds.distributed : orderKinds.own,
    paymentMethod: order.offline
      ? paymentCodes.parties
      : order.paidBy && paymentCodes[order.paidBy],
    isPlayed: isPlayed(order.paidBy),
    pricechange: order.priceChanged,
    expertId: order.expertId,
    reason: lastClosed?.reason ?? '',
    remark: order.remark,
    time: +order.createTime,
    createTime: timeText(order.createTime),
    payTime: latest(parcels, 'payTime'),
    goodsPrice: yuan(amounts.goods),
    freight: yuan(amounts.freight),
    orderPrice: yuan(amounts.total),
    refundedPrice: yuan(refundedOf(row, counted)),
    num: String(sum(itemsIn(row, counted), ({ num }) => num)),
    sellerId: order.sellerId,
    sellerName: order.sellerName,
    sellerHead: order.sellerHead,
    buyId: order.buyerId,
    buyName: order.buyerName,
    buyHead: order.buyerHead,
    distributionId: order.distributed ? (parcels[0]?.id ?? '') : '',
    distributorUserId: distributed?.distributorId ?? '',
    distributorUserName: distributed?.distributorName ?? '',
  }
}

/** The latest of a time that the parcels have one by one. */
const latest = (
  parcels: Parcel[],
  name: 'payTime' | 'deliveryTime' | 'receivingTime' | 'closeTime',
) => timeText(parcels.map((row) => row[name]).sort((a, b) => +(b ?? 0) - +(a ?? 0))[0])

export function detailFacts(row: Gathered, parcels: Parcel[], phones: Phones) {
  const { order } = row
  const short = facts(row, parcels)
  // Deliveries, receipts and closings are those of the counted parcels, unlike the time of
  // payment, which facts takes from all of them.
  const counted = countedParcels(parcels)
  const { coupon, freight, total } = sumsOf(counted)
  // The goods' price after discount is what remains of the total without freight: 10800 with 800
  // of freight gives 10000. The empty expert fields hold the places that the details for sellers
  // and distributors fill in afterwards.
  return {
    ...short,
    aheadBack: aheadBack(row.settled.filter((share) => !isStanding(share))),
    deliveryTime: latest(counted, 'deliveryTime'),
    receivingTime: latest(counted, 'receivingTime'),
    closeTime: latest(counted, 'closeTime'),
    goodsAfterDiscountPrice: yuan(total - freight),
    couponPrice: yuan(coupon),
    rebate: yuan(sum(parcels, (parcel) => commissionOf(row, parcel))),
    discountStr: '',
    expertRebate: '',
    expertMyself: false,
    specialDisplayAmount: '',
    receivingId: order.receivingId,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    receivingAddress: order.receivingAddress,
    sellerPhone: phones(order.sellerId),
    buyPhone: phones(order.buyerId),
    distributorUserPhone: phones(short.distributorUserId),
  }
}
