import { eq } from 'drizzle-orm'
import { hasShop } from '@contract/rules/account'
import { initialOf } from '@contract/rules/pinyin'
import { account, follow } from '../../db/schema'
import { onRename } from '../accounts/joining'

let ranks: Map<string, string> | undefined

/** No database sorts by pinyin, so each character has its rank in the order of dictionaries. */
function rankOf(character: string) {
  if (!ranks) {
    const { compare } = new Intl.Collator('zh-u-co-pinyin')
    const all = Array.from({ length: 0x9fff - 0x4e00 + 1 }, (_, n) =>
      String.fromCharCode(0x4e00 + n),
    )
    const hex = (rank: number) => rank.toString(16).padStart(4, '0')
    ranks = new Map(all.sort(compare).map((one, rank) => [one, hex(rank)]))
  }
  return ranks.get(character)
}

/**
 * Sorts as the app's directory does, when compared byte by byte: by initial, "#" last, then name. It
 * knows no words, so that 重庆 stands where 重 does.
 */
export function directoryPlace(name: string) {
  const letter = initialOf(name).replace('#', '~')
  const signs = [...name.trim().toLowerCase()].slice(0, 10)
  // Other signs stand before digits, those before Chinese, and letters last.
  const places = signs.map((sign) => {
    const rank = rankOf(sign)
    if (rank) return `2${rank}`
    if (/[a-z]/.test(sign)) return `3${sign}`
    return /\d/.test(sign) ? `1${sign}` : `0${sign}`
  })
  return letter + places.join('')
}

type Listed = Pick<typeof account.$inferSelect, 'name' | 'shopType'>

export const placeInDirectory = (one: Listed) => (hasShop(one) ? directoryPlace(one.name) : '')

// A renamed shop moves to its new place in the directories of its followers.
onRename(async (db, userId) => {
  const [row] = await db.select().from(account).where(eq(account.id, userId))
  if (row)
    await db
      .update(follow)
      .set({ place: placeInDirectory(row) })
      .where(eq(follow.followedId, userId))
})
