/*
 * Stores and reads two coupon settings of a shop: its blind boxes and the coupons in three front
 * slots. Blind boxes are replaced as a whole. Front coupons are changed slot by slot, because the
 * id of each ties it to those already collected. Reading turns rows into the texts that the
 * settings pages expect, with fallbacks where nothing was saved.
 */
import { and, asc, count, eq } from 'drizzle-orm'
import type { BlindBoxRow, BlindBoxSetting } from '@contract/families/couponApi'
import type { HomeCouponSetting } from '@contract/families/shoppingMall/marketing'
import { boxKinds, validityKinds } from '@contract/rules/coupon'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { blindBox, takenGift, shop, shopCoupon } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { periodOf } from './gifts'

/**
 * A box without a start time is valid on the day it is won; setBlindBoxes leaves the period out
 * for that kind.
 */
const boxRow = (row: typeof blindBox.$inferSelect): BlindBoxRow => ({
  timeType: row.startTime ? validityKinds.period : validityKinds.thatDay,
  startTime: timeText(row.startTime),
  endTime: timeText(row.endTime),
  num: String(row.num),
  minCondition: yuan(row.minCondition),
  coupAmount: yuan(row.amount),
})

const boxesOf = (db: Db, shopId: string) =>
  db.select().from(blindBox).where(eq(blindBox.shopId, shopId)).orderBy(asc(blindBox.id))

export async function blindBoxSetting(db: Db, shopId: string): Promise<BlindBoxSetting> {
  const rows = await boxesOf(db, shopId)
  const ofType = (type: string) => rows.filter((row) => row.type === type)
  // An empty text means that no boxes were ever set up, whereas "0" means a set without empty
  // ones.
  return {
    conditionList: ofType('2').map(boxRow),
    unconditionalList: ofType('1').map(boxRow),
    emptyBox: rows.length ? String(sum(ofType('3'), ({ num }) => num)) : '',
  }
}

interface BoxWish {
  type: '1' | '2' | '3'
  num: number
  coupAmount?: number
  minCondition?: number
  timeType?: '1' | '2'
  startTime?: string
  endTime?: string
}

/** All six boxes at once, in place of those before. */
export async function setBlindBoxes(db: Db, shopId: string, wishes: BoxWish[]) {
  if (sum(wishes, ({ num }) => num) !== 6) refuse('盲盒数需要为6')
  const rows = wishes.flatMap(
    ({ type, num, coupAmount: amount = 0, minCondition = 0, ...wish }) => {
      // A kind with no boxes drops out before its amount is checked, so its fields may stay blank.
      // Since the numbers add up to 6, at least one row remains for the insert.
      if (!num) return []
      const box = { id: newId(), shopId, type, num }
      if (type === boxKinds.empty) return box
      if (!amount) refuse('请输入优惠券金额')
      if (type === boxKinds.fromAmount && !minCondition) refuse('请输入满减金额')
      const period =
        wish.timeType === validityKinds.period ? periodOf(wish.startTime, wish.endTime) : {}
      return {
        ...box,
        amount,
        minCondition: type === boxKinds.fromAmount ? minCondition : 0,
        ...period,
      }
    },
  )
  // Deleting comes after all checks, so a refused wish leaves the former boxes in place.
  await db.delete(blindBox).where(eq(blindBox.shopId, shopId))
  await db.insert(blindBox).values(rows)
}

export const hasBlindBoxes = async (db: Db, shopId: string) =>
  (await db.$count(blindBox, eq(blindBox.shopId, shopId))) > 0

const slots = ['A', 'B', 'C'] as const
type Slot = (typeof slots)[number]

export async function frontCoupons(db: Db, shopId: string) {
  const [front] = await db.select().from(shop).where(eq(shop.userId, shopId))
  const rows = await db.select().from(shopCoupon).where(eq(shopCoupon.shopId, shopId))
  // Each slot yields four fields with its letter in their names, such as totalA. A slot without a
  // row still yields them, with an empty total and a surplus of "0".
  const inSlots = slots.map((slot) => {
    const row = rows.find((one) => one.slot === slot)
    return {
      [`minCondition${slot}`]: yuan(row?.minCondition),
      [`coupAmount${slot}`]: yuan(row?.amount),
      [`total${slot}`]: String(row?.total ?? ''),
      [`surplus${slot}`]: String(row?.surplus ?? 0),
    }
  })
  const openCoupon = found(front).openCoupon ? '1' : '0'
  return Object.assign({ openCoupon }, ...inSlots) as HomeCouponSetting
}

interface FrontCoupon {
  minCondition?: number
  amount?: number
  total?: number
}

/**
 * Collected coupons stay with their people. A new count is one of all that were ever given; with another
 * worth it is another coupon, for everybody.
 */
export async function setFrontCoupons(db: Db, shopId: string, wishes: Record<Slot, FrontCoupon>) {
  for (const [n, slot] of slots.entries()) {
    const { minCondition = 0, amount = 0, total = 0 } = wishes[slot]
    // A total of 0 needs no amount: that is how a slot is emptied.
    if (total && !amount) refuse(`请输入优惠券${'一二三'[n]}的优惠金额`)
    const own = and(eq(shopCoupon.shopId, shopId), eq(shopCoupon.slot, slot))
    // Whoever collects one meanwhile waits.
    const [before] = await db.select().from(shopCoupon).where(own).for('update')
    const terms = { minCondition, amount, total }
    if (!before) {
      if (total)
        await db.insert(shopCoupon).values({ ...terms, id: newId(), shopId, slot, surplus: total })
      continue
    }
    // Collected coupons are counted by the id of the front coupon. A new id therefore starts that
    // count at zero, the full total is available again, and people who collected the former one
    // aren't counted against it.
    if (before.amount !== amount || before.minCondition !== minCondition) {
      await db
        .update(shopCoupon)
        .set({ ...terms, id: newId(), surplus: total })
        .where(own)
      continue
    }
    const [collected] = await db
      .select({ num: count() })
      .from(takenGift)
      .where(eq(takenGift.giftId, before.id))
    // With 30 collected, a new total of 100 leaves 70; a new total of 20 leaves 0 and not -10.
    const surplus = Math.max(0, total - collected!.num)
    await db
      .update(shopCoupon)
      .set({ ...terms, surplus })
      .where(own)
  }
}
