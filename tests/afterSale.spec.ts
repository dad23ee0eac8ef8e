/*
 * Plays three after-sale cases on the screens of the people involved: a return of goods, a refused
 * refund and a withdrawn request. Each test makes its people with peopleAt, brings an order to the
 * needed state through direct API calls, then opens screens with userOf and taps through them.
 * Screens of different people stay open side by side, so a step by one person is often checked on
 * a page that another has not reloaded. The sums rest on a price of 159 apiece and wallets that
 * start with 500.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'
import { askForMoney, ordered, payFromWallet, receive, ship } from './trading'

/**
 * The last sum of the first test starts from here: 500 − 298 + 149 = 351.
 */
const well = { canSpend: 500 }
const picture = 'public/static/site/images/logo.png'

test('one of two sizes goes back: buyer, supplier and partner see the same return', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    供货: { products: 1, address: true, pictures: ['/static/site/images/logo.png'] },
    合伙人: { account: { shopType: '2' }, partnerOf: ['供货'] },
    买家: { ...well, coupon: { of: '供货', amount: 20, from: 100 } },
  })
  const [a, b, c] = [people.买家, people.供货, people.合伙人]
  // The partner puts the supplier's product into a shop of their own. The order then names the
  // partner's shopProductId but the supplier's sku ids, which ties all three people to one sale.
  await c.post('/api/shoppingMall/addAgentProduct', { shopProId: b.products[0]!.id })
  const shop = await c.get('/api/shoppingMall/doGetProductList', { shopUserId: c.id })
  const made = await a.postJson('/api/mallOrderApi/orderSubmit', {
    productId: shop.data.list[0]!.shopProductId,
    list: b.products[0]!.skus.slice(0, 2).map(({ id: skuId }) => ({ skuId, num: 1 })),
  })
  const { orderId } = made.data
  const coupons = await a.get('/api/couponApi/doGetMyCouponByOrderId', { orderId })
  const couponId = coupons.data.list[0]!.id
  // Two pieces at 159 make 318, above the coupon's threshold of 100, so 20 comes off. This has to
  // happen before the payment, which is made for 298.
  await a.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  expect((await payFromWallet(a, orderId, '298')).code).toBe('0000000')
  await ship(b, orderId)
  await receive(a, orderId)
  const [buyer, supplier, partner] = [
    await userOf(browser, a),
    await userOf(browser, b),
    await userOf(browser, c),
  ]
  const confirm = ({ page }: typeof buyer) =>
    page.getByRole('button', { name: '确定', exact: true }).last().click()

  await buyer.page.goto(`/pages/shopMall/order/orderinfo?id=${orderId}`)
  // The last of these buttons belongs to the second size, the one whose stock is read from
  // sizeList[1] below.
  await buyer.top.getByRole('button', { name: '售后' }).last().click()
  await buyer.page.getByText('退货退款', { exact: true }).click()
  // The coupon is shared between the two pieces: 298 / 2 = 149, not the full 159.
  await expect(buyer.top.getByText('￥149')).toBeVisible()
  await buyer.tap('确认提交')
  await expect(buyer.page.getByText('请选择退款原因')).toBeVisible()
  await buyer.page.getByRole('radio', { name: '部分货品选错' }).click()
  await confirm(buyer)
  await buyer.top.getByPlaceholder('(选填)').fill('尺码偏小 & 颜色也不对')
  // The promise is made before the tap and awaited after it: awaited at once it would block the
  // tap that opens the chooser, and made later it could miss the event.
  const chooser = buyer.page.waitForEvent('filechooser')
  await buyer.tap('上传图片')
  await (await chooser).setFiles(picture)
  await buyer.tap('确认提交')
  await confirm(buyer)
  await expect(buyer.top.getByRole('button', { name: '售后中' })).toBeVisible()

  await supplier.page.goto(`/pages/shopMall/order/orderinfoSell?id=${orderId}`)
  await expect(supplier.top.getByText('查看更多')).toBeVisible()
  await expect(supplier.top.getByText('已申请退款')).toBeVisible()
  await supplier.page.goto('/pages/shopMall/person/index')
  const sold = supplier.top.locator('section').filter({ hasText: '我卖的' })
  await sold.getByRole('button', { name: '售后' }).click()
  await expect(supplier.cards).toContainText('提交申请')
  await supplier.cards.getByText('退款：').click()
  await expect(supplier.top.getByText('尺码偏小 & 颜色也不对')).toBeVisible()
  await expect(supplier.top.getByRole('button', { name: '凭证1' })).toBeVisible()
  // The only address of the shop needn't be picked.
  await expect(supplier.top.getByRole('button', { name: /文三路1号/ })).toBeVisible()
  await supplier.tap('审核通过')
  await expect(supplier.top.getByRole('heading', { name: '待买家寄回' })).toBeVisible()

  // The buyer's page has not been loaded again since the request was sent, so the approval has to
  // reach it by itself.
  await expect(buyer.top.getByText('退货中：待买家寄回')).toBeVisible()
  await buyer.tap('去处理')
  await expect(buyer.top.getByText(/文三路1号/)).toBeVisible()
  await buyer.tap('确认提交')
  await expect(buyer.page.getByText('请选择物流公司')).toBeVisible()
  await buyer.tap('中通快递')
  await buyer.top.getByPlaceholder('请输入快递单号').fill(`ZT${orderId}`)
  await buyer.tap('确认提交')
  await expect(buyer.top.getByText('待商家确认收货并退款')).toBeVisible()

  // Reads the stock of the second size afresh from the API. Number matters, since with a string
  // the + 1 below would append a digit.
  const stock = async () => {
    const product = { shopProductId: b.products[0]!.id, expertId: '' }
    const { data } = await b.get('/api/shoppingMall/doGetProductDetail', product)
    return Number(data.list[0]!.sizeList[1]!.skuStock)
  }
  // Taken when the parcel is on its way but not yet confirmed, so that the one piece more is put
  // down to the supplier's confirmation.
  const before = await stock()
  // The screen that stands open follows what the other side does.
  await expect(supplier.top.getByRole('heading', { name: '确认收货并退款' })).toBeVisible()
  await supplier.page.goBack()
  await supplier.top.getByRole('tab', { name: '待退款' }).click()
  await supplier.tap('确认收货并退款')
  await expect(supplier.page.getByText('退款￥149.00将原路退回买家')).toBeVisible()
  await confirm(supplier)
  // The stock is read once, without retries, so this wait for the emptied tab has to come first.
  await expect(supplier.top.getByText('暂无数据')).toBeVisible()
  expect(await stock()).toBe(before + 1)
  const wallet = await a.get('/api/moneyApi/jumpWithdrawal')
  expect(wallet.data.walletBalance).toBe('351')
  await expect(buyer.top.getByRole('heading', { name: '退款成功' })).toBeVisible()

  await partner.page.goto('/pages/shopMall/order/aftersale')
  await expect(partner.cards).toContainText('完成退款')
  await partner.tap('查看详情')
  await expect(partner.top.getByText('退款金额：￥149')).toBeVisible()
  await expect(partner.top.getByRole('button', { name: '整单转发' })).toHaveCount(1)
})

test('a refund that is refused with a reason; until then nothing can be shipped', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 1 }, 买家: well, 另一位: well })
  const [a, b] = [people.买家, people.卖家]
  const orderId = await ordered(a, b, 2)
  await payFromWallet(a, orderId)
  const otherOrderId = await ordered(people.另一位, b)
  await payFromWallet(people.另一位, otherOrderId)
  const buyer = await userOf(browser, a)
  const seller = await userOf(browser, b)

  await buyer.page.goto('/pages/shopMall/order/orderListMarket?type=2')
  await buyer.tap('退款')
  // No coupon here: 2 × 159 = 318. Leaving the form with goBack files no request, and the seller's
  // list is still empty afterwards.
  await expect(buyer.top.getByText('￥318')).toBeVisible()
  await buyer.page.goBack()
  // The wish appears on the list that stands open.
  await seller.page.goto('/pages/shopMall/order/aftersale_supplier')
  await expect(seller.top.getByText('暂无数据')).toBeVisible()
  const { orderDetailId } = await askForMoney(a, orderId)
  expect((await ship(b, orderId)).msg).toBe('有商品正在申请退款，请先处理')

  // One tap gives nothing back.
  await seller.tap('审核通过')
  await expect(seller.page.getByText('退款￥318.00将原路退回买家')).toBeVisible()
  await seller.page.getByRole('button', { name: '取消', exact: true }).click()
  await expect(seller.page.getByRole('alertdialog')).toHaveCount(0)
  await askForMoney(people.另一位, otherOrderId)
  // Two cards show that the cancelled approval left the first request in place, and that the
  // second arrived without a reload.
  await expect(seller.cards).toHaveCount(2)
  await seller.cards
    .filter({ hasText: '买家' })
    .getByRole('button', { name: '驳回', exact: true })
    .click()
  const confirm = seller.page.getByRole('button', { name: '确定', exact: true })
  await confirm.click()
  await expect(seller.page.getByText('请输入驳回原因', { exact: true })).toBeVisible()
  const reason = seller.page.getByPlaceholder('请输入驳回原因')
  await reason.fill('已经打包，今天发货')
  // What is begun for one buyer waits for that one.
  const turnTo = async (name: string) => {
    // Expects a dialog to be open: it is cancelled first, then the one for the named buyer is
    // opened. A typed reason must survive this for its own buyer and not show up for the other.
    await seller.page.getByRole('button', { name: '取消', exact: true }).click()
    await seller.cards
      .filter({ hasText: name })
      .getByRole('button', { name: '驳回', exact: true })
      .click()
  }
  await turnTo('另一位')
  await expect(reason).toHaveValue('')
  await turnTo('买家')
  await expect(reason).toHaveValue('已经打包，今天发货')
  await confirm.click()
  await expect(seller.cards.getByRole('button', { name: '驳回', exact: true })).toHaveCount(1)
  expect((await ship(b, orderId)).code).toBe('0000000')

  // An old list leads there, and nobody writes what would be refused.
  const item = new URLSearchParams({ orderId, orderDetailId, type: 'refund' })
  await buyer.page.goto(`/pages/shopMall/order/aftersaleInfo_buy?${item}`)
  await expect(buyer.top.getByText('商品正在运输途中，请确认收货后再申请')).toBeVisible()
  await buyer.page.goto('/pages/shopMall/person/index')
  const bought = buyer.top.locator('section').filter({ hasText: '我买的' })
  await bought.getByRole('button', { name: '售后' }).click()
  await expect(buyer.cards).toContainText('驳回原因：已经打包，今天发货')
  await buyer.tap('查看详情')
  await buyer.tap('申请客服介入')
  await expect(buyer.page.getByText('暂无电话号码')).toBeVisible()
})

test('a forwarded case opens on the side of whoever reads it; who was late sees what is true', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 1 }, 买家: well, 路人: {} })
  const { 买家: a, 卖家: b, 路人: stranger } = people
  const ofSeller = { account: { isExpert: true, jumpShopId: b.id } }
  // A second round, because this account needs b.id, which is known only after the first.
  const { 达人: expert } = await peopleAt(baseURL!)({ 达人: ofSeller })
  const { id: productId, skus } = b.products[0]!
  const wish = { productId, expertId: expert.id, list: [{ skuId: skus[0]!.id, num: 1 }] }
  const { orderId } = (await a.postJson('/api/mallOrderApi/orderSubmit', wish)).data
  await payFromWallet(a, orderId)
  const { id: afterSaleId } = await askForMoney(a, orderId)
  // The seller, a stranger and the expert all open this same link; what they see depends on who is
  // logged in.
  const card = `/static/share/?share=8&id=${afterSaleId}&bindId=${a.id}`
  const seller = await userOf(browser, b)
  // Nothing is heard on this phone: its screen stays as it was.
  await seller.page.routeWebSocket(/websocket/, () => undefined)
  // Comes after the route, which catches only sockets opened later.
  await seller.page.goto(card)
  await expect(seller.top.getByRole('button', { name: '同意退款' })).toBeVisible()
  const other = await userOf(browser, stranger)
  await other.page.goto(card)
  await expect(other.page.getByText('售后申请不存在').first()).toBeVisible()
  const bringer = await userOf(browser, expert)
  await bringer.page.goto(card)
  await expect(bringer.top.getByRole('button', { name: '整单转发' })).toBeVisible()
  // The escaped question mark right after the name keeps aftersaleInfo_buy from passing.
  await expect(bringer.page).toHaveURL(/aftersaleInfo\?/)

  await a.post('/api/afterSaleApi/cancelAfterSale', { afterSaleId })
  // The button is stale: the buyer has just withdrawn the request, and this page heard nothing of
  // it.
  await seller.tap('同意退款')
  const confirm = seller.page.getByRole('button', { name: '确定', exact: true }).last()
  await confirm.click()
  await expect(seller.page.getByText('该申请已撤销')).toBeVisible()
  // The first click agreed to the refund; this one, through the same locator, closes the message,
  // and the true state appears.
  await confirm.click()
  await expect(seller.top.getByRole('heading', { name: '取消售后' })).toBeVisible()
})
