import { sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'

/**
 * The entries of a text in an index for searches: every character and every pair of characters,
 * capital letters as small ones. Chinese has no gaps to tell words by. `wordsIn` takes a search
 * apart alike.
 */
export function wordsOf(text: AnyPgColumn | SQL) {
  const small = sql`translate(${text}, 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz')`
  const pairs = (part: SQL) =>
    sql`string_to_array(regexp_replace(${part}, '(.)(.)', '\\1\\2 ', 'g'), ' ')`
  return sql`(string_to_array(${small}, null) || ${pairs(small)} || ${pairs(sql`substr(${small}, 2)`)})`
}
