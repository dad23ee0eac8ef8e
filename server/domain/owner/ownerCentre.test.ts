import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { db, people, moveClock } = await testServer()
const { product, sku } = await import('../../db/schema')
const { newId } = await import('../../ids')
const { now } = await import('../../clock')

const figuresOf = async (person: Person) => {
  const { data } = await person.get('/api/shoppingMall/doGetUserInfo')
  return data!
}
const none = { all: '0', payNum: '0', deliverNum: '0', receivingNum: '0', saleAfterNum: '0' }

test('the owner centre counts an order for all who take part, and the income stays', async () => {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1 },
    partner: { partnerOf: ['supplier'], account: { shopType: '2' } },
    buyer: { canSpend: 1000 },
  })
  const [source] = supplier.products
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, source!.id))
  const productId = newId()
  await db.insert(product).values({
    id: productId,
    ownerId: partner.id,
    sourceUserId: supplier.id,
    sourceProductId: source!.id,
    createTime: now(),
  })
  const list = [{ skuId: source!.skus[0]!.id, num: 2 }]
  const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
  const { orderId } = made.data!
  const unpaid = { ...none, all: '1', payNum: '1' }
  expect((await figuresOf(buyer)).purchaseOrder).toEqual(unpaid)
  expect(await figuresOf(partner)).toMatchObject({
    distributionOrder: unpaid,
    salesOrder: none,
    incomeAll: '0',
  })

  const payment = { orderId, paymentMethod: '4', payPassword: '123456', remark: '' } as const
  await buyer.post('/api/mallOrderApi/orderPayment', payment)
  expect(await figuresOf(supplier)).toMatchObject({
    salesOrder: { ...none, all: '1', deliverNum: '1' },
    upcomingAmount: '240',
    accountBalance: '0',
    incomeDay: '240',
  })

  const parcel = { logisticsCode: 'shunfeng', logisticsCompany: '顺丰速运', logisticsNumber: 'SF1' }
  await supplier.post('/api/mallOrderApi/deliverGoodsOrder', { orderId, ...parcel })
  await buyer.post('/api/mallOrderApi/confirmReceipt', { orderId })
  await supplier.post('/api/mallOrderApi/sellerDeleteOrder', { orderId })
  await moveClock(32 * 24 * 3600_000)
  expect(await figuresOf(supplier)).toMatchObject({
    salesOrder: none,
    upcomingAmount: '0',
    accountBalance: '240',
    incomeAll: '240',
    incomeMon: '0',
    incomeDay: '0',
  })
  expect(await figuresOf(partner)).toMatchObject({ accountBalance: '78', incomeAll: '78' })
})
