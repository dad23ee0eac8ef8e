import { eq } from 'drizzle-orm'
import { describe, expect, test } from 'vitest'
import type { ShelfCode } from '@contract/rules/shelf'
import { testServer } from '../../../tests/server'
import { leaveStock } from '../../../tests/shelf'
import { ask, type Person } from '../../../tests/people'
import {
  category,
  companyLevel,
  priceApplication,
  product,
  productCategory,
  sku,
} from '../../db/schema'
import { now } from '../../clock'
import { newId } from '../../ids'

const { origin, people, db } = await testServer()
const { refreshListings } = await import('./listings')

const list = async (viewer: Person, shop: Person, filter = {}) => {
  const fields = { shopUserId: shop.id, ...filter }
  const reply = await viewer.get('/api/shoppingMall/doGetProductList', fields)
  expect(reply.msg).toBe('操作成功')
  return reply.data.list
}
const names = async (...asked: Parameters<typeof list>) =>
  (await list(...asked)).map((row) => row.productName)
const detail = (viewer: Person, id: string) =>
  viewer.get('/api/shoppingMall/doGetProductDetail', { shopProductId: id })
const shelve = (owner: Person, shopProId: string, state: ShelfCode) =>
  owner.post('/api/shoppingMall/updateProductState', { shopProId, state })
const sell = (partner: Person, shopProId: string) =>
  partner.post('/api/shoppingMall/addAgentProduct', { shopProId })

describe('the products of a shop', () => {
  test('stand pinned first, then newest, ten a page; what is off the shelf is gone', async () => {
    const { seller, buyer } = await people({ seller: { products: 12 }, buyer: {} })
    const [first, second, third] = seller.products
    await shelve(seller, second!.id, '2')
    await shelve(seller, first!.id, '2')
    await shelve(seller, third!.id, '0')
    const page = await names(buyer, seller)
    expect(page.slice(0, 3)).toEqual(['seller的商品1', 'seller的商品2', 'seller的商品12'])
    expect(page).toHaveLength(10)
    expect(await names(buyer, seller, { offset: 2 })).toEqual(['seller的商品4'])
    expect((await shelve(buyer, first!.id, '0')).msg).toBe('商品不存在或已被删除')
  })

  test('are found by text, size, stock, category and time', async () => {
    const { seller, buyer } = await people({ seller: { products: 4 }, buyer: {} })
    const [odd, big, sold, old] = seller.products
    const change = (id: string, values: Partial<typeof product.$inferInsert>) =>
      db.update(product).set(values).where(eq(product.id, id))
    await change(odd!.id, { name: '100%_棉' })
    await change(old!.id, { createTime: new Date(+now() - 8 * 24 * 3600_000), code: 'AB-7' })
    await db.update(sku).set({ size: '大码' }).where(eq(sku.id, big!.skus[0]!.id))
    await leaveStock(db, eq(sku.productId, sold!.id), 0)
    const groupId = newId()
    const categoryId = newId()
    const labelName = 'T恤,裤子 50%#1'
    await db.insert(category).values([
      { id: groupId, userId: seller.id, name: '春', sorting: 1 },
      { id: categoryId, userId: seller.id, parentId: groupId, name: labelName, sorting: 1 },
    ])
    await db.insert(productCategory).values({ productId: odd!.id, categoryId })
    await refreshListings(db, seller.products)

    const searched = (queryName: string) => names(buyer, seller, { queryName })
    for (const query of ['0%_', '棉', '棉 100', ' 商品1  %_ '])
      expect(await searched(query)).toEqual(['100%_棉'])
    for (const query of ['0%-', '棉100', '棉 商品2', '\\', '棉 衣'])
      expect(await searched(query)).toEqual([])
    expect(await searched('ab-7')).toEqual([old!.name])
    expect(await searched('卖家 商品')).toEqual([])
    expect(await searched('商品 seller')).toHaveLength(4)
    expect(await names(buyer, seller, { sizeName: '大码' })).toEqual([big!.name])
    expect(await names(buyer, seller, { isStock: true })).not.toContain(sold!.name)
    expect(await names(buyer, seller, { isTop: true })).not.toContain(old!.name)
    expect(await names(buyer, seller, { labelName })).toEqual(['100%_棉'])
    expect(await names(buyer, seller, { twoLabelId: categoryId })).toEqual(['100%_棉'])
  })

  test('of several categories are found by these, though a name holds commas', async () => {
    const { seller, buyer } = await people({ seller: { products: 3 }, buyer: {} })
    const group = { userId: seller.id, id: newId(), name: '季节', sorting: 1 }
    const labels = ['春', '夏', '春,夏'].map((name, at) => {
      return { ...group, id: newId(), parentId: group.id, name, sorting: at }
    })
    await db.insert(category).values([group, ...labels])
    const places = labels.map(({ id }, at) => ({
      categoryId: id,
      productId: seller.products[at]!.id,
    }))
    await db.insert(productCategory).values(places)
    await refreshListings(db, seller.products)
    const chosen = { labelName: '春,夏', labelIds: [labels[0]!.id, labels[1]!.id] }
    expect(await names(buyer, seller, chosen)).toEqual(['seller的商品2', 'seller的商品1'])
    expect(await names(buyer, seller, { labelName: '春,夏' })).toEqual(['seller的商品3'])
  })

  test('go out to everybody only where everybody may see them', async () => {
    const { seller, fan } = await people({ seller: { products: 4 }, fan: { follows: ['seller'] } })
    const [shown, own, forFan, notForFan] = seller.products.map(({ id }) => id)
    const audiences = [
      [own, 1, []],
      [forFan, 2, [fan.id]],
      [notForFan, 3, [fan.id]],
    ] as const
    for (const [id, jurisdiction, peopleList] of audiences) {
      const wish = { productIdList: id!, jurisdiction, peopleList: [...peopleList] }
      await seller.post('/api/batchProductApi/batchUpdateProductJurisdiction', wish)
    }
    expect(
      [await list(seller, seller), await list(fan, seller)].map(({ length }) => length),
    ).toEqual([4, 2])
    const mayShare = async (who: Person, id?: string) => (await detail(who, id!)).data.mayShare
    expect(await Promise.all([shown, forFan].map((id) => mayShare(fan, id)))).toEqual([true, false])
    expect(await mayShare(seller, forFan)).toBe(true)
    for (const sharer of [seller, fan]) {
      const goods = await list(sharer, seller, { forEverybody: true })
      expect(goods.map((row) => row.shopProductId)).toEqual([shown])
    }
    // Who signs out sees no more than before.
    const front = { kind: 'front', id: seller.id }
    const { goods } = (await ask(origin, 'GET', '/api/shareApi/doGetShared', front)).data
    expect(goods.map((one: { id: string }) => one.id)).toEqual([shown])
  })

  test('of a company are what its staff list and change', async () => {
    const { head, other } = await people({
      head: { products: 1, account: { sysLevel: '0' } },
      other: {},
    })
    const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: head.id } } })
    expect(await names(other, staff)).toEqual(['head的商品1'])
    expect((await shelve(staff, head.products[0]!.id, '2')).code).toBe('0000000')
    expect((await shelve(other, head.products[0]!.id, '0')).msg).toBe('商品不存在或已被删除')
  })
})

describe('a hidden price', () => {
  test('reaches only the owner and those who were let in', async () => {
    const { head, buyer, guest } = await people({
      head: { products: 1, account: { sysLevel: '0' } },
      buyer: {},
      guest: {},
    })
    const id = head.products[0]!.id
    await db.update(product).set({ hide: true }).where(eq(product.id, id))
    await db.insert(priceApplication).values({
      id: newId(),
      companyId: head.id,
      userId: guest.id,
      name: 'guest',
      phone: guest.phone,
      address: '',
      message: '',
      state: 'granted',
      levelCode: '2.1',
      createTime: now(),
    })
    await db.insert(companyLevel).values({
      companyId: head.id,
      side: 'customers',
      levelCode: '2.1',
      name: '老客',
      discount: '7',
    })

    const [row] = await list(buyer, head)
    const { data } = await detail(buyer, id)
    expect(row!.isHide).toBe('1')
    expect(JSON.stringify([row, data])).not.toMatch(/\b(159|199)\b/)
    expect((await list(head, head))[0]).toMatchObject({ isHide: '0', price: '159', lowerPrice: '' })
    expect((await detail(head, id)).data.price).toBe('159')
    expect((await list(guest, head))[0]).toMatchObject({ isHide: '0', lowerPrice: '139' })
    expect((await detail(guest, id)).data.list[0]!.sizeList[0]!.price).toBe('139')

    // Nor is it told before a sign-in.
    const link = { kind: 'goods', id }
    const preview = async () => (await ask(origin, 'GET', '/api/shareApi/doGetShared', link)).data
    expect((await preview()).goods[0]).toMatchObject({ name: head.products[0]!.name, price: '' })
    await db.update(product).set({ jurisdiction: '1' }).where(eq(product.id, id))
    expect(await preview()).toBeNull()
  })
})

describe('a partner', () => {
  test('sells a supplier’s product once, with its prices and stock of now', async () => {
    const { supplier, partner, buyer } = await people({
      supplier: { products: 1 },
      partner: { account: { shopType: '2' }, partnerOf: ['supplier'] },
      buyer: {},
    })
    const { id, skus } = supplier.products[0]!
    expect((await sell(buyer, id)).msg).toBe('您还不是合伙人')
    const twice = await Promise.all([sell(partner, id), sell(partner, id)])
    expect(twice.map((reply) => reply.data.status).toSorted()).toEqual(['1', '2'])

    await db
      .update(product)
      .set({ marketPrice: 12000, partnerPrice: 9000 })
      .where(eq(product.id, id))
    await leaveStock(db, eq(sku.id, skus[0]!.id), 1)
    const [row] = await list(buyer, partner)
    expect(row).toMatchObject({ name: 'supplier', sourceUserId: supplier.id, price: '120' })
    expect((await list(partner, supplier))[0]).toMatchObject({ commission: '30', isSync: '1' })
    const { data } = await detail(buyer, row!.shopProductId)
    expect(data).toMatchObject({ productUserId: partner.id, sourceUserId: supplier.id })
    expect(data.list[0]!.sizeList[0]!.skuStock).toBe('1')

    const counted = async () =>
      (await buyer.post('/api/shoppingMall/doGetShopNewTop', { userId: partner.id })).data.all
    expect(await counted()).toBe(1)
    await shelve(supplier, id, '0')
    expect(await list(buyer, partner)).toEqual([])
    expect(await counted()).toBe(0)
    const mark = { productId: row!.shopProductId, type: '1' } as const
    expect((await buyer.post('/api/shoppingMall/collection', mark)).msg).toBe('商品已下架')
  })

  test('of a company copies its products once, as the own from then on', async () => {
    const { head, other } = await people({
      head: { products: 1, account: { sysLevel: '0' } },
      other: {},
    })
    const { store } = await people({
      store: { account: { sysLevel: '1.1', companyId: head.id, jumpShopId: head.id } },
    })
    const copy = (who: Person) =>
      who.post('/api/shoppingMall/copyProductToShop', {
        productId: head.products[0]!.id,
      })
    const { id, skus } = head.products[0]!
    await db.update(product).set({ hide: true }).where(eq(product.id, id))
    await db.update(sku).set({ color: '墨绿', stock: -2 }).where(eq(sku.id, skus[0]!.id))
    expect((await copy(other)).msg).toBe('只能同步所属公司的商品')
    await copy(store)
    expect((await copy(store)).code).toBe('0000000')
    const own = await list(store, store)
    expect(own).toHaveLength(1)
    // What is sold out there is sold out here too, and the store can't let anybody see a hidden price.
    const { data: copied } = await detail(other, own[0]!.shopProductId)
    expect([copied.price, copied.list.length]).toEqual(['159', 3])
    expect(copied.list.flatMap(({ sizeList }) => sizeList[0]!.skuStock)).toContain('0')
    const { data } = await store.get('/api/labelApi/doGetColorAndSize')
    expect(data.colorList.map(({ color }) => color)).toContain('墨绿')
    expect(await list(store, head, { notSyncUserId: store.id })).toEqual([])
  })

  test('copies another seller’s special offer without what is that seller’s own business', async () => {
    const { anna, ben } = await people({ anna: { products: 1 }, ben: {} })
    const { id } = anna.products[0]!
    const own = { costPrice: 4000, partnerPrice: 6000, remarks: '底价40' }
    await db
      .update(product)
      .set({ ...own, priceType: '2' })
      .where(eq(product.id, id))
    await db.update(sku).set({ partnerPrice: 6000 }).where(eq(sku.productId, id))
    await refreshListings(db, [{ id }])
    const copied = await ben.post('/api/shoppingMall/copyProductToShop', { productId: id })
    expect(copied.msg).toBe('操作成功')
    const [copy] = await db.select().from(product).where(eq(product.ownerId, ben.id))
    expect(copy).toMatchObject({ costPrice: null, partnerPrice: null, remarks: '' })
    const sizes = await db.select().from(sku).where(eq(sku.productId, copy!.id))
    expect(sizes.map(({ partnerPrice }) => partnerPrice)).toEqual([null, null, null, null])
  })

  test('that belongs to a company sells for it without asking', async () => {
    const { head, other } = await people({ head: { products: 2 }, other: { products: 1 } })
    const company = { companyId: head.id, jumpShopId: head.id }
    const { store } = await people({ store: { account: { shopType: '2', ...company } } })
    const take = (shop: Person) => {
      const fields = { shopUserId: shop.id, list: shop.products.map(({ id }) => id) }
      return store.postJson('/api/shoppingMall/batchAddAgentProduct', fields)
    }
    expect((await take(other)).msg).toBe('您还不是该店铺的合伙人')
    expect((await take(head)).msg).toBe('操作成功')
    expect(await names(other, store)).toEqual(['head的商品2', 'head的商品1'])
  })
})
