import { getTableColumns, sql, type AnyColumn, type SQL, type Table } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import { PgTimestamp, type PgColumn } from 'drizzle-orm/pg-core'
import { readRows, type Db } from '../db/connection'
import { newId } from '../ids'
import { countUp, type Change, type Figures } from '../domain/figures'

/** Copies records `times` times; each copy has ids of its own and is four minutes older. */
export async function multiply<T extends Table>(
  db: Db,
  table: T,
  where: SQL | undefined,
  ids: (keyof T['_']['columns'])[],
  times: number,
  others: Record<string, SQL> = {},
) {
  const columns = Object.entries(getTableColumns(table) as Record<string, AnyColumn>).filter(
    ([, column]) => !column.generated && !column.generatedIdentity,
  )
  const copied = columns.map(([name, column]) => {
    if (others[name]) return others[name]
    if (ids.includes(name)) return sql`${column} || lpad(n::text, 6, '0')`
    return column instanceof PgTimestamp ? sql`${column} - n * interval '4 minutes'` : column
  })
  const names = columns.map(([name]) => sql.identifier(toSnakeCase(name)))
  await db.execute(sql`insert into ${table} (${sql.join(names, sql`, `)})
    select ${sql.join(copied, sql`, `)} from ${table}, generate_series(1, ${times}::int) n
    where ${where}`)
}

/** The id of a record four minutes older, for lists that stand in the order of their ids. */
export const older = (column: PgColumn) =>
  sql`(${column}::bigint - n * (240000::bigint << 22))::text`

export const dayOf = (time: SQL | AnyColumn) =>
  sql`to_char((${time}) at time zone 'Asia/Shanghai', 'YYYY-MM-DD')`

/** Adds to a shop's figures what `where` finds, on the day of each record. */
export async function countDays(
  db: Db,
  table: Table,
  time: AnyColumn,
  where: SQL | undefined,
  figures: Partial<Record<keyof Figures, SQL>>,
  shopId: SQL | AnyColumn,
) {
  const sums = Object.entries(figures).map(
    ([name, sum]) => sql`${sum}::int as ${sql.identifier(name)}`,
  )
  const rows = await readRows<Change>(
    db,
    sql`
    select ${shopId} as "shopId", ${dayOf(time)} as day, ${sql.join(sums, sql`, `)}
    from ${table} where ${where} group by 1, 2`,
  )
  await countUp(db, rows)
}

/**
 * Makes `times` records; `n` counts them in what is given. Where nothing else is said each has an id of
 * its own and is four minutes older than the one before.
 */
export async function fill(db: Db, table: Table, times: number, given: Record<string, unknown>) {
  const columns = getTableColumns(table)
  const id = sql`(${newId()}::bigint - n * (240000::bigint << 22))::text`
  const values = {
    ...('id' in columns && { id }),
    ...('createTime' in columns && { createTime: sql`now() - n * interval '4 minutes'` }),
    ...given,
  }
  const names = Object.keys(values).map((name) => sql.identifier(toSnakeCase(name)))
  const list = Object.values(values).map((value) => sql`${value}`)
  await db.execute(sql`insert into ${table} (${sql.join(names, sql`, `)})
    select ${sql.join(list, sql`, `)} from generate_series(1, ${times}::int) n`)
}

/** To write an index anew is quicker than to keep it in step with a million rows. */
export async function withoutIndexes(db: Db, work: () => Promise<void>) {
  const rows = await readRows<{ name: string; definition: string }>(
    db,
    sql`
    select indexname as name, indexdef as definition from pg_indexes
    where schemaname = 'public' and indexname not in (select conname from pg_constraint)`,
  )
  for (const { name } of rows) await db.execute(sql`drop index ${sql.identifier(name)}`)
  await work()
  for (const { definition } of rows) await db.execute(sql.raw(definition))
}
