/*
 * Follows a seller through the care of goods: categories, edits, ranks, stock and taking down. The
 * pages are worked as on a phone, and where the saved result matters, a test asks the server for
 * the list or the stock. The numbers expected here rest on products that start with four sizes of
 * 5 pieces. Waits for a message or a number of cards keep one step from overtaking another.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'
import { ordered, payFromWallet } from './trading'

test('a seller changes the category of many products, then edits, counts and exports one', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({
    seller: { products: 26, pictures: ['/media/demo/a.jpg'] },
  })
  const add = (labelName: string, labelLevel: 1 | 2, parentId?: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel, parentId })
  await add('女装', 1)
  const tree = await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })
  await add('连衣裙', 2, tree.data.labelList[0]!.labelId)
  const { page, top, cards, tap } = await userOf(browser, seller)

  await page.goto('/pages/home/batch/batchHome')
  // Scrolling to the last card fetches the next ones, so the 26 products arrive as 10, 20 and 26.
  for (const many of [10, 20, 26]) {
    await expect(cards).toHaveCount(many)
    await cards.last().scrollIntoViewIfNeeded()
  }
  await tap('全选')
  // 全选 has ticked the first 20, so these five clicks add cards 21 to 25. Had it ticked all 26,
  // they would untick five and leave 21 instead of the 25 found below.
  for (const n of [20, 21, 22, 23, 24]) await cards.nth(n).getByRole('checkbox').click()
  await tap('批量编辑')
  await page.getByText('批量修改分类', { exact: true }).click()
  await tap('连衣裙')
  await tap('保存')
  await expect(cards.first()).toBeVisible()
  // The limit is above 26, so that a short page of results can't be taken for the number filed.
  const fields = { shopUserId: seller.id, labelName: '连衣裙', limit: 100 }
  const filed = await seller.get('/api/shoppingMall/doGetProductList', fields)
  expect(filed.data.list).toHaveLength(25)

  await page.goto('/pages/shopMall/person/undercarriage/index')
  await top.getByPlaceholder('搜索').fill('商品26')
  await top.getByPlaceholder('搜索').press('Enter')
  await expect(cards).toHaveCount(1)
  // The row stays one that can be edited.
  for (const name of ['商品26新款', '商品26再改']) {
    await tap('编辑')
    await tap('商品信息')
    await top.getByPlaceholder('请输入商品名称').fill(name)
    await top.getByPlaceholder('请输入商品重量').fill('0.4')
    await tap('保存')
    await tap('完成编辑')
    await expect(cards.first()).toContainText(name)
  }
  await tap('库存')
  await top.getByRole('button', { name: /^S/ }).first().click()
  await top.getByRole('button', { name: /^M/ }).first().click()
  // Both chosen sizes get 9, as leading zeros don't count. With 7 for the next and the untouched
  // 5, the card later shows 9 + 9 + 7 + 5 = 30.
  await top.getByLabel('库存数量').fill('009')
  // Whoever goes on counting leaves those two as they are.
  await top.getByRole('button', { name: /^S/ }).last().click()
  await top.getByLabel('库存数量').fill('7')
  // The editor has said the same a moment ago.
  await expect(page.getByText('修改成功')).toBeHidden()
  await tap('保存')
  await expect(page.getByText('修改成功')).toBeVisible()
  await page.goBack()
  await expect(cards.first()).toContainText('存:30')
  await tap('下架')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByRole('tab', { name: '下架' })).toContainText('1')

  await tap('导出')
  await expect(page.getByText('导出成功')).toBeVisible()
})

test('a product keeps its rank while it is pinned, and one that was searched for gets its own', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 3 } })
  const { page, top, cards, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/ranking')
  await expect(cards).toHaveCount(3)
  // The name is kept, since cards.last() means whichever card is last at that moment.
  const last = (await cards.last().textContent())!.match(/商品\d/)![0]
  await cards.last().getByRole('button', { name: '置顶' }).click()
  await cards.last().getByRole('button', { name: '取顶' }).click()
  await expect(cards.last()).toContainText(last)
  await top.getByPlaceholder('搜索').fill(last)
  await top.getByPlaceholder('搜索').press('Enter')
  await expect(cards).toHaveCount(1)
  await tap('手动排序')
  await top.getByLabel(/的名次/).fill('1')
  await tap('保存')
  await expect(page.getByText('修改成功')).toBeVisible()
  await page.reload()
  // The reload drops the search, so rank 1 is checked among all three and not only on the one
  // found.
  await expect(cards).toHaveCount(3)
  await expect(cards.first()).toContainText(last)
})

test('a count from before a sale is not saved over it, also after a reload', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { products: 1 },
    buyer: { canSpend: 500 },
  })
  const { id } = seller.products[0]!
  const { page, top } = await userOf(browser, seller)
  await page.goto(`/pages/shopMall/person/stock/kucunDet?ids=${id}`)
  const size = (name: string) => top.getByRole('button', { name })
  for (const [at, name] of ['S', 'M'].entries()) {
    await size(name).first().click()
    await top.getByLabel('库存数量').fill(String(at + 7))
  }
  // The counts 7 and 8 are typed but not saved when the sale takes one S. After the reload the 7
  // is dropped and the sold size stays at 5 - 1 = 4, while the 8 for M, which was not sold, is
  // kept and saved: 4, 8, 5, 5.
  await payFromWallet(buyer, await ordered(buyer, seller))
  await page.reload()
  await expect(page.getByText('库存刚刚有变化，请重新盘点')).toBeVisible()
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('修改成功')).toBeVisible()
  const { data } = await seller.get('/api/shoppingMall/doGetMyProductDetailStock', {
    shopProId: id,
  })
  const stock = data.list.flatMap(({ list }) => list).map(({ skuStock }) => skuStock)
  expect(stock).toEqual([4, 8, 5, 5])
})

test('one more is one more of each chosen size', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const { id } = seller.products[0]!
  const { page, top, tap } = await userOf(browser, seller)
  await page.goto(`/pages/shopMall/person/stock/kucunDet?ids=${id}`)
  const size = (name: string) => top.getByRole('button', { name }).first()
  await size('S').click()
  await top.getByLabel('库存数量').fill('20')
  // Tapping S again after a count starts a new choice, to which M is added. 增加 then raises each
  // from its own number: 20 + 1 = 21 and 5 + 1 = 6, with the field showing M's.
  await size('S').click()
  await size('M').click()
  await tap('增加')
  await expect(top.getByLabel('库存数量')).toHaveValue('6')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('修改成功')).toBeVisible()
  const { data } = await seller.get('/api/shoppingMall/doGetMyProductDetailStock', {
    shopProId: id,
  })
  const stock = data.list.flatMap(({ list }) => list).map(({ skuStock }) => skuStock)
  expect(stock).toEqual([21, 6, 5, 5])
})

test('goods that are gone are said to be so once', async ({ browser, baseURL }) => {
  const { seller, buyer } = await peopleAt(baseURL!)({ seller: { products: 1 }, buyer: {} })
  const { id } = seller.products[0]!
  await seller.post('/api/shoppingMall/updateProductState', { shopProId: id, state: '0' })
  const { page, top } = await userOf(browser, buyer)
  await page.goto(`/pages/shopMall/cheap/pro_detail?in=${seller.id}&id=${id}`)
  await expect(top.getByRole('button', { name: '进店逛逛' })).toBeVisible()
  // A second message could come with a late answer, so the count waits until the network is quiet.
  await page.waitForLoadState('networkidle')
  await expect(page.getByText('商品已下架')).toHaveCount(1)
})
