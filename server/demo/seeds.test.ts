import { count } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../tests/books'
import { testServer } from '../../tests/server'

const { db } = await testServer()
const { seedIfNew } = await import('.')
const { account, shopOrder, withdrawal } = await import('../db/schema')

test('the demo fills an empty database once, each subject on what it builds on', async () => {
  const total = async (table: typeof account | typeof shopOrder | typeof withdrawal) =>
    (await db.select({ rows: count() }).from(table))[0]!.rows
  const totals = () => Promise.all([total(account), total(shopOrder), total(withdrawal)])
  await seedIfNew(db)
  const filled = await totals()
  expect(Math.min(...filled)).toBeGreaterThan(1)
  expect(await faultsInBooks(db)).toEqual([])
  await seedIfNew(db)
  expect(await totals()).toEqual(filled)
})
