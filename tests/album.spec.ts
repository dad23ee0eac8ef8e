/*
 * Follows one album post through its life on two phones, the buyer's in phone and the seller's in
 * page. The buyer comments and fills the cart; the seller edits the post, lists it in the mall,
 * takes it down and puts it back. Both open the same detail address, so the buyer's phone can show
 * what the seller changed. The steps build on each other: the comment written first has to survive
 * both the edit and the removal.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { phoneOf, tap, top } from './phones'

test('a post is asked about, bought in packs, put onto the mall and taken down', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { posts: 1, pictures: ['/media/stored.jpg'] },
    buyer: {},
  })
  const detail = `/pages/home/detail?id=${seller.posts[0]!.id}`
  const phone = await phoneOf(browser, buyer)
  await phone.goto(detail)
  await tap(phone, '评论')
  await top(phone).getByPlaceholder('说点什么吧?').fill('还有货吗')
  await tap(phone, '发送')
  await expect(top(phone).getByText('还有货吗')).toBeVisible()

  await tap(phone, '购买')
  const sheet = phone.getByRole('dialog')
  await sheet.getByRole('button', { name: '增加' }).click()
  await expect(phone.getByText('请选择规格参数')).toBeVisible()
  await sheet.getByRole('button', { name: /^S-XL/ }).click()
  await expect(sheet.getByRole('button', { name: /^S-XL/, pressed: true })).toBeVisible()
  // S-XL is a pack of four sizes at 199 each: 4 × 199 = 796.
  await expect(sheet.getByText('总价：￥796')).toBeVisible()
  await sheet.getByRole('button', { name: '增加' }).click()
  await phone.route('**/insertShopCar', (route) => route.abort(), { times: 1 })
  await sheet.getByRole('button', { name: '加入购物车' }).click()
  // The first request is aborted before it reaches the server. The count has to stay, so that the
  // second tap can send the same choice.
  await expect(sheet.getByLabel('数量')).toHaveValue('1')
  await sheet.getByRole('button', { name: '加入购物车' }).click()
  await expect(phone.getByText('加入购物车成功')).toBeVisible()
  const { data } = await buyer.get('/api/userInfoApi/doGetMyNumberOfNotifications')
  // One pack counts as 1, not as its four pieces.
  expect(data.shopCarNum).toBe(1)

  const page = await phoneOf(browser, seller)
  await page.goto(detail)
  await tap(page, '编辑')
  await top(page).getByPlaceholder('这一刻的想法').fill('明天补货')
  await tap(page, '保存')
  await expect(top(page).getByText('明天补货')).toBeVisible()
  await expect(top(page).getByText('还有货吗')).toBeVisible()

  await page.goto(`/pages/essay/redactEssay?id=${seller.posts[0]!.id}&isMe=true&types=upstore`)
  await tap(page, '保存')
  await page.getByLabel('商城折扣:').fill('85')
  // 85 percent of 199 is 169.15; rounding makes it 169, the price the mall list returns.
  await expect(page.getByLabel('S商城折后价')).toHaveValue('169.15')
  await page.getByRole('dialog').getByRole('button', { name: '四舍五入' }).click()
  // A double tap must not list the post twice; the single price expected from the API would give
  // that away.
  await page.getByRole('dialog').getByRole('button', { name: '完成' }).dblclick()
  await expect(page.getByText('已成功上架商城')).toBeVisible()
  await expect(page).not.toHaveURL(/redactEssay/)
  const front = { shopUserId: seller.id }
  const { list } = (await buyer.get('/api/shoppingMall/doGetProductList', front)).data
  expect(list.map(({ marketPrice }) => marketPrice)).toEqual(['169'])

  await page.goto('/pages/my/my')
  await page.getByRole('button', { name: '确认同步' }).click()
  await top(page).getByText('我的相册').click()
  await expect(top(page).getByRole('article')).toHaveCount(1)
  await tap(page, '下架')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top(page).getByText('还没有动态')).toBeVisible()
  await phone.goto(detail)
  await expect(top(phone).getByText('该动态已下架或不存在')).toBeVisible()
  await page.goBack()
  await top(page).getByText('下架商品').click()
  await tap(page, '重新上架')
  await expect(top(page).getByText('没有下架的商品')).toBeVisible()
  await phone.reload()
  await expect(top(phone).getByText('还有货吗')).toBeVisible()
})
