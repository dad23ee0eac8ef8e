import { and, eq, sql, type SQLWrapper } from 'drizzle-orm'
import { albumSteps } from '@contract/rules/albumOrder'
import { mayAsk, refundStates } from '@contract/rules/afterSale'
import { mallStates, mallSteps, type CaseState, type MallStep } from '@contract/rules/mallOrder'
import { parcelTotal, type ParcelMoney } from '@contract/rules/orderMoney'
import { isIn, isOver, orderStates, type OrderState } from '@contract/rules/orderStages'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { forgetMade } from '../../db/once'
import { given, prepared } from '../../db/prepared'
import { eachAlone } from '../../db/transaction'
import { account, afterSale, orderItem, orderParcel, shopOrder, type Side } from '../../db/schema'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { isStaffOf } from '../people/belonging'
import { checkStep, takeStep, type Machine } from '../steps'
import { countUp, soldBy } from '../figures'
import { giveUpPayments } from '../wallet/payments'

export type Order = typeof shopOrder.$inferSelect
export type Parcel = typeof orderParcel.$inferSelect
export type Item = typeof orderItem.$inferSelect
export type RefundCase = typeof afterSale.$inferSelect

const orderFor = prepared((db) =>
  db
    .select()
    .from(shopOrder)
    .where(eq(shopOrder.id, given('orderId')))
    .for('update'),
)
const parcelsWith = prepared((db) =>
  db
    .select()
    .from(orderParcel)
    .where(eq(orderParcel.orderId, given('orderId')))
    .orderBy(orderParcel.id),
)
const itemsWith = prepared((db) =>
  db
    .select()
    .from(orderItem)
    .where(eq(orderItem.orderId, given('orderId')))
    .orderBy(orderItem.id),
)

export const casesWith = prepared((db) =>
  db
    .select()
    .from(afterSale)
    .where(sql`${afterSale.orderId} = any(${given('ids')})`)
    .orderBy(afterSale.createTime, afterSale.id),
)

/** Locked until the transaction ends: whatever changes an order, its parcels or its money begins here. */
export async function lockedOrder(db: Db, orderId: string) {
  const [row] = await orderFor(db, { orderId })
  return found(row, '订单不存在')
}

/** `work` gets each order as it is by then: another process may have been there. */
export const eachOrder = (
  db: Db,
  due: { id: string }[],
  work: (db: Db, order: Order) => Promise<unknown>,
) => eachAlone(db, 'order', due, async (tx, { id }) => work(tx, await lockedOrder(tx, id)))

export async function orderOfBuyer(db: Db, caller: Caller, orderId: string) {
  const order = await lockedOrder(db, orderId)
  return order.buyerId === caller.userId ? order : refuse('订单不存在')
}

export const parcelsOf = (db: Db, orderId: string) => parcelsWith(db, { orderId })
export const itemsOf = (db: Db, orderId: string) => itemsWith(db, { orderId })

/** Wishes for money back, the latest last. */
export const casesOf = (db: Db, orderId: string) => casesWith(db, { ids: [orderId] })

/** How far the money for an item is on its way back; what was paid in the app can come back without a wish. */
export function refundStateOf(
  { offline }: Order,
  { payTime }: Parcel,
  item: Item,
  cases: RefundCase[],
): CaseState {
  const latest = cases.findLast(({ itemId }) => itemId === item.id)
  const asked = latest ? refundStates[latest.state] : 'none'
  const isPaidBack = !offline && !!payTime && (item.refunded > 0 || item.restocked)
  return isPaidBack && mayAsk(asked) ? 'refunded' : asked
}

/** The expert who is credited with an item. */
export const expertOf = ({ expertId }: Order, item: Item) => item.expertId ?? expertId

/** The orders that an expert brought, or a part of them. */
export const isBroughtBy = (expertId: SQLWrapper | string) => sql`${shopOrder.id} in (
  select ${shopOrder.id} from ${shopOrder}
  where ${shopOrder.expertId} = ${expertId} and ${shopOrder.expertId} <> ''
  union select ${orderItem.orderId} from ${orderItem}
  where ${orderItem.expertId} = ${expertId} and ${orderItem.expertId} <> '')`

/** Cases of items that others brought into such an order aren't the expert's. */
export const isCaseOf = (expertId: SQLWrapper | string) => sql`not exists (
  select from ${orderItem}
  where ${orderItem.id} = ${afterSale.itemId} and ${orderItem.expertId} <> ${expertId})`

const isStaff = ({ userId, shopId }: Caller) => userId !== shopId

/** Staff send the parcels that were ordered through their own shop. */
export const sends = (
  caller: Caller,
  { supplierId, staffId }: Pick<Parcel, 'supplierId' | 'staffId'>,
) => supplierId === caller.shopId && (!isStaff(caller) || staffId === caller.userId)

/** `sends` as a condition, for cases after the sale too. */
export const sentBy = (
  caller: Caller,
  table: typeof orderParcel | typeof afterSale = orderParcel,
) =>
  and(
    eq(table.supplierId, caller.shopId),
    isStaff(caller) ? eq(table.staffId, caller.userId) : undefined,
  )

/** The shops on whose fronts an order was made: the seller's, and that of its staff. */
export const shopsOf = (
  { sellerId }: Pick<Order, 'sellerId'>,
  parcels: Pick<Parcel, 'staffId' | 'supplierId'>[],
) => {
  const through = parcels.filter(({ staffId }) => staffId)
  return [...new Set([sellerId, ...through.map((row) => soldBy(row.supplierId, row.staffId))])]
}

/** Whose customer the buyer is by an order; albums are their account's own. */
export const saleOf = (order: Order, parcels: Parcel[]) => ({
  side: order.side,
  shopIds: order.side === 'mall' ? shopsOf(order, parcels) : [order.sellerId],
  buyerId: order.buyerId,
})

/** The column that takes a parcel off the list of the caller, who sent it. */
export const hiddenMark = (caller: Caller) =>
  isStaff(caller) ? 'hiddenForStaff' : 'hiddenForSupplier'

/** An order with the parcels that the caller's shop sends. */
export async function orderOfSupplier(
  db: Db,
  caller: Caller,
  orderId: string,
  parcelId?: string,
): Promise<{ order: Order; parcels: Parcel[] }> {
  const order = await lockedOrder(db, orderId)
  const parcels = (await parcelsOf(db, orderId)).filter(
    (row) => sends(caller, row) && (!parcelId || row.id === parcelId),
  )
  return parcels.length ? { order, parcels } : refuse('订单不存在')
}

const stands: Record<OrderState, string> = {
  unpaid: '订单还没有付款',
  suspended: '订单已挂起',
  paid: '订单已付款，等待发货',
  shipped: '订单已发货',
  done: '订单已完成',
  refunded: '订单已退款',
  cancelled: '订单已取消',
  closed: '订单已关闭',
}
const machines: Record<Side, Machine<OrderState>> = {
  mall: { table: orderParcel, steps: mallSteps, stands },
  album: { table: orderParcel, steps: albumSteps, stands },
}
export type OrderStep = MallStep | keyof typeof albumSteps

/** `state`: that of one of its parcels; of the whole order where it is missing. */
export const isOpenTo = ({ side, status }: Order, name: OrderStep, state = status) =>
  !!machines[side].steps[name]?.from.includes(state)

/** The states from which a step leads, on the mall or in albums. */
export const statesBefore = (name: OrderStep) =>
  orderStates.filter((state) =>
    Object.values(machines).some(({ steps }) => steps[name]?.from.includes(state)),
  )

/** Refuses a step that isn't open to one of its parcels, or to an order as a whole. */
export const checkOrder = ({ side, status }: Order, name: OrderStep, state = status) =>
  checkStep(machines[side], name, state)

/** Refuses what was tapped while another state was shown. */
export function checkSeen(
  state: OrderState,
  seen?: string,
  codes: Partial<Record<OrderState, string>> = mallStates,
) {
  if (seen && seen !== codes[state]) refuse(`${stands[state]}，请确认后再操作`)
}

/** Takes parcels of an order a step on, or refuses. The caller lets the order follow. */
export async function stepParcels(
  db: Db,
  { side }: Order,
  parcels: Parcel[],
  name: OrderStep,
  changes: Partial<Parcel> = {},
) {
  await takeStep(db, machines[side], parcels, name, changes)
  const { to } = machines[side].steps[name]!
  if (side === 'mall' && to && isOver(to)) await countUp(db, parcels.flatMap(endedSales))
}

/** A parcel is on the list of its supplier, and of the staff through whose shop it came. */
const endedSales = ({ supplierId, staffId }: Parcel) =>
  [supplierId, staffId].filter(Boolean).map((shopId) => ({ shopId, endedSales: 1 }))

/** Items of a parcel that didn't come back, or stay with their seller. */
export const leftIn = ({ id }: Pick<Parcel, 'id'>, items: Item[]) =>
  items.filter(({ parcelId, restocked }) => parcelId === id && !restocked)

/** Nothing of an unsent parcel is left to be sent once the items of `going` are off. */
export const isLastToSend = ({ id, state }: Parcel, items: Item[], going: Set<string>) =>
  isIn(state, 'unsent') && !leftIn({ id }, items).some((item) => !going.has(item.id))

/** With the last item that is still to be sent the freight comes back too. */
export const refundDue = (item: Item, parcel: Parcel, items: Item[]) =>
  item.paid + (isLastToSend(parcel, items, new Set([item.id])) ? parcel.freight : 0)

export const sumsOf = (parcels: ParcelMoney[]) => ({
  goods: sum(parcels, ({ goods }) => goods),
  coupon: sum(parcels, ({ coupon }) => coupon),
  freight: sum(parcels, ({ freight }) => freight),
  total: sum(parcels, parcelTotal),
})

/**
 * The parcels that count: what was paid for, also after it was given back. Before that a closed one is
 * out of the checkout and of every sum; where all are, they tell what the order was.
 */
export function countedParcels(parcels: Parcel[]) {
  const paid = parcels.filter(({ payTime }) => payTime)
  if (paid.length) return paid
  const open = parcels.filter(({ state }) => !isIn(state, 'calledOff'))
  return open.length ? open : parcels
}

const stateOfParcels = (parcels: Pick<Parcel, 'state'>[]) =>
  orderStates.find((state) => parcels.some((row) => row.state === state))!

/** Whoever wishes for the same again, since the answer was lost, gets a new order in place of this one. */
export const forgetOrder = (
  db: Db,
  { id, buyerId, sellerId }: Pick<Order, 'id' | 'buyerId' | 'sellerId'>,
) => forgetMade(db, [buyerId, sellerId], id)

/** After any change of its parcels: the order's state and amounts are what theirs come to. */
export async function followParcels(db: Db, { id, side, status: before, ...order }: Order) {
  const parcels = await parcelsOf(db, id)
  const status = stateOfParcels(parcels)
  const sums = sumsOf(countedParcels(parcels))
  await db
    .update(shopOrder)
    .set({ status, ...sums, changeTime: now() })
    .where(eq(shopOrder.id, id))
  const wasOpen = isOpenTo({ id, side, status: before, ...order }, 'pay')
  // The amount that a payer has before their eyes isn't asked for any more.
  if (wasOpen && (status !== before || sums.total !== order.total)) await giveUpPayments(db, id)
  if (status !== before && isIn(status, 'calledOff')) await forgetOrder(db, { id, ...order })
  if (side === 'mall' && isOver(status) && !isOver(before))
    await countUp(db, [
      { shopId: order.buyerId, endedPurchases: 1 },
      ...(order.distributed ? [{ shopId: order.sellerId, endedDistributions: 1 }] : []),
    ])
}

/** Whoever sold a parcel for its company works on it too, as long as they belong to the staff. */
async function sellersOf(db: Db, { supplierId, staffId }: Parcel) {
  if (!staffId || staffId === supplierId) return [supplierId]
  const staff = await db.$count(account, and(eq(account.id, staffId), isStaffOf(supplierId)))
  return staff ? [supplierId, staffId] : [supplierId]
}

/**
 * Tells somebody what became of a parcel; nobody of what they did themselves. What its supplier hears,
 * the staff who sold it hear as well.
 */
export async function notifyOf(
  db: Db,
  order: Order,
  items: Item[],
  parcel: Parcel,
  userId: string,
  title: string,
  open?: string,
) {
  const [first, ...others] = items.filter(({ parcelId }) => parcelId === parcel.id)
  if (!first || !userId || order.buyerId === parcel.supplierId) return
  const message = `${first.name}${others.length ? `等${others.length + 1}种商品` : ''}`
  const about = { orderId: order.id, buyerName: order.buyerName, image: first.image, open }
  const whom = userId === parcel.supplierId ? await sellersOf(db, parcel) : [userId]
  for (const one of whom) await notify(db, one, 'order', title, { message, ...about })
}

/** Tells whoever sells in an order what its buyer did. */
export async function tellSellers(db: Db, order: Order, title: string) {
  const items = await itemsOf(db, order.id)
  for (const parcel of await parcelsOf(db, order.id))
    await notifyOf(db, order, items, parcel, parcel.supplierId, title)
}

/** Tells the buyer what the seller of a parcel did. */
export const tellBuyer = async (db: Db, order: Order, parcel: Parcel, title: string) =>
  notifyOf(db, order, await itemsOf(db, order.id), parcel, order.buyerId, title)

export const tellSeller = async (db: Db, order: Order, parcel: Parcel, title: string) =>
  notifyOf(db, order, await itemsOf(db, order.id), parcel, parcel.supplierId, title)

/** Tells both sides what became of a parcel without them, in words of their own where these differ. */
export async function tellBoth(
  db: Db,
  order: Order,
  parcel: Parcel,
  buyer: string,
  seller = buyer,
) {
  await tellBuyer(db, order, parcel, buyer)
  await tellSeller(db, order, parcel, seller)
}

/**
 * Tells the sellers, once, that a buyer means to settle an order with them: nobody else would. On the mall an
 * order is made when its checkout opens, and many leave that again.
 */
export async function tellToSettle(db: Db, order: Order) {
  if (!order.offline || order.sellersTold) return
  await db.update(shopOrder).set({ sellersTold: true }).where(eq(shopOrder.id, order.id))
  await tellSellers(db, order, '您有新订单，买家选择线下支付')
}
