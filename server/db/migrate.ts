import { sql } from 'drizzle-orm'
import { readMigrationFiles } from 'drizzle-orm/migrator'
import type { Db } from './connection'
import { lineOf } from './line'
import { transaction } from './transaction'

/** The tables were made, or changed since, by a version that knows other migrations. */
export class OtherVersion extends Error {}

/** What the data of earlier versions needs beside SQL, in its order; each name is noted once its work is done. */
export type Takeovers = Record<string, (db: Db) => Promise<unknown>>

async function read<Row>(db: Db, text: string) {
  const { rows } = await lineOf(db).run({ name: '', text }, [])
  return rows as Row[]
}

/**
 * Brings a database up to date: first its tables, then what earlier versions left in them. Each step is noted in its
 * own transaction, so that the next start goes on where one was killed.
 */
export async function migrate(db: Db, migrationsFolder: string, takeovers: Takeovers) {
  for (const statement of [
    'create schema if not exists drizzle',
    'create table if not exists drizzle.__drizzle_migrations (id serial primary key, hash text not null, created_at bigint)',
    'create table if not exists drizzle.takeover (name text primary key)',
  ])
    await db.execute(sql.raw(statement))
  const done = await read<{ hash: string; time: number }>(
    db,
    'select hash, created_at as time from drizzle.__drizzle_migrations',
  )
  const migrations = readMigrationFiles({ migrationsFolder })
  if (!done.every(({ hash }) => migrations.some((one) => one.hash === hash)))
    throw new OtherVersion()
  for (const { sql: statements, hash, folderMillis } of migrations)
    if (!done.some(({ time }) => time === folderMillis))
      await transaction(db, async (tx) => {
        for (const statement of statements) await tx.execute(sql.raw(statement))
        await tx.execute(sql`insert into drizzle.__drizzle_migrations (hash, created_at)
          values (${hash}, ${folderMillis})`)
      })

  const taken = await read<{ name: string }>(db, 'select name from drizzle.takeover')
  const left = Object.entries(takeovers).filter(([name]) => !taken.some((one) => one.name === name))
  if (!left.length) return
  const isNew = !(await read(db, 'select from account limit 1')).length
  // New tables have no statistics yet, by which their rows are found.
  if (!isNew) await db.execute(sql`analyze`)
  for (const [name, work] of left)
    await transaction(db, async (tx) => {
      if (!isNew) await work(tx)
      await tx.execute(sql`insert into drizzle.takeover (name) values (${name})`)
    })
}
