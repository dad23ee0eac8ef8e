import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { byHand } from '@contract/rules/tracking'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, ordered, payFromWallet, receive } from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { notice, shopOrder, sku } = await import('../../db/schema')
const { balanceOf } = await import('../wallet/wallet')

const day = 24 * 3600_000
const rich = { canSpend: 1000 }
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

/** A piece of 159 that is paid, and taken along as its seller says. */
async function taken(buyer: Person, seller: Person) {
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  await handOver(seller, orderId)
  return orderId
}
async function handOver(seller: Person, orderId: string) {
  const label = { logisticsCode: byHand.logisticsCode, logisticsCompany: byHand.name }
  const sent = { orderId, ...label, logisticsNumber: '' }
  expect((await seller.post('/api/mallOrderApi/deliverGoodsOrder', sent)).msg).toBe('操作成功')
}
const statesOf = async (orderIds: string[]) => {
  const rows = await db.select().from(shopOrder)
  return orderIds.map((id) => rows.find((row) => row.id === id)!.status)
}

test('what changed hands is received by its buyer, or by silence; who got nothing has the money back', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const [confirmed, silent, denied] = [
    await taken(buyer, seller),
    await taken(buyer, seller),
    await taken(buyer, seller),
  ]
  const told = await db.select().from(notice).where(eq(notice.orderId, silent))
  expect(told.map(({ title }) => title)).toContain(
    '商家已当面交付商品，请确认收货；如未收到，可申请退款',
  )
  expect((await receive(buyer, confirmed)).code).toBe('0000000')
  await askForMoney(buyer, denied)
  await moveClock(2.1 * day)
  expect(await statesOf([confirmed, silent, denied])).toEqual(['done', 'shipped', 'closed'])
  await moveClock(13 * day)
  expect(await statesOf([silent])).toEqual(['done'])
  const sizes = await db.select().from(sku).where(eq(sku.id, seller.products[0]!.skus[0]!.id))
  expect([sizes[0]!.stock, await balanceOf(db, seller.id)]).toEqual([3, 31800])
})

test('who denies one of two things, however late, has the money for none before the seller could answer', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { id: productId, skus } = seller.products[0]!
  const list = skus.slice(0, 2).map(({ id: skuId }) => ({ skuId, num: 1 }))
  const { data } = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
  await payFromWallet(buyer, data.orderId)
  await moveClock(29 * day)
  await handOver(seller, data.orderId)
  await moveClock(2 * day)
  const { id: afterSaleId } = await askForMoney(buyer, data.orderId)
  await moveClock(day)
  expect(await balanceOf(db, buyer.id)).toBe(100000 - 31800)
  const no = { afterSaleId, type: '2', examineRemark: '已当面交付' } as const
  expect((await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', no)).msg).toBe(
    '操作成功',
  )
  await handOver(seller, data.orderId)
  await moveClock(15.1 * day)
  expect(await balanceOf(db, seller.id)).toBe(31800)
})
