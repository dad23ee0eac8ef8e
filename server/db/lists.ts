import { and, desc, gte, lt, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { day, momentOf } from '../clock'
import { refuse } from '../refusal'
import { wordsOf } from './schema/words'

/** A page of a list as the app asks for it; the first `offset` is 1. */
export interface PageWish {
  limit?: number
  offset?: number
  /** The id of the last row that the reader has. */
  after?: string
}

/**
 * The rows of a list behind one that the reader has, newest first: rows before it may have come or gone
 * since. Without one the page is counted from the top.
 */
export const behind = (time: AnyPgColumn, id: AnyPgColumn, after?: string) =>
  after
    ? sql`(${time}, ${id}) <
        ((select ${time} from ${time.table} where ${id} = ${after} limit 1), ${after})`
    : undefined

/** Some rows of a list on the operator desk. */
export interface Page {
  limit: number
  offset: number
}

/** More rows no spreadsheet takes. */
export const mostRows = 50_000

/** For a spreadsheet: all rows that match, whatever page was on the screen. */
export const wholeList = <Wish extends object>(wish: Wish) => ({
  ...wish,
  limit: mostRows + 1,
  offset: 1,
})

/** Refuses a spreadsheet that would pass for the whole and lack a part. */
export const whole = <Row>(rows: Row[], wayOn = '请缩短时间后再导出') =>
  rows.length > mostRows ? refuse(`数据超过${mostRows}行，${wayOn}`) : rows

/** Where a page lies; of `usual` rows unless the wish says how many. */
export const placeOf = ({ limit, offset = 1, after }: PageWish, usual = 10) => ({
  limit: limit ?? usual,
  skipped: after ? 0 : (offset - 1) * (limit ?? usual),
})

/** A condition that stands in the query's text, so that small indexes with the same one serve. */
export const isOneOf = (column: AnyPgColumn | SQL, words: readonly string[]) =>
  sql`${column} in (${sql.raw(words.map((word) => `'${word}'`).join(', '))})`

/** What waits stands first, and of that what has waited longest; of the rest the last that was `done`. */
export const longestWaiting = (isWaiting: SQL, since: AnyPgColumn, done = since) => [
  desc(isWaiting),
  sql`case when ${isWaiting} then ${since} end`,
  desc(done),
]

export const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id)

export interface Days {
  startTime?: string
  endTime?: string
}

/** On some days in China, the last one counted in; whenever, where none are named. */
export const madeBetween = (time: AnyPgColumn, { startTime, endTime }: Days) =>
  and(
    startTime ? gte(time, momentOf(startTime.slice(0, 10))) : undefined,
    endTime ? lt(time, new Date(+momentOf(endTime.slice(0, 10)) + day)) : undefined,
  )

/** For `ilike`: whatever holds this text. */
export const containing = (text: string) => `%${text.replace(/[\\%_]/g, '\\$&')}%`

/** The parts of a search; what is found holds them all. */
export const partsOf = (search = '') => search.split(/\s+/).filter(Boolean)

/**
 * Looks closer at what an index of words has found. Nobody can guess how many texts hold a pattern,
 * and a wrong guess makes a bad plan; inside `coalesce` the database doesn't try.
 */
export const holds = (text: AnyPgColumn | SQL, patterns: unknown) =>
  sql`coalesce(${text} ilike all(${patterns}::text[]), false)`

/**
 * The entries that an index of `wordsOf` has for each text with this part in it; a long part is
 * found by its pairs.
 */
export function wordsIn(part: string) {
  const signs = [...part.replaceAll(/[A-Z]/g, (letter) => letter.toLowerCase())]
  return signs.length === 1 ? signs : signs.slice(1).map((sign, at) => signs[at]! + sign)
}

/** All that such an index knows of a text, for one that is kept beside it. */
export const allWords = (text: string) => [
  ...new Set([...[...text].flatMap(wordsIn), ...wordsIn(text)]),
]

/** Finds the texts that hold all parts of a search, by an index of `wordsOf` them. */
export function holdsAll(text: AnyPgColumn | SQL, search: string) {
  const parts = partsOf(search)
  if (!parts.length) return undefined
  return and(
    sql`${wordsOf(text)} @> ${sql.param(parts.flatMap(wordsIn))}::text[]`,
    holds(text, sql.param(parts.map(containing))),
  )
}
