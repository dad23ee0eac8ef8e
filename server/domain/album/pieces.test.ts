import { and, eq, sql } from 'drizzle-orm'
import { readMigrationFiles } from 'drizzle-orm/migrator'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import { buyFrom, goodsOf } from '../../../tests/sides'
import { closeOrder } from '../../../tests/trading'
import { notice, post as postTable, sku, space, warehouseStock } from '../../db/schema'
import { newId } from '../../ids'

const { people, db } = await testServer()
const { emptyOldPlaces } = await import('../products/places')
const { transaction } = await import('../../db/transaction')

type Goods = ReturnType<typeof goodsOf>
const five = { '红 S': 5, '黑 S': 5 }

test.each<[string, string, (goods: Goods, post: string, listed: string) => Promise<unknown>]>([
  [
    'taken off the mall and put back there',
    '红 S',
    async (goods, _, listed) => {
      await goods.edit('mall', listed, { '黑 S': 5 })
      await goods.edit('mall', listed, five)
    },
  ],
  [
    'taken off the post and put back there',
    '红 S',
    async (goods, post) => {
      await goods.edit('album', post, { '黑 S': 5 })
      await goods.edit('album', post, five)
    },
  ],
  [
    'taken off and given back to many products at once',
    '红 S',
    async (goods, _, listed) => {
      await goods.edit('mall', listed, { '黑 S': 5 })
      await goods.give(listed, ['红'], ['S'])
    },
  ],
  [
    'added to both sides later',
    '白 S',
    async (goods, post, listed) => {
      await goods.edit('album', post, { ...five, '白 S': 5 })
      await goods.edit('mall', listed, { ...five, '白 S': 5 })
    },
  ],
  [
    'called something else in the album while it was off the mall',
    '红 S',
    async (goods, post, listed) => {
      await goods.edit('mall', listed, { '黑 S': 5 })
      const renamed = { '红 S': '红 N4' }
      await goods.edit('album', post, { '红 N4': 5, '黑 S': 5 }, { renamed })
      await goods.edit('mall', listed, five)
    },
  ],
  [
    'listed by its new name beside the old one',
    '红 N4',
    async (goods, post, listed) => {
      const renamed = { '红 S': '红 N4' }
      await goods.edit('album', post, { '红 N4': 5, '黑 S': 5 }, { renamed })
      await goods.edit('mall', listed, { ...five, '红 N4': 5 })
    },
  ],
])('a size that was %s is sold once', async (_, name, change) => {
  const { seller, buyer } = await people({ seller: {}, buyer: { canSpend: 9000 } })
  const goods = goodsOf(seller)
  const post = await goods.publish(five)
  const listed = await goods.list(post)
  await change(goods, post, listed)
  expect((await buyFrom(buyer, seller.id, 'mall', listed, name, 3)).msg).toBe('操作成功')
  const left = Object.values(await goods.counts('album', post))
  expect(left.toSorted()).toEqual(name === '白 S' ? [2, 5, 5] : [2, 5])
  expect((await goods.counts('mall', listed))[name]).toBe(2)
  expect(await faultsInBooks(db)).toEqual([])
})

test('two sizes that change names with each other keep their pieces, and a name that is free stands for new ones', async () => {
  const { seller } = await people({ seller: {} })
  const goods = goodsOf(seller)
  const post = await goods.publish({ '红 S': 3, '红 M': 7 })
  const listed = await goods.list(post)
  const renamed = { '红 S': '红 M', '红 M': '红 S' }
  await goods.edit('album', post, { '红 M': 3, '红 S': 7 }, { renamed })
  expect(await goods.counts('mall', listed)).toEqual({ '红 S': 3, '红 M': 7 })
  await goods.edit('mall', listed, { '红 M': 7 })
  await goods.edit('mall', listed, { '红 M': 7, '红 S': 3 })
  expect(await goods.counts('mall', listed)).toEqual({ '红 S': 3, '红 M': 7 })
  expect(await goods.counts('album', post)).toEqual({ '红 M': 3, '红 S': 7 })

  // The sizes move up by one, and the smallest is new.
  const moved = { '红 M': '红 L', '红 S': '红 M' }
  await goods.edit('album', post, { '红 S': 1, '红 M': 7, '红 L': 3 }, { renamed: moved })
  expect(await goods.counts('album', post)).toEqual({ '红 S': 1, '红 M': 7, '红 L': 3 })
  expect(await goods.counts('mall', listed)).toEqual({ '红 S': 3, '红 M': 7 })

  // Without any of them the mall gets what the album calls so.
  await goods.edit('mall', listed, { '黑 S': 5 })
  await goods.edit('mall', listed, { '红 S': 0, '红 M': 0, '红 L': 0 })
  expect(await goods.counts('mall', listed)).toEqual({ '红 S': 1, '红 M': 7, '红 L': 3 })
})

test('pieces of an order that is closed come back, also where their size was taken off or listed anew', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: { canSpend: 9000 } })
  const goods = goodsOf(seller)
  const post = await goods.publish(five)
  const listed = await goods.list(post)
  const order = async (id: string) =>
    (await buyFrom(buyer, seller.id, 'mall', id, '红 S', 3)).orderId!
  const first = await order(listed)
  await goods.edit('mall', listed, { '黑 S': 5 })
  await closeOrder(seller, first)
  expect(await goods.counts('album', post)).toEqual(five)

  await goods.edit('mall', listed, { '黑 S': 5, '红 S': 5 })
  const second = await order(listed)
  await goods.delete(listed)
  const again = await goods.list(post)
  expect(again).not.toBe(listed)
  expect((await goods.counts('mall', again))['红 S']).toBe(2)
  await closeOrder(seller, second)
  expect((await goods.counts('mall', again))['红 S']).toBe(5)
  expect(await faultsInBooks(db)).toEqual([])
})

test('a post that comes to the mall or into a space again is sold there as it is now', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: {} })
  const goods = goodsOf(seller)
  const post = await goods.publish(five)
  const listed = await goods.list(post, 199)
  const red = and(eq(sku.productId, listed), eq(sku.color, '红'))
  await db.update(sku).set({ partnerPrice: 15_000 }).where(red)
  await goods.takeOff(listed)
  const changed = { ...five, '白 S': 2 }
  await goods.edit('album', post, changed, { content: '羊毛连衣裙', price: 299 })

  const spaces = [newId(), newId()]
  const about = { ownerId: seller.id, jurisdiction: '0', createTime: new Date() }
  await db.insert(space).values(spaces.map((id) => ({ ...about, id, name: id })))
  const copyInto = async (spaceAlbumId: string) => {
    const wish = { productIds: [post], spaceAlbumId }
    expect((await seller.postJson('/api/batchProductApi/batchCopy', wish)).msg).toBe('操作成功')
    const { data } = await buyer.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })
    const [{ content, priceList } = { content: '', priceList: [] }] = data.list
    return [content, priceList.at(-1)?.price]
  }
  expect(await copyInto(spaces[0]!)).toEqual(['羊毛连衣裙', '299'])
  await goods.edit('album', post, changed, { content: '羊绒连衣裙', price: 399 })
  expect(await copyInto(spaces[1]!)).toEqual(['羊绒连衣裙', '399'])

  expect(await goods.list(post, 359)).toBe(listed)
  const shop = { shopUserId: seller.id }
  const front = await buyer.get('/api/shoppingMall/doGetProductList', shop)
  expect(front.data.list).toMatchObject([{ content: '羊绒连衣裙', price: '359', tagPrice: '399' }])
  expect(await goods.counts('mall', listed)).toEqual(changed)
  // What was typed for partners on the mall stays.
  const sizes = await db.select().from(sku).where(eq(sku.productId, listed))
  expect(Object.fromEntries(sizes.map((size) => [size.color, size.partnerPrice]))).toEqual({
    红: 15_000,
    黑: null,
    白: null,
  })
})

test('a size that its seller takes off stays in the carts as gone, until it is taken out', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: {} })
  const goods = goodsOf(seller)
  const both = { '红 S': 5, '红 M': 5 }
  const post = await goods.publish(both)
  const listed = await goods.list(post)
  const onMall = await db.select().from(sku).where(eq(sku.productId, listed))
  const list = onMall.map(({ id: skuId }) => ({ productId: listed, skuId, num: 1 }))
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list })
  const inAlbum = ['S', 'M'].map((size) => ({ productId: post, color: '红', size, num: 1 }))
  await buyer.postJson('/api/shopCarApi/insertShopCar', { list: inAlbum })
  await goods.edit('album', post, { '红 M': 5 })
  await goods.edit('mall', listed, { '红 M': 5 })

  const carts = async () => {
    const mall = await buyer.get('/api/shoppingMall/doGetShopList')
    const album = await buyer.get('/api/shopCarApi/doGetMyShopCarList')
    return [mall.data.list, album.data.list].map((groups) =>
      groups
        .flatMap((group): { color: string; state: string }[] => group.list)
        .map(({ color, state }) => `${color} ${state}`)
        .toSorted(),
    )
  }
  expect(await carts()).toEqual([
    ['红 1', '红 S 0'],
    ['红 1', '红 S 0'],
  ])
  const gone = (productId: string) => ({ list: [{ productId, color: '红 S' }] })
  await buyer.postJson('/api/shoppingMall/deleteShopCar', gone(listed))
  await buyer.postJson('/api/shopCarApi/deleteShopCar', gone(post))
  expect(await carts()).toEqual([['红 1'], ['红 1']])
})

test('a size that is put back is for sale in the carts again, and lies where it lay', async () => {
  const { seller, buyer } = await people({ seller: {}, buyer: { canSpend: 9000 } })
  const goods = goodsOf(seller)
  const post = await goods.publish(five)
  const listed = await goods.list(post)
  const red = and(eq(sku.productId, listed), eq(sku.color, '红'))
  const [{ id: skuId } = { id: '' }] = await db.select().from(sku).where(red)
  await buyer.postJson('/api/shoppingMall/insertShopCar', {
    list: [{ productId: listed, skuId, num: 1 }],
  })
  await db.insert(warehouseStock).values({ warehouseId: '2', skuId, stock: 4 })
  const inCart = async () => {
    const { data } = await buyer.get('/api/shoppingMall/doGetShopList')
    return data.list.flatMap(({ list }) => list.map(({ color, state }) => `${color} ${state}`))
  }
  const place = () => db.select().from(warehouseStock).where(eq(warehouseStock.skuId, skuId))

  await goods.edit('mall', listed, { '红 N4': 5, '黑 S': 5 }, { renamed: { '红 S': '红 N4' } })
  await goods.edit('mall', listed, five, { renamed: { '红 N4': '红 S' } })
  await goods.edit('mall', listed, { '黑 S': 5 })
  expect(await inCart()).toEqual(['红 S 0'])
  await goods.edit('mall', listed, five)
  expect(await inCart()).toEqual(['红 1'])
  expect(await place()).toMatchObject([{ stock: 4 }])

  // What was sold meanwhile left nobody knows which place.
  await goods.edit('mall', listed, { '黑 S': 5 })
  await buyFrom(buyer, seller.id, 'album', post, '红 S', 3)
  await goods.give(listed, ['红'], ['S'])
  expect([await inCart(), await place()]).toEqual([['红 1'], []])
  expect((await goods.counts('mall', listed))['红 S']).toBe(2)
})

test('what a side sells by two names is counted once', async () => {
  const { seller } = await people({ seller: {} })
  const goods = goodsOf(seller)
  const post = await goods.publish(five)
  const listed = await goods.list(post)
  await goods.edit('album', post, { '红 N4': 5, '黑 S': 5 }, { renamed: { '红 S': '红 N4' } })
  await goods.edit('mall', listed, { ...five, '红 N4': 5 })
  await goods.edit('mall', listed, { '红 S': 4, '红 N4': 4, '黑 S': 5 })
  expect(await goods.counts('album', post)).toEqual({ '红 N4': 4, '黑 S': 5 })
  await goods.count('mall', listed, { '红 S': 9, '红 N4': 9 })
  expect(await goods.counts('album', post)).toEqual({ '红 N4': 9, '黑 S': 5 })
})

test('what was sold beyond the stock is no lack of a copy', async () => {
  const { seller, fan } = await people({ seller: {}, fan: { follows: ['seller'] } })
  const goods = goodsOf(seller)
  const post = await goods.publish(five)
  await goods.count('album', post, { '红 S': -2 })
  const copy = await goodsOf(fan).publish(await goods.counts('album', post))
  expect(await goodsOf(fan).counts('album', copy)).toEqual({ '红 S': 0, '黑 S': 5 })
})

test('a new size doesn’t take over what another one sells, though that was called so once', async () => {
  const { seller } = await people({ seller: {} })
  const goods = goodsOf(seller)
  const post = await goods.publish({ '红 36': 5 })
  await goods.edit('album', post, { '红 37': 5 }, { renamed: { '红 36': '红 37' } })
  const listed = await goods.list(post)
  await goods.edit('mall', listed, { '红 37': 5, '红 36': 7 })
  expect(await goods.counts('mall', listed)).toEqual({ '红 37': 5, '红 36': 7 })
  expect(await goods.counts('album', post)).toEqual({ '红 37': 5 })
})

test('what a company sells of a post is its own from the dismissal on', async () => {
  const head = { account: { sysLevel: '0' } }
  const { company, buyer } = await people({ company: head, buyer: { canSpend: 9000 } })
  const account = { sysLevel: '88', companyId: company.id, jumpShopId: company.id }
  const { staff } = await people({ staff: { account } })
  const goods = goodsOf(staff)
  const post = await goods.publish(five)
  await goods.list(post)
  const front = await buyer.get('/api/shoppingMall/doGetProductList', { shopUserId: company.id })
  const listed = front.data.list[0]!.shopProductId
  const order = await buyFrom(buyer, company.id, 'mall', listed, '红 S', 3)
  expect((await goods.counts('album', post))['红 S']).toBe(2)

  await company.post('/api/companyApi/deleteStaffUser', { staffId: staff.id })
  const inAlbum = await db.select().from(sku).where(eq(sku.productId, post))
  const { setStock } = await import('./stock')
  await setStock(
    db,
    staff.id,
    inAlbum.map(({ id }) => ({ id, skuStock: 0 })),
  )
  const onMall = goodsOf(company)
  expect(await onMall.counts('mall', listed)).toEqual({ '红 S': 2, '黑 S': 5 })
  await closeOrder(company, order.orderId!)
  expect(await onMall.counts('mall', listed)).toEqual(five)
  const left = await db.select().from(sku).where(eq(sku.productId, post))
  expect(left.map(({ stock }) => stock)).toEqual([0, 0])
  expect(await faultsInBooks(db)).toEqual([])
})

test('an older database opens with one count for both sides, the smaller one, and its seller is asked to count', async () => {
  const { seller, former, buyer } = await people({
    seller: {},
    former: {},
    buyer: { canSpend: 9000 },
  })
  const goods = goodsOf(seller)
  const post = await goods.publish({ '红 S': 5, '黑 S': 5, '白 S': 5 })
  const listed = await goods.list(post)
  const ordered = await buyFrom(buyer, seller.id, 'mall', listed, '白 S', 3)
  const left = await goods.publish(five)
  const ofCompany = await goods.list(left)
  const run = (texts: string[]) =>
    transaction(db, async (tx) => {
      for (const text of texts) await tx.execute(sql.raw(text))
    })
  await run([
    'drop table pieces, sku_pieces',
    'drop function called(sku), show_pieces',
    'alter table sku add twin_id text',
  ])

  const sizeOf = async (productId: string, color: string) =>
    (
      await db
        .select()
        .from(sku)
        .where(and(eq(sku.productId, productId), eq(sku.color, color)))
    )[0]!
  // 红 is a pair and has another name in the album, 黑 was put back on the mall as a size of its own.
  const pair = [await sizeOf(post, '红'), await sizeOf(listed, '红')] as const
  const [inAlbum, onFront] = pair.map(({ id }) => id)
  await run([
    `update sku set twin_id = '${onFront}', size = 'N4' where id = '${inAlbum}'`,
    `update sku set twin_id = '${inAlbum}' where id = '${onFront}'`,
  ])
  const back = await sizeOf(listed, '黑')
  await db.update(sku).set({ stock: 2 }).where(eq(sku.id, back.id))
  await db.insert(warehouseStock).values({ warehouseId: '1', skuId: back.id, stock: 4 })
  await db.update(postTable).set({ ownerId: former.id }).where(eq(postTable.id, left))

  // 白 was put back, too, while some of it is ordered.
  const white = await sizeOf(listed, '白')
  await db.update(sku).set({ id: newId() }).where(eq(sku.id, white.id))

  const migrations = readMigrationFiles({ migrationsFolder: 'server/db/migrations' })
  for (const { sql: texts } of migrations)
    if (texts.join().includes('join_pieces')) await run(texts)
  await transaction(db, emptyOldPlaces)
  expect(await goods.counts('album', post)).toEqual({ '红 N4': 5, '黑 S': 2, '白 S': 2 })
  await closeOrder(seller, ordered.orderId!)
  expect(await goods.counts('album', post)).toEqual({ '红 N4': 5, '黑 S': 2, '白 S': 5 })
  const [place] = await db.select().from(warehouseStock).where(eq(warehouseStock.skuId, back.id))
  expect(place!.stock).toBe(2)
  const toCount = and(eq(notice.userId, seller.id), eq(notice.title, '请盘点库存'))
  const asked = await db.select().from(notice).where(toCount)
  expect(asked.map(({ message }) => message)).toEqual([
    '“连衣裙”在相册和商城的库存不一致，现在按较少的出售，请盘点后修改：黑 S 相册5件、商城2件',
  ])
  await goods.edit('mall', listed, { '红 S': 3, '黑 S': 2, '白 S': 4 })
  expect(await goods.counts('album', post)).toEqual({ '红 N4': 3, '黑 S': 2, '白 S': 4 })

  await leaveStock(db, eq(sku.productId, left), 0)
  expect(await goods.counts('mall', ofCompany)).toEqual(five)
  expect(await faultsInBooks(db)).toEqual([])
})
