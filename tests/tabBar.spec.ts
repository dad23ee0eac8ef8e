import { expect, test } from '@playwright/test'
import { peopleAt } from './people'
import { phoneOf, top } from './phones'

test('the middle of the mall’s tab bar publishes at home and reaches the seller elsewhere', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    卖家: { account: { shopType: '1', telephone: '057188880000' } },
    合伙人: { account: { shopType: '2' } },
  })
  const seller = await phoneOf(browser, people.卖家)
  await seller.goto('/')
  await top(seller).getByRole('button', { name: '发布商品' }).click()
  await expect(seller).toHaveURL(/creatpro\/creatproduct/)

  const partner = await phoneOf(browser, people.合伙人)
  await partner.goto('/')
  await top(partner).getByRole('button', { name: '发布商品' }).click()
  await expect(partner.getByText('合伙人无法创建发布商品')).toBeVisible()

  await partner.goto(`/pages/shopMall/index?in=${people.卖家.id}`)
  await top(partner).getByRole('button', { name: '联系卖家' }).click()
  const sheet = top(partner).getByRole('dialog')
  await expect(sheet.getByText('手机号：057188880000')).toBeVisible()
  await expect(sheet.getByText('微信二维码：对方没有上传微信二维码')).toBeVisible()
  await partner.goBack()
  await expect(sheet).toBeHidden()
  await expect(partner).toHaveURL(new RegExp(people.卖家.id))
})

test('tabs take each other’s place, so one back is enough', async ({ browser, baseURL }) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const page = await phoneOf(browser, anna)
  await page.goto('/')
  for (const name of ['购物车', '我的', '首页', '购物车']) {
    await top(page).locator('nav').getByText(name).click()
    await expect(top(page).locator('nav [aria-current]')).toHaveText(name)
  }
  await expect.poll(() => page.evaluate(() => history.state.depth)).toBe(1)
})
