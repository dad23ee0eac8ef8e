/*
 * Follows money that a customer pays in at a shop: the shop sets an offer, the customer pays it,
 * and the balance then pays an order. The first test changes the offer between choosing and
 * paying, the second goes the whole way through both people's pages. Steps run strictly in turn,
 * since each page relies on what the other person has just saved.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'
import { ordered } from './trading'

test('an offer that changed before it was paid is the new one for whoever goes back', async ({
  browser,
  baseURL,
}) => {
  const { shop, member } = await peopleAt(baseURL!)({ shop: { products: 1 }, member: {} })
  const offer = (rechargePrice: string, givePrice: string) =>
    shop.post('/api/storedValueApi/updateShopStoredValueDetail', {
      openRecharge: '1',
      rechargePrice,
      givePrice,
    })
  await offer('100', '10')
  const { page, top, tap } = await userOf(browser, member)
  await page.goto(`/pages/shopMall/person/investPrice?in=${shop.id}`)
  // Both terms have to be ticked before the recharge button goes on; the second test shows the
  // message that comes otherwise.
  for (const term of ['不能退还', '免责协议'])
    await top.getByRole('checkbox', { name: term }).click()
  await tap('立刻充值')
  // Has to happen while the customer's payment page is already open. That page still offers
  // ￥100.00, and the server must refuse it as outdated.
  await offer('200', '30')
  await tap('支付 ￥100.00')
  await expect(page.getByText('充值活动已变化，请返回后重新确认')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await tap('返回')
  // No reload happens here: going back alone must replace the old offer by the new one.
  await expect(top.getByText('￥200.00').first()).toBeVisible()
  await tap('立刻充值')
  await expect(top.getByRole('button', { name: '支付 ￥200.00' })).toBeVisible()
})

test('a customer pays in at a shop, and pays an order there from it with the wallet’s help', async ({
  browser,
  baseURL,
}) => {
  const { shop, member } = await peopleAt(baseURL!)({
    shop: { products: 1 },
    member: { canSpend: 300 },
  })
  const seller = await userOf(browser, shop)
  await seller.page.goto('/pages/shopMall/person/investSetting')
  await seller.top.getByRole('switch').click()
  await seller.top.getByPlaceholder('储值金').fill('100')
  await seller.top.getByPlaceholder('赠送金').fill('10')
  await seller.tap('保存设置')
  await expect(seller.page.getByText('设置成功')).toBeVisible()

  const buyer = await userOf(browser, member)
  await buyer.page.goto(`/pages/shopMall/person/investPrice?in=${shop.id}`)
  // Tapped on purpose before the terms are ticked, to see the refusal.
  await buyer.tap('立刻充值')
  await expect(buyer.page.getByText('请先勾选协议')).toBeVisible()
  await buyer.top.getByText('一经支付不能退还').click()
  await buyer.top.getByText('免责协议').click()
  await buyer.tap('立刻充值')
  await buyer.tap('支付 ￥100.00')
  // The frame locator passes over iframes marked inert and so finds the one that can be used.
  const cashier = buyer.page.frameLocator('iframe:not([inert])')
  await cashier.getByRole('button', { name: '支付', exact: true }).click()
  // Waits for the return to the shop, so that the next `goto` doesn't cut the payment short.
  await expect(buyer.shopName).toHaveText('shop')

  await buyer.page.goto(`/pages/shopMall/person/investPrice?in=${shop.id}`)
  await expect(buyer.top.getByText('我在本店的储值余额')).toBeVisible()
  // 100 paid in and 10 given on top make 110.
  await expect(buyer.top).toContainText('￥110')

  const orderId = await ordered(member, shop)
  await buyer.page.goto(`/pages/shopMall/order/index?id=${orderId}`)
  await buyer.top.getByRole('radio', { name: '本店储值（储值￥110.00）' }).click()
  await buyer.tap('提交')
  // The stored 110.00 lacks 49.00 for this order, which makes 159.00 in all. The missing part is
  // moved over from the wallet.
  await expect(buyer.page.getByText('转入储值￥49.00!')).toBeVisible()
  // The password is tapped digit by digit on the keypad, and `exact` keeps a digit from matching
  // other buttons that contain it.
  for (const digit of '123456')
    await buyer.page.getByRole('button', { name: digit, exact: true }).click()
  await buyer.tap('确定')
  await expect(buyer.top.getByRole('main').getByText('支付完成')).toBeVisible()
  await buyer.tap('查看订单')
  await expect(buyer.top.getByText('支付方式：储值')).toBeVisible()

  await seller.page.goto('/pages/shopMall/person/savings')
  await seller.top.getByRole('tab', { name: '会员充值' }).click()
  // The seller's list is checked for the 100.00 that was paid, not for the 110.00 credited.
  await expect(seller.top.getByRole('button', { name: /member/ })).toContainText('100.00')
})
