import type { Context } from 'hono'
import type { Db } from '../db/connection'
import { countTry } from '../domain/accounts/tries'
import { lineFromOutside } from '../http/address'
import { isMember } from '../http/member'
import type { Place } from '../media/costly'

/**
 * Where a picture waits to be drawn that anybody may ask for. Strangers have a line of their own, and
 * an hour's measure for each address; behind that of a phone network stand many.
 */
export async function placeFor(db: Db, c: Context): Promise<Place> {
  if (await isMember(db, c)) return { line: 'member' }
  const from = lineFromOutside(c)
  const measure = { most: 600, minutes: 60, said: '操作过于频繁，请稍后再试' }
  if (from) await countTry(db, `pictures ${from}`, measure)
  return { line: 'stranger', from }
}
