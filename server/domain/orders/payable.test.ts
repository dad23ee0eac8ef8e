/*
 * Runs the shop's HTTP routes against a test server on which no payment provider is connected, so
 * a sale depends on the seller collecting the money or on money the buyer already has. One test
 * compares the trouble a product page announces with the answer to a real purchase; the other
 * follows an offline order from purchase to shipping. Both share one server and database, and each
 * creates its own people.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { buy, payFromWallet, ship } from '../../../tests/trading'

// No provider is connected, and none is played.
process.env.STAND_IN_PAYMENT = '0'
const { db, people } = await testServer()
const { product } = await import('../../db/schema')

/** The words that a product has for somebody before they buy it, and those that they hear when they try. */
async function tried(buyer: Person, shop: Person) {
  // Only the first product counts, so a caller picks the goods by what it puts there.
  const shopProductId = shop.products[0]!.id
  const path = '/api/shoppingMall/doGetProductDetail'
  const { payTrouble } = (await buyer.get(path, { shopProductId })).data
  const { msg } = await buy(buyer, shop)
  return [payTrouble, msg]
}

test('without a provider a shop sells what its owner collects, and says so of everything else', async () => {
  const offline = { shop: { offline: true }, products: 1 }
  const { switchedOn, other, partner, buyer, rich } = await people({
    switchedOn: offline,
    other: { products: 1 },
    partner: { ...offline, products: 0, partnerOf: ['switchedOn'], goodsMoney: 500 },
    buyer: { address: true },
    rich: { address: true, balance: 500 },
  })
  const [taken] = switchedOn.products
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: taken!.id })
  // The partner starts with no products, so the listing just added is the only row it owns.
  const [listed] = await db.select().from(product).where(eq(product.ownerId, partner.id))
  const resold = { ...partner, products: [{ ...taken!, id: listed!.id }] }

  const done = ['', '操作成功']
  const unopened = '本店暂未开通在线支付，请联系卖家购买'
  const supplied = '该商品由供货商发货，暂不支持在线支付，请联系卖家购买'
  expect(await tried(buyer, switchedOn)).toEqual(done)
  expect(await tried(buyer, other)).toEqual([unopened, unopened])
  // The partner's shop is offline too, but the supplier is not the seller, and that rules out
  // collecting.
  expect(await tried(buyer, resold)).toEqual([supplied, supplied])
  expect((await tried(other, other))[0]).toContain('顾客还不能下单')
  // From what somebody has here already.
  expect(await tried(rich, other)).toEqual(done)
  // Goods money of 500 is enough here: payTrouble only asks for a balance above zero.
  expect(await tried(partner, resold)).toEqual(done)
})

test('what is paid outside the app is ordered, collected and sent, with the buyer’s remark', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, shop: { offline: true } },
    buyer: { address: true, balance: 500, payPassword: true },
  })
  const { orderId } = (await buy(buyer, seller)).data!
  const { data } = await buyer.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
  expect(data.isOfflineOrder).toBe(true)
  // The password is checked before the order, so the buyer needs one to reach this refusal; the
  // balance of 500 doesn't help.
  expect((await payFromWallet(buyer, orderId)).msg).toBe('该订单请与店主线下付款')
  await buyer.post('/api/mallOrderApi/updateOrderRemark', { orderId, remark: '周五前要' })
  await seller.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
  expect((await ship(seller, orderId)).msg).toBe('操作成功')
  const sold = await seller.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
  expect(sold.data).toMatchObject({ orderStatus: '3', remark: '周五前要' })
  // The same call passed before shipping.
  const late = { orderId, remark: '改一下' }
  expect((await buyer.post('/api/mallOrderApi/updateOrderRemark', late)).msg).toBe('订单已发货')
})
