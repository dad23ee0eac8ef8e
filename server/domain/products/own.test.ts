import { and, eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { ordered, payFromWallet } from '../../../tests/trading'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import { product, sku } from '../../db/schema'

const { people, db } = await testServer()
const { moveStock } = await import('./stock')

const tab = async (seller: Person, queryIndex: '1' | '2' | '3' | '4', more = {}) => {
  const path = '/api/shopProductApi/doGetMyProductStockList'
  return (await seller.get(path, { queryIndex, ...more })).data.list
}
const namesOf = (rows: { productName: string }[]) => rows.map(({ productName }) => productName)
const countsOf = async (seller: Person) =>
  (await seller.get('/api/shoppingMall/doGetMyProductStateNum')).data
const setState = (seller: Person, id: string, state: '0' | '1') =>
  seller.post('/api/shoppingMall/updateProductState', { shopProId: id, state })

test('each tab counts what its list holds, through sales, shelving, offers and deletion', async () => {
  const { seller, buyer } = await people({
    seller: { products: 4 },
    buyer: { canSpend: 900 },
  })
  const [first, second, third] = seller.products
  await payFromWallet(buyer, await ordered(buyer, seller, 2))
  // Nobody has paid for these three yet.
  await ordered(buyer, seller, 3, 1)
  await setState(seller, second!.id, '0')
  const offers = ['S', 'M'].map((size) => ({ size, price: '99' }))
  const offer = { shopProId: third!.id, list: offers }
  await seller.postJson('/api/shoppingMall/addShopDiscountProductA', offer)
  const agree = async () => {
    const counts = await countsOf(seller)
    const lists = await Promise.all((['1', '2', '3', '4'] as const).map((n) => tab(seller, n)))
    expect(lists.map((list) => list.length)).toEqual([
      counts.addNum,
      counts.saleNum,
      counts.stockNum,
      counts.downAllNum,
    ])
    return counts
  }
  expect(await agree()).toEqual({
    addNum: 3,
    saleNum: 1,
    stockNum: 4,
    downAllNum: 1,
    downProNum: 1,
    upCheapNum: 1,
    downCheapNum: 0,
  })
  expect(await tab(seller, '2')).toMatchObject([
    { productId: first!.id, purchaseNum: 20, salesNum: 2, stock: 15, colorStr: '红、黑' },
  ])

  await setState(seller, third!.id, '0')
  await seller.post('/api/shoppingMall/deleteProduct', { shopProId: second!.id })
  expect(await agree()).toMatchObject({ addNum: 2, upCheapNum: 0, downCheapNum: 1, downProNum: 0 })
  const stolen = await buyer.post('/api/shoppingMall/deleteProduct', { shopProId: first!.id })
  expect(stolen.msg).toBe('商品不存在或已被删除')
})

test('what has least stock comes first; names, categories, days and states narrow the list', async () => {
  const { seller } = await people({ seller: { products: 3 } })
  const [first, second] = seller.products
  const sold = second!.skus.map(({ id }) => ({ skuId: id, delta: -4 }))
  await moveStock(db, sold, { reason: 'edit' })
  const byStock = await tab(seller, '3')
  expect(byStock[0]).toMatchObject({ productName: second!.name, stock: 4 })
  expect(byStock[0]!.list).toContain('红 S 仅剩1件')
  expect((await tab(seller, '3', { sort: '2' })).at(-1)!.productName).toBe(second!.name)
  await setState(seller, first!.id, '0')
  expect(namesOf(await tab(seller, '3', { state: '0' }))).toEqual([first!.name])
  expect(namesOf(await tab(seller, '1', { queryName: '商品2' }))).toEqual([second!.name])
  expect(await tab(seller, '1', { endTime: '2020-01-01 23:59:59' })).toEqual([])
})

test('products are told apart by the season of their post, or by the categories below 季节', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const seasons = async () =>
    (await seller.get('/api/shopProductApi/doGetMyProductSeason')).data.list.map(
      ({ labelName }) => labelName,
    )
  expect(await seasons()).toEqual([])
  const made = await seller.postJson('/api/productAlbumApi/addProduct', {
    content: '羽绒服',
    type: 0,
    images: ['/media/a.jpg'],
    season: '冬季',
    marketPrice: 300,
    skuStockList: [
      {
        color: '红',
        size: 'S',
        sizeType: 1,
        sizeTotal: 1,
        skuStock: 5,
      },
    ],
  })
  await seller.postJson('/api/shoppingMall/addShopProductA', {
    productId: made.data.productId,
    list: [{ size: 'S', price: '280' }],
  })
  expect(await seasons()).toEqual(['冬季'])
  expect(await tab(seller, '3', { labelName: '冬季' })).toMatchObject([{ price: '280' }])
  expect(await tab(seller, '3', { labelName: '夏季' })).toEqual([])

  const add = (labelName: string, parentId = '') =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel: parentId ? 2 : 1, parentId })
  await add('季节')
  const userId = seller.id
  const tree = await seller.get('/api/labelApi/doGetLabelList', { userId })
  await add('初秋', tree.data.labelList[0]!.labelId)
  expect(await seasons()).toEqual(['冬季', '初秋'])
})

test('stock is set in one go, and what was sold meanwhile stays sold', async () => {
  const { seller, thief } = await people({ seller: { products: 1 }, thief: {} })
  const { id, skus } = seller.products[0]!
  const sheet = async () => {
    const path = '/api/shoppingMall/doGetMyProductDetailStock'
    const { data } = await seller.get(path, { shopProId: id })
    return data.list.flatMap(({ list }) => list.map(({ skuStock }) => skuStock))
  }
  expect(await sheet()).toEqual([5, 5, 5, 5])
  const isFirst = and(eq(sku.productId, id), eq(sku.id, skus[0]!.id))
  await leaveStock(db, isFirst, 3)
  const list = skus.map((one, n) => ({ id: one.id, loadedStock: 5, skuStock: n === 1 ? 9 : 5 }))
  const path = '/api/shoppingMall/updateProductSkuStock'
  expect((await thief.postJson(path, { list })).msg).toBe('商品规格已变化，请刷新后重试')
  expect((await seller.postJson(path, { list })).code).toBe('0000000')
  expect((await sheet()).toSorted()).toEqual([3, 5, 5, 9])
  // Two pieces were sold since the seller looked: they may lie among those that were counted.
  const count = { id: skus[0]!.id, skuStock: 4 }
  const counted = (loadedStock: number) =>
    seller.postJson(path, { list: [{ ...count, loadedStock }] })
  expect((await counted(5)).msg).toContain('红 S 库存由5变为3，您填写了4')
  expect((await sheet()).toSorted()).toEqual([3, 5, 5, 9])
  expect((await counted(3)).code).toBe('0000000')
  expect((await sheet()).toSorted()).toEqual([4, 5, 5, 9])
})

test('a partner hears why a product that its supplier took down stays off the shelf', async () => {
  const { seller, partner } = await people({
    seller: { products: 1 },
    partner: { partnerOf: ['seller'] },
  })
  const { id } = seller.products[0]!
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: id })
  const [row] = await tab(partner, '1')
  expect(row).toMatchObject({ sourceUserName: 'seller' })
  await setState(seller, id, '0')
  expect(await tab(partner, '4')).toHaveLength(1)
  expect((await setState(partner, row!.productId, '1')).msg).toContain('供货店铺')
  const [own] = await db.select().from(product).where(eq(product.id, row!.productId))
  expect(own!.state).toBe('1')
})

test('a partner sees what the own shop sold, and only the supplier all that left the stock', async () => {
  const { seller, partner, buyer, guest } = await people({
    seller: { products: 1 },
    partner: { partnerOf: ['seller'] },
    buyer: { canSpend: 900 },
    guest: {},
  })
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: seller.products[0]!.id })
  const [taken] = await tab(partner, '1')
  await payFromWallet(buyer, await ordered(buyer, seller, 3))
  const list = [{ skuId: seller.products[0]!.skus[0]!.id, num: 1 }]
  const wish = { productId: taken!.productId, list }
  const reply = await buyer.postJson('/api/mallOrderApi/orderSubmit', wish)
  await payFromWallet(buyer, reply.data.orderId)

  const left = { stock: 16 }
  expect(await tab(seller, '1')).toMatchObject([{ purchaseNum: 20, salesNum: 4, ...left }])
  expect(await tab(partner, '1')).toMatchObject([{ purchaseNum: 17, salesNum: 1, ...left }])
  const front = { shopUserId: seller.id, isStock: true } as const
  const { data } = await guest.get('/api/shoppingMall/doGetProductList', front)
  expect(data.list).toMatchObject([{ salesNum: 0, ...left }])
})
