import { sql } from 'drizzle-orm'
import { readMigrationFiles } from 'drizzle-orm/migrator'
import type { Db } from './connection'
import { lineOf } from './line'
import { transaction } from './transaction'

/** The tables were made, or changed since, by a version that knows other migrations. */
export class OtherVersion extends Error {}

/** The data is older than anything that this version can mend. */
export class TooOld extends Error {}

/** The last version that takes over what `TooOld` refuses, and the migration by which its data is known. */
export const stepBetween = 'c8693563'
const itsMigration = 1798887594262

/** Migrations that have been mended since somebody ran them: what they made then is opened as well. */
const formerHashes = [
  '31207bf615ff6f956a3c0a36489305740a7cc5c09abfd9f6a3ea8bb8ca6b4ae7',
  '5a8f0dcb11a165493bcf38330068651c8ceb7d28974917872ebbcdf1031e1929',
]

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
  const known = [...formerHashes, ...migrations.map(({ hash }) => hash)]
  if (!done.every(({ hash }) => known.includes(hash))) throw new OtherVersion()
  const hasPeople = async () => (await read(db, 'select from account limit 1')).length > 0
  const isOld = done.length && !done.some(({ time }) => time === itsMigration)
  if (isOld && (await hasPeople())) throw new TooOld()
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
  const isNew = !(await hasPeople())
  // New tables have no statistics yet, by which their rows are found.
  if (!isNew) await db.execute(sql`analyze`)
  for (const [name, work] of left)
    await transaction(db, async (tx) => {
      if (!isNew) await work(tx)
      await tx.execute(sql`insert into drizzle.takeover (name) values (${name})`)
    })
}
