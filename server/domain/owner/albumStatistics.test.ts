import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

const { people, db, moveClock } = await testServer()
const day = 24 * 3600_000

async function buy(who: Person, seller: Person, num: number, paymentMethod: '0' | '4') {
  const goods = { sellerId: seller.id, productId: seller.posts[0]!.id, color: '红' }
  await who.postJson('/api/shopCarApi/insertShopCar', { list: [{ ...goods, size: 'M', num }] })
  const { list } = (
    await who.get('/api/userInfoApi/doGetReceivingList', { userId: who.id, type: '1' })
  ).data
  const wish = { receivingId: list[0]!.id, remark: '', payPassword: '123456', paymentMethod }
  const reply = await who.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
    ...wish,
    list: [goods],
  })
  expect(reply.code).toBe('0000000')
}

test('an album’s figures of a period: days, clients, and what came on its shelf', async () => {
  const well = { canSpend: 5000 }
  const { seller, anna, ben } = await people({
    seller: {
      posts: 2,
      stock: 50,
      products: 1,
    },
    anna: well,
    ben: well,
  })
  const { timeText, now } = await import('../../clock')
  const period = (from: number, to = from) => ({
    startTime: `${timeText(new Date(+now() + from * day)).slice(0, 10)} 00:00:00`,
    endTime: `${timeText(new Date(+now() + to * day)).slice(0, 10)} 23:59:59`,
    limit: 10,
    offset: 1,
  })
  const clients = async (from: number, to?: number) =>
    (await seller.get('/api/shopDataApi/doGetAlbumTransactionClientList', period(from, to))).data
      .list
  await buy(anna, seller, 2, '4')
  await buy(ben, seller, 1, '0')
  await moveClock(2 * day)
  await buy(anna, seller, 3, '4')

  const { data } = await seller.get('/api/shopDataApi/doGetOrderData', period(-7, 0))
  expect(data.list.map(({ orderNum, goodsNum }) => [orderNum, goodsNum])).toEqual([
    [1, 3],
    [2, 2],
  ])
  expect(data).toMatchObject({ orderNum: 3, goodsNum: 5 })
  const home = await seller.get('/api/orderApi/jumpCreateOrderHome')
  expect(data.list[0]!.price).toBe(home.data.day)

  expect(await clients(-7, 0)).toMatchObject([
    { name: 'anna', fromLastDate: 0, allOrderNum: 2, state: '2' },
    { name: 'ben', fromLastDate: 2, allOrderNum: 0, state: '1' },
  ])
  expect((await clients(0)).map(({ name }) => name)).toEqual(['anna'])
  // Anna has come again since.
  expect((await clients(-2)).map(({ name }) => name)).toEqual(['anna', 'ben'])
  const front = { queryType: 0, limit: 20, offset: 1 }
  const onFront = await seller.get('/api/shoppingMall/doGetTransactionClientList', front)
  expect(onFront.data).toEqual({ list: [], num: 0 })

  // Refunded goods are no sale any more, for the day and for the client.
  const sales = await seller.get('/api/orderApi/doGetMySalesOrderList', { limit: 1, offset: 1 })
  await seller.post('/api/orderApi/orderRefund', { orderId: sales.data.list[0]!.orderId })
  const [client] = await clients(0)
  const sold = (await seller.get('/api/shopDataApi/doGetOrderData', period(-7, 0))).data
  expect(client).toMatchObject({ allOrderNum: 1, allPrice: sold.price, state: '7' })

  const shelf = async (type: '0' | '1', from: number, to?: number) => {
    const reply = await seller.get('/api/shopDataApi/doGetProductUp', { ...period(from, to), type })
    return [reply.data.up, reply.data.lower, reply.data.list.map(({ id }) => id)]
  }
  const [first, second] = seller.posts.map(({ id }) => id)
  expect(await shelf('1', -7, 0)).toEqual([2, 0, [second, first]])
  await seller.post('/api/productAlbumApi/updateAlbumState', { id: first!, state: '0' })
  expect(await shelf('0', 0)).toEqual([0, 1, [first]])
  await seller.post('/api/productAlbumApi/updateAlbumState', { id: first!, state: '1' })
  expect(await shelf('1', 0)).toEqual([1, 0, [first]])
  expect(await faultsInBooks(db)).toEqual([])
})
