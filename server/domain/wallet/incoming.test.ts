/*
 * Tests money that comes in, against a real test server and its database: a top-up that is booked
 * several times, and the seller's list of payments that are still held. Amounts go in and out
 * through the API as text in yuan, while the wallet is checked in cents.
 */
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import { ordered, payFromWallet, receive, ship } from '../../../tests/trading'

const { people, db } = await testServer()
/**
 * Static imports would run before `testServer` has finished, so these modules are loaded
 * afterwards.
 */
const { bookPayment } = await import('./payments')
const { transaction } = await import('../../db/transaction')
const { balanceOf } = await import('./wallet')

test('what somebody pays in is there once, however often the provider says so', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  const ask = (amount: string) =>
    anna.post('/api/moneyApi/balanceRecharge', { paymentMethod: '1', amount, openId: '' })
  expect((await ask('0.00')).msg).toBe('请输入充值金额')
  const order = (await ask('50.00')).data.alipay!
  const paid = async (who: typeof anna) =>
    (await who.get('/api/moneyApi/doGetBalanceRechargeState', { order })).data.payState
  expect(await paid(anna)).toBe('0')
  // Three bookings of the same key run at once, each in its own transaction. 50.00 must give 5000
  // cents and not 15000, and ben, who asks for anna's order, still reads '0'.
  await Promise.all([1, 2, 3].map(() => transaction(db, (tx) => bookPayment(tx, order))))
  expect([await paid(anna), await paid(ben)]).toEqual(['1', '0'])
  expect(await balanceOf(db, anna.id)).toBe(5000)
  expect(await faultsInBooks(db)).toEqual([])
})

test('money on its way is listed until the buyer has the goods, and adds up to the total', async () => {
  const { seller, buyer } = await people({
    seller: { products: 2 },
    buyer: { canSpend: 2000 },
  })
  const orders = [await ordered(buyer, seller), await ordered(buyer, seller, 2)]
  for (const id of orders) await payFromWallet(buyer, id)
  const listed = async () =>
    (await seller.get('/api/moneyApi/doGetIncomingRecordList', { limit: 10, offset: 1 })).data.list
  const total = async () =>
    Number((await seller.get('/api/userInfoApi/doGetMyInfo')).data.upcomingAmount)
  const rows = await listed()
  expect(rows.map(({ orderId, num, name }) => [orderId, num, name])).toEqual([
    [orders[1], 2, 'buyer'],
    [orders[0], 1, 'buyer'],
  ])
  // The list and the total come from different endpoints, so this notices if they stop counting
  // the same shares.
  expect(rows.reduce((sum, { price }) => sum + Number(price), 0)).toBe(await total())
  await ship(seller, orders[0]!)
  await receive(buyer, orders[0]!)
  expect((await listed()).map(({ orderId }) => orderId)).toEqual([orders[1]])
})
