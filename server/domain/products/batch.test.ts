import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { PostJsonPath, PostPath, SentTo } from '@contract/api'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { product, sku } from '../../db/schema'

const { people, db } = await testServer()

type Batch = Extract<PostPath, `/api/batchProductApi/${string}`>
const idsOf = (seller: Person) => seller.products.map(({ id }) => id)
const all = (seller: Person) => ({ productIdList: idsOf(seller).join(',') })
const send = async <P extends Batch>(seller: Person, path: P, fields: SentTo<P>) =>
  (await seller.post(path, fields as any)).msg
const variants = '/api/batchProductApi/batchUpdateProductColorAndSize' satisfies PostJsonPath
const giveTo = async (seller: Person, wish: Partial<SentTo<typeof variants>>) =>
  (await seller.postJson(variants, { ...all(seller), isDelete: false, ...wish })).msg
const shown = async (seller: Person, more = {}) => {
  const fields = { shopUserId: seller.id, limit: 300, ...more }
  return (await seller.get('/api/shoppingMall/doGetProductList', fields)).data.list
}
const variantsOf = async (id: string) => {
  const rows = await db.select().from(sku).where(eq(sku.productId, id))
  return rows
    .toSorted((a, b) => a.colorPlace - b.colorPlace || a.sizePlace - b.sizePlace)
    .map((row) => `${row.color}${row.size} ${row.stock} ${(row.marketPrice ?? 0) / 100}`)
}
const done = '操作成功'

test('one product that is gone or of somebody else leaves the whole batch undone', async () => {
  const { seller, other } = await people({ seller: { products: 3 }, other: { products: 1 } })
  const path = '/api/batchProductApi/batchProductContent'
  const text = { type: '1', content: '新 ' } as const
  for (const id of [other.products[0]!.id, '77']) {
    const productIdList = [...idsOf(seller), id].join()
    expect(await send(seller, path, { ...text, productIdList })).toBe('商品不存在或已被删除')
    const state = '/api/batchProductApi/batchUpdateProductState'
    expect(await send(seller, state, { productIdList })).toBe('商品不存在或已被删除')
  }
  expect(await send(seller, path, { ...text, ...all(seller) })).toBe(done)
  expect(await send(seller, path, { type: '2', content: ' 尾', ...all(seller) })).toBe(done)
  const rows = await shown(seller)
  expect(rows.map(({ content }) => /^新 .* 尾$/.test(content))).toEqual([true, true, true])
  expect(await shown(seller, { queryName: '尾' })).toHaveLength(3)
})

test('200 products change their category, their state and their colours in a second each', async () => {
  const { seller } = await people({ seller: { products: 200 } })
  const add = (labelName: string, labelLevel: 1 | 2, parentId?: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel, parentId })
  const tree = async () =>
    (await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })).data.labelList
  await add('衣', 1)
  await add('裙', 2, (await tree())[0]!.labelId)
  const labelIdList = (await tree())[0]!.labelList[0]!.labelId
  const quickly = async (work: Promise<string>) => {
    const start = performance.now()
    expect(await work).toBe(done)
    expect(performance.now() - start).toBeLessThan(2000)
  }
  await quickly(
    send(seller, '/api/batchProductApi/batchProductLabel', { ...all(seller), labelIdList }),
  )
  expect(await shown(seller, { labelName: '裙' })).toHaveLength(200)
  await quickly(giveTo(seller, { color: ['绿', '红'] }))
  await quickly(send(seller, '/api/batchProductApi/batchUpdateProductState', all(seller)))
  expect(await shown(seller)).toEqual([])
})

test('colours and sizes are added to what there is, at the price of their size', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const id = seller.products[0]!.id
  await db.update(sku).set({ marketPrice: 14900 }).where(eq(sku.size, 'M'))
  expect(await giveTo(seller, { color: ['黑,白', '红'] })).toBe(done)
  const [red, black] = ['红', '黑'].map((color) => [`${color}S 5 159`, `${color}M 5 149`])
  expect(await variantsOf(id)).toEqual([...red!, ...black!, '黑,白S 0 159', '黑,白M 0 149'])
  expect(await giveTo(seller, { size: ['M', 'L'] })).toBe(done)
  const large = ['红', '黑', '黑,白'].map((color) => `${color}L 0 159`)
  const all6 = [...red!, ...black!, '黑,白S 0 159', '黑,白M 0 149']
  expect((await variantsOf(id)).toSorted()).toEqual([...all6, ...large].toSorted())
  expect(await giveTo(seller, {})).toBe('请选择规格')
  expect(await giveTo(seller, { isDelete: true })).toBe(done)
  expect(await variantsOf(id)).toEqual([])

  // Nobody could buy it, so it isn't offered until it has sizes again.
  expect(await shown(seller)).toEqual([])
  const shelve = async () =>
    (await seller.post('/api/shoppingMall/updateProductState', { shopProId: id, state: '1' })).msg
  expect(await shelve()).toBe('seller的商品1还没有规格，请先编辑颜色和尺码')
  expect(await giveTo(seller, { color: ['红'] })).toBe('seller的商品1还没有尺码，请选择尺码')
  expect(await giveTo(seller, { color: ['红'], size: ['S'] })).toBe(done)
  expect(await shelve()).toBe(done)
  expect(await shown(seller)).toHaveLength(1)
})

test('tag prices rise and fall for all, but never to nothing', async () => {
  const { seller } = await people({ seller: { products: 2 } })
  const path = '/api/batchProductApi/batchUpdateProductPrice'
  const none = { agentPrice: '', wholesalePrice: '', packagePrice: '', agencyPrice: '' }
  const change = (type: '1' | '2', marketPrice: string, requestId = '') => {
    const wish = { ...all(seller), ...none, type, marketPrice, requestId }
    return send(seller, path, wish)
  }
  // The first answer was lost, so the same is asked for again.
  for (const _ of [1, 2]) expect(await change('1', '10.5', 'raise')).toBe(done)
  expect((await shown(seller)).map(({ tagPrice }) => tagPrice)).toEqual(['209.5', '209.5'])
  expect(await change('2', '209.5')).toContain('价格为0')
  // Buyers pay 159: the price that is called the higher one stays so.
  expect(await change('2', '51')).toBe('seller的商品1、seller的商品2的折后价不能高于吊牌价')
  expect((await shown(seller)).map(({ tagPrice }) => tagPrice)).toEqual(['209.5', '209.5'])
  expect(await change('2', '50.5')).toBe(done)
})

test('prices of the album rise on the post that a product was listed from', async () => {
  const { seller } = await people({ seller: { posts: 1, products: 1 } })
  const postId = seller.posts[0]!.id
  const sizes = ['S', 'M'].map((size) => ({ size, price: '159' }))
  await seller.postJson('/api/shoppingMall/addShopProductA', { productId: postId, list: sizes })
  const path = '/api/batchProductApi/batchUpdateProductPrice'
  const prices = { marketPrice: '', wholesalePrice: '1.5', packagePrice: '', agencyPrice: '' }
  const raise = (productIdList: string) =>
    send(seller, path, { productIdList, type: 1, agentPrice: '', ...prices })
  expect(await raise(seller.products[0]!.id)).toContain('不在相册中')
  const listed = (await shown(seller)).find(({ content }) => content === seller.posts[0]!.content)
  const { data } = await seller.get('/api/shoppingMall/doGetAlbumProductListEasy')
  expect(data.list).toMatchObject([{ productId: postId, shopProId: listed!.shopProductId }])
  expect(await raise(listed!.shopProductId)).toBe(done)
  const lower = { productIdList: listed!.shopProductId, type: 2, agentPrice: '', ...prices }
  expect(await send(seller, path, { ...lower, wholesalePrice: '100.5' })).toContain('价格为0')
  const rows = await db.select().from(sku).where(eq(sku.productId, postId))
  expect(new Set(rows.map((row) => row.prices!.slice(0, 3).join()))).toEqual(
    new Set(['19900,10050,0']),
  )
})

test('what is hidden, pinned or shown to some people only is so for all of the batch', async () => {
  const { seller, friend, other } = await people({
    seller: { products: 2 },
    friend: {},
    other: {},
  })
  const list = async (who: Person) =>
    (await who.get('/api/shoppingMall/doGetProductList', { shopUserId: seller.id })).data.list
  await send(seller, '/api/batchProductApi/batchUpdateProductHide', { ...all(seller), hide: 1 })
  expect((await list(other)).map(({ isHide }) => isHide)).toEqual(['1', '1'])
  await send(seller, '/api/batchProductApi/batchUpdateProductHot', { ...all(seller), state: 2 })
  expect((await list(seller)).map(({ state }) => state)).toEqual(['2', '2'])
  await send(seller, '/api/batchProductApi/batchUpdateProductJurisdiction', {
    ...all(seller),
    jurisdiction: 2,
    peopleList: friend.id,
  })
  expect(await list(friend)).toHaveLength(2)
  expect(await list(other)).toEqual([])
  await send(seller, '/api/batchProductApi/batchProductDelete', all(seller))
  const [gone] = await db.select().from(product).where(eq(product.ownerId, seller.id))
  expect(gone!.deletedTime).not.toBeNull()
})

test('the widest choice of colours and sizes reaches as many products as can be ticked', async () => {
  const { seller } = await people({ seller: { products: 20 } })
  const named = (word: string, many: number) =>
    Array.from({ length: many }, (_, n) => word + n).join()
  expect(await giveTo(seller, { color: named('色', 20), size: named('码', 11) })).toBe(done)
  // Beside the two of each that they have.
  expect(await variantsOf(idsOf(seller)[19]!)).toHaveLength(22 * 13)
})
