import { and, eq, inArray } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { OfferedCoupon } from '@contract/families/couponApi'
import { couponRefusals, giftSteps, type HeldState } from '@contract/rules/coupon'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, userCoupon } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { takeStep, type Machine } from '../steps'
import { couponRecord } from './coupons'
import { giveCoupon } from './gifts'

type Coupon = typeof userCoupon.$inferSelect

const machine: Machine<HeldState> = {
  table: userCoupon,
  steps: giftSteps,
  stands: {
    held: '该优惠券没有在赠送',
    used: couponRefusals.used,
    giving: '该优惠券正在赠送中',
    given: '该优惠券已被好友领取',
  },
}

async function ownCoupon(db: Db, userId: string, id: string) {
  const [coupon] = await db
    .select()
    .from(userCoupon)
    .where(and(eq(userCoupon.id, id), eq(userCoupon.userId, userId)))
    .for('update')
  return coupon ?? refuse('优惠券不存在')
}

/** Whoever gets the link may take it from now on. */
export async function offerToFriend(db: Db, userId: string, id: string) {
  const coupon = await ownCoupon(db, userId, id)
  if (coupon.orderId) refuse('该优惠券已用于待付款订单，不能赠送')
  if (coupon.endTime <= now()) refuse(couponRefusals.over)
  await takeStep(db, machine, [coupon], 'give')
}

/** The card that a friend got leads to nothing any more, also once the coupon is offered to somebody else. */
export const keepForMyself = async (db: Db, userId: string, id: string) =>
  takeStep(db, machine, [await ownCoupon(db, userId, id)], 'keep', { id: newId() })

/** Why somebody can't take it; "" when they can. */
function hindrance({ userId, shopId, takenBy, state, endTime }: Coupon, caller: Caller) {
  if (takenBy === caller.userId) return 'taken'
  if (state === 'given') return '来晚了，优惠券已被领取'
  if (userId === caller.userId) return '这是您赠送的优惠券，请等待好友领取'
  if (shopId === caller.shopId) return '不能领取自己店铺的优惠券'
  return endTime <= now() ? couponRefusals.over : ''
}

/** A link shows a coupon only once its holder has offered it. */
const onOffer = (id: string) =>
  and(eq(userCoupon.id, id), inArray(userCoupon.state, ['giving', 'given']))
const takenBack = () => refuse('好友已取消赠送')

export async function friendsOffer(db: Db, caller: Caller, id: string): Promise<OfferedCoupon> {
  const shop = alias(account, 'seller')
  const [row] = await db
    .select({ coupon: userCoupon, giver: account.name, name: shop.name, head: shop.head })
    .from(userCoupon)
    .innerJoin(account, eq(account.id, userCoupon.userId))
    .innerJoin(shop, eq(shop.id, userCoupon.shopId))
    .where(onOffer(id))
  const { coupon, giver, ...seller } = row ?? takenBack()
  return { coupon: couponRecord(coupon, seller), num: 1, giver, state: hindrance(coupon, caller) }
}

/** The friend gets a coupon of their own; the giver keeps a note of it. */
export async function takeFromFriend(db: Db, caller: Caller, id: string) {
  const [found] = await db.select().from(userCoupon).where(onOffer(id)).for('update')
  const coupon = found ?? takenBack()
  const fault = hindrance(coupon, caller)
  if (fault) refuse(fault === 'taken' ? '您已领取过该优惠券' : fault)
  await takeStep(db, machine, [coupon], 'take', { takenBy: caller.userId })
  await giveCoupon(db, caller.userId, coupon)
}
