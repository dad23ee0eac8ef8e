/*
 * Checks a seller's stores as a customer sees them, and recharges of the wallet whose result
 * reaches the app late or not at all. The store test keeps two people's pages open side by side
 * and reloads the customer's to see the owner's deletion. The recharge tests use a cashier button
 * that pays without telling the app, so the credit has to be found out from the server, and
 * exactly once.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'
import { choose, picture } from './pictures'

test('a store with two photos is found by a customer until its owner deletes it', async ({
  browser,
  baseURL,
}) => {
  const { anna, carl } = await peopleAt(baseURL!)({ anna: { products: 1 }, carl: {} })
  const seller = await userOf(browser, anna)
  await seller.page.goto('/pages/my/report/reportHome')
  await seller.tap('新增门店')
  // Submitted empty first: the form must name the missing field and put the focus there.
  await seller.tap('提交')
  await expect(seller.page.getByText('请输入店铺名称')).toBeVisible()
  await expect(seller.top.getByLabel('店铺名称')).toBeFocused()
  // The keys are the labels of the fields, so each text is filled in by its label.
  const typed = { 店铺名称: '四季青店', 具体地址: '杭海路31号', 门店联系人: '安娜' }
  for (const [label, text] of Object.entries(typed)) await seller.top.getByLabel(label).fill(text)
  await seller.top.getByLabel('联系电话').fill('057188888888')
  await seller.top.getByRole('button', { name: /所在地区/ }).click()
  await seller.page.getByRole('button', { name: '确定' }).click()
  await choose(seller.page, '上传图片', [await picture('teal'), await picture('maroon')])
  await seller.tap('提交')
  await expect(seller.cards).toContainText(['四季青店'])
  await expect(seller.cards.getByRole('button', { name: /^门店照片/ })).toHaveCount(3)

  const buyer = await userOf(browser, carl)
  // Without this permission the page couldn't read the clipboard back further down.
  await buyer.page.context().grantPermissions(['clipboard-read'])
  await buyer.page.goto(`/pages/shopMall/chatwith/index?in=${anna.id}`)
  await buyer.top.getByRole('button', { name: '找TA聊天' }).click()
  await buyer.page.getByRole('button', { name: '他的门店' }).click()
  await buyer.tap('复制地址')
  await expect(buyer.page.getByText('复制成功')).toBeVisible()
  // Only the end is compared, because the region chosen in the form may stand before the street.
  expect(await buyer.page.evaluate(() => navigator.clipboard.readText())).toMatch(/杭海路31号$/)

  await seller.tap('删除')
  await expect(seller.page.getByText('是否删除四季青店')).toBeVisible()
  await seller.page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(seller.top.getByText('暂无数据')).toBeVisible()
  // The customer's page was loaded while the store existed, so only a reload can show that it is
  // gone.
  await buyer.page.reload()
  await expect(buyer.top.getByText('对方暂未设置门店信息')).toBeVisible()
})

test('what is paid in is there once, also for who leaves before the cashier has told', async ({
  browser,
  baseURL,
}) => {
  const { carl } = await peopleAt(baseURL!)({ carl: {} })
  const user = await userOf(browser, carl)
  await user.page.goto('/pages/shopMall/person/cash/haveprice')
  await user.top.getByText('余额充值').click()
  await user.top.getByLabel('充值金额').fill('50')
  await user.tap('立即支付')
  const cashier = user.page.frameLocator('iframe:not([inert])')
  await cashier.getByRole('button', { name: '支付但不通知App' }).click()
  await expect(cashier.getByText('App没有收到通知')).toBeVisible()
  // Loads the app anew while it still knows nothing of the payment; the 50.00 must appear all the
  // same.
  await user.page.goto('/pages/shopMall/person/cash/haveprice')
  await expect(user.top.getByText('50.00', { exact: true })).toBeVisible()
  await user.top.getByText('查看明细').click()
  // One entry in the details shows that the payment was credited once, not again when the app
  // caught up.
  await expect(user.top.getByText('余额充值')).toHaveCount(1)
})

test('nobody pays twice as long as the end of a payment is unknown', async ({
  browser,
  baseURL,
}) => {
  const { carl } = await peopleAt(baseURL!)({ carl: {} })
  const { page, top, tap } = await userOf(browser, carl)
  await page.goto('/pages/my/recharge')
  const amount = top.getByLabel('充值金额')
  await amount.fill('50')
  await tap('立即支付')
  const cashier = page.frameLocator('iframe:not([inert])')
  await cashier.getByRole('button', { name: '支付但不通知App' }).click()
  await expect(cashier.getByText('App没有收到通知')).toBeVisible()
  // From here each question about the payment's state fails, so the app can't learn how it ended
  // once the cashier is closed.
  await page.route('**/pay/*/state', (route) => route.abort())
  await page.getByRole('button', { name: '关闭' }).click()
  const unknown = page.getByText('支付结果确认中，请稍后查看')
  await expect(unknown).toBeVisible()
  // The first message must be gone before the next tap; otherwise the check after it could pass on
  // the old one.
  await expect(unknown).toBeHidden()
  // A second try while the result is unknown must repeat the message and not start another
  // payment.
  await tap('立即支付')
  await expect(unknown).toBeVisible()

  // With the state within reach again, the same button reports the first payment as done, without
  // another visit to the cashier.
  await page.unroute('**/pay/*/state')
  await tap('立即支付')
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(amount).toHaveValue('')
  const { data } = await carl.get('/api/moneyApi/jumpWithdrawal')
  // The person began without money, so '50' proves a single payment; a second one would have made
  // it 100.
  expect(data.walletBalance).toBe('50')
})
