import { and, eq, inArray, ne, or, sql, sum, type SQL, type SQLWrapper } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { openCases } from '@contract/rules/afterSale'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { standingShares } from '@contract/rules/payment'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { afterSale, balance, share, type ShareSource } from '../../db/schema'
import { refuse } from '../../refusal'
import { canReturnTo } from './ahead'

/** Money that was paid ahead went into the wallet long before the sale. */
const aheadSource = sql<ShareSource>`case when ${share.state} = 'had' then ${share.source} else '' end`

const isForCase = and(eq(share.ofId, afterSale.orderId), eq(share.itemId, afterSale.itemId))

/** For a wish that came late, or again, money is kept only once the goods are on their way. */
const isKeptFor = sql`(${afterSale.silence} = 'holds' or ${afterSale.state} in ('posted', 'owed'))`

/** The open cases in which somebody may have a part; an "or" would read those of everybody. */
export function openCasesOf(db: Db, userId: SQLWrapper | string) {
  const { id, state, supplierId, distributorId } = afterSale
  const casesWhere = (which: SQL | undefined) =>
    db
      .select({ id })
      .from(afterSale)
      .where(and(isOneOf(state, openCases), isKeptFor, which))
  const sellsFor = db
    .select({ id: share.supplierId })
    .from(share)
    .where(and(eq(share.userId, userId), sql`${share.role} = 'expert'`))
  return casesWhere(eq(supplierId, userId))
    .unionAll(casesWhere(and(eq(distributorId, userId), sql`${distributorId} <> ''`)))
    .unionAll(casesWhere(inArray(supplierId, sellsFor)))
}

/** By those who had the money: what each has in the wallet now stands with it. */
const askedFrom = prepared((db) => {
  const userId = given('userId')
  const isWallet = and(eq(balance.owner, share.userId), sql`${balance.kind} = 'wallet'`)
  return db
    .select({
      from: share.userId,
      cents: sum(share.cents).mapWith(Number),
      source: aheadSource,
      there: sql<number>`coalesce(max(${balance.cents}), 0)`.mapWith(Number),
    })
    .from(afterSale)
    .innerJoin(share, isForCase)
    .leftJoin(balance, isWallet)
    .where(
      and(
        inArray(afterSale.id, openCasesOf(db, userId)),
        sql`(${share.state} = 'released'
          or ${share.state} = 'had' and ${share.role} = 'supplier'
            and ${share.source} in ('storedValue', 'goodsMoney'))`,
        or(eq(afterSale.supplierId, userId), eq(share.userId, userId)),
      ),
    )
    .groupBy(share.userId, aheadSource)
})

/**
 * What of a wallet is held for buyers who want money back, from their wish on: whoever sends the goods back
 * finds it there. Who says no has it free at once. Partners and experts keep their commission for it, and
 * the supplier answers for what they lack.
 */
export async function heldForReturns(db: Db, userId: string) {
  let held = 0
  for (const { from, cents, source, there } of await askedFrom(db, { userId }))
    if (from !== userId) held += Math.max(0, cents - there)
    else if (!source || !(await canReturnTo(db, source, userId, false))) held += cents
  return held
}

/** What the seller pays of a refund: the own part, and what others who earned on the sale don't have. */
export function dueFromSeller(db: Db) {
  const purse = alias(balance, 'purse')
  const isOwn = eq(share.userId, afterSale.supplierId)
  const lacking = sql`greatest(0, ${share.cents} - coalesce(${purse.cents}, 0))`
  return db
    .select({
      cents: sql`coalesce(sum(case when ${isOwn} then ${share.cents} else ${lacking} end), 0)`,
    })
    .from(share)
    .leftJoin(purse, and(eq(purse.owner, share.userId), eq(purse.kind, 'wallet')))
    .where(and(isForCase, inArray(share.state, standingShares)))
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

const shown = (cents: number) => `${sumText(yuan(Math.max(0, cents)))}`

/** Refuses to take out of a wallet what is held there, of all that is `there`. */
export async function leaveHeld(db: Db, owner: string, cents: number, there: number) {
  const held = await heldForReturns(db, owner)
  const free = there - held
  if (held && cents > free) refuse(`您有${shown(held)}的售后申请未完结，现在最多可用${shown(free)}`)
}
