import { and, eq } from 'drizzle-orm'
import { couponEffect, couponRefusals, couponState } from '@contract/rules/coupon'
import { goodsCharged } from '@contract/rules/orderMoney'
import { needs } from '@contract/rules/needs'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { address, mallPackage, userCoupon } from '../../db/schema'
import { refuse } from '../../refusal'
import { addressOf, usualAddress } from '../addresses/addresses'
import { freightTo } from './freight'
import {
  addUp,
  checkStep,
  itemsOf,
  orderOfBuyer,
  orderOfSupplier,
  packagesOf,
  stepOrder,
  type Order,
} from './order'

type Address = typeof address.$inferSelect

async function chargeFreight(db: Db, order: Order) {
  const items = await itemsOf(db, order.id)
  for (const pack of await packagesOf(db, order.id)) {
    if (pack.freightFixed) continue
    const goods = items.filter(({ packageId }) => packageId === pack.id)
    const freight = await freightTo(db, pack.supplierId, order.provinceId, goods)
    await db.update(mallPackage).set({ freight }).where(eq(mallPackage.id, pack.id))
  }
  await addUp(db, order.id)
}

/** Writes a copy of an address into an unpaid order, and the freight there. */
export async function sendTo(db: Db, order: Order, to: Address) {
  const changed = await stepOrder(db, order, 'prepare', {
    receivingId: to.id,
    receivingName: to.name,
    receivingPhone: to.phone,
    receivingAddress: to.allAddress,
    provinceId: to.province,
  })
  await chargeFreight(db, changed)
}

/** Answers whether the default address was put on an order that had none. */
export async function useDefaultAddress(db: Db, caller: Caller, orderId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  if (order.receivingId || order.status !== '1') return false
  const usual = await usualAddress(db, caller.userId)
  if (usual) await sendTo(db, order, usual)
  return !!usual
}

export async function chooseAddress(db: Db, caller: Caller, orderId: string, addressId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  await sendTo(db, order, await addressOf(db, caller.userId, addressId))
}

/** The holder may use it again; the order's amounts stay as they were. */
export const returnCoupon = (db: Db, order: Order) =>
  db
    .update(userCoupon)
    .set({ state: '1', orderId: '' })
    .where(and(eq(userCoupon.id, order.couponId), eq(userCoupon.orderId, order.id)))

async function takeCouponOff(db: Db, order: Order) {
  if (!order.couponId) return
  await returnCoupon(db, order)
  await db.update(mallPackage).set({ coupon: 0 }).where(eq(mallPackage.orderId, order.id))
}

export async function applyCoupon(db: Db, caller: Caller, orderId: string, couponId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  checkStep('prepare', order.status)
  await takeCouponOff(db, order)
  const [coupon] = await db
    .select()
    .from(userCoupon)
    .where(and(eq(userCoupon.id, couponId), eq(userCoupon.userId, caller.userId)))
    .for('update')
  if (!coupon) return refuse(couponRefusals.used)
  if (coupon.orderId) refuse('该优惠券已用于另一笔待付款订单')
  const pack = (await packagesOf(db, orderId)).find(
    ({ supplierId }) => supplierId === coupon.shopId,
  )
  if (!pack) return refuse('该优惠券不适用于此店铺的商品')
  const charged = goodsCharged(pack)
  const state = couponState(coupon, charged, now())
  if (state !== 'usable') refuse(couponRefusals[state])
  await db.update(userCoupon).set({ orderId }).where(eq(userCoupon.id, couponId))
  await db
    .update(mallPackage)
    .set({ coupon: couponEffect(coupon, charged) })
    .where(eq(mallPackage.id, pack.id))
  await stepOrder(db, order, 'prepare', { couponId })
  await addUp(db, orderId)
}

export async function cancelCoupon(db: Db, caller: Caller, orderId: string) {
  const order = await orderOfBuyer(db, caller, orderId)
  const changed = await stepOrder(db, order, 'prepare', { couponId: '' })
  await takeCouponOff(db, { ...changed, couponId: order.couponId })
  await addUp(db, orderId)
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
  const { order, packages } = await orderOfSupplier(db, caller, orderId)
  await stepOrder(db, order, 'changePrice', { priceChanged: true })
  for (const pack of packages)
    await db
      .update(mallPackage)
      .set({
        ...(goodsPrice === undefined ? {} : { newPrice: goodsPrice + pack.coupon }),
        ...(freight === undefined ? {} : { freight, freightFixed: true }),
      })
      .where(eq(mallPackage.id, pack.id))
  await addUp(db, orderId)
}
