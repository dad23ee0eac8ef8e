/*
 * Plays the life of coupons through the HTTP API of one test server: sent, taken, offered to
 * friends, laid on orders, drawn in a raffle and collected from a front. Each test makes its own
 * people, so that their coupons don't mix. Several tests send requests at once and count the
 * successes, because which request wins isn't fixed.
 */
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { orderFromAlbum, ordered } from '../../../tests/trading'

const { people, moveClock } = await testServer()

const day = (days: number) => new Date(Date.now() + days * 24 * 3600_000).toISOString().slice(0, 10)
/**
 * Began yesterday, so it runs already, and ends in thirty days, which the raffle test passes by
 * moving the clock forty.
 */
const period = { startTime: `${day(-1)} 00:00:00`, endTime: `${day(30)} 23:59:59` }

/**
 * Makes a template and reads it back from the list to learn its id. Fields in `wish` replace the
 * defaults.
 */
const template = async (shop: Person, wish = {}) => {
  const row = { coupAmount: 10, minCondition: 100, ...period, ...wish }
  const made = await shop.postJson('/api/couponApi/createPushCouponTemplate', { list: [row] })
  expect(made.code).toBe('0000000')
  // Templates with a minimum are listed under type 2, those without under type 1.
  const type = row.minCondition ? 2 : 1
  const { data } = await shop.get('/api/couponApi/jumpCouponManage', { type: `${type}` as '1' })
  return data.list[0]!
}
/**
 * Unless told otherwise, one coupon that anybody may take; target '1' with a phone keeps it for
 * one person.
 */
const send = async (
  shop: Person,
  wish: { phone?: string; num?: number; target?: '1' | '2' | '3' },
) => {
  const { id } = await template(shop)
  const fields = { id, phone: '', num: 1, target: '2' as const, ...wish }
  return (await shop.post('/api/couponApi/pushCoupon', fields)).data.pushId
}
/**
 * A pushId takes from a shop, a couponId from a friend.
 */
const take = (who: Person, of: { pushId?: string; couponId?: string }) =>
  who.post('/api/couponApi/takeOfferedCoupon', of)
const held = async (who: Person) => (await who.get('/api/couponApi/doGetMyCoupon')).data.list
const pushes = async (shop: Person) =>
  (await shop.get('/api/couponApi/doGetShopPushCouponList', { type: '2' })).data.list

test('a coupon sent to a phone is its holder’s, who spends it or gives it to a friend', async () => {
  const { shop, f, g } = await people({
    shop: { account: { sysLevel: '0' }, products: 1, posts: 1 },
    f: { address: true },
    g: { address: true },
  })
  const pushId = await send(shop, { phone: f.phone, target: '1' })
  expect((await pushes(shop))[0]).toMatchObject({ phone: f.phone, state: '1' })
  expect((await take(g, { pushId })).msg).toBe('该优惠券仅限指定手机号的用户领取')
  expect((await take(f, { pushId })).code).toBe('0000000')
  expect((await take(f, { pushId })).msg).toBe('您已领取过该优惠券')
  expect((await pushes(shop))[0]!.state).toBe('2')

  const [first] = await held(f)
  await f.post('/api/couponApi/giveMyCoupon', { userCouponId: first!.id })
  await f.post('/api/couponApi/cancelGiveMyCoupon', { userCouponId: first!.id })
  // Taking an offer back gives the coupon a new id, so the old one finds nothing. That is noticed
  // before the shop is told that the coupon is its own.
  expect((await take(shop, { couponId: first!.id })).msg).toBe('好友已取消赠送')
  // Read again, because the coupon has a new id since it was taken back.
  const [own] = await held(f)
  await f.post('/api/couponApi/giveMyCoupon', { userCouponId: own!.id })
  // The card of the first offer isn't that of the second.
  expect((await take(g, { couponId: first!.id })).msg).toBe('好友已取消赠送')
  // The outcome is fixed although both ask at once: the shop is refused either for its own coupon
  // or because g was quicker.
  const both = await Promise.all([
    take(g, { couponId: own!.id }),
    take(shop, { couponId: own!.id }),
  ])
  expect(both.map(({ code }) => code === '0000000')).toEqual([true, false])
  // The giver keeps the old row as a note, now in state '4'; g holds a new row with an id of its
  // own.
  expect((await held(f)).map(({ state }) => state)).toEqual(['4'])

  const [given] = await held(g)
  const apply = async (orderId: string) =>
    (await g.post('/api/mallOrderApi/applyCoupon', { orderId, couponId: given!.id })).msg
  const ofAlbum = (await orderFromAlbum(g, shop)).data.orderId
  // The shop is the right one, but the coupon doesn't fit an order from its album; the mall order
  // below takes it.
  expect(await apply(ofAlbum)).toBe('该优惠券不适用于此店铺的商品')
  expect(await apply(await ordered(g, shop))).toBe('操作成功')
  const again = await g.post('/api/couponApi/giveMyCoupon', { userCouponId: given!.id })
  expect(again.msg).toBe('该优惠券已用于待付款订单，不能赠送')
  // A coupon that was given away may go; one that still runs and is laid on an order may not.
  expect((await f.post('/api/couponApi/deleteCoupon', { id: own!.id })).code).toBe('0000000')
  expect((await g.post('/api/couponApi/deleteCoupon', { id: given!.id })).msg).toBe(
    '只能删除已过期或已赠送的优惠券',
  )
})

test('of what several phones do with a coupon at once, one thing happens', async () => {
  const { shop, f, ...friends } = await people({
    shop: { products: 1 },
    f: { address: true, coupon: { of: 'shop', amount: 10, from: 100 } },
    g: {},
    h: {},
  })
  const couponId = (await held(f))[0]!.id
  // Two unpaid orders that both want the one coupon.
  const orders = [await ordered(f, shop), await ordered(f, shop)]
  const give = () => f.post('/api/couponApi/giveMyCoupon', { userCouponId: couponId })
  const keep = () => f.post('/api/couponApi/cancelGiveMyCoupon', { userCouponId: couponId })
  const apply = (orderId: string) => f.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  // Counts how many succeeded, not which.
  const done = async (replies: Promise<{ code: string }>[]) =>
    (await Promise.all(replies)).filter(({ code }) => code === '0000000').length

  expect(await done([...orders.map(apply), give()])).toBe(1)
  // Whichever request won, the coupon is on offer after this: cancelling frees it from an order,
  // and if it was already being given, the next call is merely refused.
  for (const orderId of orders) await f.post('/api/mallOrderApi/cancelOrder', { orderId })
  await give()
  const takers = Object.values(friends)
  // If keeping wins, the new id leaves both friends with nothing; if a friend wins, the coupon is
  // already given and can't be kept.
  expect(await done([...takers.map((who) => take(who, { couponId })), keep()])).toBe(1)
})

test('of coupons for everybody no more are taken than there are, one each', async () => {
  // Three people for two coupons.
  const { shop, ...others } = await people({ shop: {}, a: {}, b: {}, c: {} })
  const pushId = await send(shop, { num: 2 })
  const taken = await Promise.all(Object.values(others).map((who) => take(who, { pushId })))
  // Sorted, since any of the three may be the one who comes too late.
  expect(taken.map(({ msg }) => msg).toSorted()).toEqual([
    '操作成功',
    '操作成功',
    '来晚了，优惠券已被领完',
  ])
  const [push] = await pushes(shop)
  // Names one receiver, with the middle of the number hidden, and how many there are.
  expect(push!.receivePhone).toMatch(/^139xxxx\d{4}等2人$/)
  const receivers = { pushId: push!.id }
  const list = await shop.get('/api/couponApi/doGetShopPushCouponReceiveList', receivers)
  expect(list.data.list).toHaveLength(2)
  // Another person gets an empty list, not a refusal.
  const strange = await others.a.get('/api/couponApi/doGetShopPushCouponReceiveList', receivers)
  expect(strange.data.list).toEqual([])
})

test('what was counted runs out, and what is over can’t be sent', async () => {
  const { shop, fan } = await people({ shop: {}, fan: {} })
  const { id } = await template(shop, { num: 3 })
  const push = (num: number) =>
    shop.post('/api/couponApi/pushCoupon', { id, phone: '', num, target: '2' })
  // The template's count bounds all its pushes together, so 4 of 3 is refused.
  expect((await push(4)).msg).toBe('该优惠券还可发放3张')
  const sent = await push(3)
  const state = async () =>
    (await shop.get('/api/couponApi/jumpCouponManage', { type: '2' })).data.list[0]!.state
  // With all three sent out, nothing is left to send, even before anybody has taken one.
  expect(await state()).toBe('0')
  await take(fan, { pushId: sent.data.pushId })
  await shop.post('/api/couponApi/deletePushCouponById', { id: sent.data.pushId })
  // Deleting the push gives back what nobody took: 3 sent less 1 taken leaves 2.
  expect((await push(3)).msg).toBe('该优惠券还可发放2张')
  expect((await push(2)).code).toBe('0000000')
})

test('a raffle opens only with six boxes, and ends with its coupons', async () => {
  const { shop, guest, late } = await people({ shop: {}, guest: {}, late: {} })
  const flags = { openDiscount: 1, openDistributionEntrance: 1, openCoupon: 1, openNewPeople: 1 }
  const open = () =>
    shop.post('/api/shoppingMall/updateLayoutSettings', { ...flags, openBlindBox: 1 })
  // One entry stands for as many boxes as its num says, so 6 fills the raffle and 5 doesn't.
  const fill = (num: number) =>
    shop.postJson('/api/couponApi/updateShopBlindBoxSet', {
      list: [{ type: '1', num, coupAmount: 5, timeType: '1', ...period }],
    })
  expect((await open()).msg).toBe('请先设置首页抽奖的内容')
  expect((await fill(5)).msg).toBe('盲盒数需要为6')
  await fill(6)
  expect((await open()).code).toBe('0000000')
  const draw = (who: Person, requestId: string) =>
    who.post('/api/couponApi/receiveBlindBox', { shopId: shop.id, requestId })
  // Sent one after another: repeating request 'a' brings back the first answer without a second
  // draw, while 'b' is a new try and is refused.
  const answers = [await draw(guest, 'a'), await draw(guest, 'a'), await draw(guest, 'b')]
  expect(answers.map(({ data }) => data?.coupAmount)).toEqual(['5', '5', undefined])
  expect(await held(guest)).toHaveLength(1)
  await moveClock(40 * 24 * 3600_000)
  expect((await draw(late, 'a')).msg).toBe('该店铺的抽奖活动已结束')
  const status = await late.get('/api/couponApi/doGetBlindBoxLotteryStatus', { shopId: shop.id })
  // Told as true to somebody who never drew, because there is nothing left to draw.
  expect(status.data.receive).toBe(true)
})

test('a new count of coupons on a front is one of all that were ever given, new worth a new coupon', async () => {
  const { shop, a, b } = await people({ shop: {}, a: {}, b: {} })
  // Sets only the first of the front's coupons, so totalB stays empty.
  const set = (totalA: number, coupAmountA = 5) =>
    shop.post('/api/shoppingMall/updateCoupons', { minConditionA: 50, coupAmountA, totalA })
  expect((await set(1, 0)).msg).toBe('请输入优惠券一的优惠金额')
  await set(1)
  const front = async (who: Person) =>
    (await who.get('/api/shoppingMall/doGetShopTop', { shopUserId: shop.id })).data.couponList
  // Its id is kept for the rest of the test, also after the front shows another coupon.
  const [coupon] = await front(a)
  const collect = (who: Person) =>
    who.post('/api/shoppingMall/collectCoupons', { couponId: coupon!.id })
  expect((await collect(a)).code).toBe('0000000')
  expect((await collect(b)).msg).toBe('优惠券已被领完')
  await set(2)
  const { data } = await shop.get('/api/shoppingMall/jumpCouponManage')
  // The new total includes the one that was given: 2 less 1 leaves 1.
  expect([data.totalA, data.surplusA, data.totalB]).toEqual(['2', '1', ''])
  expect((await collect(b)).code).toBe('0000000')

  await set(3, 8)
  expect(await front(a)).toMatchObject([{ coupAmount: '8' }])
  const next = await shop.get('/api/shoppingMall/jumpCouponManage')
  // Changed worth makes a new coupon, whose count starts full at 3.
  expect([next.data.totalA, next.data.surplusA]).toEqual(['3', '3'])
  // This still asks for the old coupon. Its surplus is checked before who has had it, so the
  // answer is that none are left, not that a has taken one.
  expect((await collect(a)).msg).toBe('优惠券已被领完')
})
