/*
 * Reads album orders and shapes them for the buyer, the seller or the holder of a link. A list
 * first finds one page of ids in the table that suits the asking side, then loads and gathers
 * those orders; a single order is gathered directly, after which `ofParty` or the link's key
 * decides who may see it. Lists and single orders both end in `albumRecord`, which works out the
 * state, the prices and the discount. An album order has one parcel, so the code takes the first
 * and relies on its being there. Amounts are cents until `yuan` turns them into text.
 */
import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import type { AlbumDelivery, AlbumOrder, AlbumOrderGoods } from '@contract/families/orderApi'
import {
  albumPayments,
  albumStates,
  albumStatesOfTab,
  isOwed,
  type AlbumState,
} from '@contract/rules/albumOrder'
import { yuan } from '@contract/rules/money'
import { allocate, goodsCharged } from '@contract/rules/orderMoney'
import { isOver, statesIn } from '@contract/rules/orderStages'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../../clock'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { given, prepared, preparedSql } from '../../../db/prepared'
import { behind, isOneOf, madeBetween, placeOf, type Days, type PageWish } from '../../../db/lists'
import { orderParcel, shopOrder } from '../../../db/schema'
import { refuse } from '../../../refusal'
import { namesOfRegion } from '../../addresses/regions'
import { figuresSince, periods } from '../../figures'
import { isPlayed } from '../../wallet/payments'
import { isBroughtBack, traceOf } from '../couriers'
import type { Item, Order } from '../order'
import { gather, type Gathered } from '../records'
import { gatheredOrder, holding, withParcel } from '../read'

/**
 * In cents for the whole line: 2 packs of 5 pieces at 990 each come to 9900.
 */
const listedPrice = ({ price, num, pieces }: Item) => price * num * pieces

/** The sizes of each colour, with what the buyer pays for them after a new price for all. */
function goodsOf(items: Item[], charged: number, listed: number) {
  // The listed prices are the weights for sharing out what is charged, and the shares come back in
  // the order of `items`, which is why they are read by index below.
  const paid = allocate(
    charged,
    items.map((item) => listedPrice(item)),
  )
  // A Map keeps the order of insertion, so the colours appear in the order of their first item.
  const rows = new Map<string, AlbumOrderGoods & { after: number; before: number }>()
  items.forEach((item, n) => {
    // The pair is written as JSON so that an id and a colour can't run together into the key of
    // another pair.
    const key = JSON.stringify([item.productId, item.color])
    const row = rows.get(key) ?? {
      productId: item.productId,
      mainImage: item.image,
      productName: item.name,
      productCode: item.code,
      color: item.color,
      sizes: '',
      num: 0,
      total: 0,
      amountAfterDiscount: '',
      goodsAmount: '',
      list: [],
      after: 0,
      before: 0,
    }
    row.after += paid[n]!
    // When the price was raised, the share counts as the price before as well, so no discount
    // shows on the line. Listed at 6000, a share of 5400 after a cut gives 6000 before and 5400
    // after; a share of 6600 after a raise gives 6600 for both.
    row.before += Math.max(listedPrice(item), charged > listed ? paid[n]! : 0)
    row.num += item.num
    // `num` counts packs, not pieces; `sizeTotal` says how many pieces are in each.
    row.list.push({
      color: item.color,
      size: item.size,
      sizeType: item.pieces > 1 ? '2' : '1',
      onePrice: yuan(item.price),
      sizeTotal: item.pieces,
      num: item.num,
    })
    rows.set(key, row)
  })
  // `after` and `before` are running sums in cents, taken out here so that they don't reach the
  // answer.
  return [...rows.values()].map(({ after, before, ...row }) => ({
    ...row,
    total: row.num,
    sizes: row.list.map(({ size }) => size).join('、'),
    amountAfterDiscount: yuan(after),
    goodsAmount: yuan(before),
  }))
}

/**
 * The buyer may have put an order away that is over. When its seller did so, what was paid in the app stays
 * refunded to its buyer.
 */
const seenByBuyer = sql<AlbumState>`case when ${shopOrder.hiddenForBuyer} then 'closed'
  when ${shopOrder.status} = 'closed' and ${shopOrder.paidBy} <> '' then 'refunded' else ${shopOrder.status} end`

/**
 * Does for a loaded order what `seenByBuyer` does in SQL, with the cases in the same order. The
 * two have to change together, or a buyer's list would show another state than the one it was
 * filtered by.
 */
function stateFor(side: 'buyer' | 'seller', { hiddenForBuyer, status, paidBy }: Order) {
  if (side === 'buyer' && hiddenForBuyer) return albumStates.closed
  // `paidBy` is empty for an order that wasn't paid in the app, and such a closed order stays
  // closed for its buyer.
  const isRefunded = side === 'buyer' && status === 'closed' && paidBy
  return isRefunded ? albumStates.refunded : albumStates[status as AlbumState]
}

/**
 * Without a `side` the seller's view is given, in which a closed order never shows as refunded;
 * `sharedOrder` uses it that way. The share key is passed on only while the order has no buyer id.
 */
function albumRecord(
  { order, parcels, items }: Gathered,
  side: 'buyer' | 'seller' = 'seller',
): AlbumOrder {
  const parcel = parcels[0]!
  // Goods listed at 20000 and charged at 18000 show as 200 with a discount of 20; charged at 22000
  // they show as 220 with none, so the discount can't fall below 0.
  const charged = goodsCharged(parcel)
  // A price above the listed one is the price; only one below is a discount.
  const goods = Math.max(parcel.goods, charged)
  return {
    orderId: order.id,
    orderStatus: stateFor(side, order),
    byBuyer: order.byBuyer,
    paymentMethod: order.offline
      ? albumPayments.parties
      : order.paidBy && (albumPayments[order.paidBy as 'wallet'] ?? albumPayments.wallet),
    isPlayed: isPlayed(order.paidBy),
    buyId: order.buyerId || '-1',
    buyName: order.buyerName,
    buyHead: order.buyerHead,
    sellerId: order.sellerId,
    sellerName: order.sellerName,
    sellerHead: order.sellerHead,
    shipperName: order.shipperName,
    shipperPhone: order.shipperPhone,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    receivingAddress: order.receivingAddress,
    list: goodsOf(items, charged, parcel.goods),
    total: sum(items, ({ num }) => num),
    goodsTotalAmount: yuan(goods),
    discount: yuan(goods - charged),
    discountAmount: yuan(goods - charged),
    freight: yuan(parcel.freight),
    orderTotalAmount: yuan(order.total),
    remark: order.remark,
    logisticsCompany: parcel.logisticsCompany,
    logisticsCode: parcel.logisticsCode,
    logisticsNumber: parcel.logisticsNumber,
    createTime: timeText(order.createTime),
    payTime: timeText(parcel.payTime),
    deliveryTime: timeText(parcel.deliveryTime),
    shareKey: order.buyerId ? '' : order.shareKey,
  }
}

/**
 * The ids travel as one array, so the statement stays the same for a page of any length. It
 * promises no order of rows.
 */
const ordersWith = prepared((db) =>
  db
    .select()
    .from(shopOrder)
    .where(sql`${shopOrder.id} = any(${given('ids')})`),
)

interface Wish extends PageWish, Days {
  states: readonly AlbumState[]
  queryKey?: string
}

/** Orders of posts as one side lists them. Each has one parcel, which tells the same of its seller. */
export async function albumOrders(
  db: Db,
  { userId }: Caller,
  role: 'buyer' | 'seller',
  { states, queryKey = '', limit, offset, after, ...days }: Wish,
) {
  // May come out empty when nothing is searched for; drizzle's `and` leaves out conditions that
  // are undefined.
  const searched = holding(queryKey, userId)
  const place = placeOf({ limit, offset, after })
  // A buyer's orders are found in `shopOrder`, a seller's in `orderParcel` by its own copies of
  // state and time. An order that the buyer put away is still found, as a closed one, while one
  // hidden for the seller drops out altogether.
  const [id, time, whose] =
    role === 'buyer'
      ? [
          shopOrder.id,
          shopOrder.createTime,
          [
            eq(shopOrder.buyerId, userId),
            eq(shopOrder.side, 'album'),
            inArray(seenByBuyer, [...states]),
            searched && withParcel(db, searched),
          ],
        ]
      : [
          orderParcel.orderId,
          orderParcel.createTime,
          [
            eq(orderParcel.supplierId, userId),
            eq(orderParcel.side, 'album'),
            inArray(orderParcel.state, [...states]),
            eq(orderParcel.hiddenForSupplier, false),
            searched,
          ],
        ]
  // The id settles the order among those made at the same time. Sorting and `behind` use the same
  // two columns, so that a page that starts after an order neither repeats nor skips its
  // neighbours.
  const found = await db
    .select({ id })
    .from(role === 'buyer' ? shopOrder : orderParcel)
    .where(and(...whose, madeBetween(time, days), behind(time, id, after)))
    .orderBy(desc(time), desc(id))
    .limit(place.limit)
    .offset(place.skipped)
  const ids = found.map((row) => row.id)
  const orders = await ordersWith(db, { ids })
  // The rows are looked up by id because the order of the page is known only from `ids`.
  const rows = new Map((await gather(db, orders)).map((row) => [row.order.id, row]))
  return ids.map((one) => albumRecord(rows.get(one)!, role))
}

/**
 * Only the tab is translated into states, 0 being taken when none is given; search, days and
 * paging pass through unchanged.
 */
export const listAlbumOrders = (
  db: Db,
  caller: Caller,
  role: 'buyer' | 'seller',
  { queryStatus = 0, ...page }: PageWish & { queryStatus?: number; queryKey: string },
) => albumOrders(db, caller, role, { ...page, states: albumStatesOfTab(queryStatus) })

/**
 * Returns the gathered order to its buyer or seller. An order that isn't from an album is refused
 * with the same words as one that belongs to others.
 */
async function ofParty(db: Db, { userId }: Caller, orderId: string) {
  const row = await gatheredOrder(db, orderId)
  const { side, buyerId, sellerId } = row.order
  return side === 'album' && [buyerId, sellerId].includes(userId) ? row : refuse('订单不存在')
}

/** Nobody pays for goods that went back without hearing of it. */
const cameBack = async (db: Db, { parcels: [parcel] }: Gathered) =>
  isOwed(parcel!.state, parcel!.deliveryTime) && (await isBroughtBack(db, parcel!))

/**
 * For whoever was sent its link, which gets about. It tells who receives the order only as long as its
 * customer has no other way to it, and there is something left to be done.
 */
export async function sharedOrder(db: Db, { userId }: Caller, orderId: string, key: string) {
  const row = await gatheredOrder(db, orderId)
  const { side, shareKey, buyerId, status } = row.order
  // Being signed in doesn't help here: without the matching key even the buyer is refused, and has
  // to use `albumOrder`.
  if (side !== 'album' || key !== shareKey) return refuse('订单不存在')
  const order = { ...albumRecord(row), cameBack: await cameBack(db, row) }
  // An order with a buyer is told in full to that buyer alone. One without is told in full to
  // whoever has the key, until it is over.
  if (buyerId ? buyerId === userId : !isOver(status)) return order
  const nobody = { receivingName: '', receivingPhone: '', receivingAddress: '' }
  // Goods, amounts and state remain; the empty fields are spread last so that they replace those
  // of the record.
  return { ...order, ...nobody, buyName: '', buyHead: '' }
}

export async function albumOrder(db: Db, caller: Caller, orderId: string) {
  const row = await ofParty(db, caller, orderId)
  // Whoever is buyer and seller in one gets the buyer's view.
  const side = row.order.buyerId === caller.userId ? 'buyer' : 'seller'
  return { ...albumRecord(row, side), cameBack: await cameBack(db, row) }
}

export async function traceOfOrder(db: Db, caller: Caller, orderId: string) {
  // Asked first, so that only the two parties get to the courier's trace.
  const { parcels } = await ofParty(db, caller, orderId)
  return traceOf(db, parcels[0]!.logisticsCode, parcels[0]!.logisticsNumber)
}

export async function deliveryOf(db: Db, caller: Caller, orderId: string): Promise<AlbumDelivery> {
  const { order } = await ofParty(db, caller, orderId)
  const { provinceId, cityId, regionId } = order
  // Without a city there are no names to look up, and `address` becomes empty text. The street is
  // preferred for the receiving address; the whole address steps in where no street was kept.
  const names = cityId ? namesOfRegion(provinceId, cityId, regionId) : []
  return {
    shipperName: order.shipperName,
    shipperPhone: order.shipperPhone,
    receivingId: order.receivingId,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    province: provinceId,
    city: cityId,
    region: regionId,
    address: names.join(' '),
    receivingAddress: order.street || order.receivingAddress,
    freight: yuan(order.freight),
  }
}

/**
 * Counts on the parcels, under the same conditions of seller, side and hiding as the seller's
 * list, so that the numbers agree with what the tabs show.
 */
const openSales = preparedSql<{ state: AlbumState; num: number }>(sql`
  select ${orderParcel.state}, count(*)::int as num from ${orderParcel}
  where ${orderParcel.supplierId} = ${given('userId')} and ${orderParcel.side} = 'album'
    and not ${orderParcel.hiddenForSupplier}
    and ${isOneOf(orderParcel.state, statesIn(albumStates, 'unpaid', 'unsent'))}
  group by ${orderParcel.state}`)

/** Sales from an album so far, and those that wait for its seller. */
export async function countAlbumSales(db: Db, { userId }: Caller) {
  // A state without orders has no row and counts as 0. `openSales` reads only the unpaid and
  // unsent states, so `count` would come out too low for a tab that holds others as well.
  const rows = await openSales(db, { userId })
  /** As many as wait under a tab of the list. */
  const count = (tab: number) =>
    sum(
      rows.filter(({ state }) => albumStatesOfTab(tab).includes(state)),
      ({ num }) => num,
    )
  // `figuresSince` gives back a function that takes the user's id, hence the second call.
  const figures = (await figuresSince(db, [userId], periods()))(userId)
  return {
    figures,
    orderNum: figures.all.albumOrders,
    dayOrderNum: figures.day.albumOrders,
    toBeCollectedNum: count(1),
    toBeDeliveredNum: count(2),
    hangUpNum: count(4),
  }
}
