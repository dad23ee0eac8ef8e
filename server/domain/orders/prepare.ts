import { and, desc, eq } from 'drizzle-orm'
import { couponEffect, goodsCharged } from '@contract/rules/orderMoney'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { address, addressChange, mallOrder, mallPackage, userCoupon } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { addressOf, usualAddress } from '../addresses'
import { freightTo } from '../freight'
import { namesOfRegion } from '../regions'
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
  if (!coupon || coupon.state !== '1') return refuse('优惠券已使用或已失效')
  if (coupon.orderId) refuse('该优惠券已用于另一笔待付款订单')
  if (coupon.startTime > now()) refuse('优惠券尚未到使用时间')
  if (coupon.endTime <= now()) refuse('优惠券已过期')
  const pack = (await packagesOf(db, orderId)).find(
    ({ supplierId }) => supplierId === coupon.shopId,
  )
  if (!pack) return refuse('该优惠券不适用于此店铺的商品')
  const off = couponEffect(coupon, goodsCharged(pack)) ?? refuse('未达到优惠券使用条件')
  if (!off) refuse('该订单无需使用优惠券')
  await db.update(userCoupon).set({ orderId }).where(eq(userCoupon.id, couponId))
  await db.update(mallPackage).set({ coupon: off }).where(eq(mallPackage.id, pack.id))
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
  if (goodsPrice === undefined && freight === undefined) refuse('必须填写价格或运费的其中一项')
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

export async function latestAddressChange(db: Db, orderId: string) {
  const [row] = await db
    .select()
    .from(addressChange)
    .where(eq(addressChange.orderId, orderId))
    .orderBy(desc(addressChange.id))
    .limit(1)
  return row
}

/** The buyer of a paid order asks its seller for another address. */
export async function askForAddress(
  db: Db,
  caller: Caller,
  orderId: string,
  to: { provinceId: string; cityId: string; regionId: string; address: string },
) {
  const order = await orderOfBuyer(db, caller, orderId)
  if (order.kind === '2') refuse('分销订单暂不支持修改')
  checkStep('askAddress', order.status)
  if ((await latestAddressChange(db, orderId))?.state === '1')
    refuse('已提交过申请，请等待卖家处理')
  const names = namesOfRegion(to.provinceId, to.cityId, to.regionId)
  if (!names.length) refuse('请先选择新地址')
  await db.insert(addressChange).values({
    id: newId(),
    orderId,
    address: `${names.join('')} ${to.address.trim()}`,
    provinceId: to.provinceId,
    createTime: now(),
  })
}

export async function answerAddressChange(
  db: Db,
  caller: Caller,
  { orderId, id, state }: { orderId: string; id: string; state: '2' | '3' },
) {
  const { order } = await orderOfSupplier(db, caller, orderId)
  checkStep('answerAddress', order.status)
  const [answered] = await db
    .update(addressChange)
    .set({ state })
    .where(
      and(
        eq(addressChange.id, id),
        eq(addressChange.orderId, orderId),
        eq(addressChange.state, '1'),
      ),
    )
    .returning()
  const { address: receivingAddress, provinceId } = found(answered, '该申请已处理')
  // Paid is paid: the freight stays.
  if (state === '2')
    await db
      .update(mallOrder)
      .set({ receivingAddress, provinceId })
      .where(eq(mallOrder.id, orderId))
}

/** Goods that won't be sent need no other address. */
export const dropAddressChanges = (db: Db, orderId: string) =>
  db
    .update(addressChange)
    .set({ state: '3' })
    .where(and(eq(addressChange.orderId, orderId), eq(addressChange.state, '1')))
