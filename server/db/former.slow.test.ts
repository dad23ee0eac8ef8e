/*
 * Fills a database from a kept dump, has a server run on it and checks that what people own and
 * are owed is unchanged. The same query is run twice, on the bare dump and later through the
 * server's connection, and the two results must be equal. After that three people from the dump
 * sign in and put the questions of a bench script, and the clock is moved on to see that unpaid
 * bills stay open.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { PGlite } from '@electric-sql/pglite'
import { sql } from 'drizzle-orm'
import pg from 'pg'
import { expect, test } from 'vitest'
import { signInAt, type Person } from '../../tests/people'
import { testServer } from '../../tests/server'

const kept = gunzipSync(readFileSync('tests/former/database.sql.gz')).toString()
/**
 * The dump's first line carries JSON behind three characters, which the slice skips; the people
 * who sign in below come from it.
 */
const { world } = JSON.parse(kept.slice(3, kept.indexOf('\n')))

/** What people own and are owed, in words that each version knows. */
const owned = `select json_build_object(
  'pieces', (select json_agg(one order by one::text) from (
    select product_id, color, size, stock from sku
    where not exists (select from product where id = product_id and deleted_time is not null)) one),
  'money', (select json_agg(one order by one::text) from (
    select kind, owner, at, cents from balance where cents <> 0) one),
  'orders', (select json_agg(one order by one::text) from (select id, status, by_buyer from shop_order) one),
  'bills', (select json_agg(one order by one::text) from (
    select id, code, goods + freight as cents from sales_bill) one),
  'payments', (select json_agg(one order by one::text) from (select id, amount from revenue_record) one),
  'coupons', (select json_agg(one order by one::text) from (select id, user_id from user_coupon) one),
  'posts', (select count(*) from post where deleted_time is null),
  'fans', (select count(*) from follow)) as all`
/** Bills that a seller wrote, and nobody has paid. */
const openBills = sql`select id from shop_order
  where side = 'album' and not by_buyer and status = 'unpaid' order by id`

/**
 * Set inside the callback, straight after the dump is loaded, and read only by the test.
 */
let before: unknown
const { db, origin, moveClock } = await testServer(async ({ folder, url }) => {
  if (url) {
    const client = new pg.Client({ connectionString: url })
    await client.connect()
    await client.query(kept)
    before = (await client.query(owned)).rows[0]
    await client.end()
  } else {
    const client = await PGlite.create(join(folder, 'db'))
    await client.exec(kept)
    before = (await client.query(owned)).rows[0]
    // An embedded database bears one process at a time, so this client must let go of the folder
    // before a server opens it.
    await client.close()
  }
})

test('a shop of the version before has all that it had, answers all questions, and still has it a month later', async () => {
  const { readRows } = await import('./connection')
  const [after] = await readRows(db, sql.raw(owned))
  expect(after).toEqual(before)

  const people: Record<string, Person> = { ...world }
  for (const who of ['shop', 'buyer', 'store']) people[who] = await signInAt(origin)(world[who])
  const { questionsOf } = await import(join(process.cwd(), 'scripts/bench/readings.mjs'))
  // Failures are gathered by question and person, so that one run names them all instead of
  // stopping at the first.
  const broken = []
  for (const { name, run } of await questionsOf(origin, people))
    for (const who of ['shop', 'buyer', 'store'])
      if ((await run(who)).code === '0000500') broken.push(`${name} (${who})`)
  expect(broken).toEqual([])

  const open = await readRows(db, openBills)
  // Two empty lists would be equal as well, so the comparison after the jump needs bills to begin
  // with.
  expect(open.length).toBeGreaterThan(1)
  // 31 days, or 2,678,400,000 milliseconds, are at least a month wherever they begin.
  await moveClock(31 * 24 * 3600_000)
  expect(await readRows(db, openBills)).toEqual(open)
}, 300_000)
