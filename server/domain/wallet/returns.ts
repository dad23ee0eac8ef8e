import { and, eq, inArray, ne, or, sql, sum, type SQL, type SQLWrapper } from 'drizzle-orm'
import { openCases } from '@contract/rules/afterSale'
import { yuan } from '@contract/rules/money'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { afterSale, share, type ShareSource } from '../../db/schema'
import { refuse } from '../../refusal'
import { canReturnTo } from './ahead'

/** Money that was paid ahead went into the wallet long before the sale. */
const aheadSource = sql<ShareSource>`case when ${share.state} = 'had' then ${share.source} else '' end`

const isForCase = and(eq(share.ofId, afterSale.orderId), eq(share.itemId, afterSale.itemId))

/** The open cases in which somebody may have a part; an "or" would read those of everybody. */
function openCasesOf(db: Db, userId: SQLWrapper | string) {
  const { id, state, supplierId, distributorId } = afterSale
  const casesWhere = (which: SQL | undefined) =>
    db
      .select({ id })
      .from(afterSale)
      .where(and(isOneOf(state, openCases), which))
  const sellsFor = db
    .select({ id: share.supplierId })
    .from(share)
    .where(and(eq(share.userId, userId), sql`${share.role} = 'expert'`))
  return casesWhere(eq(supplierId, userId))
    .unionAll(casesWhere(and(eq(distributorId, userId), sql`${distributorId} <> ''`)))
    .unionAll(casesWhere(inArray(supplierId, sellsFor)))
}

const askedFrom = prepared((db) => {
  const userId = given('userId')
  return db
    .select({ cents: sum(share.cents).mapWith(Number), source: aheadSource })
    .from(afterSale)
    .innerJoin(share, isForCase)
    .where(
      and(
        inArray(afterSale.id, openCasesOf(db, userId)),
        sql`(${share.state} = 'released'
          or ${share.state} = 'had' and ${share.role} = 'supplier'
            and ${share.source} in ('storedValue', 'goodsMoney'))`,
        or(eq(afterSale.supplierId, userId), eq(share.userId, userId)),
      ),
    )
    .groupBy(aheadSource)
})

/**
 * What of a wallet is held for buyers who want money back, from their wish on: whoever sends the goods back
 * finds it there. Who says no has it free at once. Partners and experts keep their commission for it, and
 * the supplier answers for the whole.
 */
export async function heldForReturns(db: Db, userId: string) {
  let held = 0
  for (const { cents, source } of await askedFrom(db, { userId }))
    if (!source || !(await canReturnTo(db, source, userId, false))) held += cents
  return held
}

/** What somebody earned on goods of others for which buyers want their money back, by supplier. */
export const commissionsAskedFrom = (db: Db, userId: string) =>
  db
    .select({ at: share.supplierId, cents: sum(share.cents).mapWith(Number) })
    .from(afterSale)
    .innerJoin(share, isForCase)
    .where(
      and(
        inArray(afterSale.id, openCasesOf(db, userId)),
        eq(share.userId, userId),
        eq(share.state, 'released'),
        ne(share.role, 'supplier'),
      ),
    )
    .groupBy(share.supplierId)
    .orderBy(share.supplierId)

const shown = (cents: number) => `￥${yuan(Math.max(0, cents))}`

/** Refuses to take out of a wallet what is held there, of all that is `there`. */
export async function leaveHeld(db: Db, owner: string, cents: number, there: number) {
  const held = await heldForReturns(db, owner)
  const free = there - held
  if (held && cents > free) refuse(`您有${shown(held)}的售后申请未完结，现在最多可用${shown(free)}`)
}
