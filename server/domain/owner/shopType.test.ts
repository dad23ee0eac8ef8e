import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { ordered, payFromWallet, receive, ship } from '../../../tests/trading'

const { people } = await testServer()

test('a shop changes its type once its orders are over, and its goods go', async () => {
  const { shop, buyer, head } = await people({
    shop: { products: 2 },
    buyer: { balance: 500, payPassword: true, address: true },
    head: { account: { sysLevel: '0' } },
  })
  const become = (shopType: '1' | '2') =>
    shop.post('/api/shoppingMall/shopTypeSwitch', { shopType })
  const shelf = async () => {
    const list = await shop.get('/api/shoppingMall/doGetProductList', { shopUserId: shop.id })
    return list.data.list.length
  }
  const orderId = await ordered(buyer, shop)
  await payFromWallet(buyer, orderId)
  expect((await become('2')).data.state).toBe(1)
  expect(await shelf()).toBe(2)
  await ship(shop, orderId)
  await receive(buyer, orderId)
  expect((await become('2')).data.state).toBe(0)
  expect(await shelf()).toBe(0)
  const { data } = await shop.get('/api/shoppingMall/doGetUserInfo')
  expect(data.meShopType).toBe('2')
  expect((await become('1')).data.state).toBe(0)
  const company = await head.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2' })
  expect(company.msg).toBe('您当前的身份不能切换')
})
