import { expect, test } from 'vitest'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people } = await testServer()

const orderOf = async (seller: Person, queryKey = '') => {
  const path = '/api/shopProductApi/doGetPopularityProductList'
  return (await seller.get(path, { queryKey })).data.order
}
const save = (seller: Person, list: string[]) =>
  seller.postJson('/api/shopProductApi/updatePopularityProductSorting', { list })

test('what a search found is put in order among its own places, and others see the same', async () => {
  const { seller, buyer } = await people({ seller: { products: 14 }, buyer: {} })
  const before = await orderOf(seller)
  expect(before).toHaveLength(14)
  // 1 and 10 to 14.
  const found = await orderOf(seller, '商品1')
  expect(found).toHaveLength(6)
  await save(seller, found.toReversed())
  const after = await orderOf(seller)
  expect(await orderOf(seller, '商品1')).toEqual(found.toReversed())
  const others = (ids: string[]) => ids.map((id) => (found.includes(id) ? '' : id))
  expect(others(after)).toEqual(others(before))

  const list = async (sorting: 'asc' | 'desc') => {
    const fields = { shopUserId: seller.id, sorting, limit: 20 }
    const { data } = await buyer.get('/api/shoppingMall/doGetProductList', fields)
    return data.list.map(({ shopProductId }) => shopProductId)
  }
  expect(await list('asc')).toEqual(after)
  expect(await list('desc')).toEqual(after.toReversed())
})

test('only the own products are ranked, and only their cards are told', async () => {
  const { seller, other } = await people({ seller: { products: 2 }, other: { products: 3 } })
  const before = await orderOf(other)
  await save(seller, before.toReversed())
  expect(await orderOf(other)).toEqual(before)
  const path = '/api/shopProductApi/doGetPopularityProductList'
  const { data } = await seller.get(path, { ids: before.join() })
  expect(data.list).toEqual([])
})
