import {
  and,
  desc,
  eq,
  exists,
  gt,
  inArray,
  isNotNull,
  isNull,
  lt,
  ne,
  not,
  notInArray,
  or,
  sql,
} from 'drizzle-orm'
import { daysToClaim, afterSaleSteps, openCases } from '@contract/rules/afterSale'
import { secondsToPay } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { parcelTotal } from '@contract/rules/orderMoney'
import { isIn, orderStages, statesIn } from '@contract/rules/orderStages'
import { ago, day, dayText, now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf, isOneOf } from '../../db/lists'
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
  followParcels,
  hiddenMark,
  isOpenTo,
  itemsOf,
  lockedOrder,
  notifyOf,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  sends,
  statesBefore,
  stepParcels,
  tellSellers,
  type Order,
  type Parcel,
} from './order'
import { countUp, type Change } from '../figures'
import { stepAll } from '../steps'
import { returnCoupon } from './prepare'
import { closeParcels, refundItems, restock } from './refund'
import { madeByBuyer } from './stock'

/** Ends an unpaid order; its goods and its coupon are free again. */
async function endUnpaid(db: Db, order: Order, name: 'cancel' | 'expire', reason: string) {
  checkOrder(order, name)
  const parcels = (await parcelsOf(db, order.id)).filter(({ state }) =>
    isOpenTo(order, name, state),
  )
  await stepParcels(db, order, parcels, name, { reason, closeTime: now() })
  await restock(db, order, await itemsOf(db, order.id))
  if (order.couponId) await returnCoupon(db, order)
  await followParcels(db, order)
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
  if (order.offline && isOpenTo(order, 'callOff')) return callOffByBuyer(db, order, reason)
  await endUnpaid(db, order, 'cancel', reason)
  if (order.sellersTold) await tellSellers(db, order, '买家已取消订单')
}

const unsentParcels = async (db: Db, { id }: Order) =>
  (await parcelsOf(db, id)).filter(({ state }) => isIn(state, 'unsent'))

/** What buyer and seller have settled between themselves is theirs to settle again: both read the sum. */
async function tellOfUnsent(db: Db, order: Order, parcels: Parcel[], title: string) {
  const items = await itemsOf(db, order.id)
  for (const parcel of parcels) {
    const text = `${title}，线下已付的￥${yuan(parcelTotal(parcel))}请双方自行结清`
    for (const userId of [order.buyerId, parcel.supplierId])
      await notifyOf(db, order, items, parcel, userId, text)
  }
}

/** Ends what was paid outside the app and never sent. A wish for that money ends unanswered. */
async function callOff(db: Db, order: Order, reason: string) {
  const parcels = await unsentParcels(db, order)
  const ids = idsOf(parcels)
  const machine = { table: afterSale, steps: afterSaleSteps }
  await stepAll(db, machine, inArray(afterSale.parcelId, ids), 'withdraw', { endTime: now() })
  await db
    .update(orderItem)
    .set({ caseState: 'withdrawn' })
    .where(and(inArray(orderItem.parcelId, ids), eq(orderItem.caseState, 'open')))
  for (const parcel of parcels) {
    const items = await itemsOf(db, order.id)
    const left = items.filter(({ parcelId, restocked }) => parcelId === parcel.id && !restocked)
    await refundItems(db, order, parcel, left, { reason })
  }
  const ended = (await parcelsOf(db, order.id)).filter(({ id }) => ids.includes(id))
  // Nobody has refunded it.
  if (order.side === 'album') await stepParcels(db, order, ended, 'closeBySeller')
  await followParcels(db, order)
  return ended
}

export const callOffByBuyer = async (db: Db, order: Order, reason: string) =>
  tellOfUnsent(db, order, await callOff(db, order, reason), '买家已取消订单')

/**
 * The supplier won't send its part of an order. What was paid for it, and not given back before, goes
 * back the way it came; the order is closed with its last parcel.
 */
export async function closeBySeller(
  db: Db,
  caller: Caller,
  orderId: string,
  reason: string,
  seen?: string,
) {
  const { order, parcels } = await orderOfSupplier(db, caller, orderId)
  for (const { state } of parcels) checkSeen(state, seen)
  const items = await itemsOf(db, orderId)
  for (const parcel of parcels) {
    const left = items.filter(({ parcelId, restocked }) => parcelId === parcel.id && !restocked)
    let money = ''
    if (isIn(parcel.state, 'unsent')) {
      const { said } = await refundItems(db, order, parcel, left, { reason })
      if (order.offline) {
        await tellOfUnsent(db, order, [parcel], '商家已关闭订单')
        continue
      }
      money = said && `，${said}`
    } else {
      await closeParcels(db, order, [parcel], reason)
      await restock(db, order, left)
    }
    await notifyOf(db, order, items, parcel, order.buyerId, `商家已关闭订单${money}`)
  }
  await followParcels(db, order)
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
    const { id, side, sellersTold, buyerId } = order
    if (!(await tx.$count(shopOrder, and(eq(shopOrder.id, id), overdue)))) return
    await endUnpaid(tx, order, 'expire', '超时未付款')
    if (side === 'mall' && !sellersTold) return
    const items = await itemsOf(tx, id)
    for (const parcel of await parcelsOf(tx, id))
      for (const userId of [buyerId, parcel.supplierId])
        await notifyOf(tx, order, items, parcel, userId, `订单${daysToSettle}天未付款，已自动关闭`)
  })
}

/** An order that was paid outside the app closes after such a silence, and says so a week before. */
const daysToSend = 30
const daysAnnounced = 7

/** Ends orders that buyer and seller have settled between themselves, and of which nothing was ever sent. */
export async function closeUnsentOrders(db: Db) {
  const due = await db
    .selectDistinct({ id: shopOrder.id })
    .from(orderParcel)
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(
      and(
        isOneOf(orderParcel.state, statesIn(orderStages, 'unsent')),
        shopOrder.offline,
        madeByBuyer,
        lt(shopOrder.changeTime, ago((daysToSend - daysAnnounced) * day)),
        or(
          isNull(orderParcel.remindTime),
          lt(orderParcel.remindTime, now()),
          // Something was said since then.
          lt(
            orderParcel.remindTime,
            sql`${shopOrder.changeTime} + ${sql.raw(`${daysAnnounced}`)} * interval '1 day'`,
          ),
        ),
      ),
    )
    .limit(500)
  await eachOrder(db, due, async (tx, order) => {
    const parcels = await unsentParcels(tx, order)
    const end = parcels[0]?.remindTime
    const isAnnounced = !!end && +end - daysAnnounced * day >= +order.changeTime
    if (!parcels.length || (isAnnounced && end > now())) return
    if (isAnnounced) {
      const ended = await callOff(tx, order, '超时未发货')
      return tellOfUnsent(tx, order, ended, `订单${daysToSend}天未发货，已自动关闭`)
    }
    const remindTime = new Date(+now() + daysAnnounced * day)
    await tx
      .update(orderParcel)
      .set({ remindTime })
      .where(inArray(orderParcel.id, idsOf(parcels)))
    await tellOfUnsent(tx, order, parcels, `订单未发货，将于${dayText(remindTime)}自动关闭`)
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
    .where(and(eq(orderItem.parcelId, orderParcel.id), eq(orderItem.caseState, 'none')))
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
