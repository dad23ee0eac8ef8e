import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { closeOrder, ordered, payFromWallet } from '../../../tests/trading'

const { people, moveClock } = await testServer()
const hour = 3600_000

test('a shop sees who has bought, when last and how much in all', async () => {
  const well = { balance: 5000, payPassword: true, address: true }
  const { shop, anna, ben } = await people({ shop: { products: 1 }, anna: well, ben: well })
  const list = async (queryType = 0) => {
    const path = '/api/shoppingMall/doGetTransactionClientList'
    const { data } = await shop.get(path, { queryType, limit: 20, offset: 1 })
    return [
      data.num,
      ...data.list.map((row) => [row.name, row.allOrderNum, row.allPrice, row.state]),
    ]
  }
  const paid = await ordered(anna, shop)
  await payFromWallet(anna, paid)
  await closeOrder(shop, await ordered(ben, shop))
  expect(await list()).toEqual([2, ['ben', 0, '0', '6'], ['anna', 1, '159', '2']])

  await moveClock(24 * hour)
  expect(await list(2)).toEqual([0])
  await Promise.all([ordered(anna, shop), ordered(anna, shop, 2)])
  expect(await list(2)).toEqual([1, ['anna', 1, '159', '1']])
  expect((await list())[0]).toBe(2)

  await closeOrder(shop, paid)
  expect(await list(2)).toEqual([1, ['anna', 0, '0', '1']])
})
