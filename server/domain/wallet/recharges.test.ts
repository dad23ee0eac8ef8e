/*
 * Tests what customers pay in at a shop: taking its offer, spending the money on orders, getting
 * it back, and what shop and partner read about it. All tests share one server and database, and
 * each makes its own people. Pay type 4 takes the money from the wallet at once, while type 2 only
 * starts a payment, which the test then books itself by the key it was given. Requests speak in
 * yuan and `balanceOf` in cents. Where money has moved in several steps, the books are checked as
 * well.
 */
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import { closeOrder, ordered } from '../../../tests/trading'

const { people, db } = await testServer()
const { balanceOf } = await import('./wallet')
const { staffMember } = await import('../../db/schema')
const { collectOutside } = await import('./ahead')
const { bookPayment } = await import('./payments')
const { transaction } = await import('../../db/transaction')

test('a customer takes the offer of a shop, once, and both see it', async () => {
  const { shop, member } = await people({
    shop: {},
    member: { balance: 150, payPassword: true },
  })
  const offer = { rechargePrice: 100, givePrice: 10 }
  const wish = { ...offer, shopId: shop.id, payType: '4', payPassword: '123456' } as const
  // The request id stays `one` unless a call changes it, so plain repeats count as the same wish.
  const pay = (changed = {}) =>
    member.post('/api/storedValueApi/submitOrder', { ...wish, requestId: 'one', ...changed })
  expect((await pay()).msg).toBe('该店铺暂无充值活动')
  const open = { ...offer, openRecharge: 1 }
  await shop.post('/api/storedValueApi/updateShopStoredValueDetail', open)
  expect((await pay({ givePrice: 1000 })).msg).toBe('充值活动已变化，请返回后重新确认')
  expect((await pay()).code).toBe('0000000')
  // The repeat is answered like the first but takes nothing. Of 150 only 50 are left after one
  // payment, which is why a new request id is refused next.
  expect((await pay()).code).toBe('0000000')
  expect((await pay({ requestId: 'two' })).msg).toBe('余额不足')

  const started = await pay({ requestId: 'three', payType: '2' })
  const paid = { payId: started.data.payId }
  const state = async () =>
    (await member.get('/api/storedValueApi/doGetRechargeState', paid)).data.payState
  expect(await state()).toBe('0')
  // Booked twice on purpose, as a provider may report a payment more than once. The second time
  // must change nothing: the shop's list below shows 200 from two payments, not 300.
  for (let n = 0; n < 2; n++) await transaction(db, (tx) => bookPayment(tx, started.data.wxpay!))
  expect(await state()).toBe('1')

  const members = await shop.get('/api/storedValueApi/doGetShopMemberStoredValueList')
  expect(members.data.total).toBe(1)
  expect(members.data.list[0]).toMatchObject({
    memberName: 'member',
    storedValuePrice: '200.00',
    givePrice: '20.00',
    usedBalance: '0.00',
    surplusBalance: '200.00',
    surplusGive: '20.00',
    staffName: '',
  })
  const money = await shop.get('/api/storedValueApi/doGetMyInfoMoney', { source: '1' })
  expect(money.data.storedValue).toBe('200')
  expect(await faultsInBooks(db)).toEqual([])
})

test('a shop can’t turn to payments outside the app while customers keep money there', async () => {
  const { used, fresh, member } = await people({
    used: {},
    fresh: {},
    member: { balance: 100, payPassword: true },
  })
  const offer = { rechargePrice: 100, givePrice: 10 }
  const pay = async (shop: typeof used, payType: '2' | '4') => {
    const open = { ...offer, openRecharge: 1 }
    await shop.post('/api/storedValueApi/updateShopStoredValueDetail', open)
    const wish = { ...offer, shopId: shop.id, payType, payPassword: '123456' }
    return (await member.post('/api/storedValueApi/submitOrder', wish)).data
  }
  await pay(used, '4')
  // The wallet payment has left 100 of stored value at this shop, and that alone must block the
  // change.
  await expect(collectOutside(db, used.id, true)).rejects.toThrow('还有储值没有用完')
  // A payment that is on its way goes back.
  const { payId, wxpay } = await pay(fresh, '2')
  // A payment that was merely started does not block the change. When it is booked afterwards it
  // must not become stored value, so its state stays 0 and the books still balance.
  await collectOutside(db, fresh.id, true)
  await transaction(db, (tx) => bookPayment(tx, wxpay!))
  const { data } = await member.get('/api/storedValueApi/doGetRechargeState', { payId })
  expect(data.payState).toBe('0')
  expect(await faultsInBooks(db)).toEqual([])
})

test('paying in at two shops side by side counts at both', async () => {
  const { one, other, member } = await people({ one: {}, other: {}, member: {} })
  const offer = { rechargePrice: 100, givePrice: 10 }
  // Both payments are started before either is booked. Booking one gives up the other tries at the
  // same wish, and a second paid try is refunded, so the test would fail if two shops shared a
  // wish.
  const begun = []
  for (const shop of [one, other]) {
    const open = { ...offer, openRecharge: 1 }
    await shop.post('/api/storedValueApi/updateShopStoredValueDetail', open)
    const wish = { ...offer, shopId: shop.id, payType: '2', payPassword: '' } as const
    begun.push((await member.post('/api/storedValueApi/submitOrder', wish)).data)
  }
  for (const { wxpay } of begun) await transaction(db, (tx) => bookPayment(tx, wxpay!))
  for (const shop of [one, other]) {
    const { data } = await shop.get('/api/storedValueApi/doGetShopMemberStoredValueList')
    expect(data.list).toMatchObject([{ surplusBalance: '100.00' }])
  }
})

test('a shop reads who of its staff brought a customer, also once they have left', async () => {
  const { shop, member } = await people({ shop: {}, member: { balance: 100, payPassword: true } })
  const { staff } = await people({ staff: { account: { sysLevel: '88', companyId: shop.id } } })
  const offer = { rechargePrice: 100, givePrice: 10 }
  await shop.post('/api/storedValueApi/updateShopStoredValueDetail', { ...offer, openRecharge: 1 })
  // The customer pays at the staff member's id, yet the money has to show up in the list of the
  // shop.
  const wish = { ...offer, shopId: staff.id, payType: '4', payPassword: '123456' } as const
  await member.post('/api/storedValueApi/submitOrder', wish)
  const row = { userId: staff.id, companyId: shop.id, createTime: new Date() }
  // The row is added only after the payment, already as `left`, and its name differs from the
  // account's. So the list must look the name up here and must not skip people who have left.
  await db.insert(staffMember).values({ ...row, name: '小雅', state: 'left' })
  const { data } = await shop.get('/api/storedValueApi/doGetShopMemberStoredValueList')
  expect(data.list[0]).toMatchObject({ memberName: 'member', staffName: '小雅' })
})

test('a partner and the supplier read the same goods money', async () => {
  const { shop, partner } = await people({
    shop: {},
    partner: { partnerOf: ['shop'], goodsMoney: 50 },
  })
  const { data } = await shop.get('/api/storedValueApi/doGetMyDistributorList')
  expect(data.list[0]).toMatchObject({ userName: 'partner', price: '50.00', surplusPrice: '50.00' })
  const all = { startTime: '2021-01-01 00:00:00', endTime: '2099-01-01 23:59:59' }
  const path = '/api/shoppingMall/doGetPaymentGoodsRecordList'
  const records = await partner.post(path, { ...all, moneyType: '2' })
  expect(records.data.list.map(({ priceStr }) => priceStr)).toEqual(['+50.00'])
  const { id } = records.data.list[0]!
  const detail = await partner.post('/api/shoppingMall/doGetPaymentGoodsRecordDetail', { id })
  expect(detail.data).toMatchObject({ shopName: 'shop', category: 201 })
  // The record belongs to the partner's side. The supplier, though part of the same dealings, gets
  // the answer for a record that doesn't exist.
  const other = await shop.post('/api/shoppingMall/doGetPaymentGoodsRecordDetail', { id })
  expect(other.msg).toBe('记录不存在')
})

test('what was paid in pays orders of that shop, with the wallet’s help, and comes back with a refund', async () => {
  const { shop, other, member } = await people({
    shop: { products: 1 },
    other: { products: 1 },
    member: { canSpend: 900 },
  })
  const offer = { rechargePrice: 100, givePrice: 60 }
  await shop.post('/api/storedValueApi/updateShopStoredValueDetail', { ...offer, openRecharge: 1 })
  const paidIn = { ...offer, shopId: shop.id, payType: '4', payPassword: '123456' } as const
  // Paying in leaves 80000 of the 90000 cents in the wallet and gives 160 to spend at this shop,
  // 100 paid and 60 on top.
  await member.post('/api/storedValueApi/submitOrder', paidIn)

  const checkout = async (orderId: string) =>
    (await member.post('/api/mallOrderApi/jumpOrderPayment', { orderId })).data
  const pay = (orderId: string, balance?: string) =>
    member.post('/api/mallOrderApi/orderPayment', {
      orderId,
      paymentMethod: '9',
      payPassword: '123456',
      remark: '',
      balance,
    })
  const kept = async () =>
    (await shop.get('/api/storedValueApi/doGetShopMemberStoredValueList')).data.list[0]

  const elsewhere = await ordered(member, other)
  // Stored value is bound to its shop, so the checkout of another shop's order offers none and
  // paying with it is refused.
  expect((await checkout(elsewhere)).storedValue).toBe('')
  expect((await pay(elsewhere)).msg).toBe('该订单不支持储值支付，请选择其他支付方式')

  const orderId = await ordered(member, shop, 2)
  const { orderTotalAmount, storedValue } = await checkout(orderId)
  expect(storedValue).toBe('160')
  // What the wallet has to add. A total of 318, for example, would leave 158.
  const missing = String(Number(orderTotalAmount) - 160)
  // The payer has to name the wallet's share. Left out, the order is refused rather than charged
  // to the wallet unasked.
  expect((await pay(orderId)).msg).toBe('储值余额已变化，请重新确认支付')
  expect((await pay(orderId, missing)).code).toBe('0000000')
  expect(await kept()).toMatchObject({ usedBalance: '100.00', usedGive: '60.00' })
  expect(await balanceOf(db, member.id)).toBe(80000 - Number(missing) * 100)
  const sales = await shop.get('/api/shoppingMall/doGetSalesStatisticsList', {
    type: '1',
    queryType: '1',
    limit: 15,
    offset: 1,
  })
  // The 60 on top brought the shop no money, so it is taken off the profit: a total of 318 would
  // give 258.
  const profit = String(Number(orderTotalAmount) - 60)
  expect(sales.data.list).toMatchObject([{ price: orderTotalAmount, profit, state: '1' }])
  expect(await faultsInBooks(db)).toEqual([])

  await closeOrder(shop, orderId)
  // The refund goes back to where each part came from: 100 and 60 to the stored value, the rest to
  // the wallet, which has its 80000 again.
  expect(await kept()).toMatchObject({ usedBalance: '0.00', surplusGive: '60.00' })
  expect(await balanceOf(db, member.id)).toBe(80000)
  expect(await faultsInBooks(db)).toEqual([])

  const orders = [await ordered(member, shop), await ordered(member, shop)]
  // Four requests at once, two for each order, and none names a share for the wallet. Stored value
  // alone must cover an order, and 160 is enough for just one, so one request succeeds and neither
  // its double nor the other order may spend the money again.
  const atOnce = await Promise.all([...orders, ...orders].map((one) => pay(one)))
  expect(atOnce.filter(({ code }) => code === '0000000')).toHaveLength(1)
  expect(await faultsInBooks(db)).toEqual([])
})
