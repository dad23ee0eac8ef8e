/*
 * Tests sales in which a partner's shop or an expert sells what a supplier sends: who earns what,
 * who sees what, and how refunds, closings and part deliveries divide the money. Most steps go
 * through the API as one of the people, while amounts are read from the ledger in cents. Unless a
 * level or coupon changes it, one piece costs a buyer 159 yuan, of which 120 go to the supplier
 * and 39 to the partner; most expected numbers follow from these. The books are checked after each
 * test as well.
 */
import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { orderTabs } from '@/areas/orders/orderScreens'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  callerOf,
  closeOrder,
  ordered,
  ordersIn,
  payFromWallet,
  receive,
  ship,
  underTabs,
} from '../../../tests/trading'
import { faultsInBooks } from '../../../tests/books'

const { db, people } = await testServer()
/**
 * Loaded dynamically because static imports are evaluated before the body of the module, and thus
 * before `testServer()` has finished.
 */
const { account, companyLevel, priceApplication, product, shopDay, sku, userCoupon } =
  await import('../../db/schema')
const { now } = await import('../../clock')
const { newId } = await import('../../ids')
const { applyForRefund, approveRefund } = await import('./afterSale')
const { moneyOnItsWay } = await import('../wallet/shares')
const { transfer } = await import('../wallet/ledger')
const { heldForReturns } = await import('../wallet/returns')
const { balanceOf, topUpWallet } = await import('../wallet/wallet')
const { transaction } = await import('../../db/transaction')

// A test that leaves the books out of balance fails here, even if its own expectations held.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

/**
 * A buyer with nothing else set has 100000 cents in the wallet, the starting point of the balances
 * below.
 */
const rich = { canSpend: 1000 }

/** A partner's shop with a supplier's goods, of which the partner pays 120 for one. */
async function listedBy(partner: Person, supplier: Person): Promise<Person> {
  // Sets the partner price on the supplier's own variants, then adds a product of the partner that
  // points to the source. The returned person has the new product id but the supplier's variants,
  // so `ordered` can buy from it as from any shop. The supplier needs at least one product.
  const [source] = supplier.products
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, source!.id))
  const id = newId()
  await db.insert(product).values({
    id,
    ownerId: partner.id,
    sourceUserId: supplier.id,
    sourceProductId: source!.id,
    createTime: now(),
  })
  return { ...partner, products: [{ ...source!, id }] }
}
/**
 * The order as its buyer sees it, with amounts in yuan texts, unlike the two helpers below.
 */
const detail = async (buyer: Person, orderId: string) =>
  (await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId })).data
/**
 * Cents that are earned but not yet in the wallet; they get there when the buyer confirms the
 * receipt.
 */
const onTheWay = (...whom: Person[]) => Promise.all(whom.map(({ id }) => moneyOnItsWay(db, id)))
const balances = (...whom: Person[]) => Promise.all(whom.map(({ id }) => balanceOf(db, id)))

test('a partner’s shop sells: the supplier sends, both earn their part', async () => {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1 },
    partner: { partnerOf: ['supplier'], shop: { offline: true } },
    buyer: rich,
  })
  const shop = await listedBy(partner, supplier)
  // Two pieces cost 318 yuan: 2 × 12000 cents for the supplier and 2 × 3900 for the partner.
  const orderId = await ordered(buyer, shop, 2)
  await payFromWallet(buyer, orderId)
  expect(await onTheWay(supplier, partner)).toEqual([24000, 7800])
  const heard = await partner.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  expect(heard.data.list[0]).toMatchObject({ title: '您分销的商品已售出，佣金￥78.00' })
  const roles = await Promise.all(
    [supplier, buyer, partner].map(
      async (one) => (await one.get('/api/mallOrderApi/doGetOrderRole', { orderId })).data.role,
    ),
  )
  expect(roles).toEqual([1, 2, 3])
  // What the partner earns is no buyer's business.
  const told = (list: unknown) => JSON.stringify(list).match(/"rebate":"[^"]+"/g)
  // `told` finds only rebates that aren't empty, so null means that neither the list nor the
  // detail gives one away.
  const bought = '/api/mallOrderApi/doGetMyPurchaseOrderListByBuys'
  expect(told((await buyer.get(bought, { queryStatus: 0 })).data)).toBeNull()
  expect(told(await detail(buyer, orderId))).toBeNull()
  const mine = '/api/mallOrderApi/doGetMySalesOrderDetailByDistributor'
  expect((await partner.get(mine, { orderId })).data.rebate).toBe('78')
  // The partner sold the goods but doesn't send them, so for shipping the order doesn't exist to
  // it.
  expect((await ship(partner, orderId)).msg).toBe('订单不存在')
  await ship(supplier, orderId)
  await receive(buyer, orderId)
  expect(await balances(supplier, partner)).toEqual([24000, 7800])

  // Somebody to whom the supplier sells for less pays less there too; the partner's part bears it.
  const asked = { name: '', phone: '', address: '', message: '' }
  // Shared by the level and the granted application, so that the buyer's application points to the
  // level made here.
  const level = { companyId: supplier.id, levelCode: '5' }
  await db
    .insert(companyLevel)
    .values({ ...level, side: 'customers', name: '老客户', discount: '7' })
  await db.insert(priceApplication).values({
    ...level,
    ...asked,
    id: newId(),
    userId: buyer.id,
    state: 'granted',
    createTime: now(),
  })
  // The price falls from 159 to 139 yuan. The supplier still gets its 12000 cents, so the 20 yuan
  // come off the partner's 3900 and leave 1900.
  const cheaper = await ordered(buyer, shop)
  await payFromWallet(buyer, cheaper)
  expect((await detail(buyer, cheaper)).orderPrice).toBe('139')
  expect(await onTheWay(supplier, partner)).toEqual([12000, 1900])
})

test('while goods come back, partner and expert keep their commission, and the supplier the rest', async () => {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1, address: true, balance: 500, shop: { expertPercent: '10' } },
    partner: { partnerOf: ['supplier'], balance: 10 },
    buyer: rich,
  })
  // Made in a second call, since the expert's account needs the id of the supplier.
  const { expert } = await people({
    expert: { account: { isExpert: true, jumpShopId: supplier.id } },
  })
  const front = await listedBy(partner, supplier)
  const { id: productId, skus } = supplier.products[0]!
  // Bought from the supplier's own product and not from the partner's, so that this order earns a
  // commission for the expert alone.
  const brought = await buyer.postJson('/api/mallOrderApi/orderSubmit', {
    productId,
    expertId: expert.id,
    list: [{ skuId: skus[0]!.id, num: 1 }],
  })
  // Granting a return needs the id of an address of the supplier to which the goods go back.
  const homes = await supplier.get('/api/userInfoApi/doGetReceivingList', {
    userId: supplier.id,
    type: '1',
  })
  // Both orders go through receipt first, so their money has arrived in the wallets before the
  // returns are granted.
  for (const orderId of [await ordered(buyer, front), brought.data.orderId]) {
    await payFromWallet(buyer, orderId)
    await ship(supplier, orderId)
    await receive(buyer, orderId)
    const { id: afterSaleId } = await askForMoney(buyer, orderId, 0, '2')
    const receivingId = homes.data.list[0]!.id
    const granted = { afterSaleId, type: '1' as const, receivingId }
    await supplier.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  }
  // Two orders of 15900 cents make 31800. The partner's 3900 come from the first, the expert's ten
  // percent, 1590, from the second, and the supplier has to hold the remaining 26310.
  const held = await Promise.all(
    [supplier, partner, expert, buyer].map(({ id }) => heldForReturns(db, id)),
  )
  // Together that is what the buyer may ask back.
  expect(held).toEqual([31800 - 3900 - 1590, 3900, 1590, 0])
})

test('each tab of buyer, supplier and partner holds the orders of its name, and no other', async () => {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1, stock: 9 },
    partner: { partnerOf: ['supplier'] },
    buyer: rich,
  })
  const shop = await listedBy(partner, supplier)
  const pay = (orderId: string) => payFromWallet(buyer, orderId)
  // The comma runs the payment first and returns the promise of the second call, which is awaited
  // by whoever calls `send`.
  const send = async (orderId: string) => (await pay(orderId), ship(supplier, orderId))
  // Each key names the state in which its way leaves a fresh order. The keys are also the names by
  // which the tabs below are compared.
  const ways = {
    unpaid: () => {},
    paid: pay,
    shipped: send,
    done: async (orderId: string) => (await send(orderId), receive(buyer, orderId)),
    cancelled: (orderId: string) =>
      buyer.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '' }),
    closed: (orderId: string) => closeOrder(supplier, orderId),
  }
  const made = await ordersIn(ways, () => ordered(buyer, shop))
  for (const [who, name, tabs] of [
    [buyer, 'doGetMyPurchaseOrderListByBuys', orderTabs.buyer],
    [supplier, 'doGetMySalesOrderListBySupplier', orderTabs.seller],
    [partner, 'doGetMySalesOrderListByDistributor', orderTabs.seller],
  ] as const) {
    // Buyers and sellers have other words for two of the tabs; the rest are called the same in
    // both sets.
    const [unpaid, shipped] = tabs === orderTabs.buyer ? ['待付款', '待收货'] : ['待收款', '已发货']
    const shown = await underTabs(made, tabs, (queryStatus) =>
      who.get(`/api/mallOrderApi/${name}`, { queryStatus }),
    )
    // The name of the list is compared too, so that a failure tells which of the three was wrong.
    expect([name, shown]).toEqual([
      name,
      {
        全部: Object.keys(ways),
        [unpaid!]: ['unpaid'],
        待发货: ['paid'],
        [shipped!]: ['shipped'],
        已完成: ['done'],
        已关闭: ['cancelled', 'closed'],
      },
    ])
  }
})

test('goods money pays a partner’s own needs, and comes back as what it was', async () => {
  const { supplier, partner, other } = await people({
    supplier: { products: 1 },
    partner: { partnerOf: ['supplier'], ...rich, balance: 100, goodsMoney: 50 },
    other: { partnerOf: ['supplier'], ...rich, goodsMoney: 1000 },
  })
  const shop = await listedBy(partner, supplier)
  // In its own shop the partner pays the partner price of 120 yuan instead of 159.
  const own = await ordered(partner, shop)
  expect((await detail(partner, own)).orderPrice).toBe('120')
  const password = { payPassword: '123456', remark: '' }
  const mixed = (balance: string, distributorPrice: string) =>
    partner.post('/api/mallOrderApi/orderMixedPayment', {
      orderId: own,
      balance,
      distributorPrice,
      ...password,
    })
  // The sum of 120 is right, but only 50 yuan of goods money are there. The split into 70 and 50
  // passes and leaves 30 yuan in the wallet.
  expect((await mixed('20', '100')).msg).toBe('支付金额已变化，请重新确认支付')
  expect((await mixed('70', '50')).code).toBe('0000000')
  expect(await balances(partner)).toEqual([3000])
  // The refund keeps the two sources apart: 70 yuan return to the wallet and 50 become goods money
  // again, not cash.
  await closeOrder(supplier, own)
  expect(await balances(partner)).toEqual([10000])
  const loan = await partner.post('/api/shoppingMall/doGetLoan', {})
  expect(loan.data.surplusPrice).toBe('50')
  // Off the list of purchases, it stays on that of what the own shop sold.
  await partner.post('/api/mallOrderApi/deleteOrderByBuyer', { orderId: own })
  // One order stands on both lists, as the partner is its buyer and its seller. Deleting it as a
  // buyer takes it from the first only.
  const lists = ['doGetMyPurchaseOrderListByBuys', 'doGetMySalesOrderListByDistributor'] as const
  const listed = lists.map((list) => partner.get(`/api/mallOrderApi/${list}`, { queryKey: '' }))
  expect((await Promise.all(listed)).map(({ data }) => data.list.length)).toEqual([0, 1])

  // The supplier has had the other partner's goods money: nothing of it would be left to earn.
  const elsewhere = { orderId: await ordered(other, shop), paymentMethod: '8' } as const
  // The 1000 yuan of goods money would cover the price, so the refusal comes from the kind of
  // order and not from a lack of money.
  const refused = await other.post('/api/mallOrderApi/orderPayment', { ...elsewhere, ...password })
  expect(refused.msg).toContain('不支持货款支付')
  expect((await other.post('/api/shoppingMall/doGetLoan', elsewhere)).data.surplusPrice).toBe('')
})

test('the checkout tells what can pay: the goods money, and a coupon by the goods of its shop', async () => {
  const { first, second, partner } = await people({
    first: { products: 1 },
    second: { products: 1 },
    partner: {
      partnerOf: ['first', 'second'],
      ...rich,
      goodsMoney: 500,
      coupon: { of: 'first', amount: 20, from: 200 },
    },
  })
  // Both products are listed by the same partner, so they can go into one order although two
  // suppliers send them.
  const shops = [await listedBy(partner, first), await listedBy(partner, second)]
  const checkout = async (orderId: string) =>
    (await partner.post('/api/mallOrderApi/jumpOrderPayment', { orderId })).data
  const lines = shops.map(({ products: [listed] }) => ({
    productId: listed!.id,
    skuId: listed!.skus[0]!.id,
    num: 1,
  }))
  await partner.postJson('/api/shoppingMall/insertShopCar', { list: lines })
  const list = lines.map((line) => ({ ...line, sellerId: partner.id }))
  const both = (await partner.postJson('/api/mallOrderApi/shopCarSubmit', { list })).data.orderId
  // Two suppliers: the coupon's own goods are 120 of 240, and no goods money is for both.
  expect(await checkout(both)).toMatchObject({
    goodsTotalPrice: '240',
    goodsMoney: '',
    coupons: { total: 1, usable: 0, saves: '0' },
  })
  // Two pieces from the first supplier cost 240 yuan, which reaches the 200 that the coupon asks
  // for, and a single supplier makes the goods money usable.
  expect(await checkout(await ordered(partner, shops[0]!, 2))).toMatchObject({
    goodsMoney: '500',
    coupons: { total: 1, usable: 1, saves: '20' },
  })
  // Bought in the supplier's own shop and not in the partner's, the same goods can't be paid with
  // goods money.
  expect((await checkout(await ordered(partner, first))).goodsMoney).toBe('')
})

test('a commission that was spent before its refund is advanced by the supplier, and paid by the next one', async () => {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1 },
    partner: { partnerOf: ['supplier'] },
    buyer: rich,
  })
  const shop = await listedBy(partner, supplier)
  // One sale up to the receipt, after which both parts are in the wallets. It runs three times:
  // before the refund, to pay off the advance, and once that is settled.
  const sell = async () => {
    const orderId = await ordered(buyer, shop)
    await payFromWallet(buyer, orderId)
    await ship(supplier, orderId)
    await receive(buyer, orderId)
    return orderId
  }
  const orderId = await sell()
  expect(await balances(supplier, partner)).toEqual([12000, 3900])
  // Empties the partner's wallet as a payout would. The two entries add up to zero, which keeps
  // the books in balance.
  await transfer(db, '', [
    { kind: 'wallet', owner: partner.id, cents: -3900 },
    { kind: 'payout', owner: partner.id, cents: 3900 },
  ])

  const { id } = await askForMoney(buyer, orderId)
  // A function, because it is called twice: it fails first, and succeeds once the supplier has
  // topped up.
  const grant = () => transaction(db, (tx) => approveRefund(tx, callerOf(supplier), id))
  // The buyer is owed 15900 cents. The supplier has 12000 and the partner nothing, so 3900 are
  // missing.
  await expect(grant()).rejects.toThrow('请先充值39元')
  await topUpWallet(db, supplier.id, 5000)
  await grant()
  // 12000 and the top-up of 5000 make 17000, less the full refund of 15900.
  expect(await balances(buyer, supplier, partner)).toEqual([100000, 1100, 0])
  // The partner's 3900 of this sale go to the supplier in return for the advance. From the sale
  // after it the partner earns again.
  await sell()
  expect(await balances(supplier, partner)).toEqual([1100 + 12000 + 3900, 0])
  await sell()
  expect(await balances(supplier, partner)).toEqual([17000 + 12000, 3900])
})

/** Goods of two suppliers in one order, bought in a partner's shop with a coupon of one of them. */
async function boughtOfTwo() {
  // Two pieces of 159 yuan less a coupon of 20 make 298. The coupon is tied to the goods of `a`,
  // which alone exceed its minimum of 100.
  const { a, b, partner, buyer } = await people({
    a: { products: 1 },
    b: { products: 1 },
    partner: { partnerOf: ['a', 'b'] },
    buyer: { ...rich, coupon: { of: 'a', amount: 20, from: 100 } },
  })
  // `Promise.all` keeps the order of its input, so the line of `a` comes before that of `b`.
  const list = (await Promise.all([a, b].map((one) => listedBy(partner, one)))).map(
    ({ products }) => ({
      sellerId: partner.id,
      productId: products[0]!.id,
      skuId: products[0]!.skus[0]!.id,
      num: 1,
    }),
  )
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list })
  const { orderId } = (await buyer.postJson('/api/mallOrderApi/shopCarSubmit', { list })).data
  const [coupon] = await db.select().from(userCoupon).where(eq(userCoupon.userId, buyer.id))
  // Applied to the finished order, as a buyer does at the checkout, so the parts are worked out
  // anew with the coupon.
  await buyer.post('/api/mallOrderApi/applyCoupon', { orderId, couponId: coupon!.id })
  return { a, b, partner, buyer, orderId }
}

test('one supplier sends, the other never does: each part goes its own way', async () => {
  const { a, b, partner, buyer, orderId } = await boughtOfTwo()
  // The state of the order, then that of each parcel with `a` first, then the pieces, the price
  // and what was paid back.
  const state = async () => {
    const { orderStatue, num, orderPrice, refundedPrice, list } = await detail(buyer, orderId)
    const parcels = list.map((parcel) => parcel.state)
    return [orderStatue, ...parcels, num, orderPrice, refundedPrice]
  }
  // The coupon's 2000 cents fall on 12000 and 3900: `a` bears 1509 and gets 10491, the partner
  // bears 491 and keeps 3409 of that piece. With 3900 from the goods of `b` the partner has 7309.
  await payFromWallet(buyer, orderId, '298')
  // The coupon is borne by its supplier and the partner in proportion.
  expect(await onTheWay(a, b, partner)).toEqual([10491, 12000, 7309])
  // The partner's list has both, also where a page ends between them.
  const asked = { type: '1', queryType: '1' } as const
  const sales = await partner.get('/api/shoppingMall/doGetSalesStatisticsList', asked)
  expect(new Set(sales.data.list.map(({ id }) => id)).size).toBe(2)
  /** In which tabs of the partner the order lies, and in which it is counted. */
  async function tabs() {
    // The first text holds the rows in tabs 1 to 3, the second the counters for the same stages.
    // They come from different queries and have to agree.
    const { payNum, deliverNum, receivingNum } = (
      await partner.get('/api/shoppingMall/doGetUserInfo')
    ).data!.distributionOrder!
    const lists = [1, 2, 3].map((queryStatus) =>
      partner.get('/api/mallOrderApi/doGetMySalesOrderListByDistributor', {
        queryStatus,
        queryKey: '',
      }),
    )
    const rows = (await Promise.all(lists)).map(({ data }) => data.list.length)
    return [rows.join(), [payNum, deliverNum, receivingNum].join()]
  }
  expect(await tabs()).toEqual(['0,1,0', '0,1,0'])

  // A single shipped parcel moves the whole order on, while the parcel of `b` keeps its own state.
  await ship(a, orderId)
  expect(await state()).toEqual(['3', '3', '2', '2', '298', '0'])
  expect(await tabs()).toEqual(['0,0,1', '0,0,1'])
  expect((await receive(buyer, orderId)).code).toBe('0000000')
  // With the parcel of `a` received and that of `b` still unsent, the order goes back to waiting
  // for shipment.
  expect(await state()).toEqual(['2', '5', '2', '2', '298', '0'])
  // Only what belongs to the received parcel is paid out, so the partner has 3409 and not yet the
  // 3900 from `b`.
  expect(await balances(a, b, partner)).toEqual([10491, 0, 3409])
  expect((await receive(buyer, orderId)).msg).toBe('订单已付款，等待发货')

  // The second parcel is that of `b`, whose item is refunded before it was ever sent.
  const items = (await detail(buyer, orderId)).list[1]!.list
  const wish = { orderId, itemId: items[0]!.orderDetailId, kind: 'refund' as const, reason: '缺货' }
  const afterSaleId = await applyForRefund(db, callerOf(buyer), wish)
  // An open request blocks the shipping, so goods don't leave while their money is asked back.
  expect((await ship(b, orderId)).msg).toBe('有商品正在申请退款，请先处理')
  await approveRefund(db, callerOf(b), afterSaleId)
  // The full 159 yuan return, as the coupon never touched the goods of `b`. The buyer has then
  // spent 298 - 159 = 139.
  expect(await state()).toEqual(['5', '5', '7', '2', '298', '159'])
  expect(await balances(buyer)).toEqual([100000 - 13900])
  expect(await balances(a, b, partner)).toEqual([10491, 0, 3409])
  // The partner's 3900 for the refunded goods are gone, too, and don't wait for a receipt that
  // won't come.
  expect(await onTheWay(a, b, partner)).toEqual([0, 0, 0])
})

test('a receipt is for the parcels that its buyer saw, not for one that was sent a moment ago', async () => {
  const { a, b, partner, buyer, orderId } = await boughtOfTwo()
  await payFromWallet(buyer, orderId, '298')
  await ship(a, orderId)
  // Taken before `b` ships, so it holds the parcel of `a` alone, as a page would that was opened
  // at that moment.
  const seen = (await detail(buyer, orderId)).list.filter(({ state }) => state === '3')
  await ship(b, orderId)
  const parcelIds = seen.map(({ id }) => id).join()
  // Sends the same ids both times, whatever has been shipped since.
  const confirm = () => buyer.post('/api/mallOrderApi/confirmReceipt', { orderId, parcelIds })
  expect((await confirm()).code).toBe('0000000')
  // The parcel of `b` was on its way as well, yet nothing is paid out for it.
  expect(await balances(a, b, partner)).toEqual([10491, 0, 3409])
  // The named parcel has been received by now, so repeating the request pays nobody twice.
  expect((await confirm()).msg).toBe('商品状态已变化，请刷新后重试')
})

test('what one supplier closes leaves the checkout, or is paid back once', async () => {
  const { a, b, partner, buyer, orderId } = await boughtOfTwo()
  // Both requests run at once, and just one may succeed. Sorting makes the check independent of
  // which one wins.
  const closed = await Promise.all([closeOrder(b, orderId), closeOrder(b, orderId)])
  expect(closed.map(({ code }) => code === '0000000').toSorted()).toEqual([false, true])
  const { data: checkout } = await buyer.post('/api/mallOrderApi/jumpOrderPayment', { orderId })
  // The goods of `b` drop out of the price and the coupon stays: 159 - 20 = 139.
  expect(checkout).toMatchObject({ total: '1', orderTotalAmount: '139' })
  expect(checkout.list).toHaveLength(1)
  const path = '/api/mallOrderApi/doGetMySalesOrderDetailByDistributor'
  const { rebate, list: sold } = (await partner.get(path, { orderId })).data
  // The rebate of the order comes first, then that of each parcel; the closed one earns the
  // partner nothing.
  expect([rebate, ...sold.map((parcel) => parcel.rebate)]).toEqual(['34.09', '34.09', '0'])
  expect(sold.map((parcel) => parcel.list[0]!.rebate)).toEqual(['34.09', '0'])
  await payFromWallet(buyer, orderId, '139')
  expect(await onTheWay(a, b, partner)).toEqual([10491, 0, 3409])
  // After payment a closing gives the money back, here the whole 139 yuan, so the buyer is at the
  // starting balance again.
  await closeOrder(a, orderId)
  expect(await balances(buyer)).toEqual([100000])
  // Nothing can be claimed for what has been paid back.
  const { orderStatue, list: parcels } = await detail(buyer, orderId)
  // The item that was paid and refunded reads '3', the one that was closed before payment '1'.
  expect([orderStatue, ...parcels.map(({ list }) => list[0]!.state)]).toEqual(['7', '3', '1'])
})

test('a sale is credited to staff, not to whoever else of the company is named', async () => {
  const { head, buyer } = await people({
    head: { products: 1, account: { sysLevel: '0' } },
    buyer: rich,
  })
  const { id: companyId, products } = head
  // The head belongs to its own company, so it can be named as `staffId` just like the store.
  await db.update(account).set({ companyId }).where(eq(account.id, companyId))
  // A second call, because the store's account needs the id of the company.
  const { store } = await people({ store: { account: { sysLevel: '1.1', companyId } } })
  const [{ id: productId, skus }] = products as [Person['products'][0]]
  // Names first the head itself and then the store, neither of which is to be credited for the
  // sale.
  for (const staffId of [companyId, store.id]) {
    const wish = { productId, staffId, list: [{ skuId: skus[0]!.id, num: 1 }] }
    const { data } = await buyer.postJson('/api/mallOrderApi/orderSubmit', wish)
    await payFromWallet(buyer, data.orderId)
    await closeOrder(head, data.orderId)
  }
  // Expects no row at all for the store: a day with figures of zero would fail as well.
  const credited = await db.select().from(shopDay).where(eq(shopDay.shopId, store.id))
  expect(credited).toEqual([])
})
