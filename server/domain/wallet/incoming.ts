import { and, desc, eq, inArray, max, sql } from 'drizzle-orm'
import type { IncomingRecord } from '@contract/families/moneyApi'
import { yuan } from '@contract/rules/money'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, share } from '../../db/schema'

/** What `moneyOnItsWay` is the sum of, by what was paid for, the newest first. */
export async function incomingMoney(
  db: Db,
  userId: string,
  { limit = 10, offset = 1 }: PageWish,
): Promise<IncomingRecord[]> {
  const time = max(share.time)
  const paid = await db
    .select({ orderId: share.ofId, time, payerId: max(share.payerId) })
    .from(share)
    .where(and(eq(share.userId, userId), sql`${share.state} = 'held'`))
    .groupBy(share.ofId)
    .orderBy(desc(time), desc(share.ofId))
    .limit(limit)
    .offset((offset - 1) * limit)
  if (!paid.length) return []
  const ids = paid.map(({ orderId }) => orderId)
  const parts = await db
    .select()
    .from(share)
    .where(and(inArray(share.ofId, ids), eq(share.userId, userId)))
  const payers = await db
    .select({ id: account.id, name: account.name, head: account.head })
    .from(account)
    .where(
      inArray(
        account.id,
        paid.map(({ payerId }) => payerId!),
      ),
    )
  return paid.map(({ orderId, time, payerId }) => {
    const own = parts.filter(({ ofId }) => ofId === orderId)
    const sumOf = (state: string) =>
      own.reduce((sum, part) => (part.state === state ? sum + part.cents : sum), 0)
    const held = own.filter(({ state }) => state === 'held')
    // An item that was paid in several ways names its pieces with each.
    const pieces = new Map(held.map((part) => [part.itemId, part.pieces]))
    const payer = payers.find(({ id }) => id === payerId)
    const back = sumOf('takenBack')
    return {
      orderId,
      createTime: timeText(time),
      head: payer?.head ?? '',
      name: payer?.name ?? '',
      num: [...pieces.values()].reduce((sum, count) => sum + count, 0),
      price: yuan(sumOf('held')),
      returnPrice: back ? yuan(back) : '',
    }
  })
}
