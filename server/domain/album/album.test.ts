import { eq } from 'drizzle-orm'
import { describe, expect, test } from 'vitest'
import type { SentTo } from '@contract/api'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import type { Person } from '../../../tests/people'
import { ordered, payFromWallet } from '../../../tests/trading'
import { post, sku, space } from '../../db/schema'
import { newId } from '../../ids'

const { people, db } = await testServer()

const sizes = [
  { size: 'S', sizeType: 1, sizeTotal: 1 },
  { size: 'M', sizeType: 1, sizeTotal: 1 },
  { size: '26-32', sizeType: 2, sizeTotal: 8 },
] as const
type Form = SentTo<'/api/productAlbumApi/addProduct'>
const form = (fields: Partial<Form> = {}): Form => ({
  content: '新款连衣裙',
  type: 0,
  images: ['/media/a.jpg', '/media/b.jpg'],
  productName: '连衣裙',
  productCode: 'A-1',
  marketPrice: 120,
  wholesalePrice: '99',
  skuStockList: ['红', '黑'].flatMap((color) =>
    sizes.map((size) => ({ ...size, color, skuStock: 5 })),
  ),
  ...fields,
})
async function publish(seller: Person, fields: Partial<Form> = {}) {
  const reply = await seller.postJson('/api/productAlbumApi/addProduct', form(fields))
  expect(reply.msg).toBe('操作成功')
  return reply.data.productId
}
const album = async (viewer: Person, friendUserId: string) =>
  (await viewer.get('/api/productAlbumApi/doGetUseProductAlbumList', { friendUserId })).data.list
const spec = (viewer: Person, productAlbumId: string) =>
  viewer.get('/api/productAlbumApi/doGetProductAlbumDetail2', { productAlbumId })
const record = async (viewer: Person, productAlbumId: string, addPrice = 0) =>
  (await viewer.get('/api/productAlbumApi/jumpUpdateProductAlbum', { productAlbumId, addPrice }))
    .data
const groupsOf = async (seller: Person) => {
  const reply = await seller.get('/api/friendsApi/doGetMyGroupList', { type: '2' })
  return Object.fromEntries(reply.data.list.map((group) => [group.groupName, group.groupId]))
}
const stockOf = async (id: string) =>
  (await db.select().from(sku).where(eq(sku.productId, id))).map((row) => row.stock)

/** A seller with a group for wholesale and one for newcomers; b stands in the first, c in the second. */
async function wholesaler() {
  const follows = ['a']
  const made = await people({ a: {}, b: { follows }, c: { follows }, d: {} })
  const { a, b, c } = made
  for (const [groupName, pricePermissions, friend] of [
    ['批发客户', '1,2', b],
    ['新客户', '1', c],
  ] as const)
    await a.postJson('/api/friendsApi/addGroupNameJson', {
      groupName,
      pricePermissions,
      type: '2',
      friendIds: [friend.id],
    })
  return { ...made, groups: await groupsOf(a) }
}

describe('a post for two groups', () => {
  test('shows each its prices, follows whoever changes groups, and is nobody else’s', async () => {
    const { a, b, c, d, groups } = await wholesaler()
    const groupList = [groups['批发客户']!, groups['新客户']!].map((groupId) => ({ groupId }))
    const id = await publish(a, { jurisdiction: 2, groupList })
    const prices = async (viewer: Person) =>
      (await album(viewer, a.id))[0]?.priceList.map(({ name, price }) => name + price)
    expect(await prices(b)).toEqual(['吊牌价120', '批发价99'])
    expect(await prices(c)).toEqual(['吊牌价120'])
    expect(await prices(d)).toBeUndefined()

    const { data } = await spec(b, id)
    const pack = data.colorList[0]!.list[2]!
    expect(pack).toMatchObject({ size: '26-32', sizeType: '2', stock: 5 })
    expect(pack.priceList.at(-1)).toMatchObject({ price: '99', num: 8, allPrice: '792' })

    const move = (groupIds: string) =>
      a.post('/api/friendsApi/friendSettingGroup', { type: '2', groupIds, friendId: c.id })
    await move(groups['批发客户']!)
    expect(await prices(c)).toEqual(['吊牌价120', '批发价99'])
    await move(groups['新客户']!)
    expect(await prices(c)).toEqual(['吊牌价120'])

    const line = { productId: id, color: '红', size: 'S', num: 1 }
    const put = (viewer: Person, more = {}) =>
      viewer.postJson('/api/shopCarApi/insertShopCar', { list: [{ ...line, ...more }] })
    expect((await put(d)).msg).toBe('该动态已下架或不存在')
    expect((await put(b, { num: 4 })).msg).toBe('操作成功')
    expect((await put(b, { num: 2 })).msg).toBe('库存仅剩5件，购物车中已有4件')
  })

  test('is closed to whom a deleted group kept out, and opens to nobody new', async () => {
    const { a, b, c, groups } = await wholesaler()
    const groupList = [{ groupId: groups['新客户']! }]
    const kept = await publish(a, { jurisdiction: 3, groupList })
    const shown = await publish(a, { jurisdiction: 2, groupList })
    const ids = async (viewer: Person) => (await album(viewer, a.id)).map(({ id }) => id)
    expect([await ids(b), await ids(c)]).toEqual([[kept], [shown]])
    await a.post('/api/friendsApi/deleteGroupName', { groupId: groups['新客户']! })
    expect([await ids(b), await ids(c)]).toEqual([[kept], []])

    // The choice is offered again for the next post, and a group that has gone opens none.
    const last = await a.get('/api/productAlbumApi/doGetGroupHistory')
    expect(last.data).toMatchObject({ historyJurisdiction: '2', historyGroupId: [] })
    const again = await a.postJson(
      '/api/productAlbumApi/addProduct',
      form({ jurisdiction: 3, groupList }),
    )
    expect(again.msg).toBe('分组已变化，请重新选择谁可以看')
  })

  test('lets nobody gain by leaving, and takes them back as they were', async () => {
    const { a, b, c, groups } = await wholesaler()
    await publish(a)
    const prices = async (viewer: Person) =>
      (await album(viewer, a.id))[0]?.priceList.map(({ price }) => price)
    const follow = { friendUserId: a.id }
    await b.post('/api/friendsApi/cancelFollowUser', follow)
    expect(await prices(b)).toEqual(['120'])
    // Whoever isn't listed keeps the place while the others change.
    const change = { groupId: groups['批发客户']!, groupName: '批发', friendIds: [c.id] }
    const settings = { ...change, pricePermissions: '1,2' }
    await a.postJson('/api/friendsApi/updateGroupInfoJson', settings)
    await b.post('/api/friendsApi/followUser', follow)
    expect([await prices(b), await prices(c)]).toEqual([
      ['120', '99'],
      ['120', '99'],
    ])
    // What newcomers may not know no stranger does.
    const first = { groupId: a.id, groupName: '新粉丝', friendIds: '', pricePermissions: '""' }
    await a.postJson('/api/friendsApi/updateGroupInfoJson', first)
    await b.post('/api/friendsApi/cancelFollowUser', follow)
    expect(await prices(b)).toEqual(['120'])
    const { stranger } = await people({ stranger: {} })
    expect(await prices(stranger)).toEqual([])
  })

  test('without a visible price can be looked at and not be bought', async () => {
    const { a, b, groups } = await wholesaler()
    const id = await publish(a, { marketPrice: 0, wholesalePrice: 0, agentPrice: 80 })
    const [row] = await album(b, a.id)
    expect(row!.priceList).toEqual([])
    const list = [{ productId: id, color: '红', size: 'S', num: 1 }]
    const put = () => b.postJson('/api/shopCarApi/insertShopCar', { list })
    expect((await put()).msg).toBe('该商品价格未对您开放，暂不能购买')
    const groupId = groups['批发客户']!
    await a.post('/api/friendsApi/updateGroupPrice', { groupId, agentPrice: true })
    expect((await put()).msg).toBe('操作成功')
  })
})

describe('a post taken over', () => {
  test('by two taps is one copy, dearer by the mark-up, and knows no secrets', async () => {
    const { a, b } = await wholesaler()
    const id = await publish(a, { theTakePrice: 40, remarks: '底价40', agentPrice: 70 })
    const before = await record(a, id)
    expect(before).toMatchObject({ theTakePrice: '40', agentPrice: '70', remarks: '底价40' })
    const opened = await record(b, id, 20)
    expect(opened).toMatchObject({ marketPrice: '140', wholesalePrice: '119', jurisdiction: '0' })
    expect(opened.skuPriceList[0]).toMatchObject({ size: 'S', wholesalePrice: '119' })
    expect(JSON.stringify(opened)).not.toMatch(/"(40|70|90|底价40)"/)
    const library = await b.get('/api/labelApi/doGetColorAndSize')
    expect(library.data.sizeListLM).toMatchObject([{ size: '26-32', sizeTotal: 8 }])

    const copy = () =>
      publish(b, {
        draftId: 'take-1',
        sourceProductId: id,
        marketPrice: opened.marketPrice,
      })
    const [first, second] = await Promise.all([copy(), copy()])
    expect(first).toBe(second)
    expect(await album(b, b.id)).toHaveLength(1)
    expect(await stockOf(first!)).toEqual([5, 5, 5, 5, 5, 5])
    expect(await record(a, id)).toEqual(before)
  })

  test('must be one that may be seen, and only its author changes a post', async () => {
    const { a, b, d } = await wholesaler()
    const hidden = await publish(a, { jurisdiction: 1 })
    const taken = form({ sourceProductId: hidden })
    const reply = await d.postJson('/api/productAlbumApi/addProduct', taken)
    expect(reply.msg).toBe('该动态已下架或不存在')
    const id = await publish(a)
    for (const answer of [
      await b.postJson('/api/productAlbumApi/editProduct', { ...form(), id }),
      await b.post('/api/productAlbumApi/deleteProductAlbum', { id }),
      await b.post('/api/productAlbumApi/updateAlbumState', { id, state: '0' }),
    ])
      expect(answer.msg).toBe('只能操作自己发布的动态')
  })
})

test('an edit changes what it names, and puts back nothing that was sold meanwhile', async () => {
  const { a } = await people({ a: {} })
  const id = await publish(a, { remarks: '慢走' })
  const { skuStockList } = await record(a, id)
  const sold = skuStockList[0]!
  await leaveStock(db, eq(sku.id, sold.skuId), 3)
  const rows = skuStockList.map((row) => ({ ...row, loadedStock: row.skuStock }))
  rows[1]!.skuStock = '9'
  const edit = { content: '改过', type: 0, images: '/media/b.jpg', id } as const
  const changed = await a.postJson('/api/productAlbumApi/editProduct', {
    ...edit,
    skuStockList: rows,
    wholesalePrice: '',
  })
  expect(changed.data).toMatchObject({ id, content: '改过', productName: '连衣裙' })
  expect(changed.data.priceList).toEqual([{ name: '吊牌价', price: '120' }])
  expect((await stockOf(id)).toSorted()).toEqual([3, 5, 5, 5, 5, 9])
  expect(await record(a, id)).toMatchObject({ remarks: '慢走', marketPrice: '120' })
  // Without its rows the stock stays as it is.
  await a.postJson('/api/productAlbumApi/editProduct', edit)
  expect((await stockOf(id)).toSorted()).toEqual([3, 5, 5, 5, 5, 9])
})

test('a size that its seller took off the post is no longer counted in a cart', async () => {
  const { a, b } = await people({ a: {}, b: {} })
  const id = await publish(a)
  const list = ['S', 'M'].map((size) => ({ productId: id, color: '红', size, num: 1 }))
  await b.postJson('/api/shopCarApi/insertShopCar', { list })
  const counted = async () =>
    (await b.get('/api/userInfoApi/doGetMyNumberOfNotifications')).data.shopCarNum
  expect(await counted()).toBe(2)
  const left = { color: '红', ...sizes[0], skuStock: 5 }
  await a.postJson('/api/productAlbumApi/editProduct', { ...form({ skuStockList: [left] }), id })
  expect(await counted()).toBe(1)
})

test('watermarks are drawn on the pictures as they were without any', async () => {
  const { a, b } = await people({ a: {}, b: {} })
  const mark = (content: string) => [{ type: 1, content, sorting: 5 } as const]
  const id = await publish(a, { watermarkList: mark('林夕') })
  const first = (await record(a, id)).imageList
  expect(first.every((address) => address.startsWith('/media/marked/'))).toBe(true)
  expect(await record(b, id)).toMatchObject({ imageList: first, originalList: [] })

  // Nobody takes the marks off by copying: those of the copy come on top, and go with it alone.
  const copied = async (fields: Partial<Form>) => {
    const copy = await publish(b, { images: first.join(), sourceProductId: id, ...fields })
    return (await db.select().from(post).where(eq(post.id, copy)))[0]!
  }
  const plain = await copied({})
  expect(plain).toMatchObject({ images: first, originals: first })
  expect(await record(b, plain.id)).toMatchObject({ originalList: first, watermarkList: [] })
  const draftId = newId()
  for (const _ of ['sent', 'sent again']) {
    const { images, originals, ...copy } = await copied({ watermarkList: mark('小满'), draftId })
    expect(originals).toEqual(first)
    expect(images).not.toContain(first[0])
    expect((await record(b, copy.id)).watermarkList).toMatchObject([{ content: '小满' }])
  }
  const again = { id: plain.id, content: '新款', type: 0, images: first } as const
  await b.postJson('/api/productAlbumApi/editProduct', { ...again, watermarkList: mark('小满') })
  expect((await record(b, plain.id)).originalList).toEqual(first)

  const edit = { content: '新款', type: 0, id } as const
  const swapped = first.toReversed()
  await a.postJson('/api/productAlbumApi/editProduct', { ...edit, images: swapped })
  // Its editor shows what stands on them, and sends that back.
  const { watermarkList } = await record(a, id)
  expect(watermarkList).toMatchObject([{ content: '林夕', sorting: '5' }])
  await a.postJson('/api/productAlbumApi/editProduct', { ...edit, images: swapped, watermarkList })
  expect((await record(a, id)).imageList).toEqual(swapped)
  await a.postJson('/api/productAlbumApi/editProduct', {
    ...edit,
    images: swapped,
    watermarkList: mark('小满'),
  })
  const [row] = await db.select().from(post).where(eq(post.id, id))
  expect(row!.originals).toEqual(['/media/b.jpg', '/media/a.jpg'])
  expect(row!.images).not.toContain(first[0])
})

test('the tag price stays the higher one, however often a post comes onto the mall', async () => {
  const { a } = await people({ a: {} })
  const prices = async () => {
    const { data } = await a.get('/api/shoppingMall/doGetProductList', { shopUserId: a.id })
    return data.list.map(({ tagPrice, price }) => [tagPrice, price])
  }
  const id = await publish(a)
  const list = (price: number) =>
    a.postJson('/api/shoppingMall/addShopProductA', {
      productId: id,
      list: ['S', 'M'].map((size) => ({ size, price })),
    })
  await list(100)
  const { data } = await a.get('/api/shoppingMall/doGetProductList', { shopUserId: a.id })
  const { shopProductId } = data.list[0]!
  const edit = { id: shopProductId, content: '新款', images: '/media/a.jpg' }
  await a.postJson('/api/shoppingMall/editProduct', { ...edit, tagPrice: 80, marketPrice: 60 })
  expect(await prices()).toEqual([['80', '60']])
  await a.post('/api/shoppingMall/updateProductState', { shopProId: shopProductId, state: '0' })
  await list(90)
  expect(await prices()).toEqual([['120', '90']])

  // What strangers pay for it in the album is more than its tag price there.
  const dear = await publish(a, { retailPrice: 150 })
  const cover = { cover: '/static/cover.jpg', introduce: '', question: '', answer: '' }
  const open = { ...cover, spaceAlbumId: '', albumName: '尾货', jurisdiction: '0' } as const
  await a.post('/api/spaceAlbumApi/addSpaceAlbum', open)
  const { spaceAlbumId } = (await a.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')).data.list[0]!
  await a.postJson('/api/batchProductApi/batchCopy', { productIds: [dear], spaceAlbumId })
  const goods = await a.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })
  const paid = goods.data.list[0]!.priceList.map(({ price }) => price)
  expect(paid).toEqual(['150', '150'])
})

test('listed on the mall once, at a price above 0, it sells from one stock', async () => {
  const { a, b } = await people({ a: {}, b: { canSpend: 900 } })
  const rates = { commissionRateOne: '20.00', commissionRateTwo: '0.00' }
  await a.post('/api/shoppingMall/setCommissionProportion', rates)
  const id = await publish(a, { productName: '' })
  const list = (price: unknown) =>
    a.postJson('/api/shoppingMall/addShopProductA', {
      productId: id,
      list: ['S', 'M'].map((size) => ({ size, price: price as string })),
    })
  for (const price of ['', 0]) expect((await list(price)).msg).toBe('价格不能为空或0')
  const twice = await Promise.all([list('101.5'), list('101.5')])
  expect(twice.map(({ msg }) => msg)).toEqual(['操作成功', '操作成功'])
  const shop = { shopUserId: a.id }
  const mall = await b.get('/api/shoppingMall/doGetProductList', shop)
  // Buyers find it in their carts and orders by what it is called.
  const named = { productName: '新款连衣裙', content: '新款连衣裙' }
  expect(mall.data.list).toMatchObject([{ ...named, price: '101.5', tagPrice: '120' }])

  const productId = mall.data.list[0]!.shopProductId
  // Partners earn of it what they do of the shop's other goods.
  const [own] = (await a.get('/api/shoppingMall/doGetProductList', shop)).data.list
  expect(own).toMatchObject({ commission: '20.3' })
  const { data } = await b.get('/api/shoppingMall/doGetProductDetail', { shopProductId: productId })
  const skus = data.list.flatMap(({ color, sizeList }) =>
    sizeList.map(({ skuId, size }) => ({ id: skuId, color, size })),
  )
  const product = { id: productId, name: '连衣裙', skus }
  const orderId = await ordered(b, { ...a, products: [product] }, 2)
  await payFromWallet(b, orderId)
  expect((await stockOf(id)).toSorted()).toEqual([3, 5, 5, 5, 5, 5])
  expect((await stockOf(productId)).toSorted()).toEqual([3, 5, 5, 5])

  // The other way round: what the album's seller counts is there for the mall too.
  const stock = await a.get('/api/batchProductApi/doGetMyProductDetailStock', { productId: id })
  const rows = stock.data.list.flatMap((colour) => colour.list)
  await a.postJson('/api/batchProductApi/updateProductSkuStockBySkuList', {
    list: rows.map(({ skuId }) => ({ id: skuId, skuStock: 7 })),
  })
  expect(await stockOf(productId)).toEqual([7, 7, 7, 7])
  expect(await faultsInBooks(db)).toEqual([])

  // Taken off the front, it can be listed again; before, nobody has to type prices to hear that.
  const asked = { productAlbumId: id, mall: true }
  const offered = () => a.get('/api/productAlbumApi/doGetProductAlbumDetail2', asked)
  expect((await offered()).msg).toBe('该商品已上架')
  await a.post('/api/batchProductApi/batchUpdateProductState', { productIdList: productId })
  expect((await offered()).msg).toBe('操作成功')
  expect((await list('88')).msg).toBe('操作成功')
  const again = await b.get('/api/shoppingMall/doGetProductList', shop)
  expect(again.data.list).toMatchObject([{ shopProductId: productId, price: '88' }])
})

test('a place that no post has begins at the start', async () => {
  const { a } = await people({ a: { posts: 2 } })
  for (const after of ['abc', '-1', '9'.repeat(19), '9'.repeat(40)]) {
    const list = await a.get('/api/productAlbumApi/doGetUseProductAlbumList', { after })
    expect(list.data.list.map(({ content }) => content)).toEqual(['a的动态2', 'a的动态1'])
    const days = await a.get('/api/productAlbumApi/doGetUserImageList', { after })
    expect(days.data.list).toHaveLength(1)
  }
})

test('what was taken down is gone for others and marked among their favourites', async () => {
  const { a, b } = await people({ a: {}, b: { follows: ['a'] } })
  const id = await publish(a)
  const mark = { productId: id, type: '1' } as const
  await b.post('/api/productAlbumApi/collection', mark)
  const shelve = (state: '0' | '1' | '2') =>
    a.post('/api/productAlbumApi/updateAlbumState', { id, state })
  const marked = async () => (await b.get('/api/userInfoApi/doGetMyCollection')).data.list[0]
  expect(await marked()).toMatchObject({ state: '1', content: '新款连衣裙' })
  await shelve('0')
  expect(await album(b, a.id)).toEqual([])
  expect(await marked()).toMatchObject({ state: '0', content: '新款连衣裙', productDeleted: 0 })
  expect((await shelve('2')).msg).toBe('请先重新上架')
  const removed = await a.get('/api/productAlbumApi/doGetRemovalOfProducts')
  expect(removed.data.list).toHaveLength(1)
  await shelve('1')
  expect(await album(b, a.id)).toHaveLength(1)

  // Whoever is shut out has nothing left of it.
  const bar = { userFriendId: b.id, jurisdiction: '2' } as const
  await a.post('/api/friendsApi/editAlbumPermissions', bar)
  expect(await marked()).toMatchObject({ state: '0', content: '', strings: [] })
  expect((await spec(b, id)).msg).toBe('该商品已下架或不存在')
  const talk = { productId: id, type: '3', content: '还有吗' } as const
  expect((await b.post('/api/productAlbumApi/addCommentsInfo', talk)).msg).toBe(
    '该动态已下架或不存在',
  )
})

test('who doesn’t want to see somebody’s posts finds none in their album, and may think again', async () => {
  const { a, b, c } = await people({ a: { posts: 2 }, b: { follows: ['a'] }, c: {} })
  const sees = async (viewer: Person) => {
    const { data } = await viewer.get('/api/productAlbumApi/doGetUserAlbumTopInfo', {
      friendUserId: a.id,
    })
    return [(await album(viewer, a.id)).length, data.all]
  }
  const settle = (jurisdiction: '0' | '1') =>
    b.post('/api/friendsApi/editAlbumPermissions', { userFriendId: a.id, jurisdiction })
  await settle('1')
  expect([await sees(b), await sees(c), await sees(a)]).toEqual([
    [0, 0],
    [2, 2],
    [2, 2],
  ])
  await settle('0')
  expect(await sees(b)).toEqual([2, 2])
})

test('contacts tell of each person the posts that their album would show', async () => {
  const follows = ['a']
  const made = await people({ a: { posts: 1 }, b: { follows }, c: { follows } })
  const { a, b, c } = made
  await publish(a, { jurisdiction: '2', peopleList: [{ userId: b.id }] })
  await publish(a, { jurisdiction: '1' })
  const barred = { userFriendId: c.id, jurisdiction: '2' } as const
  await a.post('/api/friendsApi/editAlbumPermissions', barred)
  const told = async (who: Person) => {
    const wish = { type: '1', queryName: '' } as const
    const { list } = (await who.get('/api/friendsApi/doGetMyFriendList', wish)).data
    const { newTop, total } = list.flatMap((group) => group.list)[0]!
    return [newTop, total, (await album(who, a.id)).length]
  }
  expect([await told(b), await told(c)]).toEqual([
    [2, 2, 2],
    [0, 0, 0],
  ])
})

test('own posts go into an own space, beside the album or in its place', async () => {
  const { a, b } = await people({ a: {}, b: {} })
  const [kept, moved, foreign] = [await publish(a), await publish(a), await publish(b)]
  const spaceAlbumId = newId()
  const about = { name: '尾货', ownerId: a.id, jurisdiction: '0', createTime: new Date() }
  await db.insert(space).values({ ...about, id: spaceAlbumId })
  const put = (way: 'batchCopy' | 'batchMove', id: string, who = a) =>
    who.postJson(`/api/batchProductApi/${way}`, { productIds: [id], spaceAlbumId })
  expect((await put('batchCopy', kept)).msg).toBe('操作成功')
  expect((await put('batchMove', moved)).msg).toBe('操作成功')
  expect((await put('batchMove', foreign)).msg).toBe('只能操作自己发布的动态')
  expect((await put('batchCopy', foreign, b)).msg).toBe('该相册已被删除')
  expect((await album(b, a.id)).map(({ id }) => id)).toEqual([kept])
  const inside = await b.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })
  expect(inside.data.list).toHaveLength(2)
})

test('stock leaves as a spreadsheet and comes back, all of it or none', async () => {
  const { a } = await people({ a: {} })
  const id = await publish(a)
  const { exportedStock, importStock } = await import('./stock')
  const rows = (await exportedStock(db, a.id)).map((row) => row.map(String))
  expect(rows[1]).toEqual(['A-1', '连衣裙', '红', 'S', '单码', '5'])
  const counted = rows.map((row, at) => (at ? [...row.slice(0, 5), String(at)] : row))
  await importStock(db, a.id, counted)
  expect((await stockOf(id)).toSorted()).toEqual([1, 2, 3, 4, 5, 6])
  // A copy bears the same number and has a stock of its own.
  const copy = await publish(a)
  const both = (await exportedStock(db, a.id)).map((row) => row.map(String))
  await importStock(db, a.id, both)
  expect((await stockOf(id)).toSorted()).toEqual([1, 2, 3, 4, 5, 6])
  expect(await stockOf(copy)).toEqual([5, 5, 5, 5, 5, 5])
  await a.post('/api/productAlbumApi/deleteProductAlbum', { id: copy })
  const wrong = [...counted.slice(0, 2), ['A-1', '', '绿', 'S', '', '1']]
  wrong[1]![5] = '99'
  await expect(importStock(db, a.id, wrong)).rejects.toThrow('第3行：没有找到"A-1 绿 S"')
  expect(await stockOf(id)).not.toContain(99)
})
