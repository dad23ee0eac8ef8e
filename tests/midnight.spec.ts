/*
 * Checks that screens follow the day in China when midnight passes while they are open, and that a
 * payment deadline does not hang on the phone's own clock. The helper evening moves the server and
 * the registered phones to 23:50, and pass moves them on together. Phones are registered before
 * they open a page, so no screen starts with the real time.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './ownServer'
import { moveClockAt, peopleAt } from './people'
import { userOf } from './phones'
import { orderFromAlbum, ordered } from './trading'

const minute = 60_000
const day = 24 * 60 * minute
/**
 * Shifts the time by China's eight hours and then reads the UTC date: 16:30 UTC becomes 00:30 of
 * the next day.
 */
const chinaDay = (time: number) => new Date(time + 8 * 60 * minute).toISOString().slice(0, 10)
// Shortly after midnight in China it is still the day before in New York, so a screen that used
// the phone's local date would show the wrong one.
test.use({ timezoneId: 'America/New_York' })

/** It is ten to midnight in China, on the server and on the phones that are set by it. */
async function evening(origin: string) {
  // At 14:00 in China this is 24 h - 14 h - 10 min = 9 h 50 min. After 23:50 it is negative and
  // the clocks go back a little.
  let ahead = day - ((Date.now() + 8 * 60 * minute) % day) - 10 * minute
  const pages: Page[] = []
  const set = () => Promise.all(pages.map((page) => page.clock.setSystemTime(Date.now() + ahead)))
  await moveClockAt(origin)(ahead)
  return {
    today: () => chinaDay(Date.now() + ahead),
    setPhone: async (page: Page) => {
      pages.push(page)
      await set()
    },
    pass: async (time: number) => {
      // ahead holds the whole shift for the phones, while the server is told only the new step.
      // The server moves first, so a phone that notices the new day asks one that is already
      // there.
      ahead += time
      await moveClockAt(origin)(time)
      await set()
    },
  }
}

test('screens that stay open past midnight show the new day', async ({ browser, own }) => {
  const { seller, buyer } = await peopleAt(own.origin)({
    seller: { posts: 1 },
    buyer: { address: true },
  })
  const clock = await evening(own.origin)
  // Ordered only after the clocks were moved, so the order counts for the day that is about to
  // end.
  await orderFromAlbum(buyer, seller)
  const founded = { head: '/static/none.jpg', teamName: '杭州女装互助', description: '一起卖好货' }
  await seller.post('/api/teamApi/addTeam', {
    ...founded,
    publishPermission: 0,
    invitationPermission: 3,
  })
  const { teamId } = (await seller.get('/api/teamApi/doGetMyTeamList')).data.list[0]!

  // One phone for each screen, since all five must stay open across midnight.
  const phones = await Promise.all(
    [seller, seller, seller, seller, buyer].map((person) => userOf(browser, person)),
  )
  const [statistics, square, points, visitors, visitor] = phones as [
    Phone,
    Phone,
    Phone,
    Phone,
    Phone,
  ]
  for (const { page } of phones) await clock.setPhone(page)
  await statistics.page.goto(`${own.origin}/pages/my/dataStatistics`)
  await statistics.tap('今日')
  const orders = statistics.top.locator('dl').first()
  await expect(orders).toContainText(/订单数\s*1|1\s*订单数/)
  await square.page.goto(`${own.origin}/pages/changepro/index?teamId=${teamId}`)
  // A function, so that the same check after midnight expects the new date.
  const dotted = () => clock.today().replaceAll('-', '.')
  await expect(square.top.getByText(`筛选:2020.01.01-${dotted()}`)).toBeVisible()
  await points.page.goto(`${own.origin}/pages/home/luckDraw/luckDraw`)
  await points.tap('签到')
  await expect(points.top.getByText('已签到')).toBeVisible()
  await visitor.page.goto(`${own.origin}/pages/shopMall/index?in=${seller.id}`)
  await expect(visitor.shopName).toHaveText('seller')
  await visitors.page.goto(`${own.origin}/pages/my/visitor?type=mall`)
  await expect(visitors.top).toContainText('buyer')

  // From 23:50 to 00:05. None of the pages is reloaded or opened again; they have to notice by
  // themselves.
  await clock.pass(15 * minute)
  await expect(visitors.top).toContainText('今日(0)')
  await expect(visitors.top).toContainText('这段时间没有访客')
  await expect(orders).toContainText(/订单数\s*0|0\s*订单数/)
  await expect(statistics.top.getByRole('button', { name: '今日' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
  await expect(square.top.getByText(`筛选:2020.01.01-${dotted()}`)).toBeVisible()
  // The button can be used again only if the screen has dropped yesterday's sign-in.
  await points.tap('签到')
  await expect(points.top.getByText('已签到')).toBeVisible()
})
type Phone = Awaited<ReturnType<typeof userOf>>

test('a bill and a payment that were begun yesterday are of today', async ({ browser, own }) => {
  const { seller } = await peopleAt(own.origin)({ seller: { products: 1 } })
  const clock = await evening(own.origin)
  const { page, top: shown } = await userOf(browser, seller)
  const date = () => shown.getByRole('button', { name: `日期: ${clock.today()}` })
  await clock.setPhone(page)
  await page.goto(`${own.origin}/pages/shopMall/person/billnew/billing`)
  await shown.getByLabel('备注:').fill('周五前发')
  await expect(date()).toBeVisible()
  await clock.pass(15 * minute)
  await expect(date()).toBeVisible()
  await clock.pass(day)
  // The draft must survive the reload with its remark, but not with the date on which it was
  // begun.
  await page.reload()
  await expect(shown.getByLabel('备注:')).toHaveValue('周五前发')
  await expect(date()).toBeVisible()
  await shown.getByRole('tab', { name: '实收录入' }).click()
  await expect(date()).toBeVisible()
})

test('a phone that is an hour fast has as long to pay as any other', async ({ browser, own }) => {
  const { seller, buyer } = await peopleAt(own.origin)({
    seller: { products: 1 },
    buyer: { address: true },
  })
  await ordered(buyer, seller)
  const { page, cards } = await userOf(browser, buyer)
  // Counted by the phone's clock, an hour would already be over. Between 50 and 59 minutes must
  // still be left.
  await page.clock.setSystemTime(Date.now() + 61 * minute)
  await page.goto(`${own.origin}/pages/shopMall/order/orderListMarket`)
  await expect(cards.first()).toContainText(/剩00时5\d分\d\d秒自动关闭/)
  await page.context().setOffline(true)
  // Another 61 minutes pass without a connection, so the phone has to close the order by its own
  // reckoning.
  await page.clock.setSystemTime(Date.now() + 122 * minute)
  await expect(cards.first()).toContainText('订单已关闭')
})
