import { fillPlaceholders, getTableName, sql, type QueryWithTypings, type SQL } from 'drizzle-orm'
import { PgDialect } from 'drizzle-orm/pg-core'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgTable } from 'drizzle-orm/pg-core'
import { options, type Db } from './connection'
import { lineOf } from './line'

interface Query<Rows> {
  execute(values: Record<string, unknown>): Promise<Rows>
}
interface Buildable<Rows> {
  prepare(name: string): Query<Rows>
}

let lastName = 0
const nextName = () => `q${++lastName}`

/** Stands for a value that is given with each request. */
export const given = (name: string) => sql.placeholder(name)

/**
 * A query on a road that every screen takes: writing its SQL costs more than its answer, so that each
 * connection does it once for each `shape`, and the database keeps its plan.
 * `plannedAnew`: the best plan depends on the values.
 */
export function prepared<Rows, Shape extends string = ''>(
  build: (db: Db, shape: Shape) => Buildable<Rows>,
  { plannedAnew = false } = {},
) {
  const names = new Map<Shape, string>()
  const queries = new WeakMap<Db, Map<Shape, Query<Rows>>>()
  return (db: Db, values: Record<string, unknown>, shape = '' as Shape): Promise<Rows> => {
    if (!names.has(shape)) names.set(shape, plannedAnew ? '' : nextName())
    const built = queries.get(db) ?? new Map<Shape, Query<Rows>>()
    queries.set(db, built)
    if (!built.has(shape)) built.set(shape, build(db, shape).prepare(names.get(shape)!))
    return built.get(shape)!.execute(values)
  }
}

const dialect = new PgDialect(options)

/** The same for SQL that is written by hand; times come as text. */
export function preparedSql<Row>(query: SQL) {
  const name = nextName()
  let written: QueryWithTypings | undefined
  return async (db: Db, values: Record<string, unknown>) => {
    written ??= dialect.sqlToQuery(query)
    const { rows } = await lineOf(db).run(
      { name, text: written.sql },
      fillPlaceholders(written.params, values),
    )
    return rows as Row[]
  }
}

const columns = new Map<string, string>()
function columnOf(name: string) {
  if (!columns.has(name)) columns.set(name, toSnakeCase(name))
  return columns.get(name)!
}

/** Records of one kind that are about to be stored. */
export const into = <T extends PgTable>(table: T, rows: T['$inferInsert'][]) => {
  const records = rows as Record<string, unknown>[]
  const names = new Set(
    records.flatMap((row) => Object.keys(row).filter((name) => row[name] !== undefined)),
  )
  return { table, records, names: [...names] }
}
type Part = ReturnType<typeof into>

const inserts = new Map<string, ReturnType<typeof preparedSql>>()

function insertOf(parts: Part[]) {
  const key = parts.map(({ table, names }) => `${getTableName(table)} ${names.join()}`).join(';')
  const known = inserts.get(key)
  if (known) return known
  const statements = parts.map(({ table, names }, n) => {
    const list = sql.join(
      names.map((name) => sql.identifier(columnOf(name))),
      sql`, `,
    )
    return sql`insert into ${table} (${list}) select ${list}
      from json_populate_recordset(null::${table}, ${given(`rows${n}`)}::json)`
  })
  const last = statements.pop()!
  const before = statements.map((one, n) => sql`${sql.identifier(`part${n}`)} as (${one})`)
  const insert = preparedSql(before.length ? sql`with ${sql.join(before, sql`, `)} ${last}` : last)
  inserts.set(key, insert)
  return insert
}

/** Stores any number of records of several kinds by one statement that is written once. */
export async function insertRows(db: Db, ...all: Part[]) {
  const parts = all.filter(({ names }) => names.length)
  if (!parts.length) return
  const values = parts.map(({ records, names }, n) => {
    const rows = records.map((row) =>
      Object.fromEntries(names.map((name) => [columnOf(name), row[name]])),
    )
    return [`rows${n}`, JSON.stringify(rows)] as const
  })
  await insertOf(parts)(db, Object.fromEntries(values))
}
