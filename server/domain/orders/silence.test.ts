/*
 * Lets the clock run in place of an answer from the seller and checks what becomes of a buyer's
 * request for money back. received() takes an order as far as its receipt; from there a test goes
 * on through the routes with ask(), post() and moveClock(), then reads the request's state, the
 * sum held against the seller and the wallets. Server, books and clock are shared, and nothing
 * here turns the clock back between tests.
 */
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, ordered, payFromWallet, receive, ship } from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { balanceOf } = await import('../wallet/wallet')
const { heldForReturns } = await import('../wallet/returns')

const day = 24 * 3600_000
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

/** A piece of 159 that has arrived; what becomes of its money is up to these two. */
async function received({ offline = false } = {}) {
  // Whoever calls this twice gets two separate pairs. The buyer starts with 1000 and pays 159 from
  // the wallet, which leaves 841.00, the 84100 cents further down.
  const { seller, buyer } = await people({
    seller: { products: 1, address: true, shop: { offline } },
    buyer: { canSpend: 1000 },
  })
  const orderId = await ordered(buyer, seller)
  if (offline) await seller.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
  else await payFromWallet(buyer, orderId)
  await ship(seller, orderId)
  await receive(buyer, orderId)
  return { seller, buyer, orderId, ask: (kind: '1' | '2') => askForMoney(buyer, orderId, 0, kind) }
}
const stateOf = async (who: Person, afterSaleId: string) =>
  (await who.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId })).data.state
const post = (buyer: Person, afterSaleId: string) =>
  buyer.post('/api/afterSaleApi/afterSaleReturnGoods', {
    afterSaleId,
    logisticsCode: 'ems',
    logisticsNumber: `EA${afterSaleId}`,
  })

test('who types the number of a return too late asks again, and has the money once it is there', async () => {
  const { seller, buyer, ask } = await received()
  const { id: first } = await ask('2')
  // The first 2.1 days are the seller's silence, the next 3.1 the buyer's. The number typed after
  // them meets a request that is already revoked.
  await moveClock(2.1 * day)
  await moveClock(3.1 * day)
  expect((await post(buyer, first)).msg).toBe('该申请已撤销')
  await moveClock(13 * day)
  const { id } = await ask('2')
  // This is 18.2 days after the receipt, so asking alone holds nothing of the seller's; the 15900
  // appear once the parcel is posted.
  expect(await heldForReturns(db, seller.id)).toBe(0)
  await moveClock(2.1 * day)
  await post(buyer, id)
  expect(await heldForReturns(db, seller.id)).toBe(15900)
  await moveClock(10.1 * day)
  expect([await balanceOf(db, buyer.id), await balanceOf(db, seller.id)]).toEqual([100000, 0])
})

test('silence gives nothing back a long time after the receipt, nor after a no', async () => {
  const late = await received()
  await moveClock(16 * day)
  const refused = await received()
  const { id: afterSaleId } = await refused.ask('1')
  const no = { afterSaleId, type: '2', examineRemark: '商品没有问题' } as const
  await refused.seller.post('/api/afterSaleApi/reviewAfterSalesApplication', no)
  for (const { ask, seller, buyer } of [late, refused]) {
    const { id } = await ask('1')
    expect(await heldForReturns(db, seller.id)).toBe(0)
    // Both requests still wait in state '2' after the time in which the next test's reaches '3',
    // and the buyer's wallet stays at 841.00.
    await moveClock(2.1 * day)
    expect([await stateOf(buyer, id), await balanceOf(db, buyer.id)]).toEqual(['2', 84100])
  }
})

test('who takes a wish back can make another one, which counts as the first did', async () => {
  const { seller, buyer, ask, orderId } = await received()
  const { id: afterSaleId } = await ask('1')
  await buyer.post('/api/afterSaleApi/cancelAfterSale', { afterSaleId })
  const shown = await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId })
  expect(shown.data.list[0]!.list[0]!.state).toBe('4')
  const { id } = await ask('2')
  // One request's worth: had the cancelled one kept its own 15900, this would be 31800.
  expect(await heldForReturns(db, seller.id)).toBe(15900)
  await moveClock(2.1 * day)
  expect(await stateOf(buyer, id)).toBe('3')
})

test('a return for money that was paid outside the app is owed, until its buyer has it', async () => {
  const { seller, buyer, ask } = await received({ offline: true })
  const { id: afterSaleId } = await ask('2')
  const own = { userId: seller.id, type: '1' as const }
  const { list } = (await seller.get('/api/userInfoApi/doGetReceivingList', own)).data
  // A granted return names the address it goes to. The list has a first entry because received()
  // gives the seller an address.
  const granted = { afterSaleId, type: '1' as const, receivingId: list[0]!.id }
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  await post(buyer, afterSaleId)
  await moveClock(10.1 * day)
  // No wallet paid for this order, so the request stops at '4' until the buyer's confirmRefund
  // takes it to '5'.
  expect(await stateOf(buyer, afterSaleId)).toBe('4')
  const heard = await buyer.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  expect(heard.data.list[0]!.title).toBe('商家应线下退还您￥159.00，收到后请确认')
  expect((await buyer.post('/api/afterSaleApi/confirmRefund', { afterSaleId })).msg).toBe(
    '操作成功',
  )
  expect(await stateOf(buyer, afterSaleId)).toBe('5')
})
