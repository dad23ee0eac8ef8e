/*
 * Tests what becomes of debts, late payments and refunds when people give up their accounts or
 * can't pay. Each test brings wallets and claims into a known state, partly through the API and
 * partly by transfers written straight to the ledger, then tops somebody up and checks where the
 * cents end. A top-up is what sets waiting debts and refunds going, so its place among the steps
 * matters. Wallets are compared in cents, while messages and requests speak of yuan.
 */
import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { replyCodes } from '@contract/reply'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, payFromWallet, receive, ship } from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { day } = await import('../../clock')
const { account, balance, entry, sku } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { takeOffMutualDebts } = await import('./debts')
const { transfer } = await import('./ledger')
const { bookPayment } = await import('./payments')
const { balanceOf, topUpWallet } = await import('./wallet')

// Runs after each test, so a scenario with the right balances still fails if the books behind them
// don't agree.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const rich = { account: { shopType: '0' }, canSpend: 1000 }

/**
 * Pays the whole wallet out. The two legs add up to 0, as `transfer` demands; with an empty wallet
 * both are 0 and nothing is written.
 */
async function spendAll({ id: owner }: Person) {
  const cents = await balanceOf(db, owner)
  await transfer(db, '', [
    { kind: 'wallet', owner, cents: -cents },
    { kind: 'payout', owner, cents },
  ])
}
/**
 * `agreed` hands back the very question that the server asked. Without it the first try may come
 * back with a question instead of going through.
 */
const giveUp = ({ id: userId, user, post }: Person, agreed = '') =>
  post('/api/loginApi/logOut', { userId, token: user.token, removeAccount: true, agreed })
/**
 * The clock goes on a day at a time, ten times, instead of in one leap. An erased account keeps
 * its row, and its phone gives way to a text made from the id.
 */
const areErased = async (...whom: Person[]) => {
  for (let days = 0; days < 10; days++) await moveClock(day)
  const rows = await db.select().from(account)
  return whom.map(({ id }) => rows.find((row) => row.id === id)!.phone === `erased ${id}`)
}

test('what comes too late for whoever has given the account up stays where it was', async () => {
  const { shop, debtor, inviter, newcomer, member } = await people({
    shop: {},
    debtor: {},
    inviter: rich,
    newcomer: rich,
    member: { account: { shopType: '0' } },
  })
  const offer = { rechargePrice: 150, givePrice: 9, openRecharge: 1 } as const
  await shop.post('/api/storedValueApi/updateShopStoredValueDetail', offer)
  await shop.post('/api/expertApi/editMyConfig', {
    id: '',
    thresholdAmount: 100,
    invitationReward: 30,
    commissionRate: 10,
    couponNum: 0,
    isPush: false,
  })
  const joinExperts = (who: Person, inviteUserId?: string) =>
    who.post('/api/expertApi/becomeExpert', {
      name: '林小满',
      phone: '13800000001',
      address: '杭州文三路1号',
      shopId: shop.id,
      price: 100,
      payType: '4',
      payPassword: '123456',
      inviteUserId,
    })
  await joinExperts(inviter)
  await spendAll(inviter)
  // The owner of a 'debt' is the one who owes, and `at` is the one who should get the money. The
  // 'issued' leg of the other side keeps the claims at 0.
  await transfer(db, '', [
    { kind: 'debt', owner: debtor.id, at: inviter.id, cents: 3000 },
    { kind: 'issued', owner: inviter.id, cents: -3000 },
  ])
  // This payment is opened now but booked only after the member has left, further down.
  const { data } = await member.post('/api/storedValueApi/submitOrder', {
    shopId: shop.id,
    rechargePrice: 150,
    givePrice: 9,
    payType: '2',
    payPassword: '',
  })
  const { msg: forgoes } = await giveUp(inviter)
  expect(forgoes).toBe('他人应付给您的￥30.00还未到账，注销后将放弃。确定注销吗？')
  expect((await giveUp(inviter, forgoes)).msg).toBe('操作成功')
  expect((await giveUp(member)).msg).toBe('操作成功')

  // Each step now brings something meant for someone who has left: the 3000 that debtor owed, the
  // reward for inviting newcomer, and the member's 150 yuan. Debtor keeps all 5000, and shop has
  // just the two fees of 10000, with no reward taken off and no 15000 added.
  await topUpWallet(db, debtor.id, 5000)
  await joinExperts(newcomer, inviter.id)
  await transaction(db, (tx) => bookPayment(tx, data.wxpay!))
  expect([await balanceOf(db, debtor.id), await balanceOf(db, shop.id)]).toEqual([5000, 20000])
  expect(await areErased(inviter, member)).toEqual([true, true])
})

/** Each owes the next one so many cents, and the last one the first. */
async function oweInCircle(owed: [Person, number][]) {
  for (const [n, [{ id: owner }, cents]] of owed.entries()) {
    // The remainder leads from the last one back to the first, so two people in the list owe each
    // other.
    const at = owed[(n + 1) % owed.length]![0].id
    await transfer(db, '', [
      { kind: 'debt', owner, at, cents },
      { kind: 'issued', owner: at, cents: -cents },
    ])
  }
}

test('of what two people owed each other before this version only the difference is left', async () => {
  const { one, other } = await people({ one: {}, other: {} })
  await oweInCircle([
    [one, 3980],
    [other, 5000],
  ])
  // 5000 against 3980 leaves other owing 1020. Of the 2000 that come in, 1020 go on to one and 980
  // stay.
  await takeOffMutualDebts(db)
  await topUpWallet(db, other.id, 2000)
  expect([await balanceOf(db, one.id), await balanceOf(db, other.id)]).toEqual([1020, 980])
})

test('a cent doesn’t go round among people who owe each other in a circle', async () => {
  const { shop, partner, factory, rival } = await people({
    shop: {},
    partner: {},
    factory: {},
    rival: {},
  })
  await oweInCircle([
    [shop, 300],
    [partner, 200],
    [factory, 200],
    [rival, 250],
  ])
  // Passed on by itself, one cent would need 200 rounds to wear off the smallest debt, with new
  // entries at each step. The limit of 30 entries rules that out.
  const before = await db.$count(entry)
  await topUpWallet(db, shop.id, 1)
  expect((await db.$count(entry)) - before).toBeLessThan(30)
  // Less 200 all round, shop owes partner 100 and rival owes shop 50. The first cent and these 50
  // therefore both end with partner, who owes nobody any more: 51.
  await topUpWallet(db, rival.id, 50)
  const left = [shop, partner, factory, rival].map(({ id }) => balanceOf(db, id))
  expect(await Promise.all(left)).toEqual([0, 51, 0, 0])
})

/** Somebody has 159 of goods from a partner's shop, of which the partner earned 39, and wants the money back. */
async function soldByPartner() {
  const { supplier, partner, buyer } = await people({
    supplier: { products: 1 },
    partner: { partnerOf: ['supplier'] },
    buyer: rich,
  })
  const [source] = supplier.products
  // The goods sell for 15900, so a partner price of 12000 leaves the partner 3900. The buyer
  // starts with 100000 and has 84100 after paying.
  await db.update(sku).set({ partnerPrice: 12000 }).where(eq(sku.productId, source!.id))
  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: source!.id })
  const front = await partner.get('/api/shoppingMall/doGetProductList', { shopUserId: partner.id })
  const { data } = await buyer.postJson('/api/mallOrderApi/orderSubmit', {
    productId: front.data.list[0]!.shopProductId,
    list: [{ skuId: source!.skus[0]!.id, num: 1 }],
  })
  await payFromWallet(buyer, data.orderId)
  await ship(supplier, data.orderId)
  await receive(buyer, data.orderId)
  expect([await balanceOf(db, supplier.id), await balanceOf(db, partner.id)]).toEqual([12000, 3900])
  return { supplier, partner, buyer, orderId: data.orderId }
}

test('the supplier answers for the commission of a partner who has left', async () => {
  const { supplier, partner, buyer, orderId } = await soldByPartner()
  await spendAll(partner)
  expect((await giveUp(partner)).msg).toBe('操作成功')
  await askForMoney(buyer, orderId)
  expect(await areErased(partner)).toEqual([true])
  // The supplier has 12000 and the refund takes 15900, the partner's 3900 included. With 5000
  // more, 17000 - 15900 = 1100 are left.
  await topUpWallet(db, supplier.id, 5000)
  expect([await balanceOf(db, supplier.id), await balanceOf(db, buyer.id)]).toEqual([1100, 100000])
  // The match also compares the length of the list, so no row of a debt may be left for the
  // partner.
  expect(await db.select().from(balance).where(eq(balance.owner, partner.id))).toMatchObject([
    { kind: 'wallet', cents: 0 },
  ])
})

test('a refund that its supplier can’t pay holds no partner, who leaves the commission for it', async () => {
  const { supplier, partner, buyer, orderId } = await soldByPartner()
  await spendAll(supplier)
  await askForMoney(buyer, orderId)
  await moveClock(3 * day)
  const { code, msg } = await giveUp(partner)
  expect([code, msg]).toEqual([
    replyCodes.asks,
    '您有￥39.00佣金的订单正在申请退款，注销后将退还给供货商。确定注销吗？',
  ])
  expect((await giveUp(partner, msg)).msg).toBe('操作成功')
  // The commission has gone to the supplier, who now has 3900. Another 12000 makes exactly the
  // 15900 of the refund, so the wallet ends at 0.
  expect([await balanceOf(db, supplier.id), await balanceOf(db, partner.id)]).toEqual([3900, 0])
  await topUpWallet(db, supplier.id, 12000)
  expect([await balanceOf(db, supplier.id), await balanceOf(db, buyer.id)]).toEqual([0, 100000])
  expect(await areErased(partner)).toEqual([true])
})

test('a refund waits for whoever lacks the money, and holds no more than each has to give', async () => {
  const { supplier, partner, buyer, orderId } = await soldByPartner()
  await topUpWallet(db, supplier.id, 3000)
  await askForMoney(buyer, orderId)
  const spend = ({ id: owner }: Person, cents: number) =>
    transfer(db, '', [
      { kind: 'wallet', owner, cents: -cents },
      { kind: 'payout', owner, cents },
    ])
  // The supplier has 12000 + 3000 and answers for 12000 of the refund, the partner for the other
  // 3900. So 3000 stay free, and one cent more is refused.
  await expect(spend(supplier, 3001)).rejects.toThrow('现在最多可用￥30.00')
  await spend(supplier, 3000)
  // As if it had been spent before the wish.
  await transfer(
    db,
    '',
    [
      { kind: 'wallet', owner: partner.id, cents: -3900 },
      { kind: 'payout', owner: partner.id, cents: 3900 },
    ],
    { isRefund: true },
  )
  await moveClock(3 * day)
  // The supplier's 12000 are there, but the partner's wallet is empty, so the buyer still has
  // 84100. Nothing is paid back in part: the partner's 3900 bring the whole 15900 at once.
  expect(await balanceOf(db, buyer.id)).toBe(84100)
  await topUpWallet(db, partner.id, 3900)
  expect(await balanceOf(db, buyer.id)).toBe(100000)
})

test('who owes a commission reads whom, how much, and what to do, before they can go', async () => {
  const { supplier, partner, buyer, orderId } = await soldByPartner()
  await spendAll(partner)
  // 12000 + 3900 cover the whole refund, so it needn't wait for the partner. What the supplier
  // pays in the partner's place becomes a debt of 3900, which keeps the partner from leaving until
  // it is topped up.
  await topUpWallet(db, supplier.id, 3900)
  const { id: afterSaleId } = await askForMoney(buyer, orderId)
  await supplier.post('/api/afterSaleApi/reviewAfterSalesApplication', { afterSaleId, type: '1' })
  expect((await giveUp(partner)).msg).toBe('您还欠supplier￥39.00，请充值后再注销')
  await topUpWallet(db, partner.id, 3900)
  expect((await giveUp(partner)).msg).toBe('操作成功')
})
