/*
 * Checks a shop's list of its customers through real orders: who is in it, how many orders count,
 * and what they come to after payments, closings and refunds. Expected sums build on one piece at
 * 159.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import type { Person } from '../../../tests/people'
import { askForMoney, closeOrder, ordered, payFromWallet } from '../../../tests/trading'

const { people, moveClock } = await testServer()
const hour = 3600_000

test('a shop sees who has bought, when last and how much in all', async () => {
  const well = { canSpend: 5000 }
  const { shop, anna, ben } = await people({ shop: { products: 1 }, anna: well, ben: well })
  // Puts the number of customers first and then one short row for each, so that one comparison
  // covers count, order and content.
  const list = async (queryType = 0) => {
    const path = '/api/shoppingMall/doGetTransactionClientList'
    const { data } = await shop.get(path, { queryType, limit: 20, offset: 1 })
    return [
      data.num,
      ...data.list.map((row) => [row.name, row.allOrderNum, row.allPrice, row.state]),
    ]
  }
  await payFromWallet(anna, await ordered(anna, shop))
  await closeOrder(shop, await ordered(ben, shop))
  expect(await list()).toEqual([2, ['ben', 0, '0', '6'], ['anna', 1, '159', '2']])

  // A day later the list for `queryType` 2 is empty. Two new unpaid orders bring anna back as one
  // row; her state changes, while her count and sum stay at what she has paid.
  await moveClock(24 * hour)
  expect(await list(2)).toEqual([0])
  await Promise.all([ordered(anna, shop), ordered(anna, shop, 2)])
  expect(await list(2)).toEqual([1, ['anna', 1, '159', '1']])
  expect((await list())[0]).toBe(2)
})

test('what was given back counts no more, nor does an order of which nothing is left', async () => {
  const well = { canSpend: 5000 }
  const { shop, anna } = await people({ shop: { products: 2 }, anna: well })
  const paid = async () => {
    const path = '/api/shoppingMall/doGetTransactionClientList'
    const { data } = await shop.get(path, { queryType: 0, limit: 20, offset: 1 })
    return data.list.map((row) => [row.allOrderNum, row.allPrice])
  }
  await payFromWallet(anna, await ordered(anna, shop))
  const [{ id: productId, skus }] = shop.products as [Person['products'][number]]
  // One piece each of two variants makes 318, which with the first order's 159 gives 477. The
  // refund takes off 159 and leaves 318 with both orders counted; closing the second order leaves
  // one order and 159.
  const list = skus.slice(0, 2).map(({ id: skuId }) => ({ skuId, num: 1 }))
  const { data } = await anna.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
  await payFromWallet(anna, data.orderId)
  expect(await paid()).toEqual([[2, '477']])
  const { id } = await askForMoney(anna, data.orderId)
  await shop.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId: id, type: '1' })
  expect(await paid()).toEqual([[2, '318']])
  await closeOrder(shop, data.orderId)
  expect(await paid()).toEqual([[1, '159']])
})
