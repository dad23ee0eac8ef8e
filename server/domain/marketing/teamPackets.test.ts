/*
 * Tests team red packets through the HTTP routes: a captain looks at a shop's offer and thereby
 * begins a team, friends join by its id, and the third one brings the captain's reward. The main
 * question is which terms apply when the shop changes its offer or time passes. The tests share
 * one server and its clock, which moveClock shifts, so it matters whether a date is taken from
 * Date.now or from the server's own now.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import type { Person } from '../../../tests/people'

const { people, moveClock } = await testServer()
const { now, timeText } = await import('../../clock')

/**
 * The total must equal all rewards together: 2 * 5 for the captain and 1 + 2 + 3 for the friends
 * make 16. A wish that changes a reward has to bring its own total. With timeType 2, coupons are
 * valid only on the day they are given.
 */
const offer = (owner: Person, wish = {}) =>
  owner.post('/api/couponApi/updateTeamActivitySet', {
    total: '16',
    minCondition: 50,
    timeType: 2,
    captainCouponNum: 2,
    captainCouponMoney: 5,
    memberOneCouponMoney: 1,
    memberTwoCouponMoney: 2,
    memberThreeCouponMoney: 3,
    ...wish,
  })
const teamOf = async (captain: Person, shop: Person) => {
  const fields = { shopUserId: shop.id }
  return (await captain.get('/api/couponApi/doGetMyTeamActivity', fields)).data
}
const join = (friend: Person, teamActivityId: string) =>
  friend.post('/api/couponApi/joinTeamActivity', { teamActivityId })
const coupons = async (person: Person) =>
  (await person.get('/api/couponApi/doGetMyCouponTotal', { shopUserId: '' })).data.total

test('three friends get a red packet at once, then the captain; a fourth comes too late', async () => {
  const { shop, captain, a, b, c, d } = await people({
    shop: {},
    captain: {},
    a: {},
    b: {},
    c: {},
    d: {},
  })
  // Before the shop offers anything, a look shows no reward and begins no team.
  const before = await Promise.all([captain, a, b, c].map((viewer) => teamOf(viewer, shop)))
  expect(before.map(({ reward }) => reward)).toEqual(['', '', '', ''])
  expect((await offer(shop, { total: 17 })).msg).toBe('奖励金额与合计不一致')
  await offer(shop)
  // Four first looks at once must all end in the same team.
  const looks = await Promise.all([1, 2, 3, 4].map(() => teamOf(captain, shop)))
  const { reward, teamActivityId } = await teamOf(captain, shop)
  expect(reward).toBe('10')
  expect(looks.map((team) => team.teamActivityId)).toEqual(looks.map(() => teamActivityId))

  expect((await join(captain, teamActivityId)).msg).toBe('不能领取自己发起的红包')
  expect((await join(a, teamActivityId)).data.reward).toBe('1')
  expect((await join(a, teamActivityId)).msg).toBe('您已领取过该红包')
  expect([await coupons(a), await coupons(captain)]).toEqual([1, 0])

  // The promise stays, whatever the owner offers from now on.
  await offer(shop, { total: 6, captainCouponNum: 0 })
  const rest = await Promise.all([b, c, d].map((friend) => join(friend, teamActivityId)))
  // The messages are sorted because any of the three friends may be the one who comes too late.
  expect(rest.map(({ msg }) => msg).toSorted()).toEqual([
    '操作成功',
    '操作成功',
    '来晚了，红包已被抢完',
  ])
  const full = await teamOf(captain, shop)
  expect(full.list.map((friend) => [friend.couponIndex, friend.reward])).toEqual([
    [1, '1'],
    [2, '2'],
    [3, '3'],
  ])
  // The captain's two coupons arrive with the third friend, under the terms from before the second
  // offer.
  expect([full.reward, await coupons(captain)]).toEqual(['10', 2])
})

test('nobody joins after the last day; the next offer takes the team on', async () => {
  const { shop, captain, early, friend } = await people({
    shop: {},
    captain: {},
    early: {},
    friend: {},
  })
  const day = (days: number) =>
    new Date(Date.now() + days * 24 * 3600_000).toISOString().slice(0, 10)
  await offer(shop, {
    timeType: 1,
    startTime: `${day(0)} 00:00:00`,
    endTime: `${day(2)} 23:59:59`,
  })
  const { teamActivityId } = await teamOf(captain, shop)
  await join(early, teamActivityId)
  await moveClock(4 * 24 * 3600_000)
  expect((await join(friend, teamActivityId)).msg).toBe('活动已结束')
  // These dates come from the real clock while the server is four days ahead, so the period is
  // already over there and is refused.
  const again = { timeType: 1, startTime: `${day(0)} 00:00:00`, endTime: `${day(2)} 23:59:59` }
  expect((await offer(shop, again)).msg).toBe('请选择正确的活动日期')
  expect((await teamOf(captain, shop)).reward).toBe('')
  await offer(shop, { total: 26, captainCouponMoney: 10 })
  // 2 * 10 is the new reward. The team keeps its id and its first friend, so the next one takes
  // the second place and gets 2.
  expect(await teamOf(captain, shop)).toMatchObject({ reward: '20', list: [{ username: 'early' }] })
  expect((await join(friend, teamActivityId)).data.reward).toBe('2')
})

test('a promise for one day ends with it: who comes later has the terms of their own day', async () => {
  const { shop, captain, ...friends } = await people({ shop: {}, captain: {}, a: {}, b: {}, c: {} })
  await offer(shop, { total: '506', captainCouponNum: 1, captainCouponMoney: 500 })
  const { teamActivityId } = await teamOf(captain, shop)
  await offer(shop, { total: '11', captainCouponNum: 1 })
  // On the same day the team still has its first promise, 500, although the shop now offers 5.
  expect((await teamOf(captain, shop)).reward).toBe('500')
  await moveClock(24 * 3600_000)
  // One after another, so that the first friend of the new day renews the promise and the third
  // completes the team. The captain then gets 5 instead of 500.
  for (const friend of Object.values(friends)) await join(friend, teamActivityId)
  const { data } = await captain.get('/api/couponApi/doGetMyCoupon', { shopUserId: shop.id })
  expect(data.list.map(({ coupAmount }) => coupAmount)).toEqual(['5'])
  // An offer with all rewards at 0 is accepted and counts as none.
  const nothing = { captainCouponMoney: 0, memberOneCouponMoney: 0, memberTwoCouponMoney: 0 }
  await offer(shop, { ...nothing, total: 0, memberThreeCouponMoney: 0 })
  expect(await teamOf(friends.a, shop)).toEqual({ reward: '', teamActivityId: '', list: [] })
})

test('a team that has begun keeps its promise when its shop gives out no more coupons', async () => {
  const { shop, captain, late, friend, last } = await people({
    shop: {},
    captain: {},
    late: {},
    friend: {},
    last: {},
  })
  // Days are counted from the server's clock here, so the period starts on its present day even
  // after earlier shifts.
  const day = (days: number) => timeText(new Date(+now() + days * 24 * 3600_000)).slice(0, 10)
  const period = { startTime: `${day(0)} 00:00:00`, endTime: `${day(9)} 23:59:59` }
  await offer(shop, { timeType: 1, ...period })
  const { teamActivityId } = await teamOf(captain, shop)
  const flags = { openDiscount: 1, openDistributionEntrance: 1, openBlindBox: 0, openNewPeople: 1 }
  await shop.post('/api/shoppingMall/updateLayoutSettings', { ...flags, openCoupon: 0 })
  // With coupons switched off, a newcomer's look begins no team, while the one already begun goes
  // on.
  expect((await teamOf(late, shop)).reward).toBe('')
  await moveClock(5 * 24 * 3600_000)
  expect((await join(friend, teamActivityId)).data.reward).toBe('1')
  expect((await teamOf(captain, shop)).list).toHaveLength(1)
  // Ten days after the start the period is over, and the shop has no standing offer that could
  // take the team on.
  await moveClock(5 * 24 * 3600_000)
  expect((await join(last, teamActivityId)).msg).toBe('活动已结束')
})
