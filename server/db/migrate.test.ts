/*
 * Runs the migrations and takeovers of `migrate` against a database of its own, breaks them off
 * halfway and counts the rows to see what was kept. The tests share one connection and run in
 * order: the second needs the account and the migration notes that the first leaves behind.
 */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { afterAll, expect, test } from 'vitest'
import { testDatabase } from '../../tests/server'

const folder = mkdtempSync(join(tmpdir(), 'velvora-version-'))
const database = await testDatabase()
afterAll(async () => {
  await close()
  await database?.drop()
  rmSync(folder, { recursive: true })
})
// Static imports would run before this assignment, so the modules that need these values are
// loaded dynamically below it.
Object.assign(process.env, { VELVORA_DATA: folder, DATABASE_URL: database?.url ?? '' })
const { connect, readRows } = await import('./connection')
const { migrate } = await import('./migrate')
const { startTrouble } = await import('../startTrouble')
const { db, close } = await connect()

/** The migrations of a next version, one of which fails at first. */
function nextVersion() {
  const migrations = join(folder, 'migrations')
  cpSync('server/db/migrations', migrations, { recursive: true })
  const journal = join(migrations, 'meta/_journal.json')
  const { entries, ...rest } = JSON.parse(readFileSync(journal, 'utf8'))
  const write = (tag: string, text: string) => writeFileSync(join(migrations, `${tag}.sql`), text)
  write('one', 'create table made (num int); --> statement-breakpoint\ninsert into made values (1)')
  write(
    'two',
    'insert into made values (2); --> statement-breakpoint\ninsert into missing values (2)',
  )
  // `migrate` knows a finished migration by its time. With equal times, the note of `one` would
  // make `two` count as done on the next run.
  const added = ['one', 'two'].map((tag, n) => ({ tag, when: Date.now() + n, breakpoints: true }))
  writeFileSync(journal, JSON.stringify({ ...rest, entries: [...entries, ...added] }))
  return { migrations, mend: () => write('two', 'insert into made values (2)') }
}

test('an update that was broken off goes on where it stood, and does nothing twice', async () => {
  const made = async () => (await readRows(db, sql`select num from made order by num`)).length
  const { migrations, mend } = nextVersion()
  // `one` commits its row; `two` inserts 2, then fails on the missing table and is rolled back,
  // which leaves one row.
  await expect(migrate(db, migrations, {})).rejects.toThrow()
  expect(await made()).toBe(1)
  mend()
  const add = (num: number) => (tx: typeof db) => tx.execute(sql`insert into made values (${num})`)
  const fail = async (tx: typeof db) => {
    await add(9)(tx)
    throw new Error('killed')
  }
  // With no account, `migrate` would note the takeovers without running their work.
  await db.execute(sql`insert into account (id, phone, name, create_time)
    values ('1', '1', '', now())`)
  // The mended `two` adds 2 and `first` adds 3, while the 9 of `second` is rolled back: three
  // rows.
  await expect(migrate(db, migrations, { first: add(3), second: fail })).rejects.toThrow('killed')
  expect(await made()).toBe(3)
  // The first round runs only `second`; the next finds nothing left.
  for (const _ of [1, 2]) await migrate(db, migrations, { first: add(3), second: add(4) })
  expect(await made()).toBe(4)
})

test('the data of other versions is refused, with the version to start', async () => {
  // The notes of `one` and `two` carry hashes that this folder doesn't have.
  const trouble = () => migrate(db, 'server/db/migrations', {}).catch(startTrouble)
  expect(await trouble()).toContain('请启动原来的版本')
  // The remaining notes are all known, but the one that `migrate` looks for is gone while an
  // account exists.
  await db.execute(sql`delete from drizzle.__drizzle_migrations where id > 4`)
  expect(await trouble()).toContain('Start version c8693563')
})
