import { expect, test } from '@playwright/test'
import { peopleAt } from './people'
import { phoneOf, top } from './phones'

const picture = '/static/site/images/logo.png'

test('a shared product waits for whoever opens its link until they have signed in', async ({
  browser,
  baseURL,
}) => {
  const { seller, friend } = await peopleAt(baseURL!)({
    seller: { products: 1, pictures: [picture] },
    friend: { products: 2 },
  })
  const product = seller.products[0]!
  const page = await phoneOf(browser, seller)
  await page.goto('/')
  await top(page).getByRole('article').getByRole('button', { name: '分享' }).click()
  await page.getByRole('button', { name: '商品链接' }).click()
  await expect(page.getByText('分享到微信好友')).toBeVisible()
  const link = await page.evaluate(() => JSON.parse(localStorage.wechatShares)[0].link)

  const other = await (await browser.newContext()).newPage()
  await other.goto(link)
  await expect(top(other).getByText(product.name)).toBeVisible()
  await expect(top(other).getByText('￥159')).toBeVisible()
  await top(other).getByPlaceholder('请输入手机号码').fill(friend.phone)
  await top(other).getByPlaceholder('请输入密码').fill(friend.password)
  await top(other).getByRole('checkbox').click()
  await top(other).getByRole('button', { name: '登录', exact: true }).click()
  await expect(top(other).getByRole('heading', { name: product.name })).toBeVisible()
  await other.goBack()
  await expect(top(other).getByRole('article')).toHaveCount(2)
  await expect(top(other).getByRole('heading', { name: 'friend', exact: true })).toBeVisible()
})

test('a link’s page names the code of its screen, and a link without its order says so', async ({
  browser,
  baseURL,
}) => {
  const { buyer } = await peopleAt(baseURL!)({ buyer: {} })
  const page = await phoneOf(browser, buyer)
  const order = await page.goto('/pages/shopMall/order/orderinfo?type=2')
  expect(await order!.text()).toMatch(/modulepreload[^>]*BuyerOrder-/)
  await expect(top(page).getByText('没有找到这个页面')).toBeVisible()
  await top(page).getByRole('button', { name: '返回' }).last().click()
  await expect(top(page).getByRole('heading', { name: 'buyer' })).toBeVisible()
})

test('pictures, posters and a batch of them are drawn and kept', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 10, pictures: [picture] } })
  const page = await phoneOf(browser, seller)
  const drawn = page.getByRole('dialog').locator('img[src^="blob:"]')
  await page.goto('/')
  await top(page).getByRole('article').first().getByRole('button', { name: '分享' }).click()
  await page.getByRole('button', { name: '微信好友' }).click()
  await expect(drawn).toHaveCount(1)
  await page.goBack()
  await page.getByRole('button', { name: '保存海报' }).click()
  const poster = top(page).getByAltText('商品海报')
  await expect(poster).toHaveJSProperty('naturalWidth', 1125)
  const kept = page.waitForEvent('download')
  await top(page).getByRole('button', { name: '保存到本地' }).click()
  expect((await kept).suggestedFilename()).toMatch(/\.jpg$/)

  await page.goto('/pages/home/piliang')
  const marks = top(page).getByRole('checkbox')
  await expect(marks).toHaveCount(10)
  for (const mark of await marks.all()) await mark.click()
  await expect(page.getByText('一次最多保存9条')).toBeVisible()
  await top(page).getByRole('button', { name: '批量分享' }).click()
  await expect(page.getByText('分享（9/9）')).toBeVisible()
  await expect(drawn).toHaveCount(9)
  await page.getByRole('button', { name: '朋友圈' }).click()
  await expect(page.getByText('分享到朋友圈')).toBeVisible()
})
