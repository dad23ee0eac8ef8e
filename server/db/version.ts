import { sql } from 'drizzle-orm'
import { readMigrationFiles } from 'drizzle-orm/migrator'
import type { PgDatabase } from 'drizzle-orm/pg-core'

/** The tables were made, or changed since, by a version that knows other migrations. */
export class OtherVersion extends Error {}

/** Each version takes over the data of the ones before it; no other has tables that it could use. */
export async function refuseOtherVersion(
  db: Pick<PgDatabase<any, any>, 'execute'>,
  folder: { migrationsFolder: string },
) {
  const rowsOf = async (query: string) =>
    ((await db.execute(sql.raw(query))) as unknown as { rows: { text: string | null }[] }).rows
  const [table] = await rowsOf(`select to_regclass('drizzle.__drizzle_migrations')::text as text`)
  if (!table?.text) return
  const known = new Set(readMigrationFiles(folder).map(({ hash }) => hash))
  const done = await rowsOf('select hash as text from drizzle.__drizzle_migrations')
  if (!done.every(({ text }) => known.has(text!))) throw new OtherVersion()
}
