import { and, asc, eq } from 'drizzle-orm'
import type { TeamActivitySetting, TeamRedPacket } from '@contract/families/couponApi'
import { validityKinds } from '@contract/rules/coupon'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { endOfToday, momentOf, now, startOf } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import {
  account,
  packetTeam,
  packetTeamMember,
  shop,
  teamTerms,
  type TeamTerms,
} from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { leftAmong } from '../accounts/accounts'
import { giveCoupon, periodOf } from './gifts'
import { sellerOf } from '../products/products'

const teamSize = 3

/** When coupons of these terms can be used, if they are given now. */
const validity = ({ timeType, startTime, endTime }: TeamTerms) =>
  timeType === validityKinds.period
    ? { startTime: momentOf(startTime), endTime: momentOf(endTime) }
    : { startTime: now(), endTime: endOfToday() }

const goesOn = (terms: TeamTerms) => validity(terms).endTime > now()
const isForToday = ({ timeType }: TeamTerms) => timeType !== validityKinds.period
const captainsReward = ({ captainNum, captainAmount }: TeamTerms) => captainNum * captainAmount
const totalOf = (terms: TeamTerms) => captainsReward(terms) + sum(terms.memberAmounts)

/** The shop's present promise to teams; there is none without any reward. */
export async function standingTerms(db: Db, shopId: string) {
  const [standing] = await db
    .select({ shopId: teamTerms.shopId, terms: teamTerms.terms })
    .from(teamTerms)
    .innerJoin(shop, and(eq(shop.userId, teamTerms.shopId), shop.openCoupon))
    .where(eq(teamTerms.shopId, sellerOf(shopId)))
  return standing && goesOn(standing.terms) && totalOf(standing.terms) ? standing : undefined
}

/**
 * A team has its promise until the end of that, also where the shop gives out no coupons any more. Coupons
 * for the day on which they are given were promised for that day.
 */
async function isPromised(db: Db, { shopId, terms, createTime }: typeof packetTeam.$inferSelect) {
  if (isForToday(terms) ? createTime < startOf('day') : !goesOn(terms)) return false
  return !(await leftAmong(db, [shopId])).length
}

/**
 * The caller's team for a shop; it begins with the first look. A promise that ended before the team was
 * complete gives way to the shop's next one, and the friends who came stay in the team.
 */
export async function myTeam(db: Db, caller: Caller, shopId: string): Promise<TeamRedPacket> {
  const [begun] = await db
    .select()
    .from(packetTeam)
    .where(and(eq(packetTeam.shopId, sellerOf(shopId)), eq(packetTeam.captainId, caller.userId)))
  const offered = await standingTerms(db, shopId)
  const holds = begun?.completeTime || (begun && (await isPromised(db, begun)))
  const standing = holds ? begun : offered
  if (!standing) return { reward: '', teamActivityId: '', list: [] }
  const reward = yuan(captainsReward(standing.terms))
  // The owner passes the promise on, but has no use for coupons of the own shop.
  if (standing.shopId === caller.shopId) return { reward, teamActivityId: '', list: [] }
  const teamActivityId = holds ? begun!.id : await beginTeam(db, caller.userId, standing)
  const members = await db
    .select({
      couponIndex: packetTeamMember.place,
      amount: packetTeamMember.amount,
      userHead: account.head,
      username: account.name,
    })
    .from(packetTeamMember)
    .innerJoin(account, eq(account.id, packetTeamMember.userId))
    .where(eq(packetTeamMember.teamId, teamActivityId))
    .orderBy(asc(packetTeamMember.place))
  const list = members.map(({ amount, ...member }) => ({ ...member, reward: yuan(amount) }))
  return { reward, teamActivityId, list }
}

/** Answers its id, which stays when its promise is renewed; two first looks at once begin one team. */
async function beginTeam(
  db: Db,
  captainId: string,
  { shopId, terms }: { shopId: string; terms: TeamTerms },
) {
  const promise = { terms, createTime: now() }
  const [team] = await db
    .insert(packetTeam)
    .values({ ...promise, id: newId(), shopId, captainId })
    .onConflictDoUpdate({ target: [packetTeam.shopId, packetTeam.captainId], set: promise })
    .returning({ id: packetTeam.id })
  return team!.id
}

/** A friend comes in by an invitation and gets a coupon at once; the third completes the team. */
export async function joinTeam(db: Db, caller: Caller, teamId: string) {
  const [joined] = await db.select().from(packetTeam).where(eq(packetTeam.id, teamId)).for('update')
  if (!joined) return refuse('邀请已失效')
  const { shopId, captainId } = joined
  if (captainId === caller.userId) refuse('不能领取自己发起的红包')
  if (shopId === caller.shopId) refuse('不能领取自己店铺的红包')
  const members = await db
    .select()
    .from(packetTeamMember)
    .where(eq(packetTeamMember.teamId, teamId))
  if (members.some(({ userId }) => userId === caller.userId)) refuse('您已领取过该红包')
  if (members.length >= teamSize) refuse('来晚了，红包已被抢完')
  const standing = (await isPromised(db, joined)) ? joined : await standingTerms(db, shopId)
  if (!standing) return refuse('活动已结束')
  const { terms } = standing
  if (standing !== joined) await beginTeam(db, captainId, standing)

  const place = members.length + 1
  const amount = terms.memberAmounts[members.length]!
  await db
    .insert(packetTeamMember)
    .values({ teamId, userId: caller.userId, place, amount, time: now() })
  const coupon = { shopId, minCondition: terms.minCondition, ...validity(terms) }
  if (amount) await giveCoupon(db, caller.userId, { ...coupon, amount })
  if (place === teamSize) {
    await db.update(packetTeam).set({ completeTime: now() }).where(eq(packetTeam.id, teamId))
    if (captainsReward(terms))
      await giveCoupon(db, captainId, { ...coupon, amount: terms.captainAmount }, terms.captainNum)
  }
  return yuan(amount)
}

export async function teamSetting(db: Db, shopId: string): Promise<TeamActivitySetting> {
  const [standing] = await db.select().from(teamTerms).where(eq(teamTerms.shopId, shopId))
  const terms = standing?.terms
  const [one, two, three] = terms?.memberAmounts ?? []
  return {
    total: yuan(terms && totalOf(terms)),
    minCondition: yuan(terms?.minCondition),
    timeType: terms?.timeType ?? '2',
    startTime: terms?.startTime ?? '',
    endTime: terms?.endTime ?? '',
    captainCouponNum: String(terms?.captainNum ?? ''),
    captainCouponMoney: yuan(terms?.captainAmount),
    memberOneCouponMoney: yuan(one),
    memberTwoCouponMoney: yuan(two),
    memberThreeCouponMoney: yuan(three),
  }
}

export async function setTeamTerms(db: Db, shopId: string, terms: TeamTerms, total: number) {
  if (totalOf(terms) !== total) refuse('奖励金额与合计不一致')
  if (terms.timeType === validityKinds.period) periodOf(terms.startTime, terms.endTime)
  await db
    .insert(teamTerms)
    .values({ shopId, terms })
    .onConflictDoUpdate({ target: teamTerms.shopId, set: { terms } })
}
