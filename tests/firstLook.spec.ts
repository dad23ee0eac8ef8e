/*
 * Checks the home that the page shows before its app has started, and the moment when the app
 * takes over. The first test holds back the start script with withoutApp, looks at or taps what
 * stands there, then lets the script go and compares places or follows the tap. The second watches
 * that no goods appear once the sign-in is gone.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'

/** Holds the app back until the answer is called. */
async function withoutApp(page: Page) {
  // The promise runs its function at once, so go is already the real release when it is returned.
  // The route must be in place before the page is opened.
  let go = () => {}
  const held = new Promise<void>((done) => (go = done))
  await page.route('**/assets/start-*.js', async (route) => {
    await held
    await route.continue()
  })
  return go
}

const places = (page: Page) =>
  page.locator('#phone').evaluate((phone) =>
    [...phone.querySelectorAll('h1, input, article, nav button')].map((part) => {
      const { x, y, width, height } = part.getBoundingClientRect()
      return [part.textContent!.trim(), ...[x, y, width, height].map(Math.round)].join(' ')
    }),
  )
/**
 * Vue puts data-v-app on the element it is mounted on, so this waits for the app itself.
 */
const isThere = (page: Page) => page.waitForSelector('#phone[data-v-app]')

test('the home stands before the app, which takes its place unseen and does what was tapped', async ({
  browser,
  baseURL,
}) => {
  const { 卖家 } = await peopleAt(baseURL!)({ 卖家: { products: 12 } })
  const { page, top, cards } = await userOf(browser, 卖家)
  await page.goto('/')
  await expect(cards).toHaveCount(12)
  await page.evaluate(() => localStorage.removeItem('lastHome'))
  // Files that the page names come before the goods, so they are next to nothing.
  const text = await (await page.request.get('/')).text()
  expect(new Set(text.match(/\/assets\/[^"]+/g)).size).toBeLessThan(6)
  let start = await withoutApp(page)
  // Waiting for the load event could last as long as the script is held.
  await page.goto('/', { waitUntil: 'commit' })
  await expect(page.locator('article')).toHaveCount(4)
  const before = await places(page)
  start()
  await isThere(page)
  // The app may add parts, but whatever stood there before has to be found again with the same
  // text, place and size, to the rounded pixel.
  expect(await places(page)).toEqual(expect.arrayContaining(before))

  // What was pinned elsewhere meanwhile doesn't take the taps of what stood there.
  await page.unrouteAll()
  start = await withoutApp(page)
  const fields = { shopProId: 卖家.products[2]!.id, state: '2' } as const
  await 卖家.post('/api/shoppingMall/updateProductState', fields)
  await page.goto('/', { waitUntil: 'commit' })
  const second = page.locator('article').nth(1)
  // The id is read before the tap, because the newly pinned product may put another one in second
  // place once the app has started.
  const id = (await second.getAttribute('data-row'))!
  await second.getByRole('button', { name: '编辑' }).click()
  start()
  await expect(page).toHaveURL(new RegExp(`creatproduct.*id=${id}`))

  // The next day it is there without the server's answer, and gives nothing away that was tapped or typed.
  await page.unrouteAll()
  start = await withoutApp(page)
  // A handler that neither answers nor continues leaves the request open, as with a server that
  // doesn't reply.
  await page.route('**/api/shoppingMall/**', () => {})
  await page.goto('/', { waitUntil: 'commit' })
  await page.getByPlaceholder('搜索').fill('红色')
  await page.locator('article').nth(1).getByText('卖家的商品12').click()
  await page.unroute('**/api/shoppingMall/**')
  start()
  await expect(top.getByText('商品详情').first()).toBeVisible()
})

test('a phone that nobody is signed in on shows nothing of whoever was', async ({
  browser,
  baseURL,
}) => {
  const { 卖家 } = await peopleAt(baseURL!)({ 卖家: { products: 2 } })
  const { page } = await userOf(browser, 卖家)
  await page.goto('/')
  await expect(page.locator('article')).toHaveCount(2)
  await page.evaluate(() => {
    const state = JSON.parse(localStorage.state)
    localStorage.state = JSON.stringify({ ...state, userInfo: { userId: '-1', token: '' } })
  })
  await page.addInitScript(() => {
    // Goods might flash up and vanish before an expect could see them, so an observer notes them,
    // and window.name keeps the note even over a further load of the page.
    const note = () => document.querySelector('article') && (window.name = 'goods')
    new MutationObserver(note).observe(document, { childList: true, subtree: true })
  })
  await page.goto('/')
  await expect(page.getByRole('button', { name: '登录' }).first()).toBeVisible()
  expect(await page.evaluate(() => window.name)).not.toBe('goods')
})
