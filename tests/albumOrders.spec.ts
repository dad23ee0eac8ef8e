/*
 * Walks album orders through cart, bill, payment and delivery, with API calls setting the scene
 * and browser pages doing the part under test. Bills grow from a draft: products are put in
 * through addOrderProductSku or picked on screen, then billed to a known user or to a bare
 * address. Lost connections, drafts left half done and goods no longer for sale are played as
 * well, to check that nothing is lost, doubled or mixed up. Sums rest on 199 a piece in the cart
 * and 99 at the wholesale price on bills.
 */
import { expect } from '@playwright/test'
import sharp from 'sharp'
import { renderSVG } from 'uqr'
import { test } from './journey'
import { codeAt, peopleAt } from './people'
import { top as topOf, userOf } from './phones'
import { billed, writeBill } from './trading'

test('goods of one album are ordered, collected, sent, received, and ordered again', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    林夕: { posts: 1 },
    老周: { posts: 1 },
    买家: { address: true },
  })
  const { 林夕: a, 老周: b, 买家: c } = people
  const chosen = (seller: typeof a, size: string) => {
    return { productId: seller.posts[0]!.id, color: '红', size, num: 1 }
  }
  // S-XL is a pack of four pieces, M a single one. The third entry comes from another shop, so
  // that ordering everything at once is refused.
  const list = [chosen(a, 'M'), chosen(a, 'S-XL'), chosen(b, 'M')]
  await c.postJson('/api/shopCarApi/insertShopCar', { list })
  const buyer = await userOf(browser, c)
  const seller = await userOf(browser, a)
  const yes = (page: typeof buyer.page) =>
    page.getByRole('button', { name: '确定', exact: true }).click()

  await buyer.page.goto('/pages/shopCar/shopCar')
  await buyer.top.getByRole('button', { name: '全选' }).click()
  await buyer.tap('立即下单')
  await expect(buyer.page.getByText('不可一次下单多家店铺')).toBeVisible()
  await buyer.top.getByRole('checkbox', { name: '老周', exact: true }).click()
  const mine = buyer.top.locator('section', { hasText: '林夕的动态1' })
  await mine.getByRole('button', { name: 'M 1', exact: true }).click()
  // Raises M from 1 to 2, which makes six pieces with the pack: 2 × 199 + 4 × 199 = 1,194.
  await mine.getByRole('button', { name: '增加' }).click()
  await buyer.tap('立即下单')
  await expect(buyer.top.getByText('￥1,194.00').first()).toBeVisible()
  await buyer.top.getByRole('radio', { name: '线下支付' }).click()
  await buyer.tap('确认订单')
  await expect(buyer.top.getByText('提交成功')).toBeVisible()
  await buyer.tap('查看订单')
  await expect(buyer.top.getByText('线下支付')).toBeVisible()

  await seller.page.goto('/pages/order/orderListMarket?type=1')
  const hint = seller.cards.getByText('提示：买家未付款请及时关闭订单，库存将返回！')
  // Choosing offline payment moves no money: the order counts as unpaid until the seller records
  // the payment, and the hint goes with that.
  await expect(hint).toBeVisible()
  await seller.tap('线下收款')
  await yes(seller.page)
  await expect(hint).toBeHidden()
  // It waits in another list now.
  await seller.page.goto('/pages/order/orderListMarket')
  await seller.tap('发货')
  await seller.top.getByLabel('快递单号').fill('JD0012345')
  // No courier is chosen yet, so this tap has to be answered with a prompt instead of sending the
  // parcel.
  await seller.tap('发货')
  await expect(seller.page.getByText('请选择快递公司').last()).toBeVisible()
  await seller.tap('京东物流')
  await seller.tap('发货')
  await seller.top.getByRole('tab', { name: '已发货' }).click()
  await expect(seller.cards.getByText('已发货')).toBeVisible()

  await buyer.page.reload()
  await buyer.tap('确认收货')
  await yes(buyer.page)
  await buyer.tap('再来一单')
  await expect(buyer.top.getByRole('button', { name: '确认订单' })).toBeVisible()
  await expect(buyer.top.getByText('￥1,194.00').first()).toBeVisible()
})

test('a customer without an account is billed: two colours, a courier, paid already', async ({
  browser,
  baseURL,
}) => {
  const { 林夕: a } = await peopleAt(baseURL!)({ 林夕: { posts: 2 } })
  const seller = await userOf(browser, a)
  const { page, top, tap } = seller
  await page.goto('/pages/order/orderAdmin')
  await top.getByRole('main').getByRole('button', { name: '开单', exact: true }).click()
  await top.getByRole('button', { name: '选择商品' }).click()
  await tap('添加')
  const plus = page.getByRole('button', { name: '增加' })
  await page.getByRole('button', { name: '批发价', exact: true }).click()
  // Each colour keeps its own count: one M in red and one in black at the wholesale price of 99
  // give the 198 expected further down.
  for (const colour of ['红', '黑']) {
    await page.getByRole('button', { name: colour, exact: true }).click()
    await page.getByRole('button', { name: /^M / }).click()
    await plus.click()
  }
  // What was counted outlives a lost connection.
  await page.route('**/addOrderProductSku', (route) => route.abort(), { times: 1 })
  const confirm = page.getByRole('button', { name: '确定', exact: true })
  await confirm.click()
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  // Only the first request was cut off, so this click sends the same counts again without their
  // being entered anew.
  await confirm.click()
  await expect(top.getByText('已添加商品')).toBeVisible()
  // The old message must go soon after the success; with a longer wait the check could pass merely
  // because the message ran out.
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeHidden({ timeout: 1500 })
  await tap('确认')

  await top.getByRole('button', { name: '选择收货地址' }).click()
  await tap('添加地址')
  await top.getByLabel('收货人').fill('王老板')
  await top.getByLabel('手机号码').fill('13900000000')
  await top.getByRole('button', { name: '地区信息' }).click()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await top.getByLabel('详细地址').fill('五爱市场3楼')
  await tap('保存')
  await top.getByRole('article').click()
  await top.getByRole('button', { name: '收款状态' }).click()
  await page.getByRole('button', { name: '已收', exact: true }).click()
  await top.getByRole('switch', { name: '开单后立即发货' }).click()
  await top.getByRole('button', { name: '快递公司' }).click()
  await tap('中通快递')
  await expect(top.getByText('￥198.00')).toBeVisible()
  // The order is made, its answer lost: the same tap leads to it.
  await page.route('**/sellerCreateOrder', async (route) => {
    // fetch lets the server really handle the request; only then is the answer dropped, so the
    // page can't tell that the order exists.
    await route.fetch()
    await route.abort()
  })
  await tap('确认开单')
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  // Without this the second answer would be lost as well.
  await page.unroute('**/sellerCreateOrder')
  await tap('确认开单')
  await expect(top.getByText('开单成功')).toBeVisible()
  // No older word stands beside it.
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeHidden({ timeout: 1500 })
  await expect(top.getByText('王老板')).toBeVisible()
  // The next bill has nothing of this one: it isn't paid, and no parcel is on its way.
  await page.goBack()
  await expect(top.getByRole('button', { name: '选择收货地址' })).toBeVisible()
  await expect(top.getByRole('button', { name: '收款状态' })).toContainText('待收')
  await expect(top.getByRole('switch', { name: '开单后立即发货' })).not.toBeChecked()

  await page.goto('/pages/order/orderListMarket?type=3')
  await expect(seller.cards.getByText('王老板')).toBeVisible()
  await page.goto('/pages/order/orderAdmin')
  // One sale today shows that the repeated tap made no second order.
  await expect(top.getByRole('button', { name: '1 今日销售单' })).toBeVisible()
})

test('goods on a bill are counted on from where they stand, and its freight follows the buyer', async ({
  browser,
  baseURL,
}) => {
  const { seller: a } = await peopleAt(baseURL!)({ seller: { posts: 1 } })
  const { data } = await a.get('/api/freightTemplateApi/doGetProvince')
  // Provinces come in groups, each with its own list, so these are flattened before the search by
  // name.
  const zhejiang = data.list.flatMap(({ list }) => list).find(({ name }) => name === '浙江')!
  // The first 2 pieces cost 8 in freight, each further one 2: two pieces cost 8, three cost 10.
  const amounts = { firstNum: 2, firstFreight: 8, continuousNum: 1, continuousFreight: 2 }
  const rule = { type: '1' as const, provinceIds: zhejiang.id, ...amounts }
  await a.post('/api/freightTemplateApi/addFreightTemplate', rule)
  const black = { productId: a.posts[0]!.id, color: '黑', size: 'M' }
  const list = [{ ...black, num: 2, price: '99' }]
  await a.postJson('/api/orderApi/addOrderProductSku', { list })
  // The address lies in the province of the rule, so freight applies: 2 × 99 + 8 = 206.
  const made = await writeBill(a, { receivingAddress: '浙江省杭州市西湖区' })

  const { page, top, tap } = await userOf(browser, a)
  await page.goto(`/pages/order/billing/billing?id=${made.data.orderId}`)
  await expect(top.getByText('￥206').last()).toBeVisible()
  await top.getByRole('button', { name: '选择商品' }).click()
  await tap('编辑')
  await page.getByRole('button', { name: '修改信息' }).click()
  await expect(page.getByRole('button', { name: '批发价' })).toHaveAttribute('aria-pressed', 'true')
  // Counts on from 2 to 3. The product screen shows the goods alone, 3 × 99 = 297; back on the
  // bill, freight of 10 makes 307.
  await page.getByRole('button', { name: '增加' }).click()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(top.getByText('￥297').last()).toBeVisible()
  await tap('确认')
  await expect(top.getByText('￥307').last()).toBeVisible()

  await top.getByRole('button', { name: '配送方式' }).click()
  await page.getByRole('button', { name: '自提', exact: true }).click()
  // Whoever collects the goods pays no freight, so the 10 comes off again.
  await expect(top.getByText('￥297').last()).toBeVisible()

  // Nobody is billed for what was left unfinished for somebody else.
  await page.goto('/pages/order/orderAdmin')
  await page.goto(`/pages/order/billing/billing?id=${made.data.orderId}`)
  // The unfinished draft holds three pieces for pickup. Replacing it brings back the order as
  // saved: two pieces with delivery, 206.
  await page.getByRole('button', { name: '用这张订单替换' }).click()
  await expect(top.getByText('￥206').last()).toBeVisible()
})

test('who wants an order again finds in the cart what is left of it', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    卖家: { posts: 2 },
    买家: { canSpend: 1000, address: true },
  })
  const ids = people.卖家.posts.map(({ id }) => id)
  const list = ids.map((productId) => ({ productId, color: '红', size: 'M', num: 1, price: '99' }))
  await people.卖家.postJson('/api/orderApi/addOrderProductSku', { list })
  const { data } = await writeBill(people.卖家, { buyId: people.买家.id })
  // Takes the first post down after the bill was written, so the order holds one product that can
  // still be bought and one that can't.
  await people.卖家.post('/api/productAlbumApi/updateAlbumState', { id: ids[0]!, state: '0' })
  const { page, top } = await userOf(browser, people.买家)
  await page.goto(`/pages/order/order?id=${data.orderId}`)
  await expect(page.getByText('红 M 已售完或下架')).toBeVisible()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(top.getByText('卖家的动态2')).toBeVisible()
  // Comes after the check for the second post: on a page still loading, a count of 0 would pass at
  // once.
  await expect(top.getByText('卖家的动态1')).toHaveCount(0)
})

test('a bill for goods that left unpaid: its buyer can’t close it, its seller says what came back', async ({
  browser,
  baseURL,
}) => {
  const { 林夕: a, 老周: b } = await peopleAt(baseURL!)({
    林夕: { posts: 1, stock: 5 },
    老周: { follows: ['林夕'] },
  })
  // Three of the five pieces leave with the bill, unpaid, so 2 remain in stock. One piece returned
  // later makes 3.
  await billed(a, undefined, { buyId: b.id, isDeliver: 1 }, 3)
  const stock = async () => {
    const path = '/api/productAlbumApi/jumpUpdateProductAlbum'
    const { skuStockList } = (await a.get(path, { productAlbumId: a.posts[0]!.id })).data
    return skuStockList.find(({ color, size }) => color === '红' && size === 'M')!.skuStock
  }

  const buyer = await userOf(browser, b)
  await buyer.page.goto('/pages/order/orderListPurchase')
  await expect(buyer.cards.getByRole('button', { name: '付款' })).toBeVisible()
  // Checked once the pay button is there, since an empty list would have no close button either.
  await expect(buyer.cards.getByRole('button', { name: '关闭' })).toHaveCount(0)

  const seller = await userOf(browser, a)
  const answer = (name: string) => seller.page.getByRole('dialog').getByRole('button', { name })
  await seller.page.goto('/pages/order/orderListMarket?type=1')
  await seller.tap('编辑')
  await seller.top.getByRole('button', { name: '减少' }).click()
  await answer('商品已退回').click()
  await expect(seller.top.getByRole('textbox', { name: '数量' })).toHaveValue('2')
  expect(await stock()).toBe('3')
  await seller.tap('关闭')
  // The remaining two pieces are said not to have come back, so closing the order must leave the
  // stock at 3; otherwise it would rise to 5.
  await answer('商品未退回').click()
  await expect(seller.top.getByText('已取消')).toBeVisible()
  expect(await stock()).toBe('3')
})

test('a customer without an account pays an order by its link, and finds the parcel', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { posts: 1 } })
  const phone = '13712345678'
  const { orderId, key } = await billed(seller, phone)
  // A fresh context carries no login: this customer has nothing but the link with its key.
  const page = await (await browser.newContext()).newPage()
  const top = topOf(page)
  const link = 'static/share/?page=pagest/order'
  await page.goto(`/${link}/orderDetail&id=${orderId}&key=${key}`)
  await expect(top.getByText('待付款')).toBeVisible()
  await top.getByRole('button', { name: '微信支付' }).click()
  // The payment button sits in a frame; frames marked inert are passed over.
  await page
    .frameLocator('iframe:not([inert])')
    .getByRole('button', { name: '支付', exact: true })
    .click()
  await expect(top.getByText('配货中')).toBeVisible()
  await expect(top.getByRole('button', { name: '微信支付' })).toHaveCount(0)

  const label = { logisticsCompany: '顺丰速运', logisticsCode: 'shunfeng', logisticsNumber: 'SF1' }
  await seller.post('/api/orderApi/deliverGoodsOrder', { orderId, ...label })
  await page.goto(`/${link}/orderSearch&bindId=${seller.id}`)
  // insertText writes into whatever has the focus, so the field is clicked first.
  await top.getByLabel('手机号').click()
  // As a contact list gives it.
  await page.keyboard.insertText('+86 137-1234-5678')
  await top.getByText('发送验证码').click()
  // The countdown shows that a code was requested; only after that can it be fetched.
  await expect(top.getByText('后可重发')).toBeVisible()
  // The code is looked up by the bare eleven digits, so the page must have dropped the +86 and the
  // hyphens.
  await top.getByLabel('验证码').fill(await codeAt(baseURL!)(phone))
  await top.getByRole('button', { name: '查询包裹' }).click()
  await expect(top.getByText('SF1')).toBeVisible()
})

test('a fan who hasn’t bought yet is billed, and chooses where it goes', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    seller: { posts: 1 },
    苏苏: { follows: ['seller'], address: true },
  })
  const seller = await userOf(browser, people.seller)
  const line = { productId: people.seller.posts[0]!.id, color: '红', size: 'M' }
  await people.seller.postJson('/api/orderApi/addOrderProductSku', {
    list: [{ ...line, num: 1, price: '99' }],
  })
  await seller.page.goto('/pages/order/billing/billing')
  await seller.tap('通讯录选择')
  await seller.top.getByText('苏苏', { exact: true }).click()
  await seller.page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(seller.top.getByText('苏苏')).toBeVisible()
  await seller.tap('确认开单')
  await expect(seller.top.getByText('开单成功')).toBeVisible()

  const fan = await userOf(browser, people.苏苏)
  await fan.page.goto('/pages/order/orderListPurchase')
  // The bill was made without an address, so paying is held up until the fan has chosen one.
  await fan.tap('付款')
  await fan.page.getByRole('alertdialog').getByText('选择收货地址').click()
  await fan.tap('选择收货地址')
  await fan.top.getByText('浙江省杭州市西湖区').click()
  await expect(fan.top.getByText('浙江省杭州市西湖区')).toBeVisible()
  await expect(fan.top.getByText('选择收货地址')).toHaveCount(0)
})

test('a parcel’s number is read from a photo, also by a browser that can’t read codes itself', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const { page, top, tap } = await userOf(browser, seller)
  // Has to be registered before goto, as it runs ahead of the page's own scripts. With the
  // browser's detector gone, the page must find another way to decode the picture.
  await page.addInitScript(() => Reflect.deleteProperty(window, 'BarcodeDetector'))
  await page.goto('/pages/order/orderSend?id=1')
  await tap('扫码')
  // Draws a QR code with a quiet zone of 4 modules, then enlarges and compresses it, so that it
  // arrives as pixels like a photo.
  const buffer = await sharp(Buffer.from(renderSVG('SF1234567890123', { border: 4 })))
    .resize(600)
    .jpeg()
    .toBuffer()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '从图片识别' }).click()
  await (await chooser).setFiles([{ name: 'label.jpg', mimeType: 'image/jpeg', buffer }])
  await expect(top.getByPlaceholder('请填写快递单号')).toHaveValue('SF1234567890123')
})

test('whoever asks a friend about the cart finds the ticks as they were', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { posts: 2 }, 买家: {} })
  const ids = people.卖家.posts.map(({ id }) => id)
  const list = ids.map((productId) => ({ productId, color: '红', size: 'M', num: 1 }))
  await people.买家.postJson('/api/shopCarApi/insertShopCar', { list })
  const { page, top, tap } = await userOf(browser, people.买家)
  await page.goto('/pages/shopCar/shopCar')
  await top.getByRole('checkbox', { name: '卖家的动态1' }).click()
  await tap('转发给卖家（或好友）')
  await expect(page.getByText('分享到微信好友')).toBeVisible()
  // One of the two products is ticked after the click, and forwarding must leave it at that.
  await expect(top.getByText('总计：共1件')).toBeVisible()
})

test('the sheet for another price tells the sum that is saved, also after an earlier change', async ({
  browser,
  baseURL,
}) => {
  const { 林夕 } = await peopleAt(baseURL!)({ 林夕: { posts: 1 } })
  const { orderId } = await billed(林夕)
  const seller = await userOf(browser, 林夕)
  await seller.page.goto(`/pages/order/orderDetail?id=${orderId}`)
  const sheet = seller.page.getByRole('dialog')
  // Holds the sum previewed in the sheet against the one on the order after saving. The sheet must
  // be closed first, which shows that the change went through.
  const change = async (name: string, amount: string, sum: string) => {
    await seller.tap('整单改价')
    await sheet.getByLabel(name).fill(amount)
    await expect(sheet.getByText(`修改后总价：${sum}`)).toBeVisible()
    await seller.tap('确认修改')
    await expect(sheet).toBeHidden()
    await expect(seller.top.getByText(`应付金额${sum}`)).toBeVisible()
  }
  await change('修改价格', '100', '￥100.00')
  // Builds on the price just changed: 100 + 10 = 110, not the freight on top of the first price.
  await change('修改运费', '10', '￥110.00')
})
