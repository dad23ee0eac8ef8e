import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { productCategory } from '../../db/schema'

const { people, db } = await testServer()

const list = async (viewer: Person, shop: Person, filter = {}) => {
  const fields = { shopUserId: shop.id, ...filter }
  return (await viewer.get('/api/shoppingMall/doGetProductList', fields)).data.list
}
const zoneOf = (viewer: Person, shop: Person) => list(viewer, shop, { productType: '2' })
const offer = (seller: Person, prices: Record<string, string | null>, of = seller) =>
  seller.postJson('/api/shoppingMall/addShopDiscountProductA', {
    shopProId: of.products[0]!.id,
    list: Object.entries(prices).map(([size, price]) => ({ size, marketPrice: '159', price })),
  })

test('products become an offer, leave the zone for the home list, and come back', async () => {
  const { seller, buyer } = await people({ seller: { products: 2 }, buyer: {} })
  expect((await offer(seller, { S: '99.5', M: '109' })).code).toBe('0000000')
  const [row, ...others] = await zoneOf(buyer, seller)
  expect(others).toEqual([])
  expect(row).toMatchObject({ marketPrice: '159', distributionPrice: '99.5', priceType: '2' })
  expect(await list(buyer, seller, { productType: '1' })).toHaveLength(1)

  const home = { list: [row!.shopProductId] }
  expect((await buyer.postJson('/api/shoppingMall/batchCheapMoveHome', home)).msg).toBe(
    '商品不存在或已被删除',
  )
  await seller.postJson('/api/shoppingMall/batchCheapMoveHome', home)
  expect(await zoneOf(buyer, seller)).toEqual([])
  const regular = await list(buyer, seller, { productType: '1' })
  expect(regular.find((one) => one.shopProductId === row!.shopProductId)?.price).toBe('159')

  await offer(seller, { S: '80', M: '80' })
  expect(await zoneOf(buyer, seller)).toMatchObject([{ distributionPrice: '80' }])
})

test.each([
  ['a size without a price', { S: '99' }, '请填写M的优惠价'],
  ['a price of 0', { S: '99', M: '0' }, '请填写M的优惠价'],
  ['an emptied price', { S: '99', M: null }, '请填写M的优惠价'],
  ['more than it cost before', { S: '99', M: '169' }, 'M的优惠价不能高于折后价'],
])('%s makes no offer', async (_, prices, msg) => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: {} })
  expect((await offer(seller, prices)).msg).toBe(msg)
  expect(await zoneOf(buyer, seller)).toEqual([])
  expect((await offer(buyer, { S: '1', M: '1' }, seller)).msg).toBe('商品不存在或已被删除')
})

test('a seller without a company copies offers of others, but not their regular products', async () => {
  const { seller, other } = await people({ seller: { products: 2 }, other: {} })
  await offer(seller, { S: '99', M: '99' })
  const copy = (productId: string) =>
    other.post('/api/shoppingMall/copyProductToShop', { productId })
  expect((await copy(seller.products[1]!.id)).msg).toBe('只能同步所属公司的商品')
  expect((await copy(seller.products[0]!.id)).code).toBe('0000000')
  expect(await zoneOf(other, other)).toMatchObject([{ distributionPrice: '99' }])
})

test('several categories are listed by their joined names, commas and all', async () => {
  const { head } = await people({ head: { products: 3, account: { sysLevel: '0' } } })
  const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: head.id } } })
  const shop = { shopUserId: staff.id }
  const tree = async () =>
    (await staff.get('/api/shoppingMall/doGetShopLabel', shop)).data.labelList
  const add = (labelName: string, parentId?: string) =>
    head.post('/api/labelApi/addLabel', { labelName, labelLevel: parentId ? 2 : 1, parentId })
  await add('春')
  const [spring] = await tree()
  for (const name of ['T恤&裤子 50%#1', '薄,透', '厚', '薄']) await add(name, spring!.labelId)
  const labels = (await tree())[0]!.labelList.slice(0, 3)
  await db
    .insert(productCategory)
    .values(
      labels.map(({ labelId }, n) => ({ productId: head.products[n]!.id, categoryId: labelId })),
    )
  const found = async (...names: string[]) =>
    (await list(staff, staff, { labelName: names.join(',') })).map((row) => row.productName)
  expect(await found('T恤&裤子 50%#1', '薄,透')).toEqual(['head的商品2', 'head的商品1'])
  expect(await found('薄,透')).toEqual(['head的商品2'])
  expect(await found('透')).toEqual([])
  // A name with a comma is one name.
  await db.insert(productCategory).values({
    productId: head.products[0]!.id,
    categoryId: (await tree())[0]!.labelList[3]!.labelId,
  })
  expect(await found('薄')).toEqual(['head的商品1'])
  expect(await found('薄,透')).toEqual(['head的商品2'])
  expect(await found('薄,透', '薄')).toEqual(['head的商品2', 'head的商品1'])
})

test('a search finds products by their categories, also renamed ones', async () => {
  const { seller, partner } = await people({
    seller: { products: 2 },
    partner: { partnerOf: ['seller'] },
  })
  const tree = async () =>
    (await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })).data.labelList
  await seller.post('/api/labelApi/addLabel', { labelName: '女装', labelLevel: 1 })
  const parentId = (await tree())[0]!.labelId
  await seller.post('/api/labelApi/addLabel', { labelName: '连衣裙', labelLevel: 2, parentId })
  const { labelId } = (await tree())[0]!.labelList[0]!
  const { id } = seller.products[0]!
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: id })
  await seller.post('/api/batchProductApi/batchProductLabel', {
    productIdList: id,
    labelIdList: labelId,
  })
  const found = async (queryName: string, shop = seller) =>
    (await list(seller, shop, { queryName })).map(({ productName }) => productName)
  expect(await found('连衣裙')).toEqual(['seller的商品1'])
  expect(await found('商品1 连衣')).toEqual(['seller的商品1'])
  expect(await found('连衣裙', partner)).toEqual(['seller的商品1'])

  await seller.post('/api/labelApi/updateLabel', { labelId, labelName: '半身裙', image: '' })
  expect([await found('连衣裙'), await found('半身裙')]).toEqual([[], ['seller的商品1']])
  await seller.post('/api/labelApi/deleteLabel', { labelId })
  expect(await found('半身裙')).toEqual([])
})
