import { readdir, readFile, rm, stat } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { and, eq, getTableName, is, isNull, lt, or, sql } from 'drizzle-orm'
import { PgTable } from 'drizzle-orm/pg-core'
import { day, dayText, hour, now } from '../clock'
import { readRows, type Db } from '../db/connection'
import { once } from '../db/once'
import * as schema from '../db/schema'
import { transaction } from '../db/transaction'
import { derivedFiles } from './derived'
import { fileOf } from './store'
import { storedFiles } from './uploads'

const { upload } = schema
const markedFolder = fileOf('/media/marked')
const tables = Object.values(schema).filter((one) => is(one, PgTable) && one !== upload)

/** Sent a day before that moment or more, and not named by a request that was still writing then. */
const left = (then: Date) =>
  and(
    lt(upload.time, new Date(+then - day)),
    or(isNull(upload.namedTime), lt(upload.namedTime, new Date(+then - hour))),
  )

/** Of 8 kB. A statement has seconds, and a table may have millions of rows. */
const pagesAtOnce = 8192

/** The addresses that a table's records hold, into the list of those that are named. */
async function noteNames(db: Db, table: string, pages: number) {
  const pattern = `(${storedFiles}|/media/marked/\\w+)`
  const name = sql.identifier(table)
  const [size] = await readRows<{ pages: number }>(
    db,
    sql`select pg_relation_size(${table}::regclass) / current_setting('block_size')::int as pages`,
  )
  for (let page = 0; page <= size!.pages; page += pages)
    await db.execute(sql`
      insert into named select distinct (regexp_matches(one::text, ${pattern}, 'g'))[1]
      from ${name} one
      where one.ctid >= ${`(${page},0)`}::tid and one.ctid < ${`(${page + pages},0)`}::tid
        and (one::text like '%/media/%' or one::text like '%/papers/%')`)
}

/**
 * Every column of every record is searched for names, so no new table has to be told here. All parts see
 * the records as they were when the search began: a row that is changed meanwhile is found once.
 */
const readNames = (database: Db, then: Date, pages: number) =>
  transaction(database, async (db) => {
    await db.execute(sql`set transaction isolation level repeatable read`)
    await db.execute(sql`create temp table named (address text) on commit drop`)
    for (const table of tables) await noteNames(db, getTableName(table as PgTable), pages)
    const rows = await readRows<{ address: string; named: boolean }>(
      db,
      sql`
        select address, false as named from (
          select address from ${upload} where ${left(then)} except select address from named) unnamed
        union all select distinct address, true from named where address like '/media/marked/%'`,
    )
    const those = (named: boolean) => rows.filter((row) => row.named === named)
    return {
      unnamed: those(false).map(({ address }) => address),
      marked: new Set(those(true).map(({ address }) => parse(address).name)),
    }
  })

/** Pictures are drawn with their watermarks after a recipe, which names others. */
async function namesInRecipes(marked: Set<string>) {
  const names = new Set<string>()
  for (const file of await readdir(markedFolder).catch(() => [])) {
    const path = join(markedFolder, file)
    if (marked.has(parse(file).name)) {
      if (!file.endsWith('.json')) continue
      const recipe = await readFile(path, 'utf8')
      for (const [name] of recipe.matchAll(new RegExp(storedFiles, 'g'))) names.add(name)
    } else if (+now() - (await stat(path)).mtimeMs > day) await rm(path, { force: true })
  }
  return names
}

/** Files go that were sent a day ago or more, and that no record names. */
export async function forgetUnnamedFiles(db: Db, pages = pagesAtOnce) {
  const then = now()
  const { unnamed, marked } = await readNames(db, then, pages)
  const needed = await namesInRecipes(marked)
  for (const address of unnamed) {
    if (needed.has(address)) continue
    const gone = await db
      .delete(upload)
      .where(and(eq(upload.address, address), left(then)))
      .returning()
    if (!gone.length) continue
    const file = fileOf(address)
    const all = [file, `${file}.cover.jpg`, ...derivedFiles(address)]
    await Promise.all(all.map((path) => rm(path, { force: true })))
  }
}

/** Reading every record takes its time: once a day, in one of the processes. */
export async function tidyFiles(db: Db) {
  let mine = false
  const claim = async () => (mine = true)
  await transaction(db, (inside) =>
    once(inside, 'server', `unnamed files ${dayText(now())}`, claim),
  )
  if (mine) await forgetUnnamedFiles(db)
}
