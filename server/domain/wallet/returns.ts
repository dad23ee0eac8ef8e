import { and, eq, inArray, or, sql, sum } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { afterSale, share } from '../../db/schema'
import { refuse } from '../../refusal'

const heldFor = prepared((db) => {
  const userId = given('userId')
  const brought = db
    .select({ id: share.ofId })
    .from(share)
    .where(and(eq(share.userId, userId), eq(share.role, sql`'expert'`)))
  return db
    .select({ cents: sum(share.cents).mapWith(Number) })
    .from(afterSale)
    .innerJoin(share, and(eq(share.ofId, afterSale.orderId), eq(share.itemId, afterSale.itemId)))
    .where(
      and(
        sql`${afterSale.state} in ('approved', 'posted', 'owed')`,
        sql`${share.state} = 'released'`,
        or(
          eq(afterSale.supplierId, userId),
          eq(afterSale.distributorId, userId),
          inArray(afterSale.orderId, brought),
        ),
        or(eq(afterSale.supplierId, userId), eq(share.userId, userId)),
      ),
    )
})

/**
 * What of a wallet is held for refunds that were granted: buyers who send their goods back find the money
 * there. Partners and experts keep their commission for it, and the supplier answers for the whole.
 */
export async function heldForReturns(db: Db, userId: string) {
  const [row] = await heldFor(db, { userId })
  return row?.cents ?? 0
}

const shown = (cents: number) => `￥${yuan(Math.max(0, cents))}`

/** Refuses to take out of a wallet what is held there, of all that is `there`. */
export async function leaveHeld(db: Db, owner: string, cents: number, there: number) {
  const held = await heldForReturns(db, owner)
  const free = there - held
  if (held && cents > free) refuse(`您有${shown(held)}待退款给售后买家，现在最多可用${shown(free)}`)
}
