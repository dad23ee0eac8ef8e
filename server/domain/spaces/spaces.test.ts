import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { goodsOf as sidesOf } from '../../../tests/sides'
import { product as products } from '../../db/schema'

const { people, db } = await testServer()

const form = {
  cover: '/static/cover.jpg',
  albumName: '老客专区',
  introduce: '',
  jurisdiction: '2',
  question: '我们在哪个市场？',
  answer: '四季青',
} as const

async function spaceOf(owner: Person, wish: Partial<Record<keyof typeof form, string>> = {}) {
  const sent = { ...form, spaceAlbumId: '', ...wish } as typeof form & { spaceAlbumId: string }
  const { msg } = await owner.post('/api/spaceAlbumApi/addSpaceAlbum', sent)
  const { data } = await owner.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
  if (!data.list.length) throw new Error(msg)
  return data.list.at(-1)!.spaceAlbumId
}
const goodsIn = async (who: Person, spaceAlbumId: string, more = {}) =>
  (await who.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId, ...more })).data?.list
const bring = (owner: Person, targetAlbumId: string, ids: string[], type: '1' | '2' = '2') =>
  owner.postJson('/api/spaceAlbumApi/moveSpaceAlbumProduct', { targetAlbumId, ids, type })
const stockOf = async (who: Person, shopProductId: string) => {
  const { data } = await who.get('/api/shoppingMall/doGetProductDetail', { shopProductId })
  return data?.list?.[0]?.sizeList[0]?.skuStock
}

test('who knows the answer buys in a space from the stock of the front; who is barred sees nothing', async () => {
  const { shop, fan } = await people({ shop: { products: 2 }, fan: { address: true } })
  const [product] = shop.products
  await spaceOf(shop, { jurisdiction: '0' })
  const spaceAlbumId = await spaceOf(shop)
  await bring(shop, spaceAlbumId, [product!.id])
  const own = (await goodsIn(shop, spaceAlbumId))![0]!
  const detail = (who = fan) => who.get('/api/spaceAlbumApi/doGetSpaceAlbumInfo', { spaceAlbumId })
  const seen = async () => [
    (await detail()).data?.albumName,
    (await goodsIn(fan, spaceAlbumId))?.length,
    await stockOf(fan, own.id),
  ]
  const nothing = [undefined, undefined, undefined]
  const answer = (text: string) =>
    fan.post('/api/spaceAlbumApi/passwordVerification', { spaceAlbumId, answer: text })

  expect(await seen()).toEqual(nothing)
  expect((await answer('义乌')).data).toEqual({ result: false })
  expect(await seen()).toEqual(nothing)
  expect((await answer(' 四季青 ')).data).toEqual({ result: true })
  expect(await seen()).toEqual(['老客专区', 1, '5'])
  expect([(await detail()).data.answer, (await detail(shop)).data.answer]).toEqual(['', '四季青'])

  const { skus } = product!
  const list = [{ productId: own.id, skuId: skus[0]!.id, num: 2 }]
  expect((await fan.postJson('/api/shoppingMall/insertShopCar', { list })).code).toBe('0000000')
  const order = { productId: own.id, list: [{ skuId: skus[0]!.id, num: 2 }] }
  expect((await fan.postJson('/api/mallOrderApi/orderSubmit', order)).data?.orderId).toBeTruthy()
  expect([await stockOf(fan, own.id), await stockOf(fan, product!.id)]).toEqual(['3', '3'])

  const edit = { ...form, spaceAlbumId }
  await shop.post('/api/spaceAlbumApi/updateSpaceAlbum', { ...edit, introduce: '售完不补' })
  expect((await seen())[0]).toBe('老客专区')
  const another = { question: '现在在哪？', answer: '九堡' }
  await shop.post('/api/spaceAlbumApi/updateSpaceAlbum', { ...edit, ...another })
  expect(await seen()).toEqual(nothing)
  const asked = await fan.get('/api/shoppingMall/doGetProductDetail', { shopProductId: own.id })
  for (const { msg, data } of [asked, await detail()]) {
    expect(msg).toBe('请先回答相册“老客专区”的问题：现在在哪？')
    expect(data).toEqual({ asksQuestion: shop.id })
  }
  await answer('九堡')
  await shop.post('/api/spaceAlbumApi/addBlacklist', { spaceAlbumId, friendId: fan.id })
  expect(await seen()).toEqual(nothing)
  expect((await answer('九堡')).msg).toBe('您暂无权限访问该相册')
  const cart = await fan.get('/api/shoppingMall/doGetShopList')
  const gone = { state: '0', productName: '', mainImage: '', price: '', num: 0 }
  expect(cart.data.list).toMatchObject([{ list: [gone] }])
  const guests = { spaceAlbumId, type: '2' } as const
  const barred = await shop.get('/api/spaceAlbumApi/doGetSpaceAlbumVisitorList', guests)
  expect(barred.data.list).toMatchObject([{ userId: fan.id, isEnter: 1 }])
  expect((await fan.get('/api/spaceAlbumApi/doGetSpaceAlbumVisitorList', guests)).msg).toBe(
    '该相册已被删除',
  )
})

test('goods move between spaces and front, and what stood nowhere else goes', async () => {
  const { shop, other, guest } = await people({
    shop: { products: 3, posts: 1 },
    other: { products: 1 },
    guest: {},
  })
  const ids = shop.products.map(({ id }) => id)
  const [first, second] = [
    await spaceOf(shop, { jurisdiction: '0' }),
    await spaceOf(shop, { jurisdiction: '0' }),
  ]
  const names = async (space: string, more = {}) =>
    (await goodsIn(guest, space, more))?.map(({ content }) => content)
  const idsIn = async (space: string) => (await goodsIn(shop, space))!.map(({ id }) => id)
  const front = async () => {
    const wish = { shopUserId: shop.id, limit: 50 }
    const { data } = await guest.get('/api/shoppingMall/doGetProductList', wish)
    return data.list.map(({ productName }) => productName).toSorted()
  }

  expect((await bring(shop, first, [other.products[0]!.id])).msg).toBe('只能选择自己的商品')
  await bring(shop, first, ids.slice(0, 2))
  await bring(shop, first, ids)
  expect(await names(first)).toEqual(['shop的商品3', 'shop的商品1', 'shop的商品2'])
  expect((await names(first, { sort: '2' }))?.at(-1)).toBe('shop的商品3')
  expect(await names(first, { queryKey: '商品2' })).toEqual(['shop的商品2'])
  const top = (await idsIn(first))[2]!
  await shop.post('/api/shoppingMall/updateProductState', { shopProId: top, state: '2' })
  expect((await names(first))?.[0]).toBe('shop的商品2')
  expect(await front()).toHaveLength(3)

  // A post has a price and one stock with the album, and isn't on the front until it is put there.
  const post = { productIds: [shop.posts[0]!.id], spaceAlbumId: second }
  await shop.postJson('/api/batchProductApi/batchMove', post)
  const [moved] = (await goodsIn(guest, second))!
  expect(moved).toMatchObject({ content: 'shop的动态1', priceList: [{}, { price: '199' }] })
  expect(await front()).toHaveLength(3)
  const shown = { isHide: false, list: [moved!.id] }
  await shop.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', shown)
  expect(await front()).toContain('shop的动态1')

  await bring(shop, second, (await idsIn(first)).slice(0, 2), '1')
  expect([(await names(first))?.length, (await names(second))?.length]).toEqual([1, 3])
  const { data } = await shop.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
  expect(data).toMatchObject({ spaceNum: 2, list: [{}, { imageNum: 1 }] })
  const gone = { productIdList: ids[1]! }
  await shop.post('/api/batchProductApi/batchProductDelete', gone)
  expect([(await front()).length, (await names(second))?.length]).toEqual([3, 3])
  await shop.post('/api/spaceAlbumApi/deleteSpaceAlbum', { spaceAlbumId: second })
  expect(await front()).toHaveLength(3)
  expect((await goodsIn(guest, second))?.length).toBeUndefined()
})

test('a post costs in each place what was typed there, and lies off the shelf once it is nowhere', async () => {
  const { shop, guest } = await people({ shop: { posts: 1 }, guest: {} })
  const { id: post } = shop.posts[0]!
  const spaces = [
    await spaceOf(shop, { jurisdiction: '0' }),
    await spaceOf(shop, { jurisdiction: '0' }),
  ]
  const put = (way: 'batchCopy' | 'batchMove', spaceAlbumId: string) =>
    shop.postJson(`/api/batchProductApi/${way}`, { productIds: [post], spaceAlbumId })
  const prices = async () => {
    const rows = (await Promise.all(spaces.map((id) => goodsIn(guest, id)))).flatMap(
      (row) => row ?? [],
    )
    return rows.map((row) => row.priceList.at(-1)?.price)
  }
  const front = async () =>
    (await guest.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })).data.list.map(
      ({ price }) => price,
    )
  await put('batchCopy', spaces[0]!)
  const [copy] = (await goodsIn(shop, spaces[0]!))!
  const words = { content: '老客价', images: '/media/a.jpg', mainImage: '', colors: '', sizes: '' }
  const cheaper = { ...words, id: copy!.id, marketPrice: '99' }
  expect((await shop.postJson('/api/shoppingMall/editProduct', cheaper)).msg).toBe('操作成功')
  await put('batchMove', spaces[1]!)
  expect(await prices()).toEqual(['99', '199'])
  const list = ['S', 'M'].map((size) => ({ size, price: '159' }))
  await shop.postJson('/api/shoppingMall/addShopProductA', { productId: post, list })
  // Whoever brings a copy to the front where the post is sold already leaves its price there.
  const shown = { isHide: false, list: [copy!.id] }
  await shop.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', shown)
  expect([await front(), await prices()]).toEqual([['159'], ['99', '199']])

  const removed = async () =>
    (await shop.get('/api/productAlbumApi/doGetRemovalOfProducts')).data.list.length
  const [sold] = (await shop.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id }))
    .data.list
  await shop.post('/api/shoppingMall/deleteProduct', { shopProId: sold!.shopProductId })
  await shop.post('/api/spaceAlbumApi/deleteSpaceAlbum', { spaceAlbumId: spaces[1]! })
  expect([await prices(), await removed()]).toEqual([['99'], 0])
  await shop.post('/api/spaceAlbumApi/deleteSpaceAlbum', { spaceAlbumId: spaces[0]! })
  expect(await removed()).toBe(1)
})

test('a post stands once in each place, by whatever way it came, and costs what it did on the front', async () => {
  const { shop } = await people({ shop: {} })
  const goods = sidesOf(shop)
  const post = await goods.publish({ '红 S': 5 })
  const listed = await goods.list(post, 159)
  const [first, second] = [await spaceOf(shop), await spaceOf(shop)]
  const seen = async () => {
    const shown = { shopUserId: shop.id }
    const { data } = await shop.get('/api/shoppingMall/doGetProductList', shown)
    const inside = await Promise.all([first, second].map((space) => goodsIn(shop, space)))
    const prices = inside.map((rows) => rows!.map(({ priceList }) => priceList.at(-1)?.price))
    return [data.list.map(({ price }) => price), ...prices]
  }
  await shop.postJson('/api/batchProductApi/batchCopy', { productIds: [post], spaceAlbumId: first })
  await bring(shop, first, [listed])
  await bring(shop, second, [listed])
  expect(await seen()).toEqual([['159'], ['159'], ['159']])

  // It leaves the front for a space, and is listed anew beside it.
  const away = { productIds: [listed], spaceAlbumId: second }
  await shop.postJson('/api/batchProductApi/batchMove', away)
  await goods.list(post, 149)
  const [own] = (await goodsIn(shop, second))!
  const shown = { isHide: false, list: [own!.id] }
  const { msg } = await shop.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', shown)
  expect([msg, ...(await seen())]).toEqual(['操作成功', ['149'], ['159'], ['159']])
  await bring(shop, first, [own!.id], '1')
  expect(await seen()).toEqual([['149'], ['159'], []])
})

test('what a space forbids to share stays in it, also as a favourite; elsewhere it may be shared', async () => {
  const { shop, guest } = await people({ shop: { products: 1 }, guest: {} })
  const spaceAlbumId = await spaceOf(shop, { jurisdiction: '0' })
  await bring(shop, spaceAlbumId, [shop.products[0]!.id])
  const [own] = (await goodsIn(shop, spaceAlbumId))!
  const may = async (who: Person, shopProductId: string) =>
    (await who.get('/api/shoppingMall/doGetProductDetail', { shopProductId })).data.mayShare
  expect([await may(guest, own!.id), await may(shop, own!.id)]).toEqual([false, true])
  expect(await may(guest, shop.products[0]!.id)).toBe(true)

  await guest.post('/api/shoppingMall/collection', { productId: own!.id, type: '1' })
  const favourite = async () =>
    (await guest.get('/api/shoppingMall/collectionList')).data.list[0]!.mayShare
  const forward = async () =>
    (await guest.postJson('/api/shareApi/shareMyCollection', { list: [own!.id] })).msg
  expect([await favourite(), await forward()]).toEqual([false, '暂无商品可分享'])
  await shop.post('/api/spaceAlbumApi/updateShareState', { spaceAlbumId, openShare: 1 })
  expect(await may(guest, own!.id)).toBe(true)
  expect([await favourite(), await forward()]).toEqual([true, '操作成功'])
})

test('goods that a space brings to the front show passers-by what was chosen', async () => {
  const { shop, guest } = await people({ shop: { products: 2 }, guest: {} })
  const spaceAlbumId = await spaceOf(shop)
  await bring(shop, spaceAlbumId, [shop.products[0]!.id])
  const list = (await goodsIn(shop, spaceAlbumId))!.map(({ id }) => id)
  for (const isHide of [true, false]) {
    await shop.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', { isHide, list })
    const { data } = await guest.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })
    const shown = data.list.map(({ shopProductId, price }) => [shopProductId, price !== ''])
    // It stands where it stood, and the other one keeps its price.
    expect(shown).toEqual([
      [shop.products[1]!.id, true],
      [shop.products[0]!.id, !isHide],
    ])
  }

  // Nobody could buy them there without a size or a price.
  const none = { productIdList: shop.products[0]!.id, isDelete: true }
  await shop.postJson('/api/batchProductApi/batchUpdateProductColorAndSize', none)
  const { data } = await shop.postJson('/api/productAlbumApi/addProduct', {
    content: '清仓',
    type: 0,
    images: ['/media/a.jpg'],
    skuStockList: [{ color: '红', size: 'S', sizeType: 1, sizeTotal: 1, skuStock: 5 }],
  })
  const unpriced = { productIds: [data.productId], spaceAlbumId }
  await shop.postJson('/api/batchProductApi/batchCopy', unpriced)
  for (const { id, content } of (await goodsIn(shop, spaceAlbumId))!) {
    const fields = { isHide: false, list: [id] }
    const { msg } = await shop.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', fields)
    expect(msg).toContain(content === '清仓' ? '清仓还没有价格' : '商品1还没有规格')
  }
})

test('products of the front are copied into a space, or moved there for good', async () => {
  const { shop } = await people({ shop: { products: 3 } })
  const spaceAlbumId = await spaceOf(shop)
  const [first, second] = shop.products.map(({ id }) => id)
  const put = (way: 'batchCopy' | 'batchMove', id: string) =>
    shop.postJson(`/api/batchProductApi/${way}`, { productIds: [id], spaceAlbumId })
  await put('batchCopy', first!)
  await shop.post('/api/shoppingMall/updateProductState', { shopProId: second!, state: '2' })
  await db
    .update(products)
    .set({ pinnedTime: new Date(0) })
    .where(eq(products.id, second!))
  await put('batchMove', second!)
  const front = await shop.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })
  const left = front.data.list.map(({ shopProductId }) => shopProductId)
  expect([left.includes(first!), left.includes(second!)]).toEqual([true, false])
  expect(await goodsIn(shop, spaceAlbumId)).toHaveLength(2)
  const counts = await shop.get('/api/shoppingMall/doGetMyProductStateNum')
  expect(counts.data).toMatchObject({ addNum: 2, downAllNum: 0 })

  // What comes back stands on top, also where it was pinned long before the others came.
  const inSpace = (await goodsIn(shop, spaceAlbumId))!
  const list = inSpace.filter(({ content }) => content.endsWith('2')).map(({ id }) => id)
  await shop.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', { isHide: false, list })
  const after = await shop.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })
  expect(after.data.list[0]!.shopProductId).toBe(second)
})

test('a new product can stand in a space alone, and is edited there', async () => {
  const { shop, guest } = await people({ shop: { products: 1 }, guest: {} })
  const spaceAlbumId = await spaceOf(shop, { jurisdiction: '0' })
  const price = { marketPrice: '88', tagPrice: '99' }
  const sent = {
    ...price,
    spaceAlbumId,
    content: '打样',
    images: '/static/a.jpg',
    priceType: 1,
    productName: '打样款',
    colors: '红',
    sizes: ['S'],
    skuStockList: [
      {
        color: '红',
        size: 'S',
        skuStock: '4',
      },
    ],
  }
  const made = await shop.postJson('/api/shoppingMall/addProduct', sent as never)
  expect(made.msg).toBe('操作成功')
  const [own] = (await goodsIn(shop, spaceAlbumId))!
  const opened = await shop.get('/api/shoppingMall/jumpEditProduct', { shopProductId: own!.id })
  expect(opened.data).toMatchObject({ id: own!.id, productName: '打样款' })
  const edited = { ...sent, id: own!.id, content: '大货' }
  expect((await shop.postJson('/api/shoppingMall/editProduct', edited as never)).msg).toBe(
    '操作成功',
  )
  expect((await goodsIn(guest, spaceAlbumId))?.[0]?.content).toBe('大货')
  const list = await guest.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })
  expect(list.data.list).toHaveLength(1)
  await shop.post('/api/spaceAlbumApi/deleteSpaceAlbumProduct', { productId: own!.id })
  expect(await stockOf(shop, own!.id)).toBeUndefined()
})

test('nobody is asked the question of their own space, nor their staff', async () => {
  const { head } = await people({ head: { account: { shopType: '1', sysLevel: '0' } } })
  const colleague = { shopType: '1', sysLevel: '88', companyId: head.id }
  const { staff, guest } = await people({ staff: { account: colleague }, guest: {} })
  const guarded = await spaceOf(head)
  const closed = await spaceOf(head, { jurisdiction: '1' })
  const enters = async (who: Person, spaceAlbumId: string) =>
    (await who.get('/api/spaceAlbumApi/doGetHistoricalLanding', { spaceAlbumId })).data?.isLogin
  for (const who of [head, staff])
    expect([await enters(who, guarded), await enters(who, closed)]).toEqual([true, true])
  expect([await enters(guest, guarded), await enters(guest, closed)]).toEqual([false, undefined])
})
