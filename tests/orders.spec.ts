import { expect, test, type Browser, type Page } from '@playwright/test'
import { moveClockAt, peopleAt, type Person } from './people'

const top = (page: Page) => page.locator('.screen:not([inert])')
const tap = (page: Page, name: string) =>
  top(page).getByRole('button', { name, exact: true }).first().click()

/** A phone on which somebody is signed in. */
async function phoneOf(browser: Browser, person: Person, state: object = {}) {
  const page = await (await browser.newContext()).newPage()
  await page.addInitScript(
    (text) => {
      if (!localStorage.getItem('state')) localStorage.setItem('state', text)
    },
    JSON.stringify({ userInfo: person.user, meShopTypes: '1', ...state }),
  )
  return page
}
async function order(buyer: Person, seller: Person, num = 1) {
  const { id: productId, skus } = seller.goods[0]!
  const list = [{ skuId: skus[0]!.id, num }]
  const reply = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
  return reply.data.orderId
}
const cashier = (page: Page) => page.frameLocator('iframe')

test('a sale by WeChat from checkout to receipt, seen from both sides', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { goods: 1 }, 买家: { address: true } })
  const [a, b] = [people.买家, people.卖家]
  const orderId = await order(a, b, 2)
  const buyer = await phoneOf(browser, a)
  const seller = await phoneOf(browser, b)

  await buyer.goto(`/pages/shopMall/order/index?orderid=${orderId}`)
  await expect(top(buyer).getByText('应付金额：￥318')).toBeVisible()
  await top(buyer).getByRole('radio', { name: '微信' }).click()
  await tap(buyer, '提交')
  await cashier(buyer).getByRole('button', { name: '支付', exact: true }).click()
  await expect(top(buyer).getByRole('main').getByText('支付完成')).toBeVisible()

  await seller.goto('/pages/shopMall/order/ordersell?type=0')
  await expect(top(seller).getByRole('tab', { name: '待发货1' })).toBeVisible()
  await tap(seller, '查看订单')
  await tap(seller, '确认发货')
  await expect(seller.getByText('物流信息不全')).toBeVisible()
  await tap(seller, '请选择快递公司')
  await tap(seller, '中通快递')
  await top(seller).getByPlaceholder('请输入快递编号').fill(`ZT${orderId}`)
  await tap(seller, '确认发货')
  await expect(top(seller).getByText('待收货')).toBeVisible()

  await moveClockAt(baseURL!)(90_000)
  await tap(buyer, '查看订单')
  await expect(top(buyer).getByText('商家已通知快递员上门取件')).toBeVisible()
  await tap(buyer, '确认收货')
  await buyer.getByRole('button', { name: '确定', exact: true }).click()
  await expect(top(buyer).getByText('已完成')).toBeVisible()
  const wallet = await b.get('/api/moneyApi/jumpWithdrawal', { userId: b.id })
  expect(wallet.data.walletBalance).toBe('318')
})
