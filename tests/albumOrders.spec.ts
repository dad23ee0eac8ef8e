import { expect, test } from '@playwright/test'
import { peopleAt } from './people'
import { userOf } from './phones'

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
  await mine.getByRole('button', { name: '增加' }).click()
  await buyer.tap('立即下单')
  await expect(buyer.top.getByText('¥1194').first()).toBeVisible()
  await buyer.top.getByRole('radio', { name: '线下支付' }).click()
  await buyer.tap('确认订单')
  await expect(buyer.top.getByText('提交成功')).toBeVisible()
  await buyer.tap('查看订单')
  await expect(buyer.top.getByText('线下支付')).toBeVisible()

  await seller.page.goto('/pages/order/orderListMarket?type=1')
  await seller.tap('线下收款')
  await yes(seller.page)
  await seller.tap('发货')
  await seller.top.getByLabel('快递单号').fill('JD0012345')
  await seller.tap('发货')
  await expect(seller.page.getByText('请选择快递公司').last()).toBeVisible()
  await seller.top.getByRole('button', { name: '快递公司' }).click()
  await seller.tap('京东物流')
  await seller.tap('发货')
  await seller.top.getByRole('tab', { name: '已发货' }).click()
  await expect(seller.cards.getByText('已发货')).toBeVisible()

  await buyer.page.reload()
  await buyer.tap('确认收货')
  await yes(buyer.page)
  await buyer.tap('再来一单')
  await expect(buyer.top.getByRole('button', { name: '确认订单' })).toBeVisible()
  await expect(buyer.top.getByText('¥1194').first()).toBeVisible()
})
