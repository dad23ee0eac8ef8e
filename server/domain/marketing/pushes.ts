/*
 * Lets a shop keep coupon templates, send coupons out from them, and lets people take what was
 * sent. A sending takes its number out of the template's stock and copies the terms, so from then
 * on it lives without the template. A link then leads to shopsOffer, which only shows, and to
 * takeFromShop, which checks again and hands out. The field taken counts people, while num counts
 * coupons; forOne translates between the two. Deleting a sending puts the untaken rest back into
 * stock.
 */
import { and, desc, eq, gt, gte, isNotNull, sql } from 'drizzle-orm'
import type {
  OfferedCoupon,
  PushCouponTemplate,
  ShopPushCoupon,
} from '@contract/families/couponApi'
import {
  couponRefusals,
  pushTargets,
  sentKinds,
  sentStates,
  templateStates,
  type PushTarget,
  type SentKindCode,
} from '@contract/rules/coupon'
import { isMobile } from '@contract/rules/mobile'
import { yuan } from '@contract/rules/money'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import { bare } from '../../db/columns'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, couponPush, couponTemplate, takenGift } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { isPhoneProved, readAccount } from '../accounts/accounts'
import { phonesOf } from '../people/phones'
import { couponRecord } from './coupons'
import { giveCoupon, hasTaken, periodOf, takeOnce } from './gifts'

type Push = typeof couponPush.$inferSelect

/** More than that nobody gives to one person. */
const mostForOne = 100

const worth = ({
  amount,
  minCondition,
  startTime,
  endTime,
}: Pick<Push, 'amount' | 'minCondition' | 'startTime' | 'endTime'>) => ({
  coupAmount: yuan(amount),
  minCondition: yuan(minCondition),
  startTime: timeText(startTime),
  endTime: timeText(endTime),
})

/** The two kinds: without a threshold, and with one. */
const ofKind = (table: typeof couponTemplate | typeof couponPush, kind: SentKindCode) =>
  kind === sentKinds.always ? eq(table.minCondition, 0) : gt(table.minCondition, 0)

export async function templatesOf(
  db: Db,
  shopId: string,
  kind: SentKindCode,
): Promise<PushCouponTemplate[]> {
  const rows = await db
    .select()
    .from(couponTemplate)
    .where(and(eq(couponTemplate.shopId, shopId), ofKind(couponTemplate, kind)))
    .orderBy(desc(couponTemplate.createTime), desc(couponTemplate.id))
  // A left of null means no limit, so such a template is over only when its time is; one with a
  // count is also over at 0.
  return rows.map((row) => ({
    id: row.id,
    shopId,
    ...worth(row),
    state: row.endTime > now() && row.left !== 0 ? templateStates.open : templateStates.over,
  }))
}

interface TemplateWish {
  coupAmount: number
  minCondition?: number
  startTime: string
  endTime: string
  num?: number
}

export async function addTemplates(db: Db, shopId: string, wishes: TemplateWish[]) {
  if (!wishes.length) refuse('请添加优惠券')
  // All wishes are checked before the single insert, so one bad wish stores none of them.
  const rows = wishes.map(({ coupAmount: amount, minCondition, startTime, endTime, num: left }) => {
    if (!amount) refuse('优惠券金额必须大于0')
    const terms = { amount, minCondition, left, ...periodOf(startTime, endTime) }
    return { ...terms, id: newId(), shopId, createTime: now() }
  })
  await db.insert(couponTemplate).values(rows)
}

const ownTemplate = (shopId: string, id: string) =>
  and(eq(couponTemplate.id, id), eq(couponTemplate.shopId, shopId))

/** Coupons that were sent stay. */
export async function deleteTemplate(db: Db, shopId: string, id: string) {
  // The id of another shop's template matches nothing and deletes nothing.
  await db.delete(couponTemplate).where(ownTemplate(shopId, id))
}

interface PushWish {
  id: string
  target: (typeof pushTargets)[PushTarget]
  phone: string
  num: number
}

/** Answers the id by which its link names it. */
export async function sendCoupons(db: Db, shopId: string, wish: PushWish) {
  const { num } = wish
  // The wish carries the code from the contract, the table stores the key, so the key is looked up
  // by its value. The code must be one of those in pushTargets.
  const target = (Object.keys(pushTargets) as PushTarget[]).find(
    (one) => pushTargets[one] === wish.target,
  )!
  const phone = target === 'phone' ? wish.phone.trim() : ''
  if (target === 'phone' && !isMobile(phone)) refuse('请输入正确的手机号')
  // For everybody, num is how many people can take one each; otherwise one person gets all of
  // them, hence the limit.
  if (target !== 'everybody' && num > mostForOne) refuse(`每人最多发放${mostForOne}张`)
  const [own] = await db.select().from(couponTemplate).where(ownTemplate(shopId, wish.id))
  const template = found(own, '优惠券不存在或已被删除')
  if (template.endTime <= now()) refuse(couponRefusals.over)
  if (template.left !== null) {
    // Test and deduction are one statement, so two sendings at once can't bring the stock below 0.
    // With 5 left, a wish for 8 changes no row and is refused.
    const [covered] = await db
      .update(couponTemplate)
      .set({ left: sql`${couponTemplate.left} - ${num}` })
      .where(and(ownTemplate(shopId, wish.id), gte(couponTemplate.left, num)))
      .returning({ id: couponTemplate.id })
    if (!covered) refuse(`该优惠券还可发放${template.left}张`)
  }
  // The sending gets its own copy of the terms, so it outlives the template.
  const { amount, minCondition, startTime, endTime } = template
  const terms = { amount, minCondition, startTime, endTime }
  const id = newId()
  await db
    .insert(couponPush)
    .values({ ...terms, id, shopId, target, phone, num, createTime: now() })
  return id
}

/**
 * Runs once for each row of the outer query and finds the phone of the person who took last.
 * Without a taker it gives "", which pushesOf treats as nobody.
 */
const lastTaker = sql<string>`coalesce((
  select ${account.phone} from ${takenGift} join ${account} on ${account.id} = ${takenGift.userId}
  where ${takenGift.giftId} = ${couponPush}.${bare(couponPush.id)} order by ${takenGift.time} desc limit 1), '')`

export async function pushesOf(
  db: Db,
  shopId: string,
  { kind, limit = 10, offset = 1 }: PageWish & { kind: SentKindCode },
): Promise<ShopPushCoupon[]> {
  const rows = await db
    .select({ push: couponPush, taker: lastTaker })
    .from(couponPush)
    .where(and(eq(couponPush.shopId, shopId), ofKind(couponPush, kind)))
    .orderBy(desc(couponPush.createTime), desc(couponPush.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const shown = await phonesOf(db, shopId)
  return rows.map(({ push, taker }) => {
    const { id, num, target, phone, taken } = push
    // With three takers the last one's number is followed by 等3人; with one it stands alone.
    const others = taken > 1 ? `等${taken}人` : ''
    return {
      id,
      num,
      ...worth(push),
      target: pushTargets[target],
      phone: phone || (target === 'oneOfThem' ? shown(taker) : ''),
      state: taken ? sentStates.taken : sentStates.waiting,
      receivePhone: target === 'everybody' && taker ? shown(taker) + others : '',
    }
  })
}

/**
 * The link of a sending leads to nothing any more. Coupons that were taken stay with their people, the
 * others can be sent out again.
 */
export async function deletePush(db: Db, shopId: string, id: string) {
  // The delete waits for a taking that holds the row's lock, and the returned row then includes it
  // in taken. The rest computed below depends on that.
  const [push] = await db
    .delete(couponPush)
    .where(and(eq(couponPush.id, id), eq(couponPush.shopId, shopId)))
    .returning()
  // An unknown id, or one of another shop, ends here without an error and before any record of
  // takers is removed.
  if (!push) return
  await db.delete(takenGift).where(eq(takenGift.giftId, id))
  // Of 10 for everybody, 4 taken leave 6. Of 5 for one person, either 5 or 0 are left.
  const left = push.num - push.taken * forOne(push)
  // A sending doesn't keep the id of its template, so the stock is found by equal terms. Templates
  // without a limit need nothing back, and where none matches the rest isn't credited.
  const [template] = await db
    .select({ id: couponTemplate.id })
    .from(couponTemplate)
    .where(
      and(
        eq(couponTemplate.shopId, shopId),
        isNotNull(couponTemplate.left),
        // Batches with the same terms are one to everybody.
        eq(couponTemplate.amount, push.amount),
        eq(couponTemplate.minCondition, push.minCondition),
        eq(couponTemplate.startTime, push.startTime),
        eq(couponTemplate.endTime, push.endTime),
      ),
    )
    .limit(1)
  if (template)
    await db
      .update(couponTemplate)
      .set({ left: sql`${couponTemplate.left} + ${left}` })
      .where(eq(couponTemplate.id, template.id))
}

export async function takersOf(
  db: Db,
  shopId: string,
  pushId: string,
  { limit = 100, offset = 1 }: PageWish,
) {
  // The join with the sending also ties it to the shop: for another shop's id the list is empty.
  const rows = await db
    .select({ id: account.id, phone: account.phone, time: takenGift.time })
    .from(takenGift)
    .innerJoin(couponPush, and(eq(couponPush.id, takenGift.giftId), eq(couponPush.shopId, shopId)))
    .innerJoin(account, eq(account.id, takenGift.userId))
    .where(eq(takenGift.giftId, pushId))
    .orderBy(desc(takenGift.time), desc(takenGift.userId))
    .limit(limit)
    .offset((offset - 1) * limit)
  const shown = await phonesOf(db, shopId)
  return rows.map(({ id, phone, time }) => ({
    id,
    phone: shown(phone),
    createTime: timeText(time),
  }))
}

const gone = () => refuse('优惠券已失效')

/** Why somebody can't take what was sent out; "" when they can. */
async function hindrance(db: Db, caller: Caller, push: Push) {
  const { id, shopId, target, phone, num, taken, endTime } = push
  // This comes first, so that somebody who took the coupon still learns that when the rest are
  // gone or its time is over. The word "taken" is a state for the page, which takeFromShop turns
  // into a message.
  if (await hasTaken(db, id, caller.userId)) return 'taken'
  if (shopId === caller.shopId) return '不能领取自己店铺的优惠券'
  // A sending to one person is used up by its first taker, whatever its num.
  if (taken >= (target === 'everybody' ? num : 1)) return '来晚了，优惠券已被领完'
  if (endTime <= now()) return couponRefusals.over
  if (target !== 'phone') return ''
  // Having the right number in the account isn't enough; isPhoneProved must confirm it too.
  if ((await readAccount(db, caller.userId)).phone !== phone)
    return '该优惠券仅限指定手机号的用户领取'
  return (await isPhoneProved(db, caller.userId)) ? '' : '请退出后用短信验证码登录，再领取'
}

/** How many one person gets. */
const forOne = ({ target, num }: Push) => (target === 'everybody' ? 1 : num)

export async function shopsOffer(db: Db, caller: Caller, id: string): Promise<OfferedCoupon> {
  const [row] = await db
    .select({ push: couponPush, name: account.name, head: account.head })
    .from(couponPush)
    .innerJoin(account, eq(account.id, couponPush.shopId))
    .where(eq(couponPush.id, id))
  const { push, ...shop } = row ?? gone()
  // A sending isn't anybody's coupon yet, so the fields that couponRecord needs beyond it are
  // filled in here.
  const held = { type: 'amount', maxAmount: 0, state: 'held', code: '' } as const
  return {
    coupon: couponRecord({ ...push, ...held }, shop),
    num: forOne(push),
    giver: shop.name,
    state: await hindrance(db, caller, push),
  }
}

/** People who come at the same moment take turns, so that no more are taken than there are. */
export async function takeFromShop(db: Db, caller: Caller, id: string) {
  // The lock lasts until the transaction ends, so this must run inside one. Whoever waited reads
  // the new count, which is why taken can be written below as the value read plus 1.
  const [row] = await db.select().from(couponPush).where(eq(couponPush.id, id)).for('update')
  const push = row ?? gone()
  const fault = await hindrance(db, caller, push)
  if (fault) refuse(fault === 'taken' ? '您已领取过该优惠券' : fault)
  await takeOnce(db, id, caller.userId)
  await db
    .update(couponPush)
    .set({ taken: push.taken + 1 })
    .where(eq(couponPush.id, id))
  await giveCoupon(db, caller.userId, push, forOne(push))
}
