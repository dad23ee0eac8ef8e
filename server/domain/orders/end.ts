import {
  and,
  desc,
  eq,
  exists,
  gt,
  inArray,
  isNotNull,
  lt,
  ne,
  not,
  notInArray,
  or,
} from 'drizzle-orm'
import { daysToClaim, openCases } from '@contract/rules/afterSale'
import { secondsToPay } from '@contract/rules/mallOrder'
import { isOver, orderStages, statesIn } from '@contract/rules/orderStages'
import { ago, day, dayText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import {
  afterSale,
  billLine,
  cartLine,
  freightTemplate,
  orderItem,
  orderParcel,
  shopOrder,
} from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { perhapsPaid } from '../wallet/hearPayment'
import {
  checkOrder,
  checkSeen,
  eachOrder,
  hiddenMark,
  isOpenTo,
  lockedOrder,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  sends,
  statesBefore,
  stepParcels,
  tellBoth,
  tellBuyer,
  tellSeller,
  type Order,
} from './order'
import { countUp, type Change } from '../figures'
import { endParcels } from './refund'
import { madeByBuyer } from './stock'

/** The buyer takes back an order that isn't paid yet, or not in the app. */
export async function cancelByBuyer(db: Db, order: Order, reason = '') {
  const open = (await parcelsOf(db, order.id)).filter(({ state }) => !isOver(state))
  const ended = await endParcels(db, order, open, { by: 'buyer', reason })
  for (const { parcel, said } of ended)
    if (said) await tellBoth(db, order, parcel, `买家已取消订单，${said}`)
    else if (order.sellersTold || order.side === 'album')
      await tellSeller(db, order, parcel, '买家已取消订单')
}

export async function cancelOrder(
  db: Db,
  caller: Caller,
  orderId: string,
  reason: string,
  seen?: string,
) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkSeen(order.status, seen)
  checkOrder(order, order.offline && isOpenTo(order, 'callOff') ? 'callOff' : 'cancel')
  await cancelByBuyer(db, order, reason)
}

/** The supplier won't send its part of an order, which is closed with its last parcel. */
export async function closeBySeller(
  db: Db,
  caller: Caller,
  orderId: string,
  reason: string,
  seen?: string,
) {
  const { order, parcels } = await orderOfSupplier(db, caller, orderId)
  for (const { state } of parcels) checkSeen(state, seen)
  for (const { parcel, said } of await endParcels(db, order, parcels, { by: 'seller', reason })) {
    const title = ['商家已关闭订单', said].filter(Boolean).join('，')
    if (parcel.payTime && order.offline) await tellBoth(db, order, parcel, title)
    else await tellBuyer(db, order, parcel, title)
  }
}

/** After that an order that buyer and seller can settle between themselves closes. */
const daysToSettle = 7

/**
 * Closes orders that nobody has paid in time. Where the two sides settle the money themselves both are
 * told, since each may have waited for the other; whoever left the checkout knows it.
 */
export async function closeUnpaidOrders(db: Db) {
  const inTheApp = and(eq(shopOrder.side, 'mall'), eq(shopOrder.offline, false))!
  const overdue = and(
    isOneOf(shopOrder.status, statesBefore('expire')),
    notInArray(shopOrder.id, perhapsPaid(db, 'order')),
    or(
      and(inTheApp, lt(shopOrder.createTime, ago(secondsToPay * 1000))),
      and(not(inTheApp), madeByBuyer, lt(shopOrder.changeTime, ago(daysToSettle * day))),
    ),
  )
  const due = await db.select({ id: shopOrder.id }).from(shopOrder).where(overdue).limit(500)
  await eachOrder(db, due, async (tx, order) => {
    const { id, side, sellersTold } = order
    if (!(await tx.$count(shopOrder, and(eq(shopOrder.id, id), overdue)))) return
    const open = (await parcelsOf(tx, id)).filter(({ state }) => !isOver(state))
    await endParcels(tx, order, open, { by: 'server', reason: '超时未付款' })
    if (side === 'mall' && !sellersTold) return
    for (const parcel of open)
      await tellBoth(tx, order, parcel, `订单${daysToSettle}天未付款，已自动关闭`)
  })
}

/**
 * Takes an ended order off the list of whoever asks; the other side keeps it. So does the caller on
 * the list of what was sold for others, as a partner who bought in the own shop.
 */
export async function hideOrder(db: Db, caller: Caller, orderId: string) {
  const order = await lockedOrder(db, orderId)
  // Albums clear their orders away themselves, and count them otherwise.
  if (order.side === 'album') refuse('订单不存在')
  const parcels = await parcelsOf(db, orderId)
  const supplied = parcels.filter((row) => sends(caller, row))
  const bought = order.buyerId === caller.userId
  const sold = !bought && !supplied.length
  const distributed = parcels.filter(({ distributorId }) => sold && distributorId === caller.shopId)
  if (!bought && !supplied.length && !distributed.length) refuse('订单不存在')
  const gone: Change[] = []
  if (bought) {
    checkOrder(order, 'hide')
    await db.update(shopOrder).set({ hiddenForBuyer: true }).where(eq(shopOrder.id, orderId))
    if (!order.hiddenForBuyer) gone.push({ shopId: order.buyerId, endedPurchases: -1 })
  }
  const mark = hiddenMark(caller)
  if (supplied.length) {
    await stepParcels(db, order, supplied, 'hide', { [mark]: true })
    if (!supplied[0]![mark]) gone.push({ shopId: caller.userId, endedSales: -1 })
  }
  if (distributed.length) {
    await stepParcels(db, order, distributed, 'hide', { hiddenForDistributor: true })
    if (!distributed[0]!.hiddenForDistributor)
      gone.push({ shopId: caller.shopId, endedDistributions: -1 })
  }
  await countUp(db, gone)
}

/** The last day on which somebody's latest buyer may count on them; nothing once it has passed. */
async function lastClaimDay(db: Db, userId: string) {
  const claims = db
    .select({ id: orderItem.id })
    .from(orderItem)
    .where(and(eq(orderItem.parcelId, orderParcel.id), lt(orderItem.refunded, orderItem.paid)))
  const [last] = await db
    .select({ time: orderParcel.receivingTime })
    .from(orderParcel)
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(
      and(
        eq(orderParcel.supplierId, userId),
        eq(orderParcel.side, 'mall'),
        ne(shopOrder.buyerId, userId),
        gt(orderParcel.receivingTime, ago(daysToClaim * day)),
        exists(claims),
      ),
    )
    .orderBy(desc(orderParcel.receivingTime))
    .limit(1)
  return last?.time && dayText(new Date(+last.time + daysToClaim * day))
}

const isUnpaid = isOneOf(orderParcel.state, statesIn(orderStages, 'unpaid'))

/**
 * Goods that left unpaid, and a bill for which nobody has paid in the app: its seller alone ends it, so that
 * it can hold nobody else.
 */
const isSellers = or(
  and(isUnpaid, isNotNull(orderParcel.deliveryTime)),
  and(not(madeByBuyer), or(isUnpaid, shopOrder.offline)),
)!

onErase('orders', {
  owns: [cartLine, billLine, freightTemplate],
  async tie(db, userId) {
    const [open] = await db
      .select({ id: shopOrder.id })
      .from(shopOrder)
      .innerJoin(orderParcel, eq(orderParcel.orderId, shopOrder.id))
      .where(
        and(
          or(
            and(eq(shopOrder.buyerId, userId), not(isSellers)),
            eq(orderParcel.supplierId, userId),
            eq(orderParcel.distributorId, userId),
          ),
          isOneOf(orderParcel.state, statesIn(orderStages, 'unpaid', 'unsent', 'travelling')),
        ),
      )
      .limit(1)
    const { buyerId, supplierId, state } = afterSale
    const [openCase] = await db
      .select({ id: afterSale.id })
      .from(afterSale)
      .where(and(or(eq(buyerId, userId), eq(supplierId, userId)), inArray(state, openCases)))
      .limit(1)
    if (open || openCase) return '您还有未完成的订单，请处理完后再注销'
    const claimDay = await lastClaimDay(db, userId)
    return claimDay ? `您售出的商品仍可申请售后，请在${claimDay}之后再注销` : ''
  },
  async erase(db, userId) {
    const name = '已注销用户'
    const { buyerId, sellerId } = shopOrder
    await db.update(shopOrder).set({ buyerName: name, buyerHead: '' }).where(eq(buyerId, userId))
    await db.update(shopOrder).set({ sellerName: name, sellerHead: '' }).where(eq(sellerId, userId))
    await db
      .update(orderParcel)
      .set({ supplierName: name })
      .where(eq(orderParcel.supplierId, userId))
    await db
      .update(orderParcel)
      .set({ distributorName: name })
      .where(eq(orderParcel.distributorId, userId))
  },
})

seeds('orders', ['people', 'products', 'addresses'], () => import('./demo'))
