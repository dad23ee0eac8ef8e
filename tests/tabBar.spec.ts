/*
 * Drives the mall's tab bar in a browser and checks what taps, a reload and the back button do to
 * the address, the scroll position and the history. Each test creates its own people through
 * `peopleAt`, opens a page for them with `phoneOf` and looks for things inside `top(page)`, since
 * two screens can be in the document at the same time. The last test leaves the tabs aside and
 * holds the page's clock, so that it can compare a screen lying over another with the same screen
 * standing alone.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { phoneOf, top } from './phones'

test('the middle of the mall’s tab bar publishes at home and reaches the seller elsewhere', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    卖家: { account: { shopType: '1', telephone: '057188880000' } },
    合伙人: { account: { shopType: '2' } },
  })
  const seller = await phoneOf(browser, people.卖家)
  await seller.goto('/')
  await top(seller).getByRole('button', { name: '发布商品' }).click()
  await expect(seller).toHaveURL(/creatpro\/creatproduct/)

  const partner = await phoneOf(browser, people.合伙人)
  await partner.goto('/')
  await top(partner).getByRole('button', { name: '发布商品' }).click()
  await expect(partner.getByText('合伙人无法创建发布商品')).toBeVisible()
  await partner.getByRole('button', { name: '去好友商城', exact: true }).click()
  await expect(partner).toHaveURL(/friendShop/)

  await partner.goto(`/pages/shopMall/index?in=${people.卖家.id}`)
  await top(partner).getByRole('button', { name: '联系卖家' }).click()
  const sheet = top(partner).getByRole('dialog')
  await expect(sheet.getByText('手机号：057188880000')).toBeVisible()
  await expect(sheet.getByText('微信二维码：对方没有上传微信二维码')).toBeVisible()
  // Going back may close only the sheet. The address has to keep the seller's id, so the open
  // sheet needs a step of its own in the history.
  await partner.goBack()
  await expect(sheet).toBeHidden()
  await expect(partner).toHaveURL(new RegExp(people.卖家.id))
})

/** Where a product stands on the screen, if it is there. */
const placeOf = (page: Page, name: string) =>
  top(page)
    .getByRole('article')
    .filter({ hasText: name })
    .evaluateAll(([card]) => card?.getBoundingClientRect().top)

test('each tab keeps its place, and what changed meanwhile moves nothing', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { products: 60, pictures: ['/icons/512.png'] },
    buyer: {},
  })
  const page = await phoneOf(browser, buyer)
  const tab = (name: string) => top(page).locator('nav').getByText(name, { exact: true }).tap()
  const body = () => top(page).locator('.scroller')
  await page.goto(`/pages/shopMall/index?in=${seller.id}`)
  await expect(top(page).getByRole('article')).not.toHaveCount(0)
  const name = 'seller的商品20'
  await expect(async () => {
    // While the card isn't drawn yet, `placeOf` gives undefined and the comparison below fails, so
    // `toPass` comes round again and scrolls another 500 pixels.
    await body().evaluate((box) => box.scrollBy(0, 500))
    expect(await placeOf(page, name)).toBeLessThan(500)
  }).toPass({ intervals: [50] })
  // Replies that are still on their way could shift the cards, and a place measured too early
  // would be no use for comparing.
  await page.waitForLoadState('networkidle')
  const place = await placeOf(page, name)

  await tab('购物车')
  await expect(top(page).getByText('购物车还是空的')).toBeVisible()
  // The products that were added last stand first.
  const gone = seller.products.at(-3)!
  // Of 60 products `at(-3)` is the 58th, so it stands third from the top, above the measured card.
  // Taking it away would pull that card up unless the scroll position makes up for it.
  await seller.post('/api/shoppingMall/updateProductState', { shopProId: gone.id, state: '0' })
  // The wait starts before the tap, or a quick reply could slip by unseen and the test would wait
  // in vain.
  const refreshed = page.waitForResponse(/doGetProductList/)
  await tab('首页')
  // The tab is drawn with the next frame.
  await expect.poll(() => placeOf(page, name), { intervals: [20] }).toBe(place)
  await refreshed
  await page.waitForLoadState('networkidle')
  // With the fresh list in place, less than half a pixel of difference is allowed, which is what 0
  // digits mean to `toBeCloseTo`. Before that the place had to be exactly the same.
  await expect.poll(() => placeOf(page, name)).toBeCloseTo(place!, 0)

  await tab('分类')
  await page.reload()
  await tab('首页')
  await expect.poll(() => placeOf(page, name)).toBeDefined()
  // A second tap counts once the tab has stood there for a moment.
  await expect(async () => {
    await tab('首页')
    expect(await body().evaluate((box) => box.scrollTop)).toBe(0)
  }).toPass()
  await expect(top(page).getByText(gone.name, { exact: true })).toHaveCount(0)
})

test('back on a tab leads to the home of its shop, then out; a product gets its cart’s back', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({ seller: { products: 1 }, buyer: {} })
  const page = await phoneOf(browser, buyer)
  const chosen = top(page).locator('nav [aria-current]')
  const tap = (name: string) => top(page).locator('nav').getByText(name, { exact: true }).tap()
  await page.goto(`/pages/shopMall/index?in=${seller.id}`)
  await tap('我的')
  await expect(chosen).toHaveText('我的')
  await page.goBack()
  await expect(chosen).toHaveText('首页')
  await expect(page).toHaveURL(new RegExp(seller.id))

  await top(page).getByRole('article').tap()
  await top(page).getByRole('button', { name: '购物车', exact: true }).tap()
  await expect(chosen).toHaveText('购物车')
  await page.goBack()
  await expect(page).toHaveURL(/pro_detail/)
  // The first step back leads from the product to the seller's home, the second out of the shop to
  // a home whose address no longer names the seller.
  await page.goBack()
  await page.goBack()
  await expect(chosen).toHaveText('首页')
  await expect(page).not.toHaveURL(new RegExp(seller.id))
})

test('tabs take each other’s place, so one back is enough', async ({ browser, baseURL }) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const page = await phoneOf(browser, anna)
  await page.goto('/')
  for (const name of ['购物车', '我的', '首页', '购物车']) {
    await top(page).locator('nav').getByText(name).click()
    await expect(top(page).locator('nav [aria-current]')).toHaveText(name)
  }
  // After four changes of tab the depth is still 1. If each tab were a step of its own, it would
  // grow with the taps.
  await expect.poll(() => page.evaluate(() => history.state.depth)).toBe(1)
})

test('what slides in covers all of the screen before, its bars too', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const page = await phoneOf(browser, anna)
  // The clock has to be in place before the page loads, so that the app's timers run on it from
  // the start.
  await page.clock.install()
  await page.goto('/pages/shopMall/person/index')
  await page.waitForLoadState('networkidle')
  // The slide runs, but the old screen isn't taken away after it.
  await page.clock.pauseAt(Date.now() + 60_000)
  await top(page).getByRole('button', { name: '设置', exact: true }).tap()
  await expect(top(page).getByRole('heading', { name: '设置' })).toBeVisible()
  // Animations don't follow the faked clock, so the slide comes to its end while the timers stand
  // still. A picture taken earlier would show it half way.
  await page.waitForFunction(() => !document.getAnimations().length)
  await expect(page.locator('.screen')).toHaveCount(2)
  const over = await page.screenshot()
  await page.clock.runFor(1000)
  await expect(page.locator('.screen')).toHaveCount(1)
  // The first picture was taken with two screens in the document, the second with one. They are
  // compared byte by byte, so a bar shining through from below would fail here.
  expect(over.equals(await page.screenshot())).toBe(true)
})
