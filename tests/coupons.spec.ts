/*
 * Plays coupons, a raffle, a red packet and daily points through the screens, with separate phones
 * for the people in the story. A test first has peopleAt make its accounts on the server, then
 * opens phones with userOf and compares what they say. What one person does reaches another by a
 * shared link or through the server. Several steps rely on a screen that was loaded before
 * somebody else changed the server, so their order is part of the test.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { test as withServer } from './ownServer'
import { moveClockAt, peopleAt } from './people'
import { sentBy, userOf } from './phones'

test('a shop sends a coupon to a phone, whose owner gives it to a friend', async ({
  browser,
  baseURL,
}) => {
  const { shop, anna, ben } = await peopleAt(baseURL!)({
    shop: { account: { sysLevel: '0' }, products: 1 },
    anna: {},
    ben: {},
  })
  const seller = await userOf(browser, shop)
  // Reads entry 0 of the shares that the page has put in its localStorage. It looks at the moment
  // of the call, so a share must have happened on that page first; without the key JSON.parse
  // throws and the test ends there.
  const linkFrom = (page: typeof seller.page) =>
    page.evaluate(() => JSON.parse(localStorage.wechatShares)[0].link as string)
  await seller.page.goto('/pages/shopMall/person/sendCoupon/index')
  await seller.top.getByRole('tab', { name: '满减券' }).click()
  await seller.top.getByLabel('满', { exact: false }).first().fill('100')
  await seller.top.getByLabel('优惠', { exact: false }).first().fill('10')
  await seller.tap('请选择日期')
  await seller.page.getByRole('button', { name: '30天' }).click()
  await seller.page.getByRole('button', { name: '确定', exact: true }).click()
  await seller.tap('保存')
  await seller.tap('发放')
  await seller.page.getByLabel('发放给').fill(anna.phone)
  await seller.page.getByLabel('发放数量').fill('1')
  // One sending, though its poster is kept as well.
  for (const way of ['保存海报', '微信好友']) {
    await seller.page.getByRole('button', { name: '确定发放' }).click()
    await seller.page.getByRole('button', { name: way }).click()
  }
  await expect(seller.page.getByText('分享到微信好友')).toBeVisible()

  const first = await userOf(browser, anna)
  await first.page.goto(await linkFrom(seller.page))
  await first.tap('立即领取')
  await expect(first.top.getByText('已领取')).toBeVisible()
  await first.page.goto('/pages/shopMall/person/coupon')
  await first.tap('赠送')
  await expect(first.page.getByText('分享到微信好友')).toBeVisible()

  // Still open on another phone, where the coupon is about to be taken back.
  const other = await userOf(browser, anna)
  await other.page.goto('/pages/shopMall/person/coupon')
  await expect(other.top.getByRole('button', { name: '取消赠送' })).toBeVisible()

  const second = await userOf(browser, ben)
  await second.page.goto(await linkFrom(first.page))
  await expect(second.top.getByText('anna送您一张优惠券')).toBeVisible()
  await second.tap('立即领取')
  await second.tap('去使用')
  await expect(second.shopName).toHaveText('shop')
  // This screen was loaded before ben claimed the coupon and still offers the button. A reload
  // here would show 已赠送 and leave nothing to take back.
  await other.tap('取消赠送')
  await expect(other.page.getByText('该优惠券已被好友领取')).toBeVisible()
  await other.page.getByRole('button', { name: '确定' }).click()
  await expect(other.top.getByText('已赠送')).toBeVisible()

  await first.page.goto('/pages/shopMall/person/coupon')
  await expect(first.top.getByText('已赠送')).toBeVisible()
  await seller.page.goto('/pages/shopMall/person/sendCoupon/history?type=2')
  await expect(seller.top.getByText(`${anna.phone} 已领取`)).toBeVisible()
  // getByText matches parts of a text, so each entry that names anna's phone counts. 确定发放 was
  // pressed twice above, and one entry shows that both presses made a single sending.
  await expect(seller.top.getByText(anna.phone)).toHaveCount(1)
})

test('a coupon that was taken back is for whoever has its new card', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    shop: { products: 1 },
    anna: { coupon: { of: 'shop', amount: 10, from: 100 } },
    ben: {},
    cleo: {},
  })
  const [giver, first, second] = await Promise.all(
    [people.anna, people.ben, people.cleo].map((one) => userOf(browser, one)),
  )
  await giver!.page.goto('/pages/shopMall/person/coupon')
  await giver!.tap('赠送')
  const old = await sentBy(giver!.page)
  // ben must have the old card open before it is withdrawn; his later tap then comes from a screen
  // that still offers the coupon.
  await first!.page.goto(old)
  await expect(first!.top.getByText('anna送您一张优惠券')).toBeVisible()
  await giver!.page.reload()
  await giver!.tap('取消赠送')
  await giver!.tap('赠送')
  // Waits until the second 赠送 has left a new link. Read too early, sentBy would still give the old
  // one, and cleo would be sent to the withdrawn card below.
  await expect.poll(() => sentBy(giver!.page)).not.toBe(old)

  await first!.tap('立即领取')
  await first!.page.getByRole('button', { name: '确定' }).click()
  await expect(first!.top.getByText('好友已取消赠送')).toBeVisible()
  await expect(first!.top.getByRole('button', { name: '立即领取' })).toBeHidden()
  await second!.page.goto(await sentBy(giver!.page))
  await second!.tap('立即领取')
  await expect(second!.top.getByText('已领取')).toBeVisible()
})

test('a shop fills its raffle; a newcomer opens one box and holds the prize', async ({
  browser,
  baseURL,
}) => {
  const { shop, anna } = await peopleAt(baseURL!)({ shop: { products: 1 }, anna: {} })
  const seller = await userOf(browser, shop)
  await seller.page.goto('/pages/shopMall/person/contorl')
  // The first try must fail, since the raffle has no contents yet; the same switch is accepted
  // once they are saved.
  await seller.top.getByRole('switch', { name: '首页抽奖' }).click()
  await expect(seller.page.getByText('请先设置首页抽奖的内容')).toBeVisible()
  await seller.page.goto('/pages/shopMall/person/raffleSetting')
  await seller.top.getByLabel('优惠券金额').fill('5')
  await seller.top.getByLabel('数量：').nth(1).fill('6')
  await seller.page.getByRole('button', { name: '保存' }).click()
  await expect(seller.page).not.toHaveURL(/raffleSetting/)
  await seller.page.goto('/pages/shopMall/person/contorl')
  await seller.top.getByRole('switch', { name: '首页抽奖' }).click()
  await expect(seller.page.getByText('修改成功')).toBeVisible()

  const guest = await userOf(browser, anna)
  await guest.page.goto(`/pages/shopMall/index?in=${shop.id}`)
  await guest.page.getByRole('button', { name: '第3个盲盒' }).click()
  await expect(guest.page.getByText('恭喜获得优惠券')).toBeVisible()
  await guest.page.goto('/pages/shopMall/person/coupon')
  await expect(guest.top.getByText('无门槛')).toBeVisible()
})

test('a friend’s red packet comes, though the first answer was lost', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben, cleo } = await peopleAt(baseURL!)({ anna: {}, ben: {}, cleo: {} })
  await anna.post('/api/couponApi/updateTeamActivitySet', {
    total: '16',
    minCondition: 50,
    timeType: 2,
    captainCouponNum: 2,
    captainCouponMoney: 5,
    memberOneCouponMoney: 1,
    memberTwoCouponMoney: 2,
    memberThreeCouponMoney: 3,
  })
  const { data } = await ben.get('/api/couponApi/doGetMyTeamActivity', { shopUserId: anna.id })
  const { page } = await userOf(browser, cleo)
  // The page's clock is replaced before the page loads, so that its timers are made on the clock
  // that fastForward moves.
  await page.clock.install()
  // times: 1 drops the handler after one request, so the first joining is lost and the next
  // reaches the server.
  await page.route('**/joinTeamActivity', (route) => route.abort(), { times: 1 })
  const packet = `in=${anna.id}&teamActivityId=${data.teamActivityId}`
  await page.goto(`/pages/shopMall/redPacket?${packet}`)
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  // Nothing is tapped after the failure: the second try has to come from the page itself within
  // these ten seconds of its clock. The 1元 is memberOneCouponMoney from above.
  await page.clock.fastForward(10_000)
  await expect(page.getByText('恭喜您获得1元红包')).toBeVisible()
})

test('a coupon of which none is left leaves the front with the refusal', async ({
  browser,
  baseURL,
}) => {
  const { shop, anna, ben } = await peopleAt(baseURL!)({ shop: {}, anna: {}, ben: {} })
  const coupon = { minConditionA: '50', coupAmountA: '5', totalA: '1' }
  await shop.post('/api/shoppingMall/updateCoupons', coupon)
  const [first, late] = [await userOf(browser, anna), await userOf(browser, ben)]
  // Both phones load the shop while the single coupon (totalA is 1) is still there. Were late
  // opened after the claim, it might have no 领取 to tap.
  for (const { page, top } of [first, late]) {
    await page.goto(`/pages/shopMall/index?in=${shop.id}`)
    await expect(top.getByText('减￥5')).toBeVisible()
  }
  await first.tap('领取')
  await expect(first.top.getByRole('button', { name: '已领取' })).toBeVisible()
  await late.tap('领取')
  await expect(late.page.getByText('优惠券已被领完')).toBeVisible()
  await expect(late.top.getByText('减￥5')).toBeHidden()
})

// Needs a server of its own because moveClockAt moves the server's time, which would reach into
// other tests on a shared one. Addresses are therefore built from own.origin.
withServer('points wait every day, also on a phone that was put away', async ({ browser, own }) => {
  const { anna } = await peopleAt(own.origin)({ anna: {} })
  const { page, top, tap } = await userOf(browser, anna)
  await page.goto(`${own.origin}/pages/home/luckDraw/luckDraw`)
  await tap('签到')
  await expect(top.getByText('我的积分 5')).toBeVisible()
  await tap('已签到')
  await expect(page.getByText('今日已经签到过了哦')).toBeVisible()
  await moveClockAt(own.origin)(24 * 3600_000)
  // The page isn't loaded again and still says 已签到 from the day before. 24 * 3600_000 ms is one
  // day, so this tap counts as a new sign-in and the points go from 5 to 10.
  await tap('已签到')
  await expect(top.getByText('我的积分 10')).toBeVisible()
})
