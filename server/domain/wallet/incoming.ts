/*
 * Lists the orders for which a user still has held shares, one row for each order. A first query
 * picks the page of orders, then their shares and payers are read together and joined in memory,
 * so the number of queries doesn't grow with the page.
 */
import { and, desc, eq, inArray, max, sql } from 'drizzle-orm'
import type { IncomingRecord } from '@contract/families/moneyApi'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, share } from '../../db/schema'
import { totalOf } from './shares'

/** The payments of which `moneyOnItsWay` is the sum, the newest first. */
export async function incomingMoney(
  db: Db,
  userId: string,
  { limit = 10, offset = 1 }: PageWish,
): Promise<IncomingRecord[]> {
  // An order can have several shares, so the latest one gives its time and its place in the list.
  const lastTime = max(share.time)
  const paid = await db
    .select({ orderId: share.ofId, time: lastTime, payerId: max(share.payerId) })
    .from(share)
    .where(and(eq(share.userId, userId), sql`${share.state} = 'held'`))
    .groupBy(share.ofId)
    .orderBy(desc(lastTime), desc(share.ofId))
    .limit(limit)
    .offset((offset - 1) * limit)
  if (!paid.length) return []
  const ids = paid.map(({ orderId }) => orderId)
  // Shares in every state are read here, not just the held ones, because the part taken back is
  // shown too.
  const shares = await db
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
    // The price counts held shares alone. An item of 2 pieces paid in two ways has two shares, but
    // its id is one key in the map, so `num` gets 2 and not 4.
    const ofOrder = shares.filter(({ ofId }) => ofId === orderId)
    const held = ofOrder.filter(({ state }) => state === 'held')
    const back = totalOf(ofOrder.filter(({ state }) => state === 'takenBack'))
    // An item that was paid in several ways names its pieces with each.
    const pieces = new Map(held.map((one) => [one.itemId, one.pieces]))
    const payer = payers.find(({ id }) => id === payerId)
    return {
      orderId,
      createTime: timeText(time),
      head: payer?.head ?? '',
      name: payer?.name ?? '',
      num: sum(pieces.values()),
      price: yuan(totalOf(held)),
      returnPrice: back ? yuan(back) : '',
    }
  })
}
