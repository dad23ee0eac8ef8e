import { eq } from 'drizzle-orm'
import { describe, expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import { product, shopOrder, sku } from '../../db/schema'

const { people, db } = await testServer()

const put = (
  buyer: Person,
  owner: Person,
  num: number,
  { place = 0, staffId = '', expertId = '', requestId = '' } = {},
) => {
  const [products] = owner.products
  const line = { productId: products!.id, skuId: products!.skus[place]!.id, num, staffId, expertId }
  return buyer.postJson('/api/shoppingMall/insertShopCar', { list: [line], requestId })
}
const read = async (buyer: Person) => (await buyer.get('/api/shoppingMall/doGetShopList')).data
const setPieces = (buyer: Person, owner: Person, num: number, place = 0) =>
  buyer.post('/api/shoppingMall/updateShopCar', {
    shopProductId: owner.products[0]!.id,
    shopSkuId: owner.products[0]!.skus[place]!.id,
    num,
  })
const order = (buyer: Person, owner: Person, place = 0) =>
  buyer.postJson('/api/mallOrderApi/shopCarSubmit', {
    list: [
      {
        sellerId: owner.id,
        productId: owner.products[0]!.id,
        skuId: owner.products[0]!.skus[place]!.id,
      },
    ],
  })

describe('the mall cart', () => {
  test('lists sellers with their colours and all sizes, at the prices of the server', async () => {
    const { a, b, buyer } = await people({ a: { products: 1 }, b: { products: 1 }, buyer: {} })
    await put(buyer, a, 1)
    await put(buyer, b, 2)
    await put(buyer, a, 1, { place: 1 })
    expect((await put(buyer, a, 1)).code).toBe('0000000')

    const cart = await read(buyer)
    expect(cart.list.map((group) => group.sellerUserName)).toEqual(['a', 'b'])
    const [item] = cart.list[0]!.list
    expect(item).toMatchObject({ color: '红', total: 3, num: 10, price: '159' })
    expect(item!.list.map(({ size, num, skuStock }) => [size, num, skuStock])).toEqual([
      ['S', 2, '5'],
      ['M', 1, '5'],
    ])
    expect([cart.allTotal, cart.amount]).toEqual([5, '795'])
    const badge = await buyer.get('/api/shoppingMall/doGetShopCarGoodsNum')
    expect(badge.data.num).toBe(5)

    const gone = [{ productId: a.products[0]!.id, color: '红' }]
    await buyer.postJson('/api/shoppingMall/deleteShopCar', { list: gone })
    expect((await read(buyer)).list.map((group) => group.sellerUserName)).toEqual(['b'])
  })

  test('never holds more than there is, and says how much that is', async () => {
    const { a, buyer } = await people({ a: { products: 1 }, buyer: {} })
    expect((await put(buyer, a, 6)).msg).toBe('库存仅剩5件')
    await put(buyer, a, 4)
    expect((await put(buyer, a, 2)).msg).toBe('库存仅剩5件，购物车中已有4件')
    expect((await setPieces(buyer, a, 6)).msg).toBe('库存仅剩5件')
    expect((await setPieces(buyer, a, 3, 1)).data).toEqual({ allTotal: 7, amount: '1113' })

    // What was sold meanwhile stays until the buyer takes less.
    await leaveStock(db, eq(sku.id, a.products[0]!.skus[0]!.id), 1)
    expect((await order(buyer, a)).msg).toContain('仅剩1件')
    expect((await setPieces(buyer, a, 3)).data.allTotal).toBe(6)
  })

  test('has no room for products whose price is hidden or that left the shelf', async () => {
    const { a, buyer } = await people({ a: { products: 1 }, buyer: {} })
    const change = (values: object) =>
      db.update(product).set(values).where(eq(product.id, a.products[0]!.id))
    await put(buyer, a, 1)
    await change({ hide: true })
    expect((await put(buyer, a, 1)).msg).toBe('该商品价格未对您开放，暂不能购买')
    expect(JSON.stringify(await read(buyer))).not.toMatch(/\b159\b/)
    await change({ hide: false, state: '0' })
    const { allTotal, amount, list } = await read(buyer)
    expect([allTotal, amount]).toEqual([0, '0'])
    // It stays there as something that is gone.
    expect(list[0]!.list).toMatchObject([
      { state: '0', price: '', productName: expect.stringMatching(/./), total: 1 },
    ])
    await change({ jurisdiction: '1' })
    expect((await read(buyer)).list[0]!.list).toMatchObject([{ productName: '', mainImage: '' }])
    await change({ state: '1', jurisdiction: '0' })
    expect((await read(buyer)).allTotal).toBe(1)
  })

  test('credits the staff shop through which something came last', async () => {
    const { head, buyer } = await people({ head: { products: 1 }, buyer: {} })
    const { anna } = await people({ anna: { account: { sysLevel: '88', companyId: head.id } } })
    await put(buyer, head, 1, { staffId: anna.id })
    await put(buyer, head, 1)
    expect((await read(buyer)).list).toMatchObject([{ sellerUserId: head.id, staffId: anna.id }])
  })

  test('credits an expert of the shop, and nobody who only is named as one', async () => {
    const { a, friend, buyer } = await people({ a: { products: 1 }, friend: {}, buyer: {} })
    const { expert, other } = await people({
      expert: { account: { isExpert: true, jumpShopId: a.id } },
      other: { account: { isExpert: true, jumpShopId: friend.id } },
    })
    const credited = async (expertId: string) => {
      await put(buyer, a, 1, { expertId })
      const { orderId } = (await order(buyer, a)).data
      const [made] = await db.select().from(shopOrder).where(eq(shopOrder.id, orderId))
      return made!.expertId
    }
    const named: string[] = []
    for (const { id } of [expert, other, friend]) named.push(await credited(id))
    expect(named).toEqual([expert.id, '', ''])
  })

  test('orders what a partner sells, and leaves the same thing of its supplier', async () => {
    const { a, partner, buyer } = await people({
      a: { products: 1 },
      partner: { account: { shopType: '2' }, partnerOf: ['a'] },
      buyer: {},
    })
    const [products] = a.products
    const sold = { shopProId: products!.id }
    await partner.post('/api/shoppingMall/addAgentProduct', sold)
    const shop = { shopUserId: partner.id }
    const [row] = (await buyer.get('/api/shoppingMall/doGetProductList', shop)).data.list
    const theirs = { ...partner, products: [{ ...products!, id: row!.shopProductId }] }
    await put(buyer, a, 1)
    await put(buyer, theirs, 2)
    expect((await order(buyer, theirs)).code).toBe('0000000')
    expect((await read(buyer)).list).toMatchObject([{ sellerUserId: a.id, list: [{ total: 1 }] }])
  })

  test('is ordered as it stands there, whatever was put in first', async () => {
    const { a, buyer } = await people({ a: { products: 2 }, buyer: {} })
    const [first, second] = a.products as [Person['products'][0], Person['products'][0]]
    for (const one of [second, first]) await put(buyer, { ...a, products: [one] }, 1)
    await put(buyer, { ...a, products: [second] }, 1, { place: 2 })
    const cart = (await read(buyer)).list[0]!.list
    const list = cart.flatMap(({ productId, list: sizes }) =>
      sizes.flatMap(({ num, skuId }) => (num ? [{ sellerId: a.id, productId, skuId }] : [])),
    )
    const { orderId } = (await buyer.postJson('/api/mallOrderApi/shopCarSubmit', { list })).data
    const made = (await buyer.post('/api/mallOrderApi/jumpOrderPayment', { orderId })).data
    const shown = (rows: { productName: string; color: string }[]) =>
      rows.map(({ productName, color }) => `${productName} ${color}`)
    expect(shown(made.list)).toEqual(shown(cart))
  })

  test('shows a seller what its buyer has chosen there, and nobody else anything', async () => {
    const { a, b, buyer, other } = await people({
      a: { products: 1 },
      b: { products: 1 },
      buyer: {},
      other: {},
    })
    await put(buyer, a, 2)
    await put(buyer, a, 1, { place: 1 })
    await put(buyer, b, 1)
    const look = (who: Person, seller = a) =>
      who.get('/api/shoppingMall/doGetSharedShopCar', { buyerId: buyer.id, sellerId: seller.id })
    expect((await look(a)).msg).toBe('清单里的商品已下单或已移出购物车')
    const skuIds = [a.products[0]!.skus[0]!.id]
    await buyer.postJson('/api/shoppingMall/shareShopCar', { sellerId: a.id, skuIds })
    for (const who of [a, buyer])
      expect((await look(who)).data).toMatchObject({
        allTotal: 2,
        amount: '318',
        buyerName: 'buyer',
        list: [{ list: [{ total: 2 }] }],
      })
    expect((await look(b, b)).msg).toContain('已移出购物车')
    expect((await look(other)).msg).toContain('只有买家和卖家')
    await order(buyer, a)
    expect((await look(a)).msg).toContain('已下单')
  })

  test('is filled and ordered once by a request that comes twice', async () => {
    const { a, buyer } = await people({ a: { products: 1 }, buyer: {} })
    const twice = [1, 2].map(() => put(buyer, a, 2, { requestId: 'put' }))
    expect((await Promise.all(twice)).map(({ code }) => code)).toEqual(['0000000', '0000000'])
    expect((await read(buyer)).allTotal).toBe(2)
    const { id: productId, skus } = a.products[0]!
    const fromCart = { sellerId: a.id, productId, skuId: skus[0]!.id }
    const cart = () =>
      buyer.postJson('/api/mallOrderApi/shopCarSubmit', { requestId: 'cart', list: [fromCart] })
    const atOnce = () =>
      buyer.postJson('/api/mallOrderApi/orderSubmit', {
        requestId: 'at once',
        productId,
        list: [{ skuId: skus[1]!.id, num: 1 }],
      })
    for (const ask of [cart, atOnce]) {
      const replies = await Promise.all([ask(), ask()])
      expect(replies[0].data.orderId).toBe(replies[1].data.orderId)
    }
    expect((await order(buyer, a)).msg).toContain('购物车已更新')
  })

  test('of two people who want the last piece, one gets it', async () => {
    const { a, b, c } = await people({ a: { products: 1 }, b: {}, c: {} })
    await leaveStock(db, eq(sku.id, a.products[0]!.skus[0]!.id), 1)
    await Promise.all([put(b, a, 1), put(c, a, 1)])
    const replies = await Promise.all([order(b, a), order(c, a)])
    expect(replies.map(({ code }) => code).toSorted()).toEqual(['0000000', '0000001'])
    expect(replies.find(({ code }) => code === '0000001')!.msg).toContain('仅剩0件')
    const left = await Promise.all([read(b), read(c)])
    expect(left.map(({ allTotal }) => allTotal).toSorted()).toEqual([0, 1])
  })
})
