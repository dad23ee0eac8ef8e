import { and, eq } from 'drizzle-orm'
import { couponEffect, couponRefusals, couponState } from '@contract/rules/coupon'
import { goodsCharged } from '@contract/rules/orderMoney'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { needs } from '@contract/rules/needs'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { address, orderParcel, shopOrder, userCoupon } from '../../db/schema'
import { refuse } from '../../refusal'
import { addressOf, usualAddress } from '../addresses/addresses'
import { takesMoneyAhead } from '../wallet/ahead'
import { owe } from '../wallet/debts'
import { noteWords } from './album/search'
import { freightFromOwner } from './freight'
import {
  checkOrder,
  followParcels,
  isOpenTo,
  itemsOf,
  lockedOrder,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  stepParcels,
  tellBuyer,
  tellToSettle,
  type Order,
  type Parcel,
} from './order'

type Address = typeof address.$inferSelect

/** The copy of an address that an order keeps. */
export const receiverOf = (to: Address) => ({
  receivingId: to.id,
  receivingName: to.name,
  receivingPhone: to.phone,
  receivingAddress: to.allAddress,
  provinceId: to.province,
  cityId: to.city,
  regionId: to.region,
  street: to.address,
})

const unpaidParcels = async (db: Db, order: Order) =>
  (await parcelsOf(db, order.id)).filter(({ state }) => isOpenTo(order, 'prepare', state))

/** Writes a copy of an address into an unpaid order, and the freight there. */
async function sendTo(db: Db, order: Order, to: Address) {
  checkOrder(order, 'prepare')
  await db.update(shopOrder).set(receiverOf(to)).where(eq(shopOrder.id, order.id))
  const items = await itemsOf(db, order.id)
  // A bill costs what its seller has written.
  const isRuled = order.side === 'mall' || order.byBuyer
  for (const { id, supplierId, freight, freightFixed } of await unpaidParcels(db, order)) {
    if (freightFixed || !isRuled) continue
    const goods = items.filter(({ parcelId }) => parcelId === id)
    const ruled = await freightFromOwner(db, supplierId, to.province, goods)
    await db
      .update(orderParcel)
      .set({ freight: ruled ?? freight })
      .where(eq(orderParcel.id, id))
  }
  if (order.side === 'album') await noteWords(db, order.id)
  await followParcels(db, order)
}

/** Answers whether the default address was put on an order that had none. */
export async function useDefaultAddress(db: Db, caller: Caller, orderId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  if (order.receivingId || !isOpenTo(order, 'prepare')) return false
  const usual = await usualAddress(db, caller.userId)
  if (usual) await sendTo(db, order, usual)
  return !!usual
}

export async function chooseAddress(db: Db, caller: Caller, orderId: string, addressId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  await sendTo(db, order, await addressOf(db, caller.userId, addressId))
}

/** Orders that still wait for their payment go where an address says since it was corrected. */
export async function followAddress(db: Db, caller: Caller, addressId: string) {
  const to = await addressOf(db, caller.userId, addressId)
  const waiting = await db
    .select({ id: shopOrder.id })
    .from(shopOrder)
    .where(
      and(
        eq(shopOrder.buyerId, caller.userId),
        eq(shopOrder.status, 'unpaid'),
        eq(shopOrder.receivingId, addressId),
      ),
    )
    .orderBy(shopOrder.id)
  for (const { id } of waiting) {
    const order = await lockedOrder(db, id)
    const isSent = (await parcelsOf(db, id)).some(({ deliveryTime }) => deliveryTime)
    if (isOpenTo(order, 'prepare') && !isSent) await sendTo(db, order, to)
  }
}

/** The buyer settles an order with its sellers; without a new remark an earlier one stays. */
export async function settleOutside(db: Db, caller: Caller, orderId: string, remark: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkOrder(order, 'prepare')
  if (remark) await db.update(shopOrder).set({ remark }).where(eq(shopOrder.id, orderId))
  await tellToSettle(db, order)
}

/**
 * The holder may use it again; the order's amounts stay as they were. One that was paid for is paid back where its
 * shop has nothing to sell for it any more.
 */
export async function returnCoupon(db: Db, order: Order) {
  const [coupon] = await db
    .update(userCoupon)
    .set({ state: 'held', orderId: '' })
    .where(and(eq(userCoupon.id, order.couponId), eq(userCoupon.orderId, order.id)))
    .returning()
  if (!coupon?.paid || coupon.endTime <= now()) return
  const { id, shopId: from, userId: to, paid: cents } = coupon
  if (await takesMoneyAhead(db, from)) return
  await db.update(userCoupon).set({ endTime: now() }).where(eq(userCoupon.id, id))
  await owe(db, { from, to, cents }, 'paidCoupon', order.id)
}

async function takeCouponOff(db: Db, order: Order) {
  if (!order.couponId) return
  await returnCoupon(db, order)
  await db.update(orderParcel).set({ coupon: 0 }).where(eq(orderParcel.orderId, order.id))
}

export async function applyCoupon(db: Db, caller: Caller, orderId: string, couponId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkOrder(order, 'prepare')
  await takeCouponOff(db, order)
  const [coupon] = await db
    .select()
    .from(userCoupon)
    .where(and(eq(userCoupon.id, couponId), eq(userCoupon.userId, caller.userId)))
    .for('update')
  if (!coupon) return refuse(couponRefusals.used)
  if (coupon.orderId) refuse('该优惠券已用于另一笔待付款订单')
  // An album's order changes until it is paid, and takes none.
  const parcel = (await unpaidParcels(db, order)).find(
    ({ supplierId, side }) => side === 'mall' && supplierId === coupon.shopId,
  )
  if (!parcel) return refuse('该优惠券不适用于此店铺的商品')
  const charged = goodsCharged(parcel)
  const state = couponState(coupon, charged, now())
  if (state !== 'usable') refuse(couponRefusals[state])
  await db.update(userCoupon).set({ orderId }).where(eq(userCoupon.id, couponId))
  await db
    .update(orderParcel)
    .set({ coupon: couponEffect(coupon, charged) })
    .where(eq(orderParcel.id, parcel.id))
  await db.update(shopOrder).set({ couponId }).where(eq(shopOrder.id, orderId))
  await followParcels(db, order)
}

export async function cancelCoupon(db: Db, caller: Caller, orderId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkOrder(order, 'prepare')
  await takeCouponOff(db, order)
  await db.update(shopOrder).set({ couponId: '' }).where(eq(shopOrder.id, orderId))
  await followParcels(db, order)
}

interface NewAmounts {
  goodsPrice?: number
  freight?: number
}

/**
 * The seller's new price takes the place of what the goods cost after the coupon, because that is
 * the amount which the seller was shown; a missing amount stays.
 */
export async function changeAmounts(
  db: Db,
  caller: Caller,
  orderId: string,
  { goodsPrice, freight }: NewAmounts,
) {
  if (goodsPrice === undefined && freight === undefined) refuse(needs.newPrice.any)
  const { order, parcels } = await orderOfSupplier(db, caller, orderId)
  for (const parcel of parcels)
    await stepParcels(db, order, [parcel], 'changePrice', {
      ...(goodsPrice === undefined
        ? {}
        : { newPrice: goodsPrice + parcel.coupon, priced: parcel.goods }),
      ...(freight === undefined ? {} : { freight, freightFixed: true }),
    })
  await db.update(shopOrder).set({ priceChanged: true }).where(eq(shopOrder.id, orderId))
  await followParcels(db, order)
  await tellNewTotal(db, order, parcels[0]!)
}

/** A buyer who waits for another price hears of it. `before`: the order as it was. */
export async function tellNewTotal(db: Db, before: Order, parcel: Parcel) {
  const { total } = await lockedOrder(db, before.id)
  if (total !== before.total)
    await tellBuyer(db, before, parcel, `卖家已修改订单价格，应付${sumText(yuan(total))}`)
}
