import { sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'

type Text = AnyPgColumn | SQL

/** Most shops have the same words, so that an index tells them apart by this. */
export const markOf = (owner: Text) => sql`right(${owner}, 4)`

/**
 * What an index for searches knows of a text: every character and every pair of characters, capital
 * letters as small ones, with the mark of an owner where one is named. Chinese has no gaps to tell
 * words by. `wordsIn` takes a search apart in the same way.
 */
export function wordsOf(text: Text, owner?: Text) {
  const mark = owner ? markOf(owner) : sql`''`
  const small = sql`translate(${text}, 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', 'abcdefghijklmnopqrstuvwxyz')`
  const cut = (part: SQL, signs: SQL, word: SQL) =>
    sql`string_to_array(regexp_replace(${part}, ${signs}, ${mark} || ${word}, 'g'), ' ')`
  const pairs = (part: SQL) => cut(part, sql`'(.)(.)'`, sql`'\\1\\2 '`)
  return sql`(${cut(small, sql`'(.)'`, sql`'\\1 '`)} || ${pairs(small)}
    || ${pairs(sql`substr(${small}, 2)`)})`
}
