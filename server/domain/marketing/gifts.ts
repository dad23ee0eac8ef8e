import { randomInt } from 'node:crypto'
import { and, eq, gt, sql } from 'drizzle-orm'
import type { BlindBoxPrize } from '@contract/families/couponApi'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { day, endOfToday, momentOf, now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { blindBox, takenGift, shop, shopCoupon, userCoupon } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { sellerOf } from '../products/products'

const collectedFor = 30 * day

type Worth = Pick<
  typeof userCoupon.$inferSelect,
  'shopId' | 'amount' | 'minCondition' | 'startTime' | 'endTime'
> &
  Partial<Pick<typeof userCoupon.$inferSelect, 'type' | 'maxAmount' | 'paid'>>

/** The one way in which coupons come to people: an amount off unless it says otherwise. */
export async function giveCoupon(db: Db, userId: string, worth: Worth, num = 1) {
  const { shopId, type = 'amount', amount, minCondition, maxAmount, paid } = worth
  const { startTime, endTime } = worth
  const coupon = { shopId, type, amount, minCondition, maxAmount, paid, startTime, endTime }
  const rows = Array.from({ length: num }, () => {
    const id = newId()
    return { ...coupon, id, userId, code: id.slice(-10), createTime: now() }
  })
  if (num) await db.insert(userCoupon).values(rows)
}

/** Notes that somebody takes a gift; false where they have had it. */
export async function takeOnce(db: Db, giftId: string, userId: string) {
  const taken = { giftId, userId, time: now() }
  return (await db.insert(takenGift).values(taken).onConflictDoNothing().returning()).length > 0
}
export const hasTaken = async (db: Db, giftId: string, userId: string) =>
  (await db.$count(takenGift, and(eq(takenGift.giftId, giftId), eq(takenGift.userId, userId)))) > 0

/** From the first to the last day that a form names. */
export function periodOf(startTime = '', endTime = '') {
  if (!startTime || !endTime) return refuse('请先选择日期')
  const period = { startTime: momentOf(startTime), endTime: momentOf(endTime) }
  if (period.endTime <= period.startTime || period.endTime <= now()) refuse('请选择正确的活动日期')
  return period
}

/** A coupon from a shop's front: one a person, while there are any and the shop gives them out. */
export async function collectCoupon(db: Db, caller: Caller, couponId: string) {
  const [coupon] = await db
    .update(shopCoupon)
    .set({ surplus: sql`${shopCoupon.surplus} - 1` })
    .where(and(eq(shopCoupon.id, couponId), gt(shopCoupon.surplus, 0)))
    .returning()
  if (!coupon) return refuse('优惠券已被领完')
  const { shopId, amount, minCondition } = coupon
  if (shopId === caller.shopId) refuse('不能领取自己店铺的优惠券')
  // A front that was opened before may still show them.
  const isGiving = and(eq(shop.userId, shopId), shop.openCoupon)
  if (!(await db.$count(shop, isGiving))) refuse('该店铺已停止发放优惠券')
  if (!(await takeOnce(db, couponId, caller.userId))) refuse('您已领取过该优惠券')
  const endTime = new Date(+now() + collectedFor)
  await giveCoupon(db, caller.userId, { shopId, amount, minCondition, startTime: now(), endTime })
}

/** The six boxes of a shop's raffle as long as it goes on; it ends with the first of its coupons. */
async function openBoxes(db: Db, id: string) {
  const [settings] = await db
    .select()
    .from(shop)
    .where(eq(shop.userId, sellerOf(id)))
  const { userId: shopId, openBlindBox } = found(settings, '店铺不存在')
  const boxes = await db.select().from(blindBox).where(eq(blindBox.shopId, shopId))
  const isOver = boxes.some(({ endTime }) => endTime && endTime <= now())
  return { shopId, isOver, boxes: openBlindBox && !isOver ? boxes : [] }
}

/** Somebody has nothing to draw in a shop, or nothing more. */
export async function hasDrawn(db: Db, userId: string, id: string) {
  const { shopId, boxes } = await openBoxes(db, id)
  return !boxes.length || (await hasTaken(db, shopId, userId))
}

/** Opens one of a shop's six boxes at random, once a person. */
export async function drawBlindBox(db: Db, caller: Caller, id: string): Promise<BlindBoxPrize> {
  const { shopId, isOver, boxes } = await openBoxes(db, id)
  if (isOver) refuse('该店铺的抽奖活动已结束')
  if (!boxes.length) refuse('该店铺暂无抽奖活动')
  if (shopId === caller.shopId) refuse('不能参加自己店铺的抽奖')
  if (!(await takeOnce(db, shopId, caller.userId))) refuse('您已参加过该店铺的抽奖')

  let place = randomInt(sum(boxes, ({ num }) => num))
  const drawn = boxes.find((box) => (place -= box.num) < 0)!
  const { type, amount, minCondition } = drawn
  if (type !== '3') {
    const startTime = drawn.startTime ?? now()
    const endTime = drawn.endTime ?? endOfToday()
    await giveCoupon(db, caller.userId, { shopId, amount, minCondition, startTime, endTime })
  }
  return { type, coupAmount: yuan(amount), minCondition: yuan(minCondition) }
}
