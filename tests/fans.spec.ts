/*
 * Plays sellers and their fans against a running server and checks what a phone shows after
 * something has changed, often on another one. A test has peopleAt set up its people, gives a
 * phone to those it needs with userOf, and then mixes taps on the phones with direct requests to
 * the API. Where the seller has changed something, the fan's page is loaded again before it is
 * asked about it. The steps of a test build on one another, so their order matters.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt, signedHeaders } from './people'
import { userOf } from './phones'
import { choose } from './pictures'

test('a fan sees the prices of the group in which they stand, and keeps what they liked', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    林夕: { posts: 1, pictures: ['/icons/512.png'] },
    老周: { follows: ['林夕'] },
  })
  const seller = await userOf(browser, people.林夕)
  const fan = await userOf(browser, people.老周)
  // A locator is looked up anew at each expect, so this one serves before the grouping, after it
  // and when the fan has left the group.
  const wholesale = fan.top.getByText('单价：￥99', { exact: true })

  await fan.page.goto(`/pages/home/others?id=${people.林夕.id}`)
  await fan.tap('收藏')
  await expect(fan.page.getByText('收藏成功')).toBeVisible()
  await fan.top.getByText('林夕的动态1').click()
  await expect(fan.top.getByText('单价：￥199', { exact: true })).toBeVisible()
  // Hidden also holds for a page that is still empty, so the price of 199 is awaited first.
  await expect(wholesale).toBeHidden()

  await seller.page.goto('/pages/friend/friend')
  await seller.tap('分组设置')
  await seller.tap('添加分组')
  await seller.top.getByLabel('分组名称').fill('批发客户')
  await seller.tap('确定')
  // A name alone is not enough: the form asks for the visible prices and stays open for the steps
  // below.
  await expect(seller.page.getByText('请设置可见价格')).toBeVisible()
  await seller.top.getByRole('switch', { name: '可见吊牌价' }).click()
  await seller.tap('批发价')
  await seller.top.getByText('选择成员（0）').click()
  await seller.top.getByRole('checkbox', { name: '全选新粉丝' }).click()
  await seller.tap('完成')
  await seller.tap('确定')
  await expect(seller.top.getByText('批发客户(1)')).toBeVisible()
  await fan.page.reload()
  await expect(wholesale).toBeVisible()

  await seller.page.goBack()
  await seller.page.reload()
  await seller.tap('批发客户（1）')
  await seller.tap('加入分组')
  // Choosing 新粉丝 moves the fan rather than adding a second group: 批发客户 falls from 1 to 0, and the
  // price goes from 99 back to 199.
  await seller.top.getByRole('radio', { name: /^新粉丝/ }).click()
  await seller.tap('完成')
  await expect(seller.top.getByText('批发客户（0）')).toBeVisible()
  await fan.page.reload()
  await expect(fan.top.getByText('单价：￥199', { exact: true })).toBeVisible()
  await expect(wholesale).toBeHidden()

  const { id } = people.林夕.posts[0]!
  // State 0 takes the post down and 1 puts it back. In between, the fan's collection still lists
  // it, but without a button to share it.
  await people.林夕.post('/api/productAlbumApi/updateAlbumState', { id, state: '0' })
  await fan.page.goto('/pages/my/collect/collect')
  await expect(fan.top.getByText('已下架').first()).toBeVisible()
  await expect(fan.top.getByRole('button', { name: '分享', exact: true })).toBeHidden()
  await people.林夕.post('/api/productAlbumApi/updateAlbumState', { id, state: '1' })
  await fan.page.reload()
  await fan.page.getByRole('button', { name: '批量分享' }).click()
  await fan.top.getByRole('checkbox', { name: '全选' }).click()
  await fan.tap('确认转发')
  await expect(fan.page.getByText('老周的收藏列表（1）')).toBeVisible()
})

test('an album is filtered, and looked through by its categories', async ({ browser, baseURL }) => {
  const { 林夕, 老周 } = await peopleAt(baseURL!)({ 林夕: { posts: 1 }, 老周: {} })
  await 林夕.post('/api/labelApi/addLabel', { labelName: '季节', labelLevel: '1' })
  const tree = await 林夕.get('/api/labelApi/doGetLabelList', { userId: 林夕.id })
  // The id of the new label is read from the list, since the label of the second level has to name
  // its parent.
  const parentId = tree.data.labelList[0]!.labelId
  await 林夕.post('/api/labelApi/addLabel', { labelName: '初秋', labelLevel: '2', parentId })

  const fan = await userOf(browser, 老周)
  const post = fan.top.getByText('林夕的动态1')
  const films = fan.top.getByRole('button', { name: '视频', exact: true })
  await fan.page.goto(`/pages/home/others?id=${林夕.id}`)
  await expect(post).toBeVisible()
  await fan.tap('筛选')
  await films.click()
  await fan.tap('确定')
  await expect(fan.top.getByText('暂无动态')).toBeVisible()
  await fan.tap('筛选')
  await expect(films).toHaveAttribute('aria-pressed', 'true')
  // Going back closes the filter but stays on the album, where the choice of videos still holds:
  // 暂无动态 is found there again at the end.
  await fan.page.goBack()
  await expect(films).toBeHidden()

  await fan.tap('分类')
  await fan.tap('初秋')
  await expect(fan.top.getByRole('heading', { name: '初秋' })).toBeVisible()
  await fan.page.goBack()
  await expect(fan.top.getByText('暂无动态')).toBeVisible()
  await expect(fan.top.getByRole('button', { name: '初秋' })).toBeHidden()
})

test('stock is counted on the phone, and comes back from a spreadsheet', async ({
  browser,
  baseURL,
}) => {
  const { 林夕 } = await peopleAt(baseURL!)({ 林夕: { posts: 1 } })
  const { page, top, tap } = await userOf(browser, 林夕)
  const headers = signedHeaders(林夕.user.token)
  // Taken while the stock is still 30, so that importing it at the end has to undo the count made
  // in between.
  const sheet = await fetch(`${baseURL}/api/batchProductApi/exportMyProductStock`, { headers })
  const buffer = Buffer.from(await sheet.arrayBuffer())

  await page.goto('/pages/kucun/kucun')
  await expect(top.getByText('库存数量：30件')).toBeVisible()
  await top.getByText('林夕的动态1').click()
  await tap('减少')
  await expect(page.getByText('请先选择规格')).toBeVisible()
  await top.getByRole('button', { name: /^M/ }).first().click()
  await top.getByLabel('库存数量').fill('0')
  await tap('减少')
  await tap('保存')
  await expect(page.getByText('修改成功')).toBeVisible()
  await page.goBack()
  await expect(top.getByText('库存数量：24件')).toBeVisible()

  await tap('导入库存')
  const named = (name: string, content: Buffer<ArrayBuffer>) => [
    { name, mimeType: '', buffer: content },
  ]
  // The first 500 bytes of a workbook are no whole workbook, so this import has to fail, and the
  // page must then still accept another file.
  await choose(page, '上传文件', named('坏.xlsx', buffer.subarray(0, 500)))
  await expect(top.getByText('坏.xlsx')).toBeVisible()
  await tap('导入')
  await expect(top.getByText('导入失败')).toBeVisible()
  await choose(page, '上传文件', named('库存.xlsx', buffer))
  await expect(top.getByText('库存.xlsx')).toBeVisible()
  // Whoever thinks it over has lost nothing.
  await page.goBack()
  await expect(top.getByText('库存数量：24件')).toBeVisible()
  await tap('导入库存')
  await choose(page, '上传文件', named('库存.xlsx', buffer))
  await tap('导入')
  await expect(top.getByText('导入成功')).toBeVisible()
  await page.goBack()
  await expect(top.getByText('库存数量：30件')).toBeVisible()
})

test('of many fans only those near the window are drawn', async ({ browser, baseURL }) => {
  const fans = Array.from({ length: 150 }, (_, at) => [`粉丝${at}`, { follows: ['卖家'] }])
  const { 卖家 } = await peopleAt(baseURL!)({ 卖家: {}, ...Object.fromEntries(fans) })
  const { page, top } = await userOf(browser, 卖家)
  await page.goto('/pages/my/fans/myFans')
  const rows = top.getByText('添加时间')
  // More than 30 rows have to be drawn at first, yet fewer than 100 of the 150 after the wait;
  // scrolling to the last of them must then bring more.
  await expect.poll(() => rows.count()).toBeGreaterThan(30)
  // Time enough for a list that would never stop.
  await page.waitForTimeout(500)
  const drawn = await rows.count()
  expect(drawn).toBeLessThan(100)
  await rows.last().scrollIntoViewIfNeeded()
  await expect.poll(() => rows.count()).toBeGreaterThan(drawn)
})
