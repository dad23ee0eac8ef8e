/*
 * Follows payers out of the app to Alipay or WeChat and back, against a server and played
 * providers that live as long as the worker. A test takes a phone from browserOf, which notes each
 * toast the page shows, pays on the provider's side through `played`, and then asks hears whether
 * the app told how it went. Because the notes are kept outside the page, they outlast the trip to
 * another site. The tests share the server and the providers, so each makes its own people, and
 * they run one after another.
 */
import { rmSync } from 'node:fs'
import { expect, type Browser, type Page } from '@playwright/test'
import { test as base } from './journey'
import { newData, OwnServer } from './ownServer'
import { browsers, playProviders } from './payer'
import { peopleAt, type Person } from './people'
import { phoneOf, top } from './phones'
import { ordered } from './trading'

interface Connected {
  origin: string
  played: Awaited<ReturnType<typeof playProviders>>
}

/** One server for all journeys here, whose payments go to providers that are played beside it. */
const test = base.extend<object, { connected: Connected }>({
  connected: [
    // eslint-disable-next-line no-empty-pattern
    async ({}, use) => {
      // The providers come first because the server takes their settings when it is made. They
      // learn its origin only after it has started.
      const [played, folder] = [await playProviders(), newData()]
      const server = new OwnServer(folder, played.settings)
      await server.start()
      played.reach(server.origin)
      await use({ origin: server.origin, played })
      // Taken down in reverse: the server first, while its providers can still answer, and the
      // folder last, when the server no longer uses it.
      await server.end()
      await played.stop()
      rmSync(folder, { recursive: true, force: true })
    },
    { scope: 'worker', timeout: 180_000 },
  ],
})
// In order and in one worker, whatever the configuration says of parallel runs; the test that
// takes the provider's newest order relies on it.
test.describe.configure({ mode: 'default' })
test.afterEach(({ connected }) => expect(connected.played.faults()).toEqual([]))

/** What each phone has said: on a busy machine the words may be gone between two looks at its screen. */
const heard = new WeakMap<Page, string[]>()

/**
 * Everything is set up before the test opens its first address, since the script runs only in
 * pages loaded after it is added. The list belongs to the test and not to the page, so it fills on
 * through every load.
 */
async function browserOf(browser: Browser, person: Person, userAgent: string) {
  const page = await phoneOf(browser, person)
  const words: string[] = []
  heard.set(page, words)
  await page.exposeFunction('hear', (text: string) => words.push(text.trim()))
  await page.addInitScript(() => {
    let last = ''
    const listen = () => {
      const said = document.querySelector('.toast')?.textContent ?? ''
      if (said && said !== last) (window as any).hear(said)
      // Changes anywhere in the page call this, so a toast that stays is noted once. When it has
      // gone `last` lets go of its words, and the same words told later are noted again.
      last = said
    }
    new MutationObserver(listen).observe(document, { childList: true, subtree: true })
  })
  const tools = await page.context().newCDPSession(page)
  await tools.send('Emulation.setUserAgentOverride', { userAgent })
  return page
}

/** Each word is heard once, so that the next payment is told anew. */
async function hears(page: Page, text: string) {
  const words = heard.get(page)!
  // In a list toContain looks for an entry equal to the text, so a toast with more words than
  // these doesn't count.
  await expect.poll(() => words).toContain(text)
  // Emptied in place: the page's listener goes on adding to this very list.
  words.length = 0
}

/** The payer confirms there and is led back; no notice ever comes. */
async function payAtAlipay(page: Page, { origin, played }: Connected) {
  await page.waitForURL(/gateway\.do/)
  const asked = new URL(page.url()).searchParams
  played.alipay.pay(JSON.parse(asked.get('biz_content')!).out_trade_no)
  // The way back bears the server's public name and not the address where it listens for the test,
  // so only path and query are kept, behind the real origin.
  const back = new URL(asked.get('return_url')!)
  await page.goto(origin + back.pathname + back.search)
}
const button = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true })

test('a payer leaves for Alipay, and comes back to an order that is paid', async ({
  browser,
  connected: { origin, played },
}) => {
  const wishes = { seller: { products: 1 }, buyer: { address: true } }
  const { seller, buyer } = await peopleAt(origin)(wishes)
  const orderId = await ordered(buyer, seller)
  const page = await browserOf(browser, buyer, browsers.phone)
  await page.goto(`${origin}/pages/shopMall/order/index?id=${orderId}`)
  await top(page).getByRole('radio', { name: '支付宝' }).click()
  await button(page, '提交').click()
  await payAtAlipay(page, { origin, played })
  await hears(page, '支付成功')
  await expect(top(page).getByText('待发货').first()).toBeVisible()
  await page.reload()
  await expect(page.getByText('支付成功')).toBeHidden()
})

test('how a payment went is told on a busy phone too, and after the server was out of reach', async ({
  browser,
  connected,
}) => {
  const { anna } = await peopleAt(connected.origin)({ anna: {} })
  const page = await browserOf(browser, anna, browsers.phone)
  const told = page.getByText('支付成功')
  await page.goto(`${connected.origin}/pages/my/recharge`)
  await top(page).getByPlaceholder('请输入充值金额').fill('9')
  await button(page, '立即支付').click()
  const state = /\/pay\/.*\/state/
  await page.route(state, (route) => route.abort(), { times: 1 })
  // Listening begins before the payer returns, as the failure could otherwise be over before
  // anybody waits for it.
  const lost = page.waitForEvent('requestfailed', (request) => state.test(request.url()))
  await payAtAlipay(page, connected)
  await lost
  await expect(told).toBeHidden()

  // Nothing is drawn for longer than the words stay; then somebody has still to read them.
  await page.addInitScript(() => {
    const seen = new MutationObserver(() => {
      const toast = document.querySelector('.toast')
      if (!toast) return
      // Only the first toast is tried. The loop holds the page for 3000 ms, timers that fell due
      // run after it, and 1000 ms later the words must still be there; counted from their making
      // instead of their drawing, they could be gone.
      seen.disconnect()
      for (const start = Date.now(); Date.now() - start < 3000;);
      setTimeout(() => {
        if (toast.isConnected) Object.assign(window, { stillTold: toast.textContent })
      }, 1000)
    })
    seen.observe(document, { childList: true, subtree: true })
  })
  await page.reload()
  await expect.poll(() => page.evaluate('window.stillTold')).toContain('支付成功')
})

test('nobody pays in at a shop twice because they didn’t hear of the first time', async ({
  browser,
  connected,
}) => {
  const { origin } = connected
  const { seller, buyer } = await peopleAt(origin)({ seller: {}, buyer: {} })
  const offer = { rechargePrice: 100, givePrice: 10, openRecharge: 1 }
  await seller.post('/api/storedValueApi/updateShopStoredValueDetail', offer)
  const page = await browserOf(browser, buyer, browsers.phone)
  const begun: string[] = []
  page.on('request', (request) => begun.push(...(request.url().match(/submitOrder/) ?? [])))
  const shown = new URLSearchParams({ in: seller.id, rechargePrice: '100', givePrice: '10' })
  await page.goto(`${origin}/pages/shopMall/investPay?${shown}`)
  await top(page).getByRole('radio', { name: '支付宝' }).click()
  const pay = button(page, '支付 ￥100.00')
  await pay.click()
  const state = /\/pay\/.*\/state/
  await page.route(state, (route) => route.abort())
  await payAtAlipay(page, connected)
  const unknown = '支付结果确认中，请稍后查看'
  await hears(page, unknown)
  // The listener notes equal words anew only after the first toast has gone.
  await expect(page.getByText(unknown)).toBeHidden()
  await pay.click()
  await hears(page, unknown)
  await page.unroute(state)
  // The third press can ask at last, finds the payment done and goes on to the shop: three
  // presses, one order.
  await pay.click()
  await expect(top(page).getByRole('heading', { level: 1 })).toHaveText('seller')
  expect(begun).toHaveLength(1)
})

test('a screen whose last pictures come while its payer leaves takes that for no way back', async ({
  browser,
  connected,
}) => {
  const { anna } = await peopleAt(connected.origin)({ anna: {} })
  const page = await browserOf(browser, anna, browsers.phone)
  await page.goto(`${connected.origin}/pages/my/recharge`)
  await top(page).getByPlaceholder('请输入充值金额').fill('9')
  // Events made this way have persisted false, unlike those of a page brought back from the
  // browser's cache. One comes every 50 ms, about 20 while the way out is held for 1000 ms below.
  await page.evaluate(() => {
    setInterval(() => dispatchEvent(new PageTransitionEvent('pageshow')), 50)
  })
  await page.route(
    /\/pay\/[^/]+\?to=/,
    async (route) => {
      await new Promise((later) => setTimeout(later, 1000))
      await route.continue()
    },
    { times: 1 },
  )
  await button(page, '立即支付').click()
  await payAtAlipay(page, connected)
  await hears(page, '支付成功')
})

test('who pays inside WeChat stays in its browser, and comes back to a fuller wallet', async ({
  browser,
  connected: { origin, played },
}) => {
  const { anna } = await peopleAt(origin)({ anna: {} })
  const page = await browserOf(browser, anna, browsers.wechat)
  await page.exposeFunction('payInWechat', ({ package: order }: { package: string }) =>
    played.wechat.pay(order.replace('prepay_id=wx', '')),
  )
  // Stands in for the bridge that WeChat's browser gives its pages: it pays first and only then
  // answers ok, so the server can already find the payment when the page goes on.
  await page.addInitScript(() => {
    const invoke = (_: string, fields: object, told: (answer: object) => void) =>
      (window as any)
        .payInWechat(fields)
        .then(() => told({ err_msg: 'get_brand_wcpay_request:ok' }))
    Object.assign(window, { WeixinJSBridge: { invoke } })
  })
  await page.goto(`${origin}/pages/my/recharge`)
  await top(page).getByPlaceholder('请输入充值金额').fill('12.50')
  // Alipay, which stands first elsewhere, can't be reached from here.
  await expect(top(page).getByRole('radio', { name: '微信' })).toBeChecked()
  await button(page, '立即支付').click()
  await hears(page, '支付成功')
  await expect(top(page).getByPlaceholder('请输入充值金额')).toHaveValue('')
  const { data } = await anna.get('/api/moneyApi/jumpWithdrawal')
  expect(data.walletBalance).toBe('12.5')
})

test('a computer shows a code to scan, and goes on by itself once somebody has paid', async ({
  browser,
  connected: { origin, played },
}) => {
  const { anna } = await peopleAt(origin)({ anna: {} })
  const page = await browserOf(browser, anna, browsers.desktop)
  await page.goto(`${origin}/pages/my/recharge`)
  await top(page).getByPlaceholder('请输入充值金额').fill('8')
  await top(page).getByRole('radio', { name: '微信' }).click()
  await button(page, '立即支付').click()
  await expect(page.getByText('请用微信扫一扫支付')).toBeVisible()
  // The test doesn't read the picture, but takes the order added last. It exists by then, because
  // the code is on screen.
  const id = [...played.wechat.orders.keys()].at(-1)!
  played.wechat.pay(id)
  await hears(page, '支付成功')
})

test('an album’s checkout and a pay-in at a shop end as they would without leaving', async ({
  browser,
  connected,
}) => {
  const { origin } = connected
  const { seller, buyer } = await peopleAt(origin)({
    seller: { posts: 1, products: 1 },
    buyer: { address: true },
  })
  const list = [{ productId: seller.posts[0]!.id, color: '红', size: 'M', num: 1 }]
  await buyer.postJson('/api/shopCarApi/insertShopCar', { list })
  const page = await browserOf(browser, buyer, browsers.phone)
  await page.goto(`${origin}/pages/shopCar/shopCar`)
  await top(page).getByRole('button', { name: '全选' }).click()
  await button(page, '立即下单').click()
  await top(page).getByRole('radio', { name: '支付宝' }).click()
  await button(page, '确认订单').click()
  await payAtAlipay(page, connected)
  await hears(page, '支付成功')
  await expect(top(page).getByText('配货中').first()).toBeVisible()
  // The cart still lies below.
  await page.goBack()
  // One step back from the paid order reaches the cart, so neither the checkout nor Alipay lies
  // between.
  await expect(top(page).getByText('购物车还是空的')).toBeVisible()

  const offer = { rechargePrice: 100, givePrice: 10, openRecharge: 1 }
  await seller.post('/api/storedValueApi/updateShopStoredValueDetail', offer)
  const shown = new URLSearchParams({ in: seller.id, rechargePrice: '100', givePrice: '10' })
  await page.goto(`${origin}/pages/shopMall/investPay?${shown}`)
  await top(page).getByRole('radio', { name: '支付宝' }).click()
  await button(page, '支付 ￥100.00').click()
  await payAtAlipay(page, connected)
  await hears(page, '支付成功')
  await expect(top(page).getByRole('heading', { level: 1 })).toHaveText('seller')
})
