import { and, eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { SentTo } from '@contract/api'
import { replyCodes } from '@contract/reply'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import { buyFrom } from '../../../tests/sides'
import { sku } from '../../db/schema'

const { people, db } = await testServer()

type NewForm = SentTo<'/api/shoppingMall/addProduct'>
const rows = () =>
  ['红', '黑'].flatMap((color) => ['S', 'M'].map((size) => ({ color, size, skuStock: '5' })))
const form = (wish: Partial<NewForm> = {}): NewForm => ({
  hide: 0,
  priceType: 1,
  content: '针织衫 <b>',
  images: '/media/demo/a.jpg,/media/demo/b.jpg',
  productName: '针织衫, 秋',
  tagPrice: '199',
  marketPrice: '159',
  colors: '红,黑',
  sizes: ['S', 'M'],
  labelList: [],
  skuPriceList: ['S', 'M'].map((size) => ({ size, tagPrice: '199', marketPrice: '159' })),
  skuStockList: rows(),
  moreImage: '',
  ...wish,
})

async function publish(seller: Person, wish?: Partial<NewForm>) {
  const reply = await seller.postJson('/api/shoppingMall/addProduct', form(wish))
  expect(reply.msg).toBe('操作成功')
  return reply.data.productId
}
const load = async (seller: Person, shopProductId: string) =>
  (await seller.get('/api/shoppingMall/jumpEditProduct', { shopProductId })).data
const stockOf = (record: Awaited<ReturnType<typeof load>>) =>
  record.skuStockList2.flatMap(({ list }) => list.map((c) => `${c.color}${c.size} ${c.skuStock}`))

/** So many of the red ones haven't been sold. */
const left = (id: string, size: string, stock: number) =>
  leaveStock(db, and(eq(sku.productId, id), eq(sku.color, '红'), eq(sku.size, size)), stock)

test('a published product opens for editing as it was typed', async () => {
  const { seller } = await people({ seller: {} })
  const record = await load(seller, await publish(seller))
  expect(record).toMatchObject({
    productName: '针织衫, 秋',
    content: '针织衫 <b>',
    images: '/media/demo/a.jpg,/media/demo/b.jpg',
    tagPrice: '199',
    marketPrice: '159',
    price: '',
  })
  expect(stockOf(record)).toEqual(['红S 5', '黑S 5', '红M 5', '黑M 5'])
})

/** Fields of the editor that have a test of their own, or nothing to be read again. */
type Elsewhere =
  | ('userId' | 'id' | 'spaceAlbumId' | 'type' | 'mainImage' | 'labelList')
  | ('colors' | 'sizes' | 'skuPriceList' | 'skuStockList')

test('every field that the editor sends is there when it opens again', async () => {
  const { seller } = await people({ seller: {} })
  const id = await publish(seller, { priceType: 2, discountPrice: '99' })
  const typed: Required<Omit<SentTo<'/api/shoppingMall/editProduct'>, Elsewhere>> = {
    hide: '1',
    content: '羊毛衫',
    images: '/media/demo/c.jpg',
    moreImage: '/media/demo/d.jpg',
    video: '/media/demo/e.mp4',
    taskId: '5',
    productName: '羊毛衫, 冬',
    productCode: 'A-7',
    productUnit: '双',
    weight: '0.4',
    specs: '/media/demo/f.jpg',
    statement: '/media/demo/g.jpg',
    tagPrice: '299',
    marketPrice: '259',
    price: '199',
    partnerPrice: '149',
  }
  const sizes = { colors: '红', sizes: ['S'], mainImage: '' }
  const reply = await seller.postJson('/api/shoppingMall/editProduct', { ...sizes, ...typed, id })
  expect(reply.msg).toBe('操作成功')
  expect(await load(seller, id)).toMatchObject(typed)
})

test('the same form sent twice makes one product', async () => {
  const { seller, other } = await people({ seller: {}, other: {} })
  const ids = await Promise.all([1, 2].map(() => publish(seller, { draftId: '77' })))
  expect(ids[0]).toBe(ids[1])
  expect(await publish(other, { draftId: '77' })).not.toBe(ids[0])
  expect(await publish(seller)).not.toBe(await publish(seller))
})

test('sent again after a lost answer, the form counts as it is now', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: { canSpend: 9000 } })
  const rates = { commissionRateOne: '25.00', commissionRateTwo: '0' }
  await seller.post('/api/shoppingMall/setCommissionProportion', rates)
  const id = await publish(seller, { draftId: '78' })
  await buyFrom(buyer, seller.id, 'mall', id, '红 S', 2)
  const skuStockList = rows()
  skuStockList[3]!.skuStock = '9'
  expect(await publish(seller, { draftId: '78', marketPrice: '169', skuStockList })).toBe(id)
  const record = await load(seller, id)
  expect(record.marketPrice).toBe('169')
  expect(stockOf(record)).toEqual(['红S 3', '黑S 5', '红M 5', '黑M 9'])
})

test.each<[string, Partial<NewForm>, string]>([
  ['no price', { tagPrice: '', marketPrice: '0', skuPriceList: [] }, '价格不能为空或0'],
  ['one size without a price', { skuPriceList: [{ size: 'M', tagPrice: '0' }] }, '价格不能为空或0'],
  ['a price that is no number', { tagPrice: 'NaN' }, '请输入正确的金额'],
  ['no picture', { images: '' }, '请上传图片'],
  [
    'a reduced price above the full one',
    { skuPriceList: [{ size: 'M', tagPrice: '199', marketPrice: '209' }] },
    'M的折后价不能高于吊牌价',
  ],
  [
    'an offer that costs more than before',
    {
      priceType: 2,
      skuPriceList: [{ size: 'M', tagPrice: '199', marketPrice: '159', price: '169' }],
    },
    'M的优惠价不能高于折后价',
  ],
])('%s is refused', async (_, wish, msg) => {
  const { seller } = await people({ seller: {} })
  const reply = await seller.postJson('/api/shoppingMall/addProduct', form(wish))
  expect(reply).toMatchObject({ code: '0000001', msg })
})

test('prices from before may stay as they are, but none is raised above the full one', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { id } = seller.products[0]!
  await db.update(sku).set({ marketPrice: 20_900 }).where(eq(sku.productId, id))
  const prices = (marketPrice: string) =>
    ['S', 'M'].map((size) => ({ size, tagPrice: '199', marketPrice }))
  const save = async (marketPrice: string) => {
    const edit = { ...form({ skuPriceList: prices(marketPrice) }), id, price: '' }
    return (await seller.postJson('/api/shoppingMall/editProduct', edit)).msg
  }
  expect(await save('209')).toBe('操作成功')
  expect(await save('219')).toBe('S的折后价不能高于吊牌价')
})

test('an edit keeps what was sold meanwhile, adds a size and drops a colour', async () => {
  const { seller, thief } = await people({ seller: { products: 1 }, thief: {} })
  const id = seller.products[0]!.id
  const edit = {
    ...form(),
    id,
    productName: '新名',
    price: '',
    skuStockList: ['S', 'M', 'L'].map((size) => ({
      color: '红',
      size,
      skuStock: size === 'M' ? '9' : '3',
      // S was 3 when the editor opened and is 5 by now; nobody touched it.
      loadedStock: { S: '3', M: '5' }[size],
    })),
  }
  const stolen = await thief.postJson('/api/shoppingMall/editProduct', edit)
  expect(stolen.msg).toBe('商品不存在或已被删除')

  const { data } = await seller.postJson('/api/shoppingMall/editProduct', edit)
  expect(data).toMatchObject({ shopProductId: id, productName: '新名', price: '159', stock: 17 })
  const record = await load(seller, id)
  expect(stockOf(record)).toEqual(['红S 5', '红M 9', '红L 3'])
  expect(record.skuStockList2[2]!.list[0]).toMatchObject({ tagPrice: '199', marketPrice: '159' })
})

test('an edit changes what it names and nothing else', async () => {
  const { seller } = await people({ seller: {} })
  const { content, images } = form()
  const id = await publish(seller, {
    productCode: 'A1',
    weight: '0.4',
    hide: 1,
    specs: '/media/size.jpg',
    partnerPrice: '99',
    skuPriceList: [
      {
        size: 'M',
        marketPrice: '169',
      },
    ],
  })
  await left(id, 'S', 3)
  const before = await load(seller, id)
  const edit = { id, content, images, productName: '新名', marketPrice: '149' }
  expect((await seller.postJson('/api/shoppingMall/editProduct', edit)).msg).toBe('操作成功')
  const priced = (size: string, marketPrice: string) => {
    const { list } = before.skuStockList2.find((row) => row.size === size)!
    return { size, list: list.map((cell) => ({ ...cell, marketPrice })) }
  }
  expect(await load(seller, id)).toEqual({
    ...before,
    productName: '新名',
    marketPrice: '149',
    skuStockList2: [priced('S', '149'), priced('M', '169')],
  })
})

test('a count that was typed beside another stock sells no piece twice', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: { canSpend: 9000 } })
  const id = await publish(seller, { colors: '红', skuStockList: rows().slice(0, 1) })
  const save = async (skuStock: string, loadedStock: string) => {
    const skuStockList = [{ color: '红', size: 'S', skuStock, loadedStock }]
    return seller.postJson('/api/shoppingMall/editProduct', { ...form({ skuStockList }), id })
  }
  expect((await buyFrom(buyer, seller.id, 'mall', id, '红 S', 4)).msg).toBe('操作成功')
  expect(await save('6', '5')).toMatchObject({
    code: replyCodes.overtaken,
    msg: '盘点期间库存有变化，请核对后重新填写：\n红 S 库存由5变为1，您填写了6',
  })
  expect((await save('5', '5')).msg).toBe('操作成功')
  expect(stockOf(await load(seller, id))).toEqual(['红S 1'])
  expect((await save('2', '1')).msg).toBe('操作成功')
  expect(stockOf(await load(seller, id))).toEqual(['红S 2'])
})

test('sizes with new names keep what is left of them, sent twice too', async () => {
  const { seller } = await people({ seller: {} })
  const id = await publish(seller, { colors: '红', skuStockList: rows().slice(0, 2) })
  const [small, medium] = (await load(seller, id)).skuStockList2.map(({ list }) => list[0]!)
  await left(id, 'S', 3)
  const renamed = [
    { ...small!, size: 'M', loadedStock: '5' },
    { ...medium!, size: 'S', loadedStock: '5' },
    { color: '红', size: 'L', skuStock: '1' },
  ]
  const edit = { ...form({ skuStockList: renamed }), id }
  for (const _ of [1, 2]) {
    await seller.postJson('/api/shoppingMall/editProduct', edit)
    expect(stockOf(await load(seller, id))).toEqual(['红M 3', '红S 5', '红L 1'])
  }
})

test('the card tells a price that somebody pays, the editor the one that was typed', async () => {
  const { seller } = await people({ seller: {} })
  const sizes = { S: '149', M: '139' }
  const id = await publish(seller, {
    skuPriceList: Object.entries(sizes).map(([size, marketPrice]) => ({ size, marketPrice })),
  })
  const fields = { shopUserId: seller.id }
  const { data } = await seller.get('/api/shoppingMall/doGetProductList', fields)
  expect(data.list[0]!.price).toBe('139')
  expect(await load(seller, id)).toMatchObject({ tagPrice: '199', marketPrice: '159' })
})

test('an offer that leaves the zone tells a price that somebody pays there', async () => {
  const { seller } = await people({ seller: {} })
  const id = await publish(seller, {
    priceType: 2,
    discountPrice: '89',
    skuPriceList: [
      {
        size: 'S',
        marketPrice: '169',
        price: '79',
      },
      {
        size: 'M',
        marketPrice: '149',
        price: '99',
      },
    ],
  })
  const card = async () => {
    const { data } = await seller.get('/api/shoppingMall/doGetProductList', {
      shopUserId: seller.id,
    })
    return data.list[0]!.price
  }
  expect(await card()).toBe('79')
  await seller.postJson('/api/shoppingMall/batchCheapMoveHome', { list: [id] })
  expect(await card()).toBe('149')
})

test('an offer sells at its offer price, other products without a discount at their tag price', async () => {
  const { seller } = await people({ seller: {} })
  const sold = async (wish: Partial<NewForm>) => {
    const id = await publish(seller, { ...wish, skuPriceList: [] })
    const { data } = await seller.postJson('/api/shoppingMall/editProduct', {
      ...form({ ...wish, skuPriceList: [] }),
      price: wish.discountPrice,
      id,
    })
    return [data.price, data.commission]
  }
  expect(await sold({ priceType: 2, discountPrice: '99.5', partnerPrice: '80' })).toEqual([
    '99.5',
    '19.5',
  ])
  expect(await sold({ marketPrice: '', partnerPrice: '200' })).toEqual(['199', '0'])
})

test('products find the colours and sizes again that their seller has tidied away', async () => {
  const { seller } = await people({ seller: {} })
  const id = await publish(seller)
  const library = async () => (await seller.get('/api/labelApi/doGetColorAndSize', {})).data
  const { colorList, sizeList } = await library()
  const { colorId } = colorList.find(({ color }) => color === '红')!
  const { sizeId } = sizeList.find(({ size }) => size === 'M')!
  await seller.post('/api/labelApi/deleteUserColor', { colorId })
  await seller.post('/api/labelApi/deleteUserSize', { sizeId })
  await load(seller, id)
  const after = await library()
  expect(after.colorList.map(({ color }) => color)).toContain('红')
  expect(after.sizeList.map(({ size }) => size)).toContain('M')
})

test('partners earn of a new product what its shop has set, unless it says something else', async () => {
  const { seller } = await people({ seller: {} })
  const rates = { commissionRateOne: '25.00', commissionRateTwo: '0' }
  await seller.post('/api/shoppingMall/setCommissionProportion', rates)
  const earned = async (wish?: Partial<NewForm>) => {
    const shopProductId = await publish(seller, wish)
    const { data } = await seller.get('/api/shoppingMall/doGetProductDetail', { shopProductId })
    return data.commission
  }
  expect(await earned()).toBe('39.75')
  const own = { tagPrice: '199', marketPrice: '159', partnerPrice: '140' }
  const skuPriceList = ['S', 'M'].map((size) => ({ size, ...own }))
  expect(await earned({ ...own, skuPriceList })).toBe('19')
})
