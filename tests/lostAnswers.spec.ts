import { expect, type Page, type Request } from '@playwright/test'
import { screenAddress } from '@/shell/address'
import type { SavedScreen } from '@/shell/stack'
import { test } from './journey'
import { peopleAt, type Person } from './people'
import { phoneOf, top, userOf } from './phones'
import { askForMoney, billFor, ordered, orderFromAlbum, payFromWallet, ship } from './trading'

type Visit = Pick<SavedScreen, 'path' | 'query'>

/** What somebody takes for the truth, and pays, orders or gives up by. */
const nothingThere = /暂无|没有(?!读取到)|不存在|还是空的|不足|￥0(?:\.0+)?(?!\.?\d)/

/** The lines of the screen that is shown, without the time that runs on it. */
const linesOn = async (page: Page) =>
  (await top(page).innerText())
    .replace(/\d+(:\d\d)+|\d+(?=[天时分秒])/g, '…')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)

/** Reads along until the screen shows these lines; answers what it said before and shouldn't have. */
async function untilShown(page: Page, lines: string[], what: string) {
  const said = new Set<string>()
  const reload = top(page).getByText('重新加载')
  let now: string[] = []
  const end = Date.now() + 8000
  while (now.join() !== lines.join() && Date.now() < end) {
    now = await linesOn(page)
    for (const line of now) if (nothingThere.test(line) && !lines.includes(line)) said.add(line)
    if (await reload.first().isVisible())
      await reload
        .first()
        .click({ timeout: 500 })
        .catch(() => {})
    await page.waitForTimeout(50)
  }
  const lacking = lines.filter((line) => !now.includes(line))
  const odd = now.filter((line) => !lines.includes(line))
  if (now.join() !== lines.join()) said.add(`stays without ${lacking}, with ${odd}`)
  return [...said].map((line) => `${what}: ${line}`)
}

/** Each reading of these screens is late once, and lost once. */
async function losing(page: Page, visits: Visit[]) {
  const asked = new Set<string>()
  const waiting = new Set<Request>()
  page.on('request', (request) => {
    const [, operation] = /\/api\/([\w/]+)/.exec(request.url()) ?? []
    if (operation) asked.add(operation)
    waiting.add(request)
  })
  page.on('requestfinished', (request) => waiting.delete(request))
  page.on('requestfailed', (request) => waiting.delete(request))
  const open = (visit: Visit) => page.goto(screenAddress({ ...visit, shop: '' }))
  // The readings that come with every screen.
  await open({ path: 'pages/login/about', query: {} })
  await page.waitForLoadState('networkidle')
  const common = new Set([...asked, 'userInfoApi/doGetMyNumberOfNotifications'])
  const said: string[] = []
  for (const visit of visits) {
    asked.clear()
    await open(visit)
    const own = () => [...asked].filter((operation) => !common.has(operation))
    let lines: string[] = []
    const isDone = async () => {
      const before = lines.join()
      lines = await linesOn(page)
      const isReading = waiting.size || lines.some((line) => line.startsWith('正在读取'))
      return !!own().length && !isReading && lines.join() === before
    }
    // Some readings follow from others.
    for (let still = 0; still < 20; still = (await isDone()) ? still + 1 : 0)
      await page.waitForTimeout(50)
    const readings = own()
    await page.route('**/api/**', async (route) => {
      await new Promise((done) => setTimeout(done, 400 + Math.random() * 400))
      await route.continue().catch(() => {})
    })
    await open(visit)
    said.push(...(await untilShown(page, lines, `${visit.path}, late`)))
    await page.unrouteAll({ behavior: 'ignoreErrors' })
    for (const operation of readings) {
      await page.route(`**/api/${operation}*`, (route) => route.abort(), { times: 1 })
      await open(visit)
      said.push(...(await untilShown(page, lines, `${visit.path} without ${operation}`)))
      await page.unrouteAll({ behavior: 'ignoreErrors' })
    }
  }
  return said
}

/** Orders in all the places from which their screens are opened. */
async function makeWorld(origin: string) {
  const people = await peopleAt(origin)({
    seller: { products: 2, posts: 2, stock: 40, canSpend: 500 },
    partner: { partnerOf: ['seller'], canSpend: 50, goodsMoney: 500 },
    buyer: { canSpend: 3000, follows: ['seller'], coupon: { of: 'seller', amount: 20, from: 100 } },
  })
  const { seller, partner, buyer } = people
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: seller.products[0]!.id })
  const shop = { shopUserId: partner.id }
  const [resold] = (await partner.get('/api/shoppingMall/doGetProductList', shop)).data.list
  const listed = { ...partner, products: [{ ...seller.products[0]!, id: resold!.shopProductId }] }
  const paid = async (from: Person) => {
    const orderId = await ordered(buyer, from)
    await payFromWallet(buyer, orderId)
    return orderId
  }
  const sent = await paid(listed)
  await ship(seller, sent)
  const asked = await paid(listed)
  const { id: caseId } = await askForMoney(buyer, asked)
  const { id: productId, skus } = seller.products[1]!
  const goods = { productId, skuId: skus[0]!.id, num: 2 }
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list: [goods] })
  const album = (await orderFromAlbum(buyer, seller, { paymentMethod: '4' })).data.orderId
  const label = { logisticsCompany: '顺丰速运', logisticsCode: 'shunfeng', logisticsNumber: 'SF1' }
  await seller.post('/api/orderApi/deliverGoodsOrder', { orderId: album, ...label })
  const post = { productId: seller.posts[1]!.id, color: '红' }
  await buyer.postJson('/api/shopCarApi/insertShopCar', { list: [{ ...post, size: 'M', num: 2 }] })
  // Nothing moves on the screens while they are compared.
  const parcel = { logisticsCode: 'shunfeng', logisticsNumber: `SF${sent}` }
  const steps = async () =>
    (await buyer.get('/api/mallOrderApi/doGetKuaiDi', parcel)).data.list.length
  await expect.poll(steps, { timeout: 90_000 }).toBeGreaterThan(0)
  return {
    ...people,
    sent,
    caseId,
    album,
    unpaid: await ordered(buyer, seller),
    own: await ordered(partner, listed),
    billed: await billFor(buyer, seller),
  }
}

test('an answer that doesn’t come is never taken for “nothing there”', async ({
  browser,
  baseURL,
}) => {
  test.setTimeout(300_000)
  const made = await makeWorld(baseURL!)
  const { sent, caseId, album, unpaid, own, billed } = made
  const visits: Record<'buyer' | 'seller' | 'partner', Visit[]> = {
    buyer: [
      { path: 'pages/shopMall/order/index', query: { id: unpaid } },
      { path: 'pages/shopMall/person/chooseCoupon', query: { id: unpaid } },
      { path: 'pages/shopMall/shopCar/shopCar', query: {} },
      { path: 'pages/shopMall/order/orderListMarket', query: {} },
      { path: 'pages/shopMall/order/orderinfo', query: { id: sent } },
      { path: 'pages/shopMall/order/aftersale_buy', query: {} },
      { path: 'pages/shopMall/order/aftersaleInfo_buy', query: { id: caseId } },
      { path: 'pages/shopCar/shopCar', query: {} },
      { path: 'pages/order/order', query: { id: album } },
      { path: 'pages/order/orderListPurchase', query: {} },
      { path: 'pages/order/orderDetailPurchase', query: { id: billed } },
      { path: 'pages/order/orderLogistics', query: { id: album } },
    ],
    seller: [
      { path: 'pages/shopMall/order/ordersell', query: {} },
      { path: 'pages/shopMall/order/orderinfoSell', query: { id: sent } },
      // By a card that the buyer has forwarded.
      { path: 'pages/shopMall/order/orderinfo', query: { id: sent, forwarded: '1' } },
      { path: 'pages/shopMall/order/aftersale_supplier', query: {} },
      { path: 'pages/shopMall/order/aftersaleInfo_supplier', query: { id: caseId } },
      { path: 'pages/order/orderListMarket', query: {} },
      { path: 'pages/order/orderDetail', query: { id: album } },
      { path: 'pages/order/orderUpdateUser', query: { id: billed } },
    ],
    partner: [
      { path: 'pages/shopMall/order/index', query: { id: own } },
      { path: 'pages/shopMall/order/orderListPurchase', query: {} },
      { path: 'pages/shopMall/order/fxorderinfo', query: { id: sent } },
      { path: 'pages/shopMall/order/aftersale', query: {} },
      { path: 'pages/shopMall/order/aftersaleInfo', query: { id: caseId } },
    ],
  }
  const phones = Object.entries(visits).map(async ([who, screens]) =>
    losing(await phoneOf(browser, made[who as keyof typeof visits]), screens),
  )
  expect((await Promise.all(phones)).flat()).toEqual([])
})

test('a notice waits for the answer that says whose order it is', async ({ browser, baseURL }) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 1 }, 买家: { canSpend: 900 } })
  await payFromWallet(people.买家, await ordered(people.买家, people.卖家))
  const seller = await userOf(browser, people.卖家)
  await seller.page.goto('/pages/chat/messageOrder')
  await seller.page.route('**/doGetOrderRole*', (route) => route.abort(), { times: 1 })
  const notice = seller.top.getByText('买家已付款，请尽快发货')
  await notice.click()
  await expect(seller.page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  await notice.click()
  await expect(seller.top.getByText('确认发货')).toBeVisible()
})
