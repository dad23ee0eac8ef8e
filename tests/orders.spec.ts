/*
 * Plays orders through checkout, payment, delivery, changed addresses and refunds, often with the
 * buyer and the seller on two phones at once. People, goods and orders are set up through the API,
 * the pages are then driven as a person would, and the outcome is read from the screen and in
 * several tests from the API as well. Payments go through a cashier in an iframe, or from the
 * account's own money after a six-digit password. The two tests that kill the server run on one of
 * their own, and the others share a server.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { test as withServer } from './ownServer'
import { moveClockAt, peopleAt } from './people'
import { phoneOf, tap, top, userOf } from './phones'
import { ordered, payFromWallet, ship } from './trading'

const checkout = (orderId: string) => `/pages/shopMall/order/index?id=${orderId}`
/**
 * Fits accounts whose payment password is 123456. The names are matched exactly, since a loose "1"
 * would also find other buttons with a 1 in their text, and Playwright refuses to click when
 * several match.
 */
async function typePassword(page: Page) {
  for (const digit of '123456') await page.getByRole('button', { name: digit, exact: true }).click()
  await tap(page, '确定')
}
/**
 * Frame locators are strict, so an inert iframe that is still in the page would make the choice
 * ambiguous without this filter.
 */
const cashier = (page: Page) => page.frameLocator('iframe:not([inert])')

test('a sale by WeChat from checkout to receipt, seen from both sides', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 1 }, 买家: { address: true } })
  const [a, b] = [people.买家, people.卖家]
  const orderId = await ordered(a, b, 2)
  const buyer = await phoneOf(browser, a)
  const seller = await phoneOf(browser, b)

  await buyer.goto(checkout(orderId))
  // Two pieces at 159 each make 318.
  await expect(top(buyer).getByText('应付金额：￥318')).toBeVisible()
  await top(buyer).getByRole('radio', { name: '微信' }).click()
  await tap(buyer, '提交')
  await cashier(buyer).getByRole('button', { name: '支付', exact: true }).click()
  await expect(top(buyer).getByRole('main').getByText('支付完成')).toBeVisible()

  await seller.goto('/pages/shopMall/order/ordersell?type=0')
  await expect(top(seller).getByRole('tab', { name: '待发货1' })).toBeVisible()
  await tap(seller, '查看订单')
  await tap(seller, '确认发货')
  // The first press is meant to be refused, as neither a courier nor a number has been given yet.
  await expect(seller.getByText('物流信息不全')).toBeVisible()
  await tap(seller, '中通快递')
  await top(seller).getByPlaceholder('请输入快递编号').fill(`ZT${orderId}`)
  // After a look elsewhere, for the number, the app may start anew.
  await seller.reload()
  // Nothing is entered again after the reload, so this gets through only if the chosen courier and
  // the typed number outlived it.
  await tap(seller, '确认发货')
  await expect(top(seller).getByText('待收货')).toBeVisible()

  // Time stands for everybody here; this only lets the couriers begin.
  await moveClockAt(baseURL!)(0)
  await tap(buyer, '查看订单')
  await expect(top(buyer).getByText('商家已通知快递员上门取件')).toBeVisible()
  await tap(buyer, '确认收货')
  await buyer.getByRole('button', { name: '确定', exact: true }).click()
  await expect(top(buyer).getByText('已完成')).toBeVisible()
  const wallet = await b.get('/api/moneyApi/jumpWithdrawal')
  // The whole 2 × 159 has reached the seller, with nothing taken off. Balances come as strings,
  // hence the quotes.
  expect(wallet.data.walletBalance).toBe('318')
})

test('a new price and a coupon give the rest to pay; the address is added on the way', async ({
  browser,
  baseURL,
}) => {
  // The buyer starts without an address, which is why the first submit further down is turned
  // away. The coupon takes off 20 from 200 upwards, and the order stays above that even at its
  // lowered price.
  const people = await peopleAt(baseURL!)({
    卖家: { products: 1 },
    买家: { balance: 500, payPassword: true, coupon: { of: '卖家', amount: 20, from: 200 } },
  })
  const [a, b] = [people.买家, people.卖家]
  const orderId = await ordered(a, b, 2)
  const buyer = await phoneOf(browser, a)
  const seller = await phoneOf(browser, b)

  await seller.goto('/pages/shopMall/order/ordersell?type=1')
  await tap(seller, '整单改价')
  await seller.getByLabel('修改价格').fill('280.5')
  await seller.getByLabel('修改运费').fill('8')
  // 280.5 for the goods and 8 for freight make 288.5, shown before the change is confirmed.
  await expect(seller.getByText('￥288.5')).toBeVisible()
  await tap(seller, '确认修改')
  await expect(top(seller).getByText('应付款:￥288.5')).toBeVisible()

  await buyer.goto('/pages/shopMall/order/orderListMarket?type=1')
  // The buyer's list has to say that the price was changed, as the order was made at another one.
  await expect(top(buyer).getByText('卖家已更新订单价格')).toBeVisible()
  await tap(buyer, '去支付')
  await tap(buyer, '提交')
  await expect(buyer.getByText('请选择收货地址')).toBeVisible()
  await tap(buyer, '+ 添加收货地址')
  await top(buyer).getByPlaceholder(/姓名/).fill('林小满')
  await top(buyer).getByPlaceholder(/手机/).fill('13800000001')
  await top(buyer)
    .getByRole('button', { name: /地区信息/ })
    .click()
  await tap(buyer, '确定')
  // A form body has to escape both & and %. Sent raw, the & would cut the address short and the %
  // could garble it.
  await top(buyer)
    .getByPlaceholder(/详细地址/)
    .fill('文三路1号 & 2%')
  await tap(buyer, '保存地址')
  // Saving alone isn't relied on to choose the address; it is tapped in the list before the
  // checkout is expected to show it.
  await top(buyer).getByText('文三路1号 & 2%').click()
  await expect(top(buyer).getByText('林小满 13800000001')).toBeVisible()

  await expect(top(buyer).getByText('1张可用')).toBeVisible()
  const coupons = await a.get('/api/couponApi/doGetMyCouponByOrderId', { orderId })
  const couponId = coupons.data.list[0]!.id
  // The coupon is applied through the API, behind the page's back, so the page has to be reloaded
  // to show the -￥20.
  await a.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  await buyer.reload()
  await expect(top(buyer).getByRole('button', { name: '我的优惠券' })).toContainText('-￥20')
  await top(buyer).getByRole('radio', { name: /余额/ }).click()
  await tap(buyer, '提交')
  await typePassword(buyer)
  await expect(top(buyer).getByRole('main').getByText('支付完成')).toBeVisible()
  const wallet = await a.get('/api/moneyApi/jumpWithdrawal')
  // 288.5 less the coupon's 20 leaves 268.5 to pay, and 500 − 268.5 = 231.5.
  expect(wallet.data.walletBalance).toBe('231.5')
})

test('an address that was picked without a connection is where the goods go', async ({
  browser,
  baseURL,
}) => {
  const { 卖家: b, 买家: a } = await peopleAt(baseURL!)({
    卖家: { products: 1 },
    买家: { canSpend: 500 },
  })
  const place = { province: '310000', city: '310100', region: '310101', address: '南京东路1号' }
  const whom = { id: '', type: '1', name: '林小满', phone: '13800000001' } as const
  // This is a second address; the checkout opens with the one in 文三路, so the choice made below is
  // a real change.
  await a.post('/api/userInfoApi/addReceiving', { ...whom, ...place })
  const orderId = await ordered(a, b)
  const buyer = await phoneOf(browser, a)
  await buyer.goto(checkout(orderId))
  await top(buyer).getByText('文三路1号').click()
  // Cuts off the order calls alone. The address list was opened before, and the pick itself is
  // what fails to reach the server.
  await buyer.route('**/mallOrderApi/**', (route) => route.abort())
  await top(buyer).getByText('南京东路1号').click()
  await expect(buyer.getByText('网络连接失败，请稍后重试')).toBeVisible()
  await top(buyer).getByRole('radio', { name: /余额/ }).click()
  // The wait begins before the tap, because a request that failed in between would otherwise be
  // missed.
  const lost = buyer.waitForEvent('requestfailed')
  await tap(buyer, '提交')
  await lost
  // A failed submit must free the button again, or the second try below could not be made.
  await expect(top(buyer).getByRole('button', { name: '提交', exact: true })).toBeEnabled()
  await buyer.unroute('**/mallOrderApi/**')
  await tap(buyer, '提交')
  await typePassword(buyer)
  await expect(top(buyer).getByRole('main').getByText('支付完成')).toBeVisible()
  const sold = await b.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
  // The page could show the new address while the order still held the old one, so the seller's
  // copy of the order decides.
  expect(sold.data.receivingAddress).toContain('南京东路1号')
})

test('goods money that falls short is topped up although the phone hears nothing', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    供货: { products: 1 },
    合伙人: {
      account: { shopType: '2' },
      partnerOf: ['供货'],
      goodsMoney: 50,
      payPassword: true,
      address: true,
    },
  })
  const [partner, supplier] = [people.合伙人, people.供货]
  // The partner takes the supplier's product into its own shop, where it gets another id. That id
  // is read from the shop's list and put in place of the supplier's, while the rest of the product
  // stays as it was.
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: supplier.products[0]!.id })
  const { data } = await partner.get('/api/shoppingMall/doGetProductList', {
    shopUserId: partner.id,
  })
  const listed = { ...supplier.products[0]!, id: data.list[0]!.shopProductId }
  // The partner is both buyer and seller here: the order is placed in its own shop.
  const orderId = await ordered(partner, { ...partner, products: [listed] })

  const page = await phoneOf(browser, partner)
  await page.goto(checkout(orderId))
  await expect(top(page).getByRole('radio', { name: '货款（货款￥50.00）' })).toBeChecked()
  await tap(page, '提交')
  // The order costs 159 and the goods money holds 50, so 109 are lacking.
  await expect(top(page).getByText('货款仅剩￥50.00，请充值￥109.00！')).toBeVisible()
  await tap(page, '充值')
  await tap(page, '立即充值')
  // This button pays without telling the app, so the page has to find out for itself once the
  // cashier is closed.
  await cashier(page).getByRole('button', { name: '支付但不通知App' }).click()
  await expect(cashier(page).getByText('支付成功')).toBeVisible()
  // Nobody is asked to pay in again because an answer was lost.
  await page.route('**/jumpOrderPayment', (route) => route.abort(), { times: 1 })
  await page.getByRole('button', { name: '关闭' }).click()
  // The lost answer must not leave the page asking for a top-up; the ordinary submit button has to
  // be back.
  await expect(top(page).getByText('提交', { exact: true })).toBeVisible()
  await tap(page, '提交')
  // The 50 from before and the 109 paid in make exactly the 159 that are due.
  await expect(top(page).getByRole('radio', { name: '货款（货款￥159.00）' })).toBeChecked()
  await typePassword(page)
  await expect(top(page).getByRole('main').getByText('支付完成')).toBeVisible()
  const loan = await partner.post('/api/shoppingMall/doGetLoan')
  // All 159 are used and nothing is left over, so the top-up was counted once and the order
  // charged once.
  expect(loan.data).toMatchObject({ surplusPrice: '0', usePrice: '159' })
})

test('what is re-priced while somebody pays is given back and asked for anew', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    卖家: { products: 1 },
    买家: { canSpend: 500 },
  })
  const [a, b] = [people.买家, people.卖家]
  const orderId = await ordered(a, b)
  // The seller changes the price through the API, so it can happen at an exact moment while the
  // buyer's page stands open.
  const reprice = (goodsPrice: string) =>
    b.post('/api/mallOrderApi/modifyOrderAmount', { orderId, goodsPrice })
  const buyer = await phoneOf(browser, a)
  await buyer.goto(checkout(orderId))
  await tap(buyer, '提交')
  const pay = cashier(buyer).getByRole('button', { name: '支付', exact: true })
  // The cashier must be open at the old price of 159 before the price changes; otherwise it might
  // open with the new one and nothing would clash.
  await expect(pay).toBeVisible()
  await reprice('100')
  await pay.click()
  // The payment was begun for 159 while the order now asks 100, so it is returned and not booked.
  await expect(buyer.getByText('本次付款没有生效，已原路退回')).toBeVisible()
  await buyer.getByRole('button', { name: '确定', exact: true }).click()
  await expect(top(buyer).getByText('应付金额：￥100')).toBeVisible()

  await top(buyer).getByRole('radio', { name: /余额/ }).click()
  await tap(buyer, '提交')
  // 400 is still covered by the 500 in the wallet. The refusal that follows therefore comes from
  // the changed amount and not from a lack of money.
  await reprice('400')
  await typePassword(buyer)
  await expect(buyer.getByText('订单金额已变化，请确认后重新支付')).toBeVisible()
  // The password pad has a button of this name too, as typePassword taps it, so the last one in
  // the page is taken.
  await buyer.getByRole('button', { name: '确定', exact: true }).last().click()
  await expect(top(buyer).getByText('应付金额：￥400')).toBeVisible()
  const wallet = await a.get('/api/moneyApi/jumpWithdrawal')
  // Neither try may touch the wallet: the second was refused, and the money returned from the
  // cashier isn't credited here.
  expect(wallet.data.walletBalance).toBe('500')
})

test('a payment that was put off keeps remark and choice, and one cancelled too late counts', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    卖家: { products: 1 },
    买家: { canSpend: 500 },
  })
  const orderId = await ordered(people.买家, people.卖家)
  const buyer = await phoneOf(browser, people.买家)
  // A locator is looked up anew at each use, so this one can be made before the page is opened and
  // still holds after reloads.
  const remark = top(buyer).getByLabel('备注')
  await buyer.goto(checkout(orderId))
  await remark.fill('周末再送')
  const wallet = top(buyer).getByRole('radio', { name: /余额/ })
  await wallet.click()
  await buyer.reload()
  // The choice of the wallet has to survive a reload, and the remark below also survives leaving
  // the checkout and coming back.
  await expect(wallet).toBeChecked()
  await tap(buyer, '返回')
  await buyer.goto(checkout(orderId))
  await expect(remark).toHaveValue('周末再送')
  await tap(buyer, '提交')
  const cancel = cashier(buyer).getByRole('button', { name: '取消' })
  await cancel.waitFor()
  // The order is paid by another way while the cashier is still open, which is what makes the
  // cancelling come too late.
  await payFromWallet(people.买家, orderId)
  await cancel.click()
  // The pattern finds either outcome, so a wrong one fails by showing its own text and not as a
  // missing element.
  await expect(buyer.getByText(/支付(成功|失败)/)).toHaveText('支付成功')
})

test('another address is asked for, granted and seen', async ({ browser, baseURL }) => {
  const people = await peopleAt(baseURL!)({
    卖家: { products: 1 },
    买家: { canSpend: 500 },
  })
  const [a, b] = [people.买家, people.卖家]
  const buyer = await phoneOf(browser, a)
  const seller = await phoneOf(browser, b)
  // Both lists stand open, and what happens comes to them.
  await seller.goto('/pages/shopMall/order/ordersell')
  // The empty list has to be seen first. Otherwise the order could arrive with the first load, and
  // the test would say nothing about updates to an open page.
  await expect(top(seller).getByText('暂无数据')).toBeVisible()
  const orderId = await ordered(a, b)
  await expect(top(seller).getByRole('article').first()).toContainText('待收款')
  await payFromWallet(a, orderId)
  // Still the same open list: the article changes from 待收款 to 待发货 without a reload.
  await expect(top(seller).getByRole('article').first()).toContainText('待发货')
  await buyer.goto('/pages/shopMall/order/orderListMarket?type=2')
  await tap(buyer, '修改地址')
  await tap(buyer, '提交申请')
  // The first application has no new address and must be turned away.
  await expect(buyer.getByText('请先选择新地址')).toBeVisible()
  await tap(buyer, '确定')
  await top(buyer).getByPlaceholder('请输入详细地址').fill('长安街1号')
  await tap(buyer, '提交申请')
  await expect(top(buyer).getByText('修改地址申请中')).toBeVisible()
  await tap(buyer, '查看订单')
  await expect(top(buyer).getByRole('main').getByText('修改地址申请中')).toBeVisible()

  // The seller's page was last loaded before the order existed, so the request to be granted has
  // come to it by itself.
  await tap(seller, '同意')
  await seller.getByRole('button', { name: '确定', exact: true }).click()
  await expect(top(seller).getByText('买家申请修改收货地址')).toBeHidden()
  // The buyer's open order has to take over the granted address without a reload. The address may
  // stand in several places, hence the first match.
  await expect(
    top(buyer)
      .getByText(/长安街1号/)
      .first(),
  ).toBeVisible()
})

// One journey, run with the crash on either side of the booking. Both runs must end with the same
// balance and the same order.
for (const moment of ['before', 'after'] as const)
  withServer(
    `the server dies ${moment} it has booked a payment: it is paid once`,
    async ({ browser, own }) => {
      const people = await peopleAt(own.origin)({
        卖家: { products: 1 },
        买家: { canSpend: 500 },
      })
      const [a, b] = [people.买家, people.卖家]
      const orderId = await ordered(a, b)
      const buyer = await phoneOf(browser, a)
      // The full address is needed, since a bare path would lead to the shared server and not to
      // this one.
      await buyer.goto(own.origin + checkout(orderId))
      await top(buyer).getByRole('radio', { name: /余额/ }).click()
      await tap(buyer, '提交')

      // The first payment request brings the server down. In the "after" run it is carried out
      // first and its answer is withheld; in the "before" run the server doesn't get it at all.
      // The page sees a failed connection both times.
      await buyer.route('**/orderPayment*', async (route) => {
        if (moment === 'after') await route.fetch()
        // SIGKILL can't be caught, so the server gets no chance to finish or save anything on its
        // way out.
        await own.end('SIGKILL')
        await route.abort()
      })
      await typePassword(buyer)
      await expect(buyer.getByText('网络连接失败，请稍后重试')).toBeVisible()
      // The route has to go before the second try, which would otherwise kill the server again.
      await buyer.unroute('**/orderPayment*')
      // The server comes back on the port it had, so the open page can go on without being loaded
      // anew.
      await own.start()

      await typePassword(buyer)
      await expect(top(buyer).getByRole('main').getByText('支付完成')).toBeVisible()
      const wallet = await a.get('/api/moneyApi/jumpWithdrawal')
      // 500 − 159 = 341. A second booking in the "after" run would leave 182.
      expect(wallet.data.walletBalance).toBe('341')
      const sold = await b.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
      expect(sold.data).toMatchObject({ orderStatus: '2', orderPrice: '159' })
    },
  )

test('a forwarded order opens as its reader’s own, and for nobody else', async ({
  browser,
  baseURL,
}) => {
  const wishes = { 卖家: { products: 1 }, 买家: { address: true }, 路人: {} }
  const { 卖家: b, 买家: a, 路人: stranger } = await peopleAt(baseURL!)(wishes)
  // The link carries the buyer's id whoever opens it, so the right view has to come from who is
  // signed in.
  const card = `/static/share/?share=7&id=${await ordered(a, b)}&bindId=${a.id}`
  const seller = await phoneOf(browser, b)
  await seller.goto(card)
  // Changing the price is the seller's business, so this button shows that the seller got the
  // seller's view.
  await expect(top(seller).getByRole('button', { name: '整单改价' })).toBeVisible()
  const other = await phoneOf(browser, stranger)
  await other.goto(card)
  await expect(other.getByText('只有买家和卖家可以查看该订单')).toBeVisible()
})

test('a partner follows what its shop sold for a supplier', async ({ browser, baseURL }) => {
  const people = await peopleAt(baseURL!)({
    供货: { products: 1 },
    合伙人: { account: { shopType: '2' }, partnerOf: ['供货'] },
    买家: { canSpend: 500 },
  })
  const { 供货: supplier, 合伙人: partner, 买家: buyer } = people
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: supplier.products[0]!.id })
  const shop = { shopUserId: partner.id }
  const { data } = await partner.get('/api/shoppingMall/doGetProductList', shop)
  // Two variants of one product, one piece of each, so the order has two lines. The variant ids
  // are the supplier's, while the product id below is the one in the partner's shop.
  const list = supplier.products[0]!.skus.slice(0, 2).map(({ id: skuId }) => ({ skuId, num: 1 }))
  const productId = data.list[0]!.shopProductId
  const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
  await payFromWallet(buyer, made.data.orderId)
  await ship(supplier, made.data.orderId)

  const page = await phoneOf(browser, partner)
  await page.goto('/pages/shopMall/person/index')
  await top(page).getByText('我的分销订单（1）').waitFor()
  await top(page).getByRole('button', { name: '已发货' }).click()
  const card = top(page).getByRole('article').filter({ hasText: '买家' })
  await expect(card.first()).toContainText('总分销佣金')
  // The card shows one of the two lines at first, and the second appears after 查看更多.
  await expect(top(page).getByText('X 1')).toHaveCount(1)
  await tap(page, '查看更多')
  await expect(top(page).getByText('X 1')).toHaveCount(2)
  await tap(page, '查看订单')
  await expect(top(page).getByText('文三路1号')).toBeVisible()
  await expect(top(page).getByText(`物流编号:SF${made.data.orderId}`)).toBeVisible()
  await tap(page, '联系供货商')
  await expect(page.getByText('微信二维码')).toBeVisible()
})

test('the buyer confirms what came and can ask back what was never sent', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    快供货: { products: 1 },
    慢供货: { products: 1 },
    合伙人: { account: { shopType: '2' }, partnerOf: ['快供货', '慢供货'] },
    买家: { canSpend: 500 },
  })
  const { 快供货: quick, 慢供货: slow, 合伙人: partner, 买家: buyer } = people
  for (const { products } of [quick, slow])
    await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: products[0]!.id })
  const shop = { shopUserId: partner.id }
  const { data } = await partner.get('/api/shoppingMall/doGetProductList', shop)
  // Finds the supplier by the start of the product's name, so the order in which the shop lists
  // its goods doesn't matter.
  const list = data.list.map(({ shopProductId: productId, productName }) => {
    const owner = productName.startsWith('快') ? quick : slow
    const skuId = owner.products[0]!.skus[0]!.id
    return { sellerId: partner.id, productId, skuId, num: 1 }
  })
  // The goods go into the cart first, and the very same list is then submitted from it as one
  // order with two suppliers.
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list })
  const { orderId } = (await buyer.postJson('/api/mallOrderApi/shopCarSubmit', { list })).data
  await payFromWallet(buyer, orderId)
  await ship(quick, orderId)

  const page = await phoneOf(browser, buyer)
  await page.goto(`/pages/shopMall/order/orderinfo?id=${orderId}`)
  // Each supplier's goods stand in a section of their own, so the buttons can be checked supplier
  // by supplier.
  const parcelOf = (name: string) => top(page).locator('section').filter({ hasText: name })
  // This comes before the check for the hidden button, which would also pass on a page that hasn't
  // drawn anything yet.
  await expect(parcelOf('慢供货').getByRole('button', { name: '退款' })).toBeVisible()
  await expect(parcelOf('快供货').getByRole('button', { name: '退款' })).toBeHidden()
  await tap(page, '确认收货')
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(parcelOf('快供货').getByRole('button', { name: '售后' })).toBeVisible()
  await expect(parcelOf('慢供货').getByRole('button', { name: '退款' })).toBeVisible()
  // One supplier's goods are received, but the order as a whole still waits for the other to send.
  await expect(top(page).getByText('待发货')).toBeVisible()

  await slow.post('/api/mallOrderApi/closeOrderBySeller', { orderId, reason: '库存不足' })
  await page.reload()
  await expect(parcelOf('慢供货').getByText('退款成功')).toBeVisible()
  // With one part received and the other refunded nothing is open any more, so the order counts as
  // done.
  await expect(top(page).getByText('已完成')).toBeVisible()
})

test('goods that somebody takes along need no number, and whoever got nothing says so', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 1 }, 买家: { canSpend: 500 } })
  const orderId = await ordered(people.买家, people.卖家)
  await payFromWallet(people.买家, orderId)
  const seller = await userOf(browser, people.卖家)
  await seller.page.goto(`/pages/shopMall/order/orderinfoSell?id=${orderId}`)
  await seller.tap('请选择快递公司')
  await seller.tap('当面交付')
  // No number has been typed; handing over in person must be enough to get this through.
  await seller.tap('确认发货')
  await expect(seller.top.getByText('待收货')).toBeVisible()
  await expect(seller.top.getByText('当面交付')).toBeVisible()
  const buyer = await userOf(browser, people.买家)
  await buyer.page.goto(`/pages/shopMall/order/orderinfo?id=${orderId}`)
  await expect(buyer.top.getByText('当面交付')).toBeVisible()
  // The test above finds this button hidden for a parcel that was sent with a number. Here it
  // stays, as no courier can tell whether the goods arrived.
  await buyer.tap('退款')
  await expect(buyer.top.getByText('提交退款申请')).toBeVisible()
  // The form was merely looked at. Nothing is submitted, so the receipt can still be confirmed.
  await buyer.page.goBack()
  await buyer.tap('确认收货')
  await buyer.page.getByRole('button', { name: '确定', exact: true }).last().click()
  await expect(buyer.top.getByRole('button', { name: '售后' })).toBeVisible()
})
