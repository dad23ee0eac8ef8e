/*
 * Shows the movements of one user's wallet, as a page of income or expense or as a single record.
 * Both queries go through ofWallet, so stored value, bonuses and entries of others stay out, and
 * both shape their rows with record.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { BalanceRecord } from '@contract/families/moneyApi'
import { yuan } from '@contract/rules/money'
import { movementKinds, type MovementKind } from '@contract/rules/wallet'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, entry } from '../../db/schema'
import { found } from '../../refusal'

/**
 * The sign becomes the type and the price loses it: -2500 is an expense of 2500 cents.
 */
const record = (row: typeof entry.$inferSelect): BalanceRecord => ({
  id: row.id,
  title: row.title,
  type: movementKinds[row.cents > 0 ? 'income' : 'expense'],
  price: yuan(Math.abs(row.cents)),
  createTime: timeText(row.time),
  category: row.category,
  orderId: row.ofId,
  remark: row.remark,
})

const ofWallet = (userId: string) => and(eq(entry.owner, userId), eq(entry.kind, 'wallet'))

export async function balanceRecords(
  db: Db,
  userId: string,
  kind: MovementKind,
  { limit = 15, offset = 1 }: PageWish,
) {
  // Entries of 0 cents are in neither list. The id settles equal times, so pages keep their order.
  const rows = await db
    .select()
    .from(entry)
    .where(
      and(
        ofWallet(userId),
        // In the text, because only then their own indexes serve.
        kind === 'income' ? sql`${entry.cents} > 0` : sql`${entry.cents} < 0`,
      ),
    )
    .orderBy(desc(entry.time), desc(entry.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(record)
}

export async function balanceRecordOf(db: Db, userId: string, id: string) {
  // Somebody else's id finds nothing and is refused like an unknown one. The left join keeps
  // movements without a partner, whose shopName becomes ''.
  const [row] = await db
    .select({ entry, shopName: account.name })
    .from(entry)
    .leftJoin(account, eq(account.id, entry.partnerId))
    .where(and(eq(entry.id, id), ofWallet(userId)))
  const { entry: movement, shopName } = found(row, '记录不存在')
  return { obj: record(movement), shopName: shopName ?? '' }
}
