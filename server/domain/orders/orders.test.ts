/*
 * Drives a test server as named buyers, sellers and staff, and checks orders from checkout to
 * receipt, closing or refund. People come from `people`, orders from `ordered` or `buy`, and what
 * follows is asserted on the replies, on both sides' views and on rows read straight from the
 * database. One server and one database serve all the tests, so checks filter by the people or
 * orders a test made itself. Requests and replies carry amounts in yuan as text ('318'), while the
 * database, balances and `moneyOnItsWay` count in cents (31800).
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { afterSaleStates } from '@contract/rules/afterSale'
import { mallStates } from '@contract/rules/mallOrder'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  buy,
  closeOrder,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'

const { db, people, moveClock, concurrent } = await testServer()
/**
 * Loaded with `import()` because static imports would be evaluated before `testServer()` had run;
 * these lines have to stay below it.
 */
const { account, notice, payment, sku, userCoupon } = await import('../../db/schema')
const { now } = await import('../../clock')
const { transaction } = await import('../../db/transaction')
const { newId } = await import('../../ids')
const { bookPayment } = await import('../wallet/payments')
const { moneyOnItsWay } = await import('../wallet/shares')
const { balanceOf } = await import('../wallet/wallet')

/**
 * A buyer who can go through a checkout at once: a wallet of 1000 yuan, which is 100000 cents, a
 * payment password and an address to send to.
 */
const rich = { canSpend: 1000 }

/**
 * Starts a payment at an outside provider and hands back a function that books it as received. The
 * two halves are apart so that a test can change the order, or book another payment, in between.
 */
const pay = async (buyer: Person, orderId: string, method: '1' | '2') => {
  const reply = await buyer.post('/api/mallOrderApi/orderPayment', {
    orderId,
    paymentMethod: method,
    payPassword: '',
    remark: '',
  })
  expect(reply.code).toBe('0000000')
  // The reply carries a link for one of the two providers; the last part of its path is the key
  // under which the payment is booked.
  const key = (reply.data.alipay ?? reply.data.wxpay)!.split('/').at(-1)!
  // Calling the result twice books the same key twice, which is how a repeated message from a
  // provider is imitated.
  return () => transaction(db, (tx) => bookPayment(tx, key))
}
/**
 * Reads the row itself instead of a page, so that stock held by unpaid orders shows. A product of
 * these tests starts with 5 pieces per variant unless `stock` says otherwise.
 */
const stockOf = async (person: Person, variant = 0) => {
  const [row] = await db
    .select({ stock: sku.stock })
    .from(sku)
    .where(eq(sku.id, person.products[0]!.skus[variant]!.id))
  return row!.stock
}
const detail = async (buyer: Person, orderId: string) =>
  (await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId })).data

test('an order for which a payment was only played says so to both sides', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  // The awaits inside the array run one after the other, so the first order exists before the
  // second is asked for. Both fit into the stock.
  const [played, real] = [await ordered(buyer, seller), await ordered(buyer, seller)]
  // Two calls in one: the inner one starts the payment, the trailing pair of brackets books it.
  // Without them the order would stay unpaid.
  await (
    await pay(buyer, played, '2')
  )()
  await payFromWallet(buyer, real)
  const path = '/api/mallOrderApi/doGetMySalesOrderDetail'
  for (const [orderId, isPlayed] of [
    [played, true],
    [real, false],
  ] as const) {
    expect((await detail(buyer, orderId)).isPlayed).toBe(isPlayed)
    expect((await seller.get(path, { orderId })).data.isPlayed).toBe(isPlayed)
  }
})

// Each refusal here rests on `seen`, the state that the screen showed, or on `overWish`, the wish
// that it showed. The first two steps send the unpaid state for an order that has been paid since,
// by wallet and then by collection.
test('a button does nothing once the order stands otherwise than when it was shown', async () => {
  const { seller, outside, buyer } = await people({
    seller: { products: 1 },
    outside: { products: 1, shop: { offline: true } },
    buyer: rich,
  })
  const [unpaid, paid] = [mallStates.unpaid, mallStates.paid]
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  const close = { orderId, reason: '超时未付款' }
  const closing = await seller.post('/api/mallOrderApi/closeOrderBySeller', {
    ...close,
    seen: unpaid,
  })
  // The sentence names the state the order is in now, followed by the request to look again. The
  // order stays paid, and the steps further down rely on that.
  expect(closing.msg).toBe('订单已付款，等待发货，请确认后再操作')

  const collected = await ordered(buyer, outside)
  // The shop settles offline, so it is the seller's confirmation that makes this order paid, with
  // no payment through the app.
  await outside.post('/api/mallOrderApi/confirmCollectionOrder', { orderId: collected })
  const cancel = { orderId: collected, reason: '', seen: unpaid }
  expect((await buyer.post('/api/mallOrderApi/cancelOrder', cancel)).msg).toContain('订单已付款')

  // The goods would leave for the old address.
  const region = { provinceId: '330000', cityId: '330100', regionId: '330106' }
  const wish = { orderId, ...region, address: '文三路2号' }
  expect((await buyer.post('/api/mallOrderApi/updateOrderReceiving', wish)).code).toBe('0000000')
  const label = { logisticsCode: 'ems', logisticsCompany: 'EMS', logisticsNumber: `E${orderId}` }
  const send = (overWish: string) =>
    seller.post('/api/mallOrderApi/deliverGoodsOrder', { orderId, ...label, overWish })
  // With an open wish for another address, sending is refused until the request names that wish.
  // An empty `overWish` stands for a screen that was loaded before the buyer asked.
  expect((await send('')).msg).toBe('买家申请修改收货地址，请先确认发往哪里')
  const shown = await seller.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
  // The id comes from the seller's own detail page, read after the wish was made, so the seller is
  // known to have had it before their eyes.
  expect((await send(shown.data.map.addressModificationId)).code).toBe('0000000')

  const asked = await askForMoney(buyer, collected)
  // The case has just been opened and still waits for the seller, so withdrawing it as an approved
  // one is refused with its real state.
  const withdraw = { afterSaleId: asked.id, seen: afterSaleStates.approved }
  expect((await buyer.post('/api/afterSaleApi/cancelAfterSale', withdraw)).msg).toContain(
    '等待商家处理',
  )
  // The counterpart to the refusals: `seen` agrees with the order, and the same button works. It
  // also shows that an open case doesn't keep the buyer from cancelling a paid order that hasn't
  // been sent.
  const again = { orderId: collected, reason: '', seen: paid }
  expect((await buyer.post('/api/mallOrderApi/cancelOrder', again)).code).toBe('0000000')
})

test('from buying to receipt: stock, money and both views agree at every step', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller, 2)
  // Stock goes down when the order is made, not when it is paid: 5 − 2 = 3.
  expect(await stockOf(seller)).toBe(3)
  const { data: checkout } = await buyer.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
  expect(checkout).toMatchObject({
    orderTotalAmount: '318',
    couponPrice: '0',
    freight: '0',
    isPayPassword: true,
    walletBalance: '1000',
    receivingName: '林小满',
  })

  expect((await payFromWallet(buyer, orderId)).code).toBe('0000000')
  // Paying again is refused with the state the order has reached, and the next line proves that
  // one payment was taken: 100000 − 31800 = 68200.
  expect((await payFromWallet(buyer, orderId)).msg).toBe('订单已付款，等待发货')
  expect(await balanceOf(db, buyer.id)).toBe(68200)
  // Until the buyer confirms receipt the money is counted as on its way to the seller and isn't in
  // their balance. The sum of both stays 31800, before the receipt and after it.
  expect([await balanceOf(db, seller.id), await moneyOnItsWay(db, seller.id)]).toEqual([0, 31800])

  const toReceipt = () => receive(buyer, orderId)
  // Receipt is tried too early, at the right time and once more. The steps around it are repeated
  // in the same way, so that each state is seen to refuse what doesn't belong to it.
  expect((await toReceipt()).msg).toBe('订单已付款，等待发货')
  expect((await ship(seller, orderId)).code).toBe('0000000')
  expect((await ship(seller, orderId)).msg).toBe('订单已发货')
  const sold = await seller.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
  expect(sold.data).toMatchObject({
    orderStatus: '3',
    remark: '请尽快发货',
    orderPrice: '318',
    goodsAfterDiscountPrice: '318',
    logisticsNumber: `SF${orderId}`,
  })
  expect((await toReceipt()).code).toBe('0000000')
  expect((await toReceipt()).msg).toBe('订单已完成')
  expect([await balanceOf(db, seller.id), await moneyOnItsWay(db, seller.id)]).toEqual([31800, 0])
  expect((await detail(buyer, orderId)).orderStatue).toBe('5')
})

// Takes four views, the detail and the list of each side, before and after both people are
// renamed, and compares them whole. A view that looked a name up in the account would differ.
test('an old order keeps the names that its people had then', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  const all = () =>
    Promise.all([
      detail(buyer, orderId),
      seller.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId }),
      buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderListByBuys', {}),
      seller.get('/api/mallOrderApi/doGetMySalesOrderListBySupplier', {}),
    ])
  const before = await all()
  // Guards the comparison below: four empty or refused answers would be equal as well, and the
  // test would pass without having looked at the order.
  expect(JSON.stringify(before)).toContain(orderId)
  for (const person of [seller, buyer])
    await person.post('/api/userInfoApi/updateUserName', { name: '改了名字' })
  expect(await all()).toEqual(before)
})

// Covers a stranger on both sides of the order, and also the two people of the order on the wrong
// side: the buyer can't change the price, the seller can't cancel as a buyer.
test('nobody acts on an order of others', async () => {
  const { seller, buyer, other } = await people({
    seller: { products: 1 },
    buyer: rich,
    other: rich,
  })
  const orderId = await ordered(buyer, seller)
  const refusals = await Promise.all([
    payFromWallet(other, orderId),
    other.post('/api/mallOrderApi/jumpOrderPayment', { orderId }),
    other.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId }),
    other.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId }),
    other.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' }),
    other.post('/api/mallOrderApi/modifyOrderAmount', { orderId, goodsPrice: '1' }),
    buyer.post('/api/mallOrderApi/modifyOrderAmount', { orderId, goodsPrice: '1' }),
    seller.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' }),
    other.post('/api/mallOrderApi/sellerDeleteOrder', { orderId }),
  ])
  // The answer is the one for an order that doesn't exist, so a refusal doesn't tell a stranger
  // that the id is in use.
  expect(refusals.map(({ msg }) => msg)).toEqual(refusals.map(() => '订单不存在'))
})

test('a hundred buyers at once: no stock below zero, nobody pays twice', async () => {
  // The crowd gets balances and addresses but no `canSpend`; `model` is there to lend them a
  // payment password.
  const { seller, model } = await people({ seller: { products: 1 }, model: rich })
  const crowd = await people(
    Object.fromEntries(
      Array.from({ length: 100 }, (_, n) => [`b${n}`, { balance: 1000, address: true }]),
    ),
  )
  const [row] = await db.select().from(account).where(eq(account.id, model.id))
  // There is no `where`: every account in the database takes over the hash of `model`, so that the
  // whole crowd can pay with the same password.
  await db.update(account).set({ payPasswordHash: row!.payPasswordHash })
  const all = Object.values(crowd)
  const replies = await Promise.all(all.map((buyer) => buy(buyer, seller)))
  // `Promise.all` keeps the order of its input, so reply `n` belongs to buyer `n`. Refused
  // purchases give an empty array, which `flatMap` drops.
  const made = replies.flatMap(({ code, data }, n) =>
    code === '0000000' ? [{ buyer: all[n]!, orderId: data.orderId }] : [],
  )
  // 5 pieces at one each make 5 orders. More would mean that two requests took the same piece;
  // fewer, that goods were refused while there were some left.
  expect(made).toHaveLength(5)
  expect(await stockOf(seller)).toBe(0)
  expect(replies.find(({ code }) => code !== '0000000')!.msg).toContain('库存不足')

  // Three payments for each of the 5 orders are sent together, 15 in all, and 5 may succeed.
  // Buyers end with 100000 − 15900 = 84100 cents, and the seller has 5 × 15900 on its way.
  const twice = await Promise.all(
    made.flatMap(({ buyer, orderId }) => [1, 2, 3].map(() => payFromWallet(buyer, orderId))),
  )
  expect(twice.filter(({ code }) => code === '0000000')).toHaveLength(5)
  expect(await moneyOnItsWay(db, seller.id)).toBe(5 * 15900)
  for (const { buyer } of made) expect(await balanceOf(db, buyer.id)).toBe(84100)
  // Where requests run one by one the counts still hold, but nothing has competed for a row. The
  // warning keeps such a run from being taken for proof of the locking.
  if (!concurrent) console.warn('without a PostgreSQL server requests ran one after another')
}, 60_000)

test('who buys the last piece again comes back to the order that holds it', async () => {
  const wish = { seller: { products: 1, stock: 1 }, buyer: rich, other: rich }
  const { seller, buyer, other } = await people(wish)
  const first = await ordered(buyer, seller)
  // The one piece is held by the buyer's own unpaid order, so the same wish leads back to that
  // order and not to a refusal for lack of stock.
  expect(await ordered(buyer, seller)).toBe(first)
  expect(await buy(other, seller)).toMatchObject({
    msg: expect.stringMatching(/仅剩0件$/),
    data: null,
  })
  // A wish for two can't be met by the order that holds one, so it is refused, but the reply names
  // that order for the buyer to go to.
  expect(await buy(buyer, seller, 2)).toMatchObject({
    msg: expect.stringContaining(`您的待付款订单${first}中还有1件`),
    data: { unpaidOrderId: first },
  })
  await payFromWallet(buyer, first)
  // Once paid, the order is no answer to a new wish any more: `data` is null, as for any other
  // buyer.
  expect(await buy(buyer, seller)).toMatchObject({ data: null })
})

// 200 yuan cover one order of 159, not two. Both payments are sent at once, so a balance that was
// read before the other payment had been taken off would let both through.
test('one wallet can pay one of two orders, however they are sent', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1 },
    buyer: { ...rich, balance: 200 },
  })
  const orders = [await ordered(buyer, seller), await ordered(buyer, seller, 1, 1)]
  const replies = await Promise.all(orders.map((orderId) => payFromWallet(buyer, orderId)))
  // Either order may win, so the messages are sorted before they are compared. What is left is
  // 20000 − 15900 = 4100.
  expect(replies.map(({ msg }) => msg).toSorted()).toEqual(['余额不足', '操作成功'])
  expect(await balanceOf(db, buyer.id)).toBe(4100)
})

test('the provider’s word counts, once; too late or for another sum the money goes back', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const paid = await ordered(buyer, seller)
  // Two payments are open for one order, as when a buyer goes to one provider, turns back and
  // picks the other.
  const [byAlipay, byWechat] = [await pay(buyer, paid, '1'), await pay(buyer, paid, '2')]
  await byWechat()
  // The second booking of the same key changes nothing, and the other provider's payment then
  // comes too late. The order keeps method '2', and 15900 is on its way, not a multiple of it.
  await byWechat()
  await byAlipay()
  expect(await detail(buyer, paid)).toMatchObject({ orderStatue: '2', paymentMethod: '2' })
  expect(await moneyOnItsWay(db, seller.id)).toBe(15900)

  const repriced = await ordered(buyer, seller)
  const late = await pay(buyer, repriced, '1')
  // The new price gives up the payment that was begun at 159 yuan. When its money arrives all the
  // same, the order stays unpaid and the buyer is told that the sum went back.
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId: repriced, goodsPrice: '100' })
  await late()
  expect((await detail(buyer, repriced)).orderStatue).toBe('1')
  const told = await db.select().from(notice).where(eq(notice.orderId, repriced))
  expect(told.map(({ title }) => title)).toContain('订单已变化，本次付款￥159.00已原路退回')
  // The wallet payment names 159 as the amount the buyer saw, while the order now costs 100. It is
  // refused and the balance stays whole.
  expect((await payFromWallet(buyer, repriced, '159')).msg).toContain('订单金额已变化')
  expect(await balanceOf(db, buyer.id)).toBe(100000)
  const refunds = await db
    .select({ provider: payment.provider, refunded: payment.refunded })
    .from(payment)
    .where(eq(payment.userId, buyer.id))
    .orderBy(payment.id)
  // In the order in which they were begun: Alipay came second for the paid order and went back,
  // WeChat counted, and the payment for the old price went back. The refused wallet payment left
  // no row.
  expect(refunds.map(({ refunded }) => refunded)).toEqual([15900, 0, 15900])

  // A closed order's money goes back the way it came, and never twice.
  const close = () => closeOrder(seller, paid)
  expect((await close()).code).toBe('0000000')
  expect((await close()).msg).toBe('订单已关闭')
  // Skips the Alipay payment, which had gone back before the closing, to look at the WeChat one
  // that had paid for the order.
  const [row] = await db
    .select()
    .from(payment)
    .where(eq(payment.refId, paid))
    .orderBy(payment.id)
    .offset(1)
  expect(row!.refunded).toBe(15900)
  expect([await moneyOnItsWay(db, seller.id), await balanceOf(db, seller.id)]).toEqual([0, 0])
  const closed = await detail(buyer, paid)
  expect(closed).toMatchObject({ orderStatue: '7', reason: '库存不足' })
  expect(closed.list[0]!.list[0]!.state).toBe('3')
})

test('new price, new freight and a coupon give the right rest', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller, 2)
  const change = (fields: object) =>
    seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId, ...fields })
  for (const wrong of ['-1', '12.345', 'abc'])
    expect((await change({ goodsPrice: wrong })).msg).toBe('请输入正确的金额')
  // Empty text means that a field is left as it is, so a request with both empty has nothing to
  // change. One of the two is enough.
  expect((await change({ goodsPrice: '', freight: '' })).msg).toBe('必须填写价格或运费的其中一项')
  expect((await change({ goodsPrice: '300.5', freight: '8' })).code).toBe('0000000')
  const coupon = async (minCondition: number, shopId = seller.id) => {
    const id = newId()
    await db.insert(userCoupon).values({
      id,
      userId: buyer.id,
      shopId,
      code: id,
      type: 'amount',
      amount: 2050,
      minCondition,
      startTime: new Date(+now() - 1000),
      endTime: new Date(+now() + 1e7),
      createTime: now(),
    })
    return id
  }
  const apply = (couponId: string) =>
    buyer.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  // The goods come to 30050 cents, and this coupon asks for one more. Freight doesn't help: with
  // its 800 the order would be well over the mark.
  expect((await apply(await coupon(30051))).msg).toBe('未达到优惠券使用条件')
  expect((await apply(await coupon(0, buyer.id))).msg).toBe('该优惠券不适用于此店铺的商品')
  // The limit is inclusive: 30050 of goods meet a condition of 30050. Of the three coupons made
  // here it is the one offered for the order.
  const used = await coupon(30050)
  const asked = { orderId }
  const offered = await buyer.get('/api/shoppingMall/doGetMyCouponList', asked)
  expect(offered.data.list.map(({ id }) => id)).toEqual([used])
  expect((await apply(used)).code).toBe('0000000')
  const row = (
    await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderListByBuys', { queryKey: '' })
  ).data.list[0]!
  // 300.5 for the goods − 20.5 for the coupon + 8 freight = 288.
  expect(row).toMatchObject({ orderPrice: '288', pricechange: true, freight: '8' })
  // The seller sees 280 for the goods and makes it 250.
  await change({ goodsPrice: '250' })
  // A price set after the coupon is what the goods cost with it taken off, so 250 + 8 = 258 and
  // the coupon isn't subtracted again. `goodsPrice` stays at what the goods cost at first, 2 × 159
  // = 318.
  expect(await detail(buyer, orderId)).toMatchObject({
    orderPrice: '258',
    couponPrice: '20.5',
    goodsAfterDiscountPrice: '250',
    goodsPrice: '318',
  })
  await buyer.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '我不想买了' })
  // Cancelling an unpaid order undoes what making it took: the coupon is held by the buyer again
  // and both pieces are back in stock.
  const [back] = await db.select().from(userCoupon).where(eq(userCoupon.id, used))
  expect(back).toMatchObject({ state: 'held', orderId: '' })
  expect(await stockOf(seller)).toBe(5)
})

test('freight follows the address, until the seller sets it', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { address: true } })
  const rule = { type: '1', firstNum: '1', firstFreight: '10', continuousNum: '1' } as const
  const add = (provinceIds: string, continuousFreight: string) =>
    seller.post('/api/freightTemplateApi/addFreightTemplate', {
      ...rule,
      continuousFreight,
      provinceIds,
    })
  expect((await add('', '2')).msg).toBe('请选择城市')
  await add('330000,310000', '2.5')
  const orderId = await ordered(buyer, seller, 3)
  // The first piece costs 10 and each of the two others 2.5: 10 + 2 × 2.5 = 15.
  expect((await detail(buyer, orderId)).freight).toBe('15')
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId, freight: '0' })
  const { receivingId } = await detail(buyer, orderId)
  // Choosing an address works the freight out anew, which would bring back 15. The same address is
  // sent on purpose: the 0 that the seller set has to survive it.
  await buyer.post('/api/mallOrderApi/updateOrderReceivingId', { orderId, receivingId })
  expect((await detail(buyer, orderId)).freight).toBe('0')

  // The newest rule that names a province holds there, and the list says so.
  await add('330000', '1')
  // Both rules name this province, and the newer one counts: 10 + 1 × 1 = 11. The older would have
  // given 12.5.
  expect((await detail(buyer, await ordered(buyer, seller, 2))).freight).toBe('11')
  const places = async () => {
    const { data } = await seller.get('/api/freightTemplateApi/doGetFreightTemplateList')
    return data.list.map(({ province }) => province)
  }
  // The older rule is listed without the province that it lost to the newer one.
  expect(await places()).toEqual(['上海', '浙江'])
  const { data } = await seller.get('/api/freightTemplateApi/doGetProvince')
  // Joins the ids of all provinces from every group into one rule, which the list then shows as
  // the whole country instead of name by name.
  await add(data.list.flatMap(({ list }) => list.map(({ id }) => id)).join(), '1')
  expect((await places()).at(-1)).toBe('全国')
})

// Both orders use the same saved address, and it is changed after one of them was paid. The paid
// one keeps the old place; the waiting one takes the new place and its freight, 10, since the rule
// names that province and not the old one.
test('an address that is corrected before the payment is where the goods go', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  await seller.post('/api/freightTemplateApi/addFreightTemplate', {
    type: '1',
    firstNum: '1',
    firstFreight: '10',
    continuousNum: '1',
    continuousFreight: '1',
    provinceIds: '310000',
  })
  const [paid, waiting] = [await ordered(buyer, seller), await ordered(buyer, seller)]
  await payFromWallet(buyer, paid)
  const { receivingId: id } = await detail(buyer, waiting)
  const place = { province: '310000', city: '310100', region: '310101', address: '南京东路1号' }
  const whom = { type: '1', name: '林小满', phone: '13800000001' } as const
  await buyer.post('/api/userInfoApi/updateReceiving', { id, ...whom, ...place })
  expect([await detail(buyer, paid), await detail(buyer, waiting)]).toMatchObject([
    { receivingAddress: expect.stringContaining('文三路1号'), freight: '0' },
    { receivingAddress: expect.stringContaining('南京东路1号'), freight: '10' },
  ])
})

test('who pays again because the answer was lost hears that it is paid', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller)
  const wish = { orderId, paymentMethod: '4', payPassword: '123456', remark: '' } as const
  // A `requestId` marks repeats of one tap. The same id gets the first answer again, a success,
  // while a new id is a new wish to pay and meets an order that is already paid.
  const payAs = (requestId: string) =>
    buyer.post('/api/mallOrderApi/orderPayment', { ...wish, requestId })
  expect([await payAs('first'), await payAs('first')].map(({ code }) => code)).toEqual([
    '0000000',
    '0000000',
  ])
  expect((await payAs('second')).msg).toBe('订单已付款，等待发货')
})

test('another address is asked for and granted once', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller)
  const to = { provinceId: '310000', cityId: '310100', regionId: '310101', address: '南京东路1号' }
  const wish = () => buyer.post('/api/mallOrderApi/updateOrderReceiving', { orderId, ...to })
  // Before the payment there is nothing to ask the seller for: the buyer can still change the
  // address themselves.
  expect((await wish()).msg).toBe('订单还没有付款')
  await payFromWallet(buyer, orderId)
  expect((await wish()).code).toBe('0000000')
  expect((await wish()).msg).toBe('已提交过申请，请等待卖家处理')
  // Takes the message at the top of the list, so it has to be called right after the step whose
  // message is meant.
  const told = async (who: Person) =>
    (await who.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })).data.list[0]!.title
  expect(await told(seller)).toBe('买家申请修改收货地址')
  const row = (
    await seller.get('/api/mallOrderApi/doGetMySalesOrderListBySupplier', { queryKey: '' })
  ).data.list[0]!
  expect(row.map).toMatchObject({ state: '1', allAddress: '上海市黄浦区 南京东路1号' })
  // Buyer and seller get the same wish with the same state, compared whole.
  expect((await detail(buyer, orderId)).map).toEqual(row.map)
  const grant = () =>
    seller.post('/api/mallOrderApi/examineAddressModification', {
      orderId,
      addressModificationId: row.map.addressModificationId,
      state: '2',
    })
  expect((await grant()).code).toBe('0000000')
  // The second grant carries the same id, and a wish that has been answered can't be answered
  // again.
  expect((await grant()).msg).toBe('该申请已处理')
  expect(await told(buyer)).toBe('卖家已同意修改收货地址')
  const granted = await detail(buyer, orderId)
  expect(granted.receivingAddress).toBe('上海市黄浦区 南京东路1号')

  // A parcel that leaves answers an open wish: it goes where it was going.
  await wish()
  // The first wish was granted, so this is a new one with an id of its own, which the shipment
  // below has to name.
  const { addressModificationId: overWish } = (await detail(buyer, orderId)).map
  const shipped = await seller.post('/api/mallOrderApi/deliverGoodsOrder', {
    orderId,
    overWish,
    logisticsCode: 'zhongtong',
    logisticsCompany: '中通快递',
    logisticsNumber: ' 7300 1234 5678 ',
  })
  expect(shipped.code).toBe('0000000')
  const sent = await seller.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
  // The spaces typed into the number are gone, around it and within it, and the wish is no longer
  // open.
  expect(sent.data).toMatchObject({ logisticsNumber: '730012345678', map: { state: '3' } })
  expect(sent.data.receivingAddress).toBe(granted.receivingAddress)
})

test('after an hour unpaid orders close and their goods are back; offline ones wait', async () => {
  const { seller, offline, buyer } = await people({
    seller: { products: 1 },
    offline: { products: 1, shop: { offline: true } },
    buyer: rich,
  })
  const orderId = await ordered(buyer, seller)
  const direct = await ordered(buyer, offline)
  // The wallet can't pay an order that is settled with the shop directly, even with enough money
  // in it.
  expect((await payFromWallet(buyer, direct)).msg).toBe('该订单请与店主线下付款')
  // One second more than an hour, so that the unpaid order is past its limit.
  await moveClock(3601_000)
  expect(await stockOf(seller)).toBe(5)
  expect((await detail(buyer, orderId)).orderStatue).toBe('7')
  expect((await payFromWallet(buyer, orderId)).msg).toBe('订单已关闭')
  expect((await detail(buyer, direct)).orderStatue).toBe('1')
  const collected = await offline.post('/api/mallOrderApi/confirmCollectionOrder', {
    orderId: direct,
  })
  expect(collected.code).toBe('0000000')
  // The shop took this money itself, so confirming it makes the order paid without anything on its
  // way through the app.
  expect(await moneyOnItsWay(db, offline.id)).toBe(0)

  const list = async () =>
    (
      await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderListByBuys', {
        queryStatus: 6,
        queryKey: '',
      })
    ).data.list
  expect(await list()).toHaveLength(1)
  // The same call serves buyers too. It takes the order off the caller's own list, and the seller
  // still finds it on theirs.
  await buyer.post('/api/mallOrderApi/sellerDeleteOrder', { orderId })
  expect(await list()).toHaveLength(0)
  const kept = await seller.get('/api/mallOrderApi/doGetMySalesOrderListBySupplier', {
    queryKey: '',
  })
  expect(kept.data.list).toHaveLength(1)
})

test('staff have the orders of their own shop; what they delete stays with the company', async () => {
  const { head, buyer } = await people({ head: { products: 1 }, buyer: rich })
  const staff = { account: { sysLevel: '88', companyId: head.id } }
  // A second call to `people`, because the staff need the id of the company that the first one
  // made.
  const { own, colleague } = await people({ own: staff, colleague: staff })
  const { id: productId, skus } = head.products[0]!
  const list = [{ skuId: skus[0]!.id, num: 1 }]
  const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', {
    productId,
    staffId: own.id,
    list,
  })
  const { orderId } = made.data
  const listed = (person: Person) =>
    person.get('/api/mallOrderApi/doGetMySalesOrderListBySupplier', { queryKey: '' })
  const lengths = async () =>
    (await Promise.all([head, own, colleague].map(listed))).map(({ data }) => data.list.length)
  // In the order head, own, colleague: an order made through the shop of one of the staff is seen
  // by the company and by them, not by others on the staff.
  expect(await lengths()).toEqual([1, 1, 0])
  expect((await closeOrder(colleague, orderId)).msg).toBe('订单不存在')
  expect((await closeOrder(own, orderId)).code).toBe('0000000')
  await own.post('/api/mallOrderApi/sellerDeleteOrder', { orderId })
  // The company and its staff have separate marks for hiding a parcel, so the deletion empties the
  // list of `own` and leaves that of `head`.
  expect(await lengths()).toEqual([1, 0, 0])
})

test('nobody keeps a shop’s goods from others by orders that are never paid', async () => {
  const { seller, hoarder, buyer } = await people({
    seller: { products: 1 },
    hoarder: rich,
    buyer: rich,
  })
  // Each round takes the whole stock, 2 + 3 = 5, and lets it come back after an hour. Three rounds
  // leave six orders that were never paid, and the next purchase is refused.
  for (let hours = 0; hours < 3; hours++) {
    for (const num of [2, 3]) expect((await buy(hoarder, seller, num)).msg).toBe('操作成功')
    await moveClock(3601_000)
  }
  expect((await buy(hoarder, seller)).msg).toContain('多次下单未付款')
  // Another buyer gets all 5 pieces, so the refusal was about the hoarder and not about missing
  // stock.
  expect((await buy(buyer, seller, 5)).code).toBe('0000000')
  await moveClock(24 * 3600_000)
  // A day later the unpaid orders no longer count against the hoarder. Asking for all 5 also shows
  // that the other buyer's unpaid order has closed and given its goods back.
  expect((await buy(hoarder, seller, 5)).code).toBe('0000000')
})
