import { and, eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import { closeOrder, orderFromAlbum, ordered } from '../../../tests/trading'

const { db, people } = await testServer()
const { addWarehouse, countWarehouse } = await import('./warehouses')
const { emptyOldPlaces, givers, putInPlaces, takers } = await import('../products/places')
const { product, sku, warehouseStock } = await import('../../db/schema')

const company = '/api/dravikApi'

/** A company with 10 pieces of red S: 6 and 2 lie in its two warehouses, and 2 in its own rooms. */
async function withWarehouses() {
  const { head, buyer } = await people({
    head: { account: { sysLevel: '0' }, products: 2, stock: 10 },
    buyer: {},
  })
  const skuId = head.products[0]!.skus[0]!.id
  const places = [
    await addWarehouse(db, head.id, '杭州仓'),
    await addWarehouse(db, head.id, '广州仓'),
  ]
  await putInPlaces(db, [
    { skuId, warehouseId: places[0]!, num: 6 },
    { skuId, warehouseId: places[1]!, num: 2 },
  ])
  return { head, buyer, skuId, places }
}

/** The stock of red S in all, and in each warehouse. */
async function left(head: Person) {
  const asked = { spxxId: head.products[0]!.id }
  const { warehouseList } = (await head.get(`${company}/doGetProductDetail`, asked)).data
  return warehouseList.map(({ colorList }) => colorList[0]!.sizeList[0]!.stock)
}

async function billOf(head: Person, skuId: string) {
  const { data } = await head.post(`${company}/getNewOrder`, {})
  return (num: number, ckId = '50', way = {}) =>
    head.postJson(`${company}/updateOrder`, {
      order: {
        xsId: data.id,
        createTime: '2027-01-31',
        khId: '',
        name: '阿芳女装',
        staffName: '小周',
        ckId,
        remark: '',
        freightMethod: '寄付',
        freight: 10,
        logisticsName: '中通快递',
        isDeliverGoods: '1',
        ...way,
      },
      revenueRecord: { expenseItem: '', ourAccount: '', paymentMethod: '', moneyRemark: '' },
      goods: [{ spbmId: skuId, num, price: 50 }],
    })
}

test('what the mall sells leaves the rooms first, then the warehouses, and returns there', async () => {
  const { head, buyer } = await withWarehouses()
  const first = await ordered(buyer, head, 3)
  expect(await left(head)).toEqual([7, 5, 2])
  const second = await ordered(buyer, head, 6)
  expect(await left(head)).toEqual([1, 0, 1])
  await closeOrder(head, first)
  expect(await left(head)).toEqual([4, 1, 1])
  await closeOrder(head, second)
  expect(await left(head)).toEqual([10, 6, 2])
})

test('sales, returns and bills at once leave no more in the warehouses than there is', async () => {
  const { head, buyer, skuId, places } = await withWarehouses()
  const save = await billOf(head, skuId)
  const bought = await Promise.all([1, 2, 1].map((num) => ordered(buyer, head, num)))
  const back = bought.map((id) => closeOrder(head, id))
  await Promise.all([...back, save(3, places[1]), ordered(buyer, head, 1)])
  const [whole, ...inPlaces] = await left(head)
  expect(whole).toBe(6)
  expect(Math.min(...inPlaces)).toBeGreaterThanOrEqual(0)
  expect(inPlaces[0]! + inPlaces[1]!).toBeLessThanOrEqual(6)
})

test('bills for all places move them too, and one that was chosen gives first', async () => {
  const { head, skuId, places } = await withWarehouses()
  const [whole, fromThere] = [await billOf(head, skuId), await billOf(head, skuId)]
  await whole(4)
  expect(await left(head)).toEqual([6, 4, 2])
  await fromThere(1, places[1])
  expect(await left(head)).toEqual([5, 4, 1])
  // It has one piece left; the next place gives the others.
  await fromThere(4, places[1])
  expect(await left(head)).toEqual([2, 2, 0])
  await whole(1)
  await fromThere(1, places[1])
  expect(await left(head)).toEqual([8, 6, 1])
})

test('a stock that is typed anew keeps no more in the warehouses than there is', async () => {
  const { head, skuId } = await withWarehouses()
  const { id } = head.products[0]!
  async function type(skuStock: number) {
    const { data } = await head.get('/api/shoppingMall/jumpEditProduct', { shopProductId: id })
    const { color, size, skuStock: loadedStock } = data.skuStockList2[0]!.list[0]!
    const reply = await head.postJson('/api/shoppingMall/editProduct', {
      id,
      content: '裙',
      images: '/media/demo/a.jpg',
      mainImage: '',
      colors: '',
      sizes: '',
      skuStockList: [{ color, size, skuId, skuStock, loadedStock }],
    })
    expect(reply.msg).toBe('操作成功')
  }
  await type(3)
  expect(await left(head)).toEqual([3, 1, 2])
  await type(9)
  expect(await left(head)).toEqual([9, 1, 2])
})

test('what the album sells of the same goods leaves the warehouses as well', async () => {
  const { head, fan } = await people({
    head: { account: { sysLevel: '0' }, posts: 1, stock: 10 },
    fan: { address: true },
  })
  const productId = head.posts[0]!.id
  const list = ['S', 'M'].map((size) => ({ size, price: 90 }))
  await head.postJson('/api/shoppingMall/addShopProductA', { productId, list })
  const [sold] = await db
    .select({ id: sku.id, productId: sku.productId })
    .from(sku)
    .innerJoin(product, eq(product.id, sku.productId))
    .where(and(eq(product.ownerId, head.id), eq(sku.color, '红'), eq(sku.size, 'M')))
  const warehouseId = await addWarehouse(db, head.id, '杭州仓')
  await putInPlaces(db, [{ skuId: sold!.id, warehouseId, num: 9 }])
  const reply = await orderFromAlbum(fan, head, { num: 3 })
  expect(reply.msg).toBe('操作成功')
  const [place] = await db.select().from(warehouseStock).where(eq(warehouseStock.skuId, sold!.id))
  expect(place!.stock).toBe(7)
})

test('goods are counted by number or name; what was counted in one place lies in no other', async () => {
  const { head, places } = await withWarehouses()
  const { id } = head.products[0]!
  const called = (names: object) => db.update(product).set(names).where(eq(product.id, id))
  await called({ code: '', name: '碎花 连衣裙' })
  await countWarehouse(db, places[1]!, '碎花 连衣裙  红 S 7\n')
  expect(await left(head)).toEqual([10, 3, 7])
  await called({ code: 'LX-1' })
  await countWarehouse(db, places[0]!, 'LX-1 红 S 1')
  expect(await left(head)).toEqual([10, 1, 7])
  await expect(countWarehouse(db, places[0]!, 'LX-1 红 S 11')).rejects.toThrow('总库存只有10件')
  await expect(countWarehouse(db, places[0]!, '碎花 连衣裙 红 S 1')).rejects.toThrow('没有找到')
  await db.update(product).set({ code: 'LX-1' }).where(eq(product.ownerId, head.id))
  await expect(countWarehouse(db, places[0]!, 'LX-1 红 S 1')).rejects.toThrow('有多件商品符合')
})

test('a size of which more was sold than there was is counted as none', async () => {
  const { head, skuId, places } = await withWarehouses()
  expect((await (await billOf(head, skuId))(12)).code).toBe('0000000')
  for (const place of places) await countWarehouse(db, place, `${head.products[0]!.name} 红 S 0`)
  expect(await left(head)).toEqual([-2, 0, 0])
  const one = countWarehouse(db, places[0]!, `${head.products[0]!.name} 红 S 1`)
  await expect(one).rejects.toThrow('总库存只有0件')
})

test('places that kept what was sold long ago are put right once', async () => {
  const { head, skuId, places } = await withWarehouses()
  await leaveStock(db, eq(sku.id, skuId), 5)
  for (const _ of [1, 2]) await emptyOldPlaces(db)
  expect(await left(head)).toEqual([5, 3, 2])
  await putInPlaces(db, [{ skuId, warehouseId: places[0]!, num: -9 }])
  await emptyOldPlaces(db)
  expect(await left(head)).toEqual([5, 0, 2])
})

test('whatever is sold and brought back, places hold neither more than there is nor less than nothing', () => {
  let seed = 7
  const upTo = (most: number) => (seed = (seed * 48271) % 2147483647) % (most + 1)
  for (let round = 0; round < 200; round++) {
    const places = ['1', '2', '3'].map((id) => ({ id, stock: upTo(5) }))
    let whole = upTo(5) + places.reduce((sum, { stock }) => sum + stock, 0)
    const [start, began] = [structuredClone(places), whole]
    const chosen = ['', '1', '2', '3'][upTo(3)]
    const taken = new Map<string, number>()
    const move = (pieces: Map<string, number>, sign: number) => {
      for (const [id, num] of pieces) {
        taken.set(id, (taken.get(id) ?? 0) - sign * num)
        const place = places.find((one) => one.id === id)
        if (place) place.stock += sign * num
        whole += sign * num
      }
      const sum = places.reduce((all, { stock }) => all + stock, 0)
      expect(places.every(({ stock }) => stock >= 0) && sum <= Math.max(0, whole)).toBe(true)
    }
    let out = 0
    for (let step = 0; step < 6; step++) {
      const num = upTo(6)
      if (upTo(1)) move(givers(places, whole, num, chosen), -1)
      else move(takers(places, whole + Math.min(num, out), Math.min(num, out), taken, chosen), 1)
      out = began - whole
    }
    move(takers(places, whole + out, out, taken, chosen), 1)
    expect([whole, places]).toEqual([began, start])
  }
})

test('only who has the goods sent names a courier', async () => {
  const { head, skuId } = await withWarehouses()
  const save = await billOf(head, skuId)
  const nobody = { logisticsName: '' }
  expect((await save(1, '50', nobody)).msg).toBe('请添加快递公司')
  const taken = { ...nobody, freightMethod: '自提', freight: 0 }
  expect((await save(1, '50', taken)).code).toBe('0000000')
})
