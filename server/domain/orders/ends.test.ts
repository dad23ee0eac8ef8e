/*
 * Plays out purchases that buyer or seller abandons at different points, and checks that time
 * alone brings them to an end. The helpers build on each other: a paid order is shipped and
 * received to become a return, and a return is granted to become one the buyer may post. The table
 * of cases stops at various steps of that path, and the test runs them all on one server and one
 * clock before it looks at any result.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { isOver } from '@contract/rules/orderStages'
import { faultsInBooks } from '../../../tests/books'
import type { PersonWish } from '@server/testing'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, ordered, payFromWallet, receive, ship } from '../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { share, shopOrder } = await import('../../db/schema')
const { leavings } = await import('../accounts/leaving')
const day = 24 * 3600_000

async function paid(buyer: Person, seller: Person) {
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  return orderId
}

/** An order that has arrived, with a wish to give its goods back for the money. */
async function returning(buyer: Person, seller: Person) {
  const orderId = await paid(buyer, seller)
  await ship(seller, orderId)
  await receive(buyer, orderId)
  return (await askForMoney(buyer, orderId, 0, '2')).id
}
/**
 * The seller grants the return to the first entry of its own receiving list, so it must have been
 * created with an address; without one there is no id to send.
 */
async function allowed(buyer: Person, seller: Person) {
  const afterSaleId = await returning(buyer, seller)
  const own = { userId: seller.id, type: '1' as const }
  const { list } = (await seller.get('/api/userInfoApi/doGetReceivingList', own)).data
  const granted = { afterSaleId, type: '1' as const, receivingId: list[0]!.id }
  await seller.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
  return afterSaleId
}

const usual = { products: 1, address: true }
/** Ways in which buyer and seller leave a purchase to itself. */
const forgotten: [string, PersonWish, (buyer: Person, seller: Person) => Promise<unknown>][] = [
  [
    'sent, never confirmed',
    usual,
    async (buyer, seller) => ship(seller, await paid(buyer, seller)),
  ],
  [
    'asked back before it was sent, never answered',
    usual,
    async (buyer, seller) => askForMoney(buyer, await paid(buyer, seller)),
  ],
  ['a return that nobody answers', usual, returning],
  ['a return to a seller without an address', { products: 1 }, returning],
  ['a return that is never posted', usual, allowed],
  [
    'a return that is never received',
    usual,
    async (buyer, seller) => {
      const afterSaleId = await allowed(buyer, seller)
      const label = { logisticsCode: 'ems', logisticsNumber: '1' }
      await buyer.post('/api/afterSaleApi/afterSaleReturnGoods', { afterSaleId, ...label })
    },
  ],
  [
    'paid outside the app, never sent',
    { products: 1, shop: { offline: true } },
    async (buyer, seller) => {
      // No wallet payment here: the seller confirms having collected the money.
      const orderId = await ordered(buyer, seller)
      await seller.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
    },
  ],
]

test('a purchase that is left to itself has ended after four months, and ties nobody', async () => {
  const pairs = []
  for (const [name, wish, go] of forgotten) {
    const { seller, buyer } = await people({ seller: wish, buyer: { canSpend: 1000 } })
    await go(buyer, seller)
    pairs.push({ name, seller, buyer })
  }
  // Twenty-five steps of five days make 125 days. The span has to cover the waits that follow one
  // another, and then the days to claim after receipt, during which the seller stays tied even
  // though the order is over.
  for (let days = 0; days < 125; days += 5) await moveClock(5 * day)
  for (const { name, seller, buyer } of pairs) {
    // Each case has its own buyer with a single order, so the first row is the right one.
    const [order] = await db.select().from(shopOrder).where(eq(shopOrder.buyerId, buyer.id))
    expect(isOver(order!.status), name).toBe(true)
    const { tie } = leavings.get('orders')!
    for (const { id } of [seller, buyer]) expect(await tie!(db, id), name).toBe('')
  }
  // These two look at the whole database, so they hold for all cases together and cannot name the
  // one that failed.
  expect(await db.$count(share, eq(share.state, 'held'))).toBe(0)
  expect(await faultsInBooks(db)).toEqual([])
})
