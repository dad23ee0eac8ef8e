/*
 * Tests `countUp` against a test database: income must land on its day and in the row with the
 * empty day that sums all days, and writers at the same time must neither wait nor lose anything.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'

const { db, concurrent } = await testServer()
const { shopDay } = await import('../db/schema')
const { transaction } = await import('../db/transaction')
const { dayText, momentOf } = await import('../clock')
const { countUp } = await import('./figures')

const countIncome = (on: typeof db, shopId: string, income: number, time: Date) =>
  countUp(on, [{ shopId, income, day: dayText(time) }])

/**
 * A day may be spread over several rows, so they are added up here, and their number is returned
 * as well.
 */
const incomeOf = async (shopId: string) => {
  const rows = await db.select().from(shopDay).where(eq(shopDay.shopId, shopId))
  const sums: Record<string, number> = {}
  for (const { day, income } of rows) sums[day] = (sums[day] ?? 0) + income
  return { sums, rows: rows.length }
}

test('income is counted on the day of its payment, also what is given back later', async () => {
  const late = momentOf('2027-01-31 23:59:59')
  await countIncome(db, 'anna', 15900, late)
  await countIncome(db, 'anna', 100, new Date(+late + 1000))
  await countIncome(db, 'anna', -5900, late)
  // 15900 - 5900 leaves 10000 on January 31; the 100 come one second later, on February 1.
  // Together they make 10100.
  const sums = { '': 10100, '2027-01-31': 10000, '2027-02-01': 100 }
  expect(await incomeOf('anna')).toEqual({ sums, rows: 3 })
})

// The embedded database runs one transaction at a time.
test.skipIf(!concurrent)('nobody who counts waits for another, and nothing is lost', async () => {
  const time = momentOf('2027-01-31')
  await countIncome(db, 'busy', 1, time)
  let arrived = 0
  let allCounted = () => {}
  const together = new Promise<void>((done) => (allCounted = done))
  // Keeps its transaction open until all eight have counted. If one had to wait for another's row,
  // `together` would never resolve and the test would hang.
  const writer = () =>
    transaction(db, async (tx) => {
      await countIncome(tx, 'busy', 1, time)
      if (++arrived === 8) allCounted()
      await together
    })
  await Promise.all(Array.from({ length: 8 }, writer))
  for (let n = 0; n < 8; n++) await countIncome(db, 'busy', 1, time)
  // 1 + 8 + 8 make 17. For each of the two buckets one writer takes the existing row and seven add
  // their own, so 2 × 8 rows stand; the last eight counts find free ones.
  expect(await incomeOf('busy')).toEqual({ sums: { '': 17, '2027-01-31': 17 }, rows: 16 })
})
