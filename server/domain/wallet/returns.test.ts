/*
 * Guards the cost of heldForReturns: with thousands of cases in the table, it may read only a few.
 * It counts rows instead of time, so a slow machine doesn't fail it.
 */
import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testServer } from '../../../tests/server'
import { askForMoney, ordered, payFromWallet } from '../../../tests/trading'

const { db, people } = await testServer()
const { readRows } = await import('../../db/connection')
const { afterSale, share } = await import('../../db/schema')
const { transaction } = await import('../../db/transaction')
const { multiply } = await import('../../testing/multiply')
const { heldForReturns } = await import('./returns')

test('what is held for refunds is counted without a look at the cases of others', async () => {
  const { seller, buyer } = await people({
    seller: { products: 1 },
    buyer: { account: { shopType: '0' }, canSpend: 1000 },
  })
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  const { id } = await askForMoney(buyer, orderId)
  // The copied shares must be 'released', a state that heldForReturns looks for.
  const released = { state: sql`'released'` }
  await multiply(
    db,
    afterSale,
    eq(afterSale.id, id),
    ['id', 'orderId', 'itemId', 'supplierId'],
    5000,
  )
  const ids = ['id', 'ofId', 'itemId', 'userId', 'supplierId'] as const
  await multiply(db, share, eq(share.ofId, orderId), [...ids], 5000, released)
  // Fresh statistics let the planner see the grown tables.
  await db.execute(sql`analyze`)

  // The view counts only what the current transaction read, so call and count must share tx.
  const read = await transaction(db, async (tx) => {
    await heldForReturns(tx, seller.id)
    const [table] = await readRows<{ rows: number }>(
      tx,
      sql`select (coalesce(seq_tup_read, 0) + coalesce(idx_tup_fetch, 0))::int as rows
        from pg_stat_xact_user_tables where relname = 'after_sale'`,
    )
    return table!.rows
  })
  // A scan of the whole table would read thousands.
  expect(read).toBeLessThan(10)
})
