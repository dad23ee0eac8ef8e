/*
 * Checks the seeded demo on a test database: that seeding fills it once with books that balance,
 * and that each picture or film named in a row exists as a file. The second test reads what the
 * first has stored, so it can't run alone.
 */
import { existsSync } from 'node:fs'
import { count, is, sql } from 'drizzle-orm'
import { PgTable } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../tests/books'
import { testServer } from '../../tests/server'

const { db } = await testServer()
const { seedIfNew } = await import('.')
const { readRows } = await import('../db/connection')
const schema = await import('../db/schema')
const { account, shopOrder, withdrawal } = schema

test('the demo fills an empty database once, each subject on what it builds on', async () => {
  const total = async (table: typeof account | typeof shopOrder | typeof withdrawal) =>
    (await db.select({ rows: count() }).from(table))[0]!.rows
  const totals = () => Promise.all([total(account), total(shopOrder), total(withdrawal)])
  await seedIfNew(db)
  const filled = await totals()
  // The smallest of the three counts decides, so no table can hide behind a fuller one.
  expect(Math.min(...filled)).toBeGreaterThan(1)
  expect(await faultsInBooks(db)).toEqual([])
  await seedIfNew(db)
  expect(await totals()).toEqual(filled)
})

test('every picture and film that the demo names is there', async () => {
  const named = new Set<string>()
  for (const table of Object.values(schema).filter((one) => is(one, PgTable))) {
    // The whole row is cast to text, so a path is found in whichever column it stands, lists and
    // JSON included.
    const rows = await readRows<{ row: string }>(db, sql`select t::text as row from ${table} t`)
    for (const { row } of rows)
      for (const [, file] of row.matchAll(/\/media\/demo\/([\w-]+\.\w+)/g)) named.add(file!)
  }
  expect(named.size).toBeGreaterThan(300)
  const pictures = new URL('pictures/', import.meta.url)
  expect([...named].filter((file) => !existsSync(new URL(file, pictures)))).toEqual([])
})
