/*
 * Fills marketing with demo data: coupons sent by a company, red packet teams, coupons on shop
 * fronts and a run of daily sign-ins. Sent coupons and sign-ins go through the domain's own
 * functions, while teams and fronts are inserted as rows. Shops and people are looked up by name,
 * so their accounts have to exist first.
 */
import { pushTargets, validityKinds } from '@contract/rules/coupon'
import { at, dayText, now } from '../../clock'
import {
  packetTeam,
  packetTeamMember,
  shopCoupon,
  teamTerms,
  type TeamTerms,
} from '../../db/schema'
import { callerFor, type DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { signInForPoints } from './points'
import { addTemplates, sendCoupons, takeFromShop, templatesOf } from './pushes'

/**
 * Amounts are in cents, so the minimum is 99 yuan. The place of a member picks the entry of
 * memberAmounts.
 */
const terms: TeamTerms = {
  minCondition: 9900,
  timeType: validityKinds.thatDay,
  startTime: '',
  endTime: '',
  captainNum: 2,
  captainAmount: 1000,
  memberAmounts: [500, 800, 300],
}

/** Two shops give red packets to teams; one team waits for its last friend. */
const seedTeamTerms: DemoStep = async (db, { idOf, daysAgo }) => {
  const shops = ['林夕女装', '步步鞋仓'].map(idOf)
  await db.insert(teamTerms).values(shops.map((shopId) => ({ shopId, terms })))
  const teamId = newId()
  await db.insert(packetTeam).values({
    id: teamId,
    shopId: shops[0]!,
    captainId: idOf('苏苏爱逛街'),
    terms,
    createTime: daysAgo(1),
  })
  // Two of three places are filled: place 1 gets 500 and place 2 gets 800, which leaves the 300 of
  // place 3 open.
  await db.insert(packetTeamMember).values(
    ['顾先生', '小满优选'].map((name, i) => ({
      teamId,
      userId: idOf(name),
      place: i + 1,
      amount: terms.memberAmounts[i]!,
      time: daysAgo(0.5),
    })),
  )
}

/** Coupons on the fronts of three shops; amounts in yuan. */
const seedShopCoupons: DemoStep = async (db, { idOf }) => {
  const fronts = {
    林夕女装: [
      [199, 10],
      [399, 30],
      [699, 60],
    ],
    云裳服饰总部: [[500, 50]],
    老周皮具: [
      [300, 20],
      [800, 80],
    ],
  }
  // The position in the list gives the slot, A to C, so a shop can have three at most. [199, 10]
  // becomes 19900 and 1000 cents.
  const rows = Object.entries(fronts).flatMap(([name, coupons]) =>
    coupons.map(([minCondition, amount], n) => ({
      id: newId(),
      shopId: idOf(name),
      slot: 'ABC'[n]!,
      minCondition: minCondition! * 100,
      amount: amount! * 100,
      total: 500,
      surplus: 500,
    })),
  )
  await db.insert(shopCoupon).values(rows)
}

/** A company sends coupons out; two people have taken theirs. */
const seedSentCoupons: DemoStep = async (db, world) => {
  const shopId = world.idOf('云裳服饰总部')
  // Minus sixty days ago is sixty days ahead.
  const period = {
    startTime: `${dayText(now())} 00:00:00`,
    endTime: `${dayText(world.daysAgo(-60))} 23:59:59`,
  }
  await addTemplates(db, shopId, [
    { ...period, coupAmount: 1000, minCondition: 10_000 },
    { ...period, coupAmount: 500 },
  ])
  // Type '2' lists templates with a minimum, so this finds the first of the two above.
  const [template] = await templatesOf(db, shopId, '2')
  const wish = { id: template!.id, target: pushTargets.everybody, phone: '', num: 50 }
  const pushId = await sendCoupons(db, shopId, wish)
  for (const name of ['顾先生', '苏苏爱逛街'])
    await takeFromShop(db, await callerFor(db, world, name), pushId)
}

/** One has come every day for a while, and may draw today. */
const seedPoints: DemoStep = async (db, { idOf, daysAgo }) => {
  // Oldest day first, each under its own clock; it stops at yesterday, so today's sign-in is still
  // open.
  for (let day = 9; day > 0; day--)
    await at(daysAgo(day), () => signInForPoints(db, idOf('苏苏爱逛街')))
}

export const seed: DemoStep = async (db, world) => {
  await seedSentCoupons(db, world)
  await seedTeamTerms(db, world)
  await seedShopCoupons(db, world)
  await seedPoints(db, world)
}
