import { sql } from 'drizzle-orm'
import { settings } from '../settings'
import { connect, readRows, type Db } from './connection'
import type { Takeovers } from './migrate'

/** Of 8 kB: a few megabytes, whatever a table holds. */
const pagesAtOnce = 200

const tablesOf = (db: Db) =>
  readRows<{ name: string; pages: number }>(
    db,
    sql`select relname as name, pg_relation_size(oid) / current_setting('block_size')::int as pages
      from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace order by relname`,
  )

async function copy(from: Db, to: Db, table: { name: string; pages: number }) {
  const name = sql.identifier(table.name)
  // Some the database works out itself.
  const given = await readRows<{ column: string }>(
    to,
    sql`select column_name as column from information_schema.columns where table_schema = 'public'
      and table_name = ${table.name} and is_generated = 'NEVER' order by ordinal_position`,
  )
  const columns = sql.join(
    given.map(({ column }) => sql.identifier(column)),
    sql`, `,
  )
  let copied = 0
  for (let page = 0; page <= table.pages; page += pagesAtOnce) {
    // As text all the way: this side would round the longest numbers.
    const [part] = await readRows<{ rows: string | null; num: number }>(
      from,
      sql`select json_agg(one)::text as rows, count(*)::int as num from ${name} one
        where ctid >= ${`(${page},0)`}::tid and ctid < ${`(${page + pagesAtOnce},0)`}::tid`,
    )
    if (!part?.rows) continue
    await to.execute(sql`insert into ${name} (${columns}) overriding system value
      select ${columns} from json_populate_recordset(null::${name}, ${part.rows}::json)`)
    copied += part.num
  }
  return copied
}

/** Numbers that the database gives out go on after the last one. */
const goOnCounting = (db: Db) =>
  db.execute(sql`do $$ declare own record; begin
    for own in select table_name as name, column_name as counted from information_schema.columns
      where table_schema = 'public' and is_identity = 'YES' loop
      execute format('select setval(pg_get_serial_sequence(%L, %L), coalesce(max(%I), 0) + 1, false) from %I',
        own.name, own.counted, own.counted, own.name);
    end loop; end $$`)

/** Copies the embedded database into an empty one on a PostgreSQL server; answers how many rows. */
export async function moveDatabase(address: string, takeovers: Takeovers = {}) {
  settings.databaseUrl = ''
  const from = await connect(takeovers)
  try {
    settings.databaseUrl = address
    const to = await connect(takeovers)
    try {
      const tables = await tablesOf(to.db)
      const hasPeople = async (db: Db) =>
        (await readRows(db, sql`select 1 from account limit 1`)).length > 0
      if (!(await hasPeople(from.db))) throw new Error(`Nobody is in ${settings.dataFolder}.`)
      if (await hasPeople(to.db)) throw new Error('There are accounts in that database already.')
      const pages = new Map((await tablesOf(from.db)).map((one) => [one.name, one.pages]))
      // All or nothing: a second try finds it empty again.
      return await to.db.transaction(async (all) => {
        const names = tables.map(({ name }) => sql.identifier(name))
        await all.execute(sql`truncate ${sql.join(names, sql`, `)}`)
        let copied = 0
        for (const { name } of tables)
          copied += await copy(from.db, all, { name, pages: pages.get(name) ?? 0 })
        await goOnCounting(all)
        return copied
      })
    } finally {
      await to.close()
    }
  } finally {
    await from.close()
  }
}
