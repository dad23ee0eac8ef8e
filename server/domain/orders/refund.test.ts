/*
 * Plays out orders between invented buyers and sellers on a test server and checks where money,
 * stock, coupons and notices end up once goods are refunded, returned or closed. Small helpers
 * bring an order to a stage such as paid or received; the tests then call the domain functions
 * directly or go through the HTTP API, and jump ahead with moveClock to let deadlines pass.
 * Database, people and clock come from a single testServer call, and the books are checked after
 * each test. Prices travel through the API in yuan, while balances and transfers are in cents, so
 * 159 there is 15900 here.
 */
import { eq, sql } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { callerOf, closeOrder, ordered, payFromWallet, receive, ship } from '../../../tests/trading'

/**
 * Static imports are evaluated before any statement of a module, so the server's own modules are
 * loaded with `await import` below, once testServer has finished.
 */
const { db, people, moveClock } = await testServer()
const { address, afterSale, notice, orderItem, orderParcel, shop, shopOrder, sku } =
  await import('../../db/schema')
const { ago, dayText, now } = await import('../../clock')
const { newId } = await import('../../ids')
const { transaction } = await import('../../db/transaction')
const cases = await import('./afterSale')
const { lockedOrder, followParcels, parcelsOf, itemsOf } = await import('./order')
const { refundItems } = await import('./refund')
const { moneyOnItsWay } = await import('../wallet/shares')
const { transfer } = await import('../wallet/ledger')
const { balanceOf, topUpWallet } = await import('../wallet/wallet')
const { applyForWithdrawal } = await import('../wallet/withdrawals')

/**
 * In yuan: a buyer made with this starts at 100000 cents, from which the expected balances below
 * are reckoned.
 */
const rich = { canSpend: 1000 }
/**
 * Milliseconds, the unit in which moveClock and ago are called here.
 */
const days = 24 * 3600_000
// Runs after each test, so a scenario whose own expectations hold still fails if it leaves the
// books with faults.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const balances = (...whom: Person[]) => Promise.all(whom.map(({ id }) => balanceOf(db, id)))
/**
 * Adds up the sizes of the person's first product. The sums below start from 20 pieces: two bought
 * leave 18, and one restocked makes 19.
 */
const stockOf = async (person: Person) => {
  const rows = await db.select().from(sku).where(eq(sku.productId, person.products[0]!.id))
  return rows.reduce((total, { stock }) => total + stock, 0)
}
/** Two sizes of one product, 159 each, with 8 for the freight and 20 off. */
async function boughtTwo(buyer: Person, seller: Person) {
  // Leaves the order unpaid, since freight and coupon have to be settled before the caller pays.
  // Two at 159 and 8 for freight make 326; the 20 comes off only for a buyer who holds a fitting
  // coupon, which makes 306.
  const [product] = seller.products
  const list = product!.skus.slice(0, 2).map(({ id: skuId }) => ({ skuId, num: 1 }))
  const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', {
    productId: product!.id,
    list,
  })
  const { orderId } = made.data
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId, freight: '8' })
  const coupons = await buyer.get('/api/couponApi/doGetMyCouponByOrderId', { orderId })
  const couponId = coupons.data.list[0]?.id
  if (couponId) await buyer.post('/api/mallOrderApi/applyCoupon', { orderId, couponId })
  const items = await itemsOf(db, orderId)
  return { orderId, items: items.map(({ id }) => id) as [string, string] }
}
/**
 * Goes straight to the domain function, past the HTTP API, and answers the id of the after-sale
 * case, which the later steps and stateOf take.
 */
const ask = (buyer: Person, orderId: string, itemId: string, kind: 'refund' | 'return') =>
  cases.applyForRefund(db, callerOf(buyer), { orderId, itemId, kind, reason: '其他原因' })
/** A piece of 159 that was paid from the wallet and has arrived. */
async function received(buyer: Person, from: Person) {
  // The steps build on each other: the parcel is paid, then shipped, then received. Afterwards the
  // 15900 cents are in the seller's wallet, where spendAll can take them.
  const orderId = await ordered(buyer, from)
  await payFromWallet(buyer, orderId)
  await ship(from, orderId)
  await receive(buyer, orderId)
  return (await itemsOf(db, orderId))[0]!
}
async function askAfterReceipt(buyer: Person, from: Person, kind: 'refund' | 'return') {
  const { id, orderId } = await received(buyer, from)
  return ask(buyer, orderId, id, kind)
}
/** Somebody has used all that is in the wallet. */
async function spendAll({ id: owner }: Person) {
  // Both entries cancel out, minus the balance on the wallet and plus the same on the payout, so
  // the wallet ends at zero and the transfer sums to zero. A refund that falls due afterwards
  // finds nothing to draw on.
  const cents = await balanceOf(db, owner)
  await transfer(db, '', [
    { kind: 'wallet', owner, cents: -cents },
    { kind: 'payout', owner, cents },
  ])
}
/**
 * Sorted by id, because tests read `.at(-1)` as the newest notice.
 */
const titles = async ({ id }: Person) =>
  (await db.select().from(notice).where(eq(notice.userId, id)).orderBy(notice.id)).map(
    ({ title }) => title,
  )
const stateOf = async (id: string) =>
  (await db.select().from(afterSale).where(eq(afterSale.id, id)))[0]!.state

test('one of two paid items is refunded, the seller closes the rest: all the money is back', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1 },
    buyer: { ...rich, coupon: { of: 'seller', amount: 20, from: 100 } },
  })
  // The 20 off is shared between the two items, 10 each: either one was paid with 149, and 2 × 149
  // + 8 = 306.
  const { orderId, items } = await boughtTwo(buyer, seller)
  await payFromWallet(buyer, orderId, '306')
  const first = await ask(buyer, orderId, items[0], 'refund')
  // One open wish per item: a second one is turned away, and so is a second approval below, which
  // would otherwise pay the 149 twice.
  await expect(ask(buyer, orderId, items[0], 'refund')).rejects.toThrow('已申请过售后')
  await cases.approveRefund(db, callerOf(seller), first)
  await expect(cases.approveRefund(db, callerOf(seller), first)).rejects.toThrow('已退款')
  // Half of what was paid for the goods; the freight is still needed.
  expect(await balances(buyer)).toEqual([100000 - 30600 + 14900])
  // Unsent goods are free again at once: 20 − 2 + 1 = 19. Still on its way to the seller are the
  // other item and the freight, 14900 + 800 = 15700.
  expect([await stockOf(seller), await moneyOnItsWay(db, seller.id)]).toEqual([19, 15700])
  const shown = async () => {
    const path = '/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys'
    return (await buyer.get(path, { orderId })).data
  }
  const { orderPrice, refundedPrice, list } = await shown()
  expect([orderPrice, refundedPrice, list[0]!.list[0]!.savedPrice]).toEqual(['306', '149', '10'])

  // Only what is left goes back now. The second item is the last to be sent, so the freight comes
  // with it: 149 + 8 = 157, which with the earlier 149 makes up the 306.
  expect((await closeOrder(seller, orderId)).code).toBe('0000000')
  expect(await shown()).toMatchObject({ orderPrice: '306', refundedPrice: '306' })
  expect(await balances(buyer, seller)).toEqual([100000, 0])
  expect([await stockOf(seller), await moneyOnItsWay(db, seller.id)]).toEqual([20, 0])
  const told = await db.select().from(notice).where(eq(notice.userId, buyer.id))
  // The notice names what this step gave back, 157, and not the 306 of the whole order.
  expect(told.map(({ title }) => title)).toContain('商家已关闭订单，￥157.00已原路退回')
})

test('goods that arrived come back before their money does; the freight stays earned', async () => {
  const { seller, buyer } = await people({ seller: { products: 1, address: true }, buyer: rich })
  const [home] = await db.select().from(address).where(eq(address.userId, seller.id))
  const { orderId, items } = await boughtTwo(buyer, seller)
  await payFromWallet(buyer, orderId, '326')
  // What may be asked for depends on the parcel: no return before it is sent, no refund while it
  // travels, and either one after receipt.
  await expect(ask(buyer, orderId, items[0], 'return')).rejects.toThrow('暂不能申请售后')
  await ship(seller, orderId)
  await expect(ask(buyer, orderId, items[0], 'refund')).rejects.toThrow('运输途中')
  await receive(buyer, orderId)

  // A refund after receipt lets the buyer keep the goods, so the money goes back at approval and
  // the stock doesn't change.
  const kept = await ask(buyer, orderId, items[0], 'refund')
  await cases.approveRefund(db, callerOf(seller), kept)
  const returned = await ask(buyer, orderId, items[1], 'return')
  // Approving a return only invites the buyer to send the goods, so it needs an address to send
  // them to. No money moves before receiveReturn, and that is refused until the buyer has posted
  // the parcel.
  await expect(cases.approveRefund(db, callerOf(seller), returned)).rejects.toThrow('退回收货地址')
  await cases.approveRefund(db, callerOf(seller), returned, home!.id)
  await expect(cases.receiveReturn(db, callerOf(seller), returned)).rejects.toThrow('等待买家寄回')
  await cases.postReturn(db, callerOf(buyer), returned, {
    logisticsCode: 'sf',
    logisticsNumber: '1',
  })
  // Still 20 − 2: one item stays with the buyer, and the other has been posted but not received.
  expect(await stockOf(seller)).toBe(18)
  await cases.receiveReturn(db, callerOf(seller), returned)
  // Only the item that came back is restocked. Of 32600 the buyer gets 2 × 15900 back, and the
  // seller keeps the 800 for a freight that was really used: 100000 − 800 = 99200.
  expect([await stockOf(seller), ...(await balances(seller, buyer))]).toEqual([19, 800, 99200])
})

test('a coupon comes back with the last of the goods for which it was spent', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1 },
    buyer: { ...rich, coupon: { of: 'seller', amount: 20, from: 100 } },
  })
  const { orderId, items } = await boughtTwo(buyer, seller)
  await payFromWallet(buyer, orderId, '306')
  await ship(seller, orderId)
  await receive(buyer, orderId)
  // Counts the coupons the buyer has now; the one spent on this order is missing until it is given
  // back.
  const coupons = async () => {
    const { list } = (await buyer.get('/api/couponApi/doGetMyCoupon')).data
    return list.length
  }
  // The index doubles as the expected count: 0 coupons after the first refund, 1 after the second.
  // As the parcel has arrived, no closing hands the coupon back; refundItems does so once every
  // item of the parcel is refunded.
  for (const [back, item] of items.entries()) {
    await cases.approveRefund(db, callerOf(seller), await ask(buyer, orderId, item, 'refund'))
    expect(await coupons()).toBe(back)
  }
})

test('a refund that is due waits for the seller’s wallet and is paid by the first money that comes', async () => {
  const { seller, buyer } = await people({ seller: { products: 1, address: true }, buyer: rich })
  const [home] = await db.select().from(address).where(eq(address.userId, seller.id))
  const { id: itemId, orderId } = await received(buyer, seller)
  // Takes the 15900 that the sale brought in, so the seller can't pay when the goods return.
  await spendAll(seller)
  const id = await ask(buyer, orderId, itemId, 'return')
  await cases.approveRefund(db, callerOf(seller), id, home!.id)
  const label = { logisticsCode: 'sf', logisticsNumber: '1' }
  await cases.postReturn(db, callerOf(buyer), id, label)
  // A seller who receives the goods by hand must have the money. The refusal throws inside the
  // transaction, so what was done in it is rolled back and the wish can still be handled by the
  // clock.
  await expect(
    transaction(db, (tx) => cases.receiveReturn(tx, callerOf(seller), id)),
  ).rejects.toThrow('请先充值159元')
  // Ten days without an answer to a posted return count as consent; the extra second steps past
  // the deadline. The wallet is empty, so the wish becomes owed instead of refunded, and the buyer
  // stays at 100000 − 15900 = 84100.
  await moveClock(10 * days + 1000)
  expect([await stateOf(id), ...(await balances(buyer))]).toEqual(['owed', 84100])
  expect([(await titles(seller)).at(-1), (await titles(buyer)).at(-1)]).toEqual([
    '售后申请超时未处理，已自动同意，余额不足，充值后将自动退款给买家',
    '商家应退款给您，因其余额不足，到账后将自动退回',
  ])
  // 100 of the 159 isn't enough, and no part is paid. The sum is held for the buyer nevertheless,
  // so not even one of these 10000 cents can be withdrawn.
  await topUpWallet(db, seller.id, 10000)
  expect(await stateOf(id)).toBe('owed')
  const payee = { userId: seller.id, cents: 10000, openId: 'wx', wechatName: '' }
  await expect(applyForWithdrawal(db, payee)).rejects.toThrow('最多可用￥0.00')
  // The second 100 settles the debt within the top-up itself, with no move of the clock: 20000 −
  // 15900 = 4100 is left to the seller.
  await topUpWallet(db, seller.id, 10000)
  expect([await stateOf(id), ...(await balances(buyer, seller))]).toEqual([
    'refunded',
    100000,
    4100,
  ])
})

test('money for goods on their way back can neither leave the wallet nor be given up', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, address: true, balance: 50 },
    buyer: rich,
  })
  const [home] = await db.select().from(address).where(eq(address.userId, seller.id))
  const id = await askAfterReceipt(buyer, seller, 'return')
  await cases.approveRefund(db, callerOf(seller), id, home!.id)
  // Every call has a transaction of its own, so that two of them can compete below.
  const takeOut = (cents: number) =>
    transaction(db, (tx) =>
      applyForWithdrawal(tx, { userId: seller.id, cents, openId: 'wx', wechatName: '' }),
    )
  // The wallet holds 50 + 159 = 209, but from the approval on the 159 is set aside for the buyer.
  // One yuan more than the free 50 is refused.
  await expect(takeOut(5100)).rejects.toThrow('最多可用￥50.00')
  await cases.postReturn(db, callerOf(buyer), id, { logisticsCode: 'sf', logisticsNumber: '1' })
  const wallet = await seller.get('/api/moneyApi/jumpWithdrawal')
  expect(wallet.data).toMatchObject({ walletBalance: '209', availableBalance: '50' })
  // Either 30 would fit into the free 50, both together wouldn't. Which one wins is left open,
  // hence the sorting; were both to read the balance before either took from it, 60 would leave
  // the wallet.
  const tries = await Promise.allSettled([takeOut(3000), takeOut(3000)])
  expect(tries.map(({ status }) => status).toSorted()).toEqual(['fulfilled', 'rejected'])
  // Once the goods are posted the buyer can't call the return off, or the seller would have both
  // goods and money.
  await expect(cases.withdrawRefund(db, callerOf(buyer), id)).rejects.toThrow('已寄回')
  // The refund falls due unanswered and is covered by what was set aside: 20900 − 3000 − 15900 =
  // 2000.
  await moveClock(10 * days + 1000)
  expect([await stateOf(id), ...(await balances(buyer, seller))]).toEqual([
    'refunded',
    100000,
    2000,
  ])
})

test('who sends goods back can’t call that off while the refund is owed, who keeps them can', async () => {
  const { seller, buyer } = await people({ seller: { products: 1, address: true }, buyer: rich })
  const [home] = await db.select().from(address).where(eq(address.userId, seller.id))
  const { orderId, items } = await boughtTwo(buyer, seller)
  await payFromWallet(buyer, orderId, '326')
  await ship(seller, orderId)
  await receive(buyer, orderId)
  // With an empty wallet both wishes end up owed, the state in which the right to withdraw is
  // compared.
  await spendAll(seller)
  const [sent, kept] = [
    await ask(buyer, orderId, items[0], 'return'),
    await ask(buyer, orderId, items[1], 'refund'),
  ]
  // Only the return is approved and posted; the plain refund gets no answer, and the clock alone
  // grants it.
  await cases.approveRefund(db, callerOf(seller), sent, home!.id)
  await cases.postReturn(db, callerOf(buyer), sent, { logisticsCode: 'sf', logisticsNumber: '1' })
  await moveClock(10 * days + 1000)
  expect([await stateOf(sent), await stateOf(kept)]).toEqual(['owed', 'owed'])
  // Owed is the same state for both, but the goods decide: the buyer has parted with the first
  // item and still has the second.
  await expect(cases.withdrawRefund(db, callerOf(buyer), sent)).rejects.toThrow('已寄回')
  await cases.withdrawRefund(db, callerOf(buyer), kept)
  expect(await stateOf(kept)).toBe('withdrawn')
})

test('money for goods that are never sent isn’t lost with a wish that was withdrawn or never answered', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { orderId, items } = await boughtTwo(buyer, seller)
  await payFromWallet(buyer, orderId, '326')
  // A withdrawn wish doesn't use up the right to ask: the same item can be asked for again.
  const withdrawn = await ask(buyer, orderId, items[0], 'refund')
  await cases.withdrawRefund(db, callerOf(buyer), withdrawn)
  const first = await ask(buyer, orderId, items[0], 'refund')
  // A day between the two wishes sets their deadlines apart, so that they are granted one after
  // the other.
  await moveClock(days)
  await ask(buyer, orderId, items[1], 'refund')
  await moveClock(days + 1000)
  // The first wish is two days old and granted: 100000 − 32600 + 15900 = 83300. The second is only
  // one day old and still open.
  expect([await stateOf(first), ...(await balances(buyer))]).toEqual(['refunded', 83300])
  // Now the second is due as well. It is the last item to be sent, so 15900 + 800 comes back and
  // the order closes.
  await moveClock(days)
  expect([(await lockedOrder(db, orderId)).status, ...(await balances(buyer))]).toEqual([
    'closed',
    100000,
  ])
})

test('where the parties settled it themselves nothing is called refunded that nobody gave back', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1, shop: { offline: true } },
    buyer: rich,
  })
  const orderId = await ordered(buyer, seller)
  await seller.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
  const id = await ask(buyer, orderId, (await itemsOf(db, orderId))[0]!.id, 'refund')
  // Ten times the two days after which an unanswered wish is granted elsewhere. What was paid
  // outside the app can't be returned by the server, so the wish stays as it is.
  await moveClock(20 * days)
  expect(await stateOf(id)).toBe('applied')
  // The seller's own word is what makes it refunded. The wallet is not touched: the buyer had
  // 100000 before and has it still.
  await cases.approveRefund(db, callerOf(seller), id)
  expect([await stateOf(id), ...(await balances(buyer))]).toEqual(['refunded', 100000])
})

test('a wish that no seller answers is granted once the goods have arrived, too', async () => {
  const { seller, buyer } = await people({ seller: { products: 1, address: true }, buyer: rich })
  const goods = [await received(buyer, seller), await received(buyer, seller)]
  // Comes after both receipts, so all 31800 is gone before the wishes fall due.
  await spendAll(seller)
  const ids = [
    await ask(buyer, goods[0]!.orderId, goods[0]!.id, 'return'),
    await ask(buyer, goods[1]!.orderId, goods[1]!.id, 'refund'),
  ]
  // Two days unanswered grant both, with different results: the return is approved and waits for
  // the goods, while the refund is due at once and, with an empty wallet, owed.
  await moveClock(2 * days + 1000)
  expect(await Promise.all(ids.map(stateOf))).toEqual(['approved', 'owed'])
  // The server stops right after the money came: nobody hears of it but the next minute.
  await transaction(db, async (tx) => {
    // The top-up is just the price of one piece. The state is switched in the same transaction, so
    // nothing that looks after the commit sees the money together with an owed refund.
    await topUpWallet(tx, seller.id, 15900)
    await tx.execute(sql`update after_sale set state = 'applied' where id = ${ids[1]}`)
  })
  // Plain SQL puts the debt back without going through the steps of the domain, so this doesn't
  // set off the payment either.
  await db.execute(sql`update after_sale set state = 'owed' where id = ${ids[1]}`)
  // The server's regular work must find the debt by itself. The buyer paid 31800 and gets 15900
  // back, once: 68200 + 15900 = 84100.
  await moveClock(1000)
  expect([await stateOf(ids[1]!), ...(await balances(buyer))]).toEqual(['refunded', 84100])
})

test('goods that come back wait for the address of a seller who had none, and stay if none comes', async () => {
  const { seller, silent, buyer } = await people({
    seller: { products: 1 },
    silent: { products: 1 },
    buyer: rich,
  })
  const [sent, kept] = [
    await askAfterReceipt(buyer, seller, 'return'),
    await askAfterReceipt(buyer, silent, 'return'),
  ]
  // A function, because the same posting is tried twice: refused while the seller has no address,
  // accepted once there is one.
  const post = () =>
    cases.postReturn(db, callerOf(buyer), sent, { logisticsCode: 'sf', logisticsNumber: '1' })
  // Granting a return doesn't depend on the address. The wish is approved without one, and two
  // more days begin in which the seller can supply it.
  await moveClock(2 * days + 1000)
  expect([await stateOf(sent), await stateOf(kept)]).toEqual(['approved', 'approved'])
  expect((await titles(silent)).at(-1)).toContain('请在2天内提供退货地址，否则将直接退款')
  await expect(post()).rejects.toThrow('还没有提供退货地址')

  // Half a day before that second deadline one seller adds an address through the API; the other
  // does nothing.
  await moveClock(1.5 * days)
  const region = { province: '330000', city: '330100', region: '330106' }
  const whom = { type: '1' as const, name: '林小满', phone: '13800000001', address: '文三路1号' }
  await seller.post('/api/userInfoApi/addReceiving', { ...whom, ...region })
  // 1.5 + 0.6 = 2.1 days, just past the two. The wish with an address stays approved, the one
  // without is refunded directly.
  await moveClock(0.6 * days)
  expect([await stateOf(sent), await stateOf(kept)]).toEqual(['approved', 'refunded'])
  // The silent seller loses both: the piece stays with the buyer, so stock is 20 − 1, and the
  // 15900 is taken back. The buyer is at 68200 + 15900 = 84100.
  expect([await stockOf(silent), ...(await balances(silent, buyer))]).toEqual([19, 0, 84100])
  expect(await titles(silent)).toContain('超时未提供退货地址，已直接退款')
  // The two days bound the seller and not the buyer, who can still post the goods later.
  await moveClock(2 * days)
  await post()
  await cases.receiveReturn(db, callerOf(seller), sent)
  expect([await stockOf(seller), ...(await balances(seller, buyer))]).toEqual([20, 0, 100000])
})

test('a seller stays until nobody counts on taking goods back; afterwards nobody is invited to', async () => {
  const { seller, buyer } = await people({ seller: { products: 1, address: true }, buyer: rich })
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  await ship(seller, orderId)
  await receive(buyer, orderId)
  const leave = async () =>
    (await seller.post('/api/loginApi/logOut', { removeAccount: true } as never)).msg
  // Leaves no money in the wallet, so the refusal below is about the goods sold and nothing else.
  await spendAll(seller)
  await moveClock(10 * days)
  // A negative `ago` lies ahead: ten days after receipt the seller is told to wait five more,
  // fifteen in all.
  expect(await leave()).toBe(`您售出的商品仍可申请售后，请在${dayText(ago(-5 * days))}之后再注销`)
  await moveClock(5 * days)
  expect(await leave()).toBe('操作成功')
  const shown = await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId })
  expect(shown.data.list[0]!.supplierHasLeft).toBe(true)
  // Looks the item up at each call, so the same wish can be made again after more time has passed.
  const wish = async () => ask(buyer, orderId, (await itemsOf(db, orderId))[0]!.id, 'return')
  await expect(wish()).rejects.toThrow('商家已注销账号')
  // Long after receipt the answer is still that the seller has left, which tells the buyer more
  // than a missed deadline would.
  await moveClock(6 * days)
  await expect(wish()).rejects.toThrow('商家已注销账号')
})

test('two refunds that cross don’t wait for each other', async () => {
  const rounds = 6
  // One piece for each round is needed, because a refund after receipt leaves the goods with the
  // buyer and doesn't restock them.
  const funded = { products: 1, stock: rounds, ...rich, balance: 20_000 }
  const { one, other } = await people({ one: funded, other: funded })
  const bought = async (buyer: Person, from: Person) => ({
    id: await askAfterReceipt(buyer, from, 'refund'),
    from,
  })
  let tries = 0
  for (let n = 0; n < rounds; n++) {
    const both = [await bought(one, other), await bought(other, one)]
    // Both approvals run at once and move money between the same two wallets in opposite
    // directions. Locks taken in a different order by each would make them wait for one another.
    await Promise.all(
      both.map(({ id, from }) =>
        transaction(db, (tx) => {
          // Counted inside the callback, so a transaction that had to be run again would show.
          tries++
          return cases.approveRefund(tx, callerOf(from), id)
        }),
      ),
    )
  }
  // 2 × 6 = 12 means that every approval got through at its first try.
  expect(tries).toBe(2 * rounds)
  // Each has paid and earned 159 in every round and had both undone, so 20,000 yuan is left to
  // each.
  expect(await balances(one, other)).toEqual([2_000_000, 2_000_000])
})

test('what nobody confirms is received ten days after it was signed for, else after fifteen', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const sent = async () => {
    const orderId = await ordered(buyer, seller)
    await payFromWallet(buyer, orderId)
    await ship(seller, orderId)
    return orderId
  }
  const [signed, lost] = [await sent(), await sent()]
  // No courier knows of this one.
  await db.update(orderParcel).set({ logisticsNumber: '' }).where(eq(orderParcel.orderId, lost))
  // A day in six steps of four hours instead of one jump, so that the signing is noticed somewhere
  // within this day and the ten days count from there.
  for (let steps = 0; steps < 6; steps++) await moveClock(days / 6)
  const states = async () =>
    Promise.all([signed, lost].map(async (id) => (await lockedOrder(db, id)).status))
  // Ten days after shipping, but fewer than ten after the signing, so both orders are still under
  // way.
  await moveClock(9 * days)
  expect(await states()).toEqual(['shipped', 'shipped'])
  // Day eleven: the signed parcel is received by itself. The one without a number has no signing
  // to count from and waits on.
  await moveClock(days)
  expect(await states()).toEqual(['done', 'shipped'])
  // Day sixteen is past the fifteen days that hold without a signing. Both sales are now paid out:
  // 2 × 15900 = 31800.
  await moveClock(5 * days)
  expect(await states()).toEqual(['done', 'done'])
  expect(await balances(seller)).toEqual([31800])
})

test('an expert has a part of what was paid for the goods of the own shop', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  // Set before the order is made, so that the order is placed under this share.
  await db.update(shop).set({ expertPercent: '10' }).where(eq(shop.userId, seller.id))
  // Made in a second call because the expert's account refers to the id of the seller's shop.
  const { expert } = await people({
    expert: { account: { isExpert: true, jumpShopId: seller.id } },
  })
  const [{ id: productId, skus }] = seller.products as [Person['products'][number]]
  const { orderId } = (
    await buyer.postJson('/api/mallOrderApi/orderSubmit', {
      productId,
      expertId: expert.id,
      list: [{ skuId: skus[0]!.id, num: 1 }],
    })
  ).data
  // Lowers the goods to 100 before payment. The expert's 10 percent is taken from that and not
  // from the 108 with freight: 10 for the expert, 98 for the seller.
  await seller.post('/api/mallOrderApi/modifyOrderAmount', {
    orderId,
    goodsPrice: '100',
    freight: '8',
  })
  await payFromWallet(buyer, orderId)
  const sold = await seller.get('/api/mallOrderApi/doGetMySalesOrderDetail', { orderId })
  expect(sold.data).toMatchObject({ expertRebate: '10', specialDisplayAmount: '98' })
  await ship(seller, orderId)
  await receive(buyer, orderId)
  expect(await balances(seller, expert)).toEqual([9800, 1000])
})

test('an album order lives by the same parcels, shares and way back', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  /** Two packs of three pieces at 19.90. */
  async function albumOrder() {
    // One id serves the order, its parcel and its item, which are rows of different tables.
    const [id, createTime] = [newId(), now()]
    // 2 packs × 3 pieces × 1990 cents = 11940.
    const sums = { goods: 11940, total: 11940 }
    const side = 'album' as const
    const both = { id, side, createTime, ...sums }
    await db.insert(shopOrder).values({ ...both, buyerId: buyer.id, sellerId: seller.id })
    // The parcel row takes the same sums except `total`, which is left out.
    const { total: _, ...own } = both
    await db.insert(orderParcel).values({ ...own, orderId: id, supplierId: seller.id })
    const [product] = seller.products
    await db.insert(orderItem).values({
      id,
      orderId: id,
      parcelId: id,
      productId: product!.id,
      sourceProductId: product!.id,
      skuId: product!.skus[0]!.id,
      name: '袜子',
      color: '红',
      size: 'S',
      num: 2,
      pieces: 3,
      price: 1990,
      regularPrice: 1990,
    })
    return id
  }
  const kept = await albumOrder()
  const refunded = await albumOrder()
  for (const orderId of [kept, refunded])
    expect((await payFromWallet(buyer, orderId, '119.4')).code).toBe('0000000')
  // refundItems closes the parcel but leaves the order to its caller. Hence followParcels in the
  // same transaction, on an order read anew after the parcel has changed.
  await transaction(db, async (tx) => {
    const order = await lockedOrder(tx, refunded)
    const [own] = await parcelsOf(tx, refunded)
    await refundItems(tx, order, own!, await itemsOf(tx, refunded))
    await followParcels(tx, await lockedOrder(tx, refunded))
  })
  expect((await ship(seller, refunded)).msg).toBe('订单已退款')
  await ship(seller, kept)
  // Two orders cost 23880 and one came back: 100000 − 23880 + 11940 = 88060. What is on its way to
  // the seller belongs to the kept order alone.
  expect([await moneyOnItsWay(db, seller.id), ...(await balances(buyer))]).toEqual([11940, 88060])
  await receive(buyer, kept)
  expect(await balances(seller)).toEqual([11940])
  // The mall's lists know nothing of it.
  const bought = await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderListByBuys', {
    queryKey: '',
  })
  expect(bought.data.list).toEqual([])
})

test('who is told a sum reads what is left of it, and what really came back', async () => {
  const { seller, cash, buyer } = await people({
    seller: { products: 1 },
    cash: { products: 1, shop: { offline: true } },
    buyer: rich,
  })
  // One of two is given back outside the app, then the order ends.
  const settled = await boughtTwo(buyer, cash)
  await cash.post('/api/mallOrderApi/confirmCollectionOrder', { orderId: settled.orderId })
  const first = await ask(buyer, settled.orderId, settled.items[0], 'refund')
  await cases.approveRefund(db, callerOf(cash), first)
  // Of 326 the parties have settled 159 already, so the notice speaks of the other item and the
  // freight: 159 + 8 = 167.
  await closeOrder(cash, settled.orderId)
  expect((await titles(cash)).at(-1)).toBe('商家已关闭订单，线下已付的￥167.00请双方自行结清')

  const orderId = await ordered(buyer, seller)
  await seller.post('/api/mallOrderApi/modifyOrderAmount', { orderId, freight: '8' })
  await payFromWallet(buyer, orderId)
  const [item] = await itemsOf(db, orderId)
  const afterSaleId = await ask(buyer, orderId, item!.id, 'refund')
  // The seller closes the order instead of answering the wish. Ending the parcel answers it as
  // well, and notes what really came back.
  await closeOrder(seller, orderId)
  const { data } = await buyer.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })
  // 167 and not 159: the item was the last one, so its wish also carries the freight of 8.
  expect([data.returnPrice, ...(await balances(buyer))]).toEqual(['167', 100000])
})

test('a number that is saved as it was puts nobody’s money off', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  await ship(seller, orderId)
  // As above, the day in small steps lets the signing be noticed before the number is saved again.
  for (let steps = 0; steps < 6; steps++) await moveClock(days / 6)
  const label = { logisticsCode: 'shunfeng', logisticsNumber: `SF${orderId}` }
  await seller.post('/api/mallOrderApi/updateOrderLogisticNumber', { orderId, ...label })
  // Ten days from here are enough only if the signing of the first day still counts. Had saving
  // the number begun the wait anew, the 15900 would not have arrived yet.
  await moveClock(10 * days)
  expect(await balances(seller)).toEqual([15900])
})
