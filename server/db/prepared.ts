import { getTableName, sql, type SQL } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { PgTable } from 'drizzle-orm/pg-core'
import type { Db } from './connection'

interface Query<Rows> {
  execute(values: Record<string, unknown>): Promise<Rows>
}
interface Buildable<Rows> {
  prepare(name: string): Query<Rows>
}

/** What a query needs of the connection or transaction on which it runs. */
interface Runner {
  session: {
    client: unknown
    prepareQuery(query: unknown, fields: undefined, name: string, isArray: false): Query<unknown>
  }
  dialect: { sqlToQuery(query: SQL): unknown }
}
const runnerOf = (db: Db) => db as unknown as Runner

let lastName = 0

/** Stands for a value that is given with each request. */
export const given = (name: string) => sql.placeholder(name)

/**
 * A query on a road that every screen takes: writing its SQL costs more than its answer, so that is
 * done once for each `shape`, and the database keeps its plan. A transaction runs it too.
 * `plannedAnew`: the best plan depends on the values.
 */
export function prepared<Rows, Shape extends string = ''>(
  build: (db: Db, shape: Shape) => Buildable<Rows>,
  { plannedAnew = false } = {},
) {
  const queries = new Map<Shape, Query<Rows>>()
  return (db: Db, values: Record<string, unknown>, shape = '' as Shape): Promise<Rows> => {
    if (!queries.has(shape))
      queries.set(shape, build(db, shape).prepare(plannedAnew ? '' : `q${++lastName}`))
    const query = queries.get(shape)!
    // The same text and fields on this request's own connection.
    const own: Query<Rows> = Object.create(query, {
      client: { value: runnerOf(db).session.client },
    })
    return own.execute(values)
  }
}

/** The same for SQL that is written by hand; times come as text. */
export function preparedSql<Row>(query: SQL) {
  const run = prepared((db) => ({
    prepare: (name) => {
      const { session, dialect } = runnerOf(db)
      const text = dialect.sqlToQuery(query)
      return session.prepareQuery(text, undefined, name, false) as Query<{ rows: Row[] }>
    },
  }))
  return async (db: Db, values: Record<string, unknown>) => (await run(db, values)).rows
}

interface Insert {
  /** Each value's name in the record and in the table. */
  columns: [name: string, column: string][]
  run: ReturnType<typeof preparedSql>
}
const inserts = new Map<string, Insert>()

function insertOf(table: PgTable, names: string[]): Insert {
  const key = `${getTableName(table)} ${names.join()}`
  const known = inserts.get(key)
  if (known) return known
  const columns = names.map((name): [string, string] => [name, toSnakeCase(name)])
  const list = sql.join(
    columns.map(([, column]) => sql.identifier(column)),
    sql`, `,
  )
  const run = preparedSql(sql`insert into ${table} (${list})
    select ${list} from json_populate_recordset(null::${table}, ${given('rows')}::json)`)
  const insert = { columns, run }
  inserts.set(key, insert)
  return insert
}

/** Adds any number of records of one kind by a statement that is written once. */
export async function insertRows<T extends PgTable>(db: Db, table: T, rows: T['$inferInsert'][]) {
  const records = rows as Record<string, unknown>[]
  const names = new Set(
    records.flatMap((row) => Object.keys(row).filter((name) => row[name] !== undefined)),
  )
  if (!names.size) return
  const { columns, run } = insertOf(table, [...names])
  const named = records.map((row) =>
    Object.fromEntries(columns.map(([name, column]) => [column, row[name]])),
  )
  await run(db, { rows: JSON.stringify(named) })
}
