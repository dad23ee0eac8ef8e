/*
 * Plays the partner programme of a shop in browsers, from its terms to an application, the payment
 * and the owner's approval; beside it stand a partner's turn to own goods and a seller's
 * statistics. Each test has peopleAt make its own people, and userOf opens a page for whoever acts
 * on screen. Where the owner's screens aren't the matter, terms are posted straight to the server
 * in the owner's name. Steps build on each other: terms are saved before the switch goes on, and
 * an application comes before its approval.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'
import { ordered, payFromWallet } from './trading'

test('somebody invited pays, is admitted, and sells for the shop', async ({ browser, baseURL }) => {
  const { owner, anna } = await peopleAt(baseURL!)({
    owner: { products: 1 },
    anna: { account: { shopType: '0' }, balance: 1500, payPassword: true },
  })
  const seller = await userOf(browser, owner)
  await seller.page.goto('/pages/shopMall/person/distribution/setting')
  const fields = seller.top.getByRole('textbox')
  const open = seller.top.getByRole('switch', { name: '开启合伙人功能' })
  // A value's place in the list is its field's: 8 goes to field 0 and 5 to field 3. Entries
  // without text are passed over but still count. Field 4 isn't in the list, which is why the
  // first press of the switch asks for a discount.
  for (const [n, tenths] of ['8', '6', '', '5'].entries())
    if (tenths) await fields.nth(n).fill(tenths)
  await expect(fields.nth(2)).toHaveValue('25.00')
  await open.click()
  await expect(seller.page.getByText('请填写活动区合伙人折扣')).toBeVisible()
  await fields.nth(4).fill('5')
  // Without a fee nobody can join, and no price changes.
  await open.click()
  const noFee = seller.page.getByRole('alertdialog')
  await expect(noFee).toContainText('请先配置合伙人门槛金')
  await noFee.getByRole('button').click()
  await seller.top.getByRole('textbox', { name: '合伙人门槛金' }).fill('500')
  await seller.top.getByRole('textbox', { name: '品牌代理金' }).fill('200')
  await seller.top.getByRole('textbox', { name: '按每件返还' }).fill('10')
  await seller.tap('保存')
  await expect(seller.page.getByText('设置成功', { exact: true })).toBeVisible()
  // Back to the page of the switch; `open` looks it up anew with each use, so it still fits.
  await seller.page.goBack()
  // What is typed is saved with the switch, after the price of ￥159 was thought of.
  await open.click()
  await expect(seller.page.getByText('￥159.00变为￥159.20')).toBeVisible()
  // Calling it off has to leave the switch as it was; here only an answer about the prices turns
  // it on.
  await seller.page.getByRole('button', { name: '取消' }).click()
  await expect(open).not.toBeChecked()
  await open.click()
  await seller.page.getByRole('button', { name: '仅没有单独定价的商品' }).click()
  await expect(seller.page.getByText('修改成功')).toBeVisible()
  await expect(open).toBeChecked()

  const buyer = await userOf(browser, anna)
  await buyer.page.goto(`/static/share/?share=15&id=${owner.id}&inviteUserId=${owner.id}`)
  await buyer.top.getByLabel('姓名').fill('安娜')
  await buyer.top.getByLabel('手机号').fill('13800000001')
  await buyer.top.getByLabel('微信号').fill('anna')
  await buyer.top.getByLabel('地址').fill('杭州市文三路1号')
  await buyer.tap('提交申请')
  await buyer.top.getByLabel('合伙人协议').click()
  await buyer.tap('支付')
  await buyer.top.getByRole('radio', { name: /余额支付/ }).click()
  // The fee of 500 and the 200 beside it make 700.00. Anna's 1500 covers that twice, so the
  // refusal of the second payment isn't for want of money.
  await buyer.tap('支付 ￥700.00')
  await expect(buyer.page.getByText('包含货款+品牌保证金')).toBeVisible()
  // The keys go to whatever has the focus, so the password field must have taken it by itself. No
  // button follows: the last digit sends the payment.
  await buyer.page.keyboard.type('123456')
  await expect(buyer.shopName).toHaveText('owner')

  // A second payment is refused, and nothing calls it done.
  const road = { inviteShopUserId: owner.id, inviteUserId: owner.id }
  const applicant = { name: '安娜', phone: '13800000001', wechat: 'anna', address: '杭州市' }
  await buyer.page.goto(`/pages/shopMall/joinpay?${new URLSearchParams({ ...road, ...applicant })}`)
  await buyer.top.getByRole('radio', { name: /余额支付/ }).click()
  await buyer.tap('支付 ￥700.00')
  // The second round shows that a refusal leaves the page ready for another try, which is refused
  // in the same words.
  for (const _ of [1, 2]) {
    await buyer.page.getByLabel('支付密码').fill('123456')
    const refusal = buyer.page.getByRole('alertdialog')
    await expect(refusal).toContainText('您已提交申请，请等待店家审核')
    await refusal.getByRole('button').click()
    await expect(buyer.page.getByLabel('支付密码')).toHaveValue('')
  }

  await seller.page.goto('/pages/shopMall/person/distribution/apply')
  await seller.tap('确认通过')
  await seller.page.getByRole('button', { name: '确定' }).click()
  await expect(seller.top.getByText('已线上支付')).toBeVisible()
  await buyer.page.goto(`/static/share/?share=15&id=${owner.id}`)
  await expect(buyer.top.getByText('恭喜您成为我的城市合伙人')).toBeVisible()
  await buyer.tap('进入店主店铺')
  await expect(buyer.shopName).toHaveText('owner')
})

test('a shop’s front leads its owner to the programme, and whoever has no goods yet into it', async ({
  browser,
  baseURL,
}) => {
  const { owner, newcomer, trader } = await peopleAt(baseURL!)({
    owner: { products: 1, shop: { openDistribution: false } },
    newcomer: {},
    trader: { products: 1 },
  })
  const tile = '招募合伙人'
  const seller = await userOf(browser, owner)
  await seller.page.goto('/')
  await seller.top.getByText(tile).click()
  await expect(seller.top.getByRole('switch', { name: '开启合伙人功能' })).not.toBeChecked()

  const visitor = await userOf(browser, newcomer)
  await visitor.page.goto(`/?in=${owner.id}`)
  // Waits for the one product first: on a page not drawn yet a count of 0 would hold at once and
  // prove nothing about the tile.
  await expect(visitor.cards).toHaveCount(1)
  await expect(visitor.top.getByText(tile)).toHaveCount(0)
  const fee = { price: 0, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
  // Terms of nothing are still terms: with zeros saved the switch can go on, and the visitor
  // applies without being asked to pay.
  await owner.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  await owner.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  await visitor.page.reload()
  await visitor.top.getByText(tile).click()
  await visitor.top.getByLabel('姓名').fill('安娜')
  await visitor.top.getByLabel('地址').fill('杭州市文三路1号')
  await visitor.top.getByLabel('手机号').fill('13800000001')
  await visitor.top.getByLabel('微信号').fill('anna')
  await visitor.tap('申请成为合伙人')
  // The button goes once the application is in; reading the owner's list sooner could find
  // nothing.
  await expect(visitor.top.getByText('申请成为合伙人')).toHaveCount(0)
  const received = await owner.get('/api/shoppingMall/doGetApplicationRecord')
  expect(received.data.list).toHaveLength(1)

  const other = await userOf(browser, trader)
  await other.page.goto(`/?in=${owner.id}`)
  await other.top.getByText(tile).click()
  await expect(other.top.getByText('您已经是自营商城卖家', { exact: false })).toBeVisible()
  await other.tap('去切换')
  await expect(other.top.getByText('您当前为')).toBeVisible()
  // One step back for each page opened since the tile, which ends in the owner's shop and not in
  // the trader's.
  await other.tap('返回')
  await other.tap('返回')
  await expect(other.shopName).toHaveText('owner')
})

test('nobody joins on terms that they didn’t see, and the owner credits what was agreed', async ({
  browser,
  baseURL,
}) => {
  const { owner, newcomer } = await peopleAt(baseURL!)({ owner: { products: 1 }, newcomer: {} })
  // The 200 come back in parts, so the count follows from the size of one: 100 gives 2 parts, 10
  // gives 20. A size that doesn't divide 200 would give a broken number.
  const setFee = (price: number, single: number) =>
    owner.post('/api/storedValueApi/updateShopAgencyPriceSet', {
      price,
      agencyFee: 200,
      single,
      num: 200 / single,
      invitationReward: 0,
    })
  await setFee(500, 100)
  const rates = { commissionRateOne: '25', commissionRateTwo: '10' }
  await owner.post('/api/shoppingMall/setCommissionProportion', rates)
  await owner.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  const visitor = await userOf(browser, newcomer)
  const road = { inviteShopUserId: owner.id, inviteUserId: owner.id }
  const form = { name: '安娜', phone: '13800000001', wechat: 'anna', address: '杭州市' }
  const offer = new URLSearchParams({ ...road, ...form })
  await visitor.page.goto(`/pages/shopMall/joinIntroduce?${offer}`)
  for (const name of ['合伙人协议', '线下支付'])
    await visitor.top.getByRole('checkbox', { name }).click()
  // Changed behind the visitor's open page. The sum to pay stays 700 and only the way back
  // differs, 2 parts of 100 against 20 of 10, so comparing sums alone would miss it.
  await setFee(500, 10)
  await visitor.tap('线下支付')
  await expect(visitor.page.getByRole('alertdialog')).toContainText('合伙人款项已变化')
  await visitor.page.getByRole('alertdialog').getByRole('button').click()
  await expect(visitor.top.getByText('按每双10元返还')).toBeVisible()
  await visitor.tap('线下支付')
  await expect(visitor.top.getByText('审核进度')).toBeVisible()

  // The fee goes up after the application, but the credit offered must be the 500.00 agreed to
  // then, neither the 900 of now nor the 700 with the 200.
  await setFee(900, 10)
  const seller = await userOf(browser, owner)
  await seller.page.goto('/pages/shopMall/person/distribution/apply')
  await seller.tap('确认通过')
  await seller.page.getByRole('button', { name: '确定' }).click()
  await seller.tap('给他充值')
  await expect(seller.page.getByRole('dialog', { name: '给TA充值' })).toContainText('500.00')
  await seller.page.getByRole('button', { name: '确认充值' }).click()
  await expect(seller.top.getByText('已手动充值')).toBeVisible()
})

test('who turns to own goods is asked once it is known what is left with the supplier', async ({
  browser,
  baseURL,
}) => {
  const { partner } = await peopleAt(baseURL!)({
    shop: {},
    partner: { partnerOf: ['shop'], goodsMoney: 200 },
  })
  const { page, top } = await userOf(browser, partner)
  // Only the first request for the sum fails; the second press gets its answer.
  await page.route('**/doGetLoan*', (route) => route.abort(), { times: 1 })
  await page.goto('/pages/shopMall/person/changeiden?type=partner')
  await top.getByText('切换为自营店铺').click()
  await expect(page.getByText('网络连接失败')).toBeVisible()
  // Checked after the failure is on screen, so that the missing question isn't just one that is
  // late: without the sum nothing may be asked.
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  await top.getByText('切换为自营店铺').click()
  await expect(page.getByRole('alertdialog')).toContainText('您还有货款￥200.00')
})

test('joining a company for nothing asks for no payment, and leaves no form behind', async ({
  browser,
  baseURL,
}) => {
  const { company, newcomer } = await peopleAt(baseURL!)({
    company: { account: { sysLevel: '0' }, products: 1 },
    newcomer: {},
  })
  const fee = { price: 0, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
  await company.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  const rates = { commissionRateOne: '25.00', commissionRateTwo: '0.00' }
  const discounts = { oneDiscountA: 8, oneDiscountB: 6, twoDiscountA: 5, twoDiscountB: 5 }
  await company.post('/api/shoppingMall/setCommissionProportion', { ...discounts, ...rates })
  await company.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true })
  const visitor = await userOf(browser, newcomer)
  await visitor.page.goto(`/static/share/?share=15&id=${company.id}`)
  await visitor.top.getByLabel('姓名').fill('安娜')
  await visitor.top.getByLabel('手机号').fill('13800000001')
  await visitor.top.getByLabel('微信号').fill('anna')
  await visitor.top.getByLabel('地址').fill('杭州市文三路1号')
  await visitor.tap('提交申请')
  await visitor.top.getByRole('checkbox', { name: '合伙人协议' }).click()
  await visitor.tap('免费加入')
  await expect(visitor.top.getByText('审核进度')).toBeVisible()
  const contact = visitor.page.getByRole('dialog', { name: '店主信息' })
  await expect(contact).toContainText('审核中')
  const head = await userOf(browser, company)
  await head.page.goto('/pages/shopMall/person/distribution/apply')
  await head.tap('确认通过')
  await head.page.getByRole('button', { name: '确定' }).click()
  await expect(head.top.getByText('免费加入')).toBeVisible()
  // The visitor's page isn't loaded again: the approval has to reach it by itself and take the
  // contact dialog away.
  await expect(visitor.top.getByText('恭喜您成为我的城市合伙人')).toBeVisible()
  await expect(contact).toBeHidden()
  // One step leads out to the visitor's own shop, so the filled form no longer lies in between.
  await visitor.tap('返回')
  await expect(visitor.shopName).toHaveText('newcomer')
})

test('a seller sees what each sale brings without pushing a table aside', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { products: 1 },
    buyer: { canSpend: 500 },
  })
  await payFromWallet(buyer, await ordered(buyer, seller, 2))
  const { page, top } = await userOf(browser, seller)
  await page.setViewportSize({ width: 320, height: 568 })
  await page.goto('/pages/shopMall/person/mystatistics')
  // A ratio of 1 wants the whole heading in view; one cut off at the edge would fail.
  for (const fact of ['收益', '即将到账'])
    await expect(top.getByText(fact, { exact: true })).toBeInViewport({ ratio: 1 })
})
