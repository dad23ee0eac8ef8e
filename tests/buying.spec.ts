/*
 * Plays buyers, sellers and partners on phone pages, from the product through the cart to the
 * checkout, with lost connections, failed answers and rival buyers on the way. Each test makes its
 * own people with peopleAt and opens a page for one of them with phoneOf. Steps wait for a
 * message, a price or a count before they go on, and where the screen can't prove what the server
 * stored, the buyer's API client is asked.
 */
import { expect, type Page, type Route } from '@playwright/test'
import { test } from './journey'
import { peopleAt, type Person } from './people'
import { phoneOf, top } from './phones'

/**
 * The in parameter carries the id of the shop whose link is followed; the test with the expert
 * expects the order to credit that id.
 */
const detail = (shop: Person, place = 0) =>
  `/pages/shopMall/cheap/pro_detail?id=${shop.products[place]!.id}&in=${shop.id}`
/**
 * Exact names are needed because 购物车 is also part of 加入购物车. This looks through the whole top
 * screen, while pick stays inside the open dialog, where a button can bear the same name as the
 * one that opened it.
 */
const tap = (page: Page, name: string) =>
  top(page).getByRole('button', { name, exact: true }).click()
const sheet = (page: Page) => top(page).getByRole('dialog')
const pick = (page: Page, name: string) =>
  sheet(page).getByRole('button', { name, exact: true }).click()

test('a cart of two sellers is ordered one seller after the other', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben, buyer } = await peopleAt(baseURL!)({
    anna: { products: 1 },
    ben: { products: 1 },
    buyer: { address: true },
  })
  const page = await phoneOf(browser, buyer)
  await page.goto(detail(anna))
  await tap(page, '加入购物车')
  await pick(page, 'M')
  await pick(page, '黑')
  await expect(sheet(page).getByText('已选规格：黑-M')).toBeVisible()
  const count = sheet(page).getByLabel('数量')
  // The stock is 5, so 12 falls back to 5 with a message. After that 002 has to count as 2, which
  // the cart button shows once the goods are in.
  await count.fill('12')
  await expect(page.getByText('最大数量不可超过库存')).toBeVisible()
  await expect(count).toHaveValue('5')
  await count.fill('002')
  await pick(page, '加入购物车')
  await expect(page.getByText('加入购物车成功')).toBeVisible()
  await expect(top(page).getByRole('button', { name: '购物车', exact: true })).toHaveText('2')

  await page.goto(detail(ben))
  await tap(page, '加入购物车')
  // No size or colour is picked this time, so one piece of the sheet's preselection goes into the
  // cart.
  await pick(page, '加入购物车')
  await expect(sheet(page)).toBeHidden()
  await tap(page, '购物车')

  const marks = (name: string) => top(page).getByRole('checkbox', { name, exact: true })
  // Goods of both sellers can be marked together, 2 + 1 = 3 pieces, but ordering is refused until
  // the marks are down to one seller.
  await marks('全选').click()
  await expect(page.getByText('每次只能结算一家店铺，请分别下单')).toBeVisible()
  await expect(top(page).getByText('总计：共3件')).toBeVisible()
  await tap(page, '立即下单')
  await expect(page.getByText('只能选择一家店铺购买')).toBeVisible()
  await marks('ben').click()
  await expect(top(page).getByText('总计：共2件')).toBeVisible()
  // The last of these buttons belongs to anna's goods: 2 pieces at 159 make 318. Her own phone
  // must show the same sum behind the shared link.
  await top(page).getByRole('button', { name: '转发给卖家' }).last().click()
  await expect(page.getByText('购物清单,共计商品2件，合计金额318元')).toBeVisible()
  const seller = await phoneOf(browser, anna)
  await seller.goto(`/static/share/?share=9&id=${buyer.id}&sellId=${anna.id}`)
  await expect(top(seller).getByText('共计2件，合计 ￥318')).toBeVisible()
  await expect(top(seller).getByText('黑 M')).toBeVisible()
  await page.goBack()
  await tap(page, '立即下单')
  await expect(top(page).getByText('应付金额：￥318')).toBeVisible()

  await page.goBack()
  // Ordering takes anna's goods out of the cart and leaves ben's single piece, which the count on
  // the category screen confirms.
  await expect(marks('ben')).toBeVisible()
  await expect(marks('anna')).toHaveCount(0)
  await tap(page, '分类')
  await expect(top(page).getByRole('button', { name: '购物车' })).toHaveText('购物车 1')
})

test('what the server did before it failed is not done again by the next tap', async ({
  browser,
  baseURL,
}) => {
  const { shop, buyer } = await peopleAt(baseURL!)({ shop: { products: 1 }, buyer: {} })
  const page = await phoneOf(browser, buyer)
  await page.goto(detail(shop))
  for (const [button, operation, end] of [
    ['加入购物车', 'insertShopCar', '加入购物车成功'],
    ['立即购买', 'orderSubmit', '应付金额：￥159'],
  ] as const) {
    // The request really reaches the server before the page is handed a 500, so the work is done
    // but the page can't know it. With times: 1 the second tap goes through undisturbed, and the
    // cart must still hold one piece and the list one order.
    const failAfter = async (route: Route) => {
      await route.fetch()
      await route.fulfill({ status: 500, json: { code: '0000500', msg: '服务器开小差了' } })
    }
    await page.route(`**/${operation}`, failAfter, { times: 1 })
    await tap(page, button)
    await pick(page, button)
    await expect(page.getByText('服务器开小差了')).toBeVisible()
    await pick(page, button)
    await expect(page.getByText(end)).toBeVisible()
  }
  const cart = await buyer.get('/api/shoppingMall/doGetShopCarGoodsNum')
  expect(cart.data.num).toBe(1)
  const orders = '/api/mallOrderApi/doGetMyPurchaseOrderListByBuys'
  expect((await buyer.get(orders, { queryKey: '' })).data.list).toHaveLength(1)
})

test('of two buyers at the last piece one comes to the checkout, the other hears why not', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ shop: { products: 1, stock: 1 }, a: {}, b: {} })
  const phones = await Promise.all([people.a, people.b].map((one) => phoneOf(browser, one)))
  // Both sheets are open before anyone buys, so neither page has seen the other's order.
  for (const page of phones) {
    await page.goto(detail(people.shop))
    await tap(page, '立即购买')
  }
  // Both ask for the same preselected size at once. Submitting the order already takes the piece,
  // before any payment, so the slower buyer is told that 0 are left.
  await Promise.all(phones.map((page) => pick(page, '立即购买')))
  const refused = phones.map((page) => page.getByRole('alertdialog').getByText('仅剩0件'))
  // Which buyer wins is open, so the ends are sorted before they are compared. A page that has
  // come to neither end counts as waiting and keeps the poll going.
  await expect
    .poll(async () => {
      const ends = await Promise.all(
        phones.map(async (page, place) => {
          if (await refused[place]!.isVisible()) return 'refused'
          return new URL(page.url()).pathname.endsWith('/order/index') ? 'checkout' : 'waiting'
        }),
      )
      return ends.toSorted()
    })
    .toEqual(['checkout', 'refused'])
})

test('a shared link opens again after a lost connection, and credits the expert who sent it', async ({
  browser,
  baseURL,
}) => {
  const { expert, buyer } = await peopleAt(baseURL!)({
    expert: { products: 1, account: { isExpert: true } },
    buyer: {},
  })
  const page = await phoneOf(browser, buyer)
  await page.route('**/doGetProductDetail*', (route) => route.abort())
  await page.goto(detail(expert))
  await expect(top(page).getByRole('button', { name: '重新加载' })).toBeVisible()
  // The block has to go before the retry, or loading would fail the same way again.
  await page.unroute('**/doGetProductDetail*')
  await tap(page, '重新加载')
  await expect(top(page).getByText('上新 1 总计 1')).toBeVisible()
  await tap(page, '立即购买')
  await pick(page, '立即购买')
  await expect(page).toHaveURL(/order\/index/)
  const path = '/api/mallOrderApi/doGetMyPurchaseOrderListByBuys'
  expect((await buyer.get(path, { queryKey: '' })).data.list[0]!.expertId).toBe(expert.id)
})

test('a partner takes a product into the own shop once', async ({ browser, baseURL }) => {
  const { shop, partner } = await peopleAt(baseURL!)({
    shop: { products: 1 },
    partner: { account: { shopType: '2' }, partnerOf: ['shop'] },
  })
  const page = await phoneOf(browser, partner)
  await page.goto(detail(shop))
  await tap(page, '帮TA卖>')
  await expect(page.getByText('添加成功')).toBeVisible()
  await tap(page, '帮TA卖>')
  await expect(page.getByText('已分销过该商品，请勿重复添加')).toBeVisible()
  await page.getByRole('button', { name: '返回我的店铺' }).click()
  await expect(page).toHaveURL(/\/$|shopMall\/index/)
  await expect(top(page).getByText('shop的商品1').first()).toBeVisible()
})

test('pictures count as saved only when all of them are; a mark stays only when it was made', async ({
  browser,
  baseURL,
}) => {
  const { shop, buyer } = await peopleAt(baseURL!)({
    shop: {
      products: 1,
      pictures: ['/static/site/images/logo.png', '/static/site/images/none.png'],
    },
    buyer: {},
  })
  const page = await phoneOf(browser, buyer)
  await page.goto(detail(shop))
  await page.route('**/none.png', (route) => route.fulfill({ status: 404 }))
  await tap(page, '保存')
  await expect(page.getByText('保存失败')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  // Playwright asks the route registered last first, so this one overrides the 404 without
  // removing it, and both pictures can be saved.
  await page.route('**/none.png', (route) =>
    route.fulfill({ path: 'public/static/site/images/logo.png' }),
  )
  await tap(page, '保存')
  await expect(page.getByText('已保存至相册')).toBeVisible()

  await page.route('**/collection*', (route) => route.abort())
  await tap(page, '收藏')
  await expect(page.getByText('网络连接失败')).toBeVisible()
  // A loose match would also accept 取消收藏, the button of a product that is already marked, and so
  // miss a mark shown too early.
  await expect(top(page).getByRole('button', { name: '收藏', exact: true })).toBeVisible()
  await page.unroute('**/collection*')
  await tap(page, '收藏')
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(top(page).getByRole('button', { name: '取消收藏' })).toBeVisible()
})

test('who buys from an old page hears of the new price and pays it', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { products: 1 },
    buyer: { address: true },
  })
  const page = await phoneOf(browser, buyer)
  await page.goto(detail(seller))
  await tap(page, '立即购买')
  // Waiting for 159 makes sure the page holds the old price before the seller changes it.
  // Otherwise it could load 138.5 straight away and have no change to announce.
  await expect(sheet(page)).toContainText('￥159')
  await seller.postJson('/api/shoppingMall/addShopDiscountProductA', {
    shopProId: seller.products[0]!.id,
    list: ['S', 'M'].map((size) => ({ size, marketPrice: '199', price: '138.5' })),
  })
  await pick(page, '立即购买')
  await expect(page.getByText('商品价格已由￥159.00变为￥138.50')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('应付金额：￥138.5')).toBeVisible()
  // The order keeps the new price: after a reload it still shows 138.5, and the change isn't
  // announced a second time.
  await page.reload()
  await expect(top(page).getByText('应付金额：￥138.5')).toBeVisible()
  await expect(page.getByText('商品价格已由')).toBeHidden()
})
