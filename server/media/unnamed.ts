import { readdir, readFile, rm, stat } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { and, eq, getTableName, is, isNull, lt, or, sql } from 'drizzle-orm'
import { PgTable } from 'drizzle-orm/pg-core'
import { ago, day, dayText, hour, now } from '../clock'
import type { Db } from '../db/connection'
import { once } from '../db/once'
import * as schema from '../db/schema'
import { transaction } from '../db/transaction'
import { derivedFiles } from './derived'
import { fileOf } from './store'
import { storedFiles } from './uploads'

const { upload } = schema
const markedFolder = fileOf('/media/marked')
const tables = Object.values(schema).filter((one) => is(one, PgTable) && one !== upload)

/** Sent a day ago or more, and not named by a request that may still be writing. */
const left = () =>
  and(lt(upload.time, ago(day)), or(isNull(upload.namedTime), lt(upload.namedTime, ago(hour))))

/** Every column of every record is searched for names, so no new table has to be told here. */
async function readNames(db: Db) {
  const pattern = `(${storedFiles}|/media/marked/\\w+)`
  const names = tables.map(
    (table) => sql`select (regexp_matches(one::text, ${pattern}, 'g'))[1] as address
      from ${sql.identifier(getTableName(table as PgTable))} one
      where one::text like '%/media/%' or one::text like '%/papers/%'`,
  )
  const { rows } = (await db.execute(sql`
    with named as materialized (${sql.join(names, sql` union `)})
    select address, false as named from (
      select address from ${upload} where ${left()} except select address from named) unnamed
    union all select address, true from named where address like '/media/marked/%'`)) as unknown as {
    rows: { address: string; named: boolean }[]
  }
  const those = (named: boolean) => rows.filter((row) => row.named === named)
  return {
    unnamed: those(false).map(({ address }) => address),
    marked: new Set(those(true).map(({ address }) => parse(address).name)),
  }
}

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
export async function forgetUnnamedFiles(db: Db) {
  const { unnamed, marked } = await readNames(db)
  const needed = await namesInRecipes(marked)
  for (const address of unnamed) {
    if (needed.has(address)) continue
    const gone = await db
      .delete(upload)
      .where(and(eq(upload.address, address), left()))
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
