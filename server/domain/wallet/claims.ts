import { and, eq, inArray, sql, sum, type SQL } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { account, balance, entry } from '../../db/schema'
import { leftAmong } from '../accounts/accounts'
import type { Leg } from './ledger'

/**
 * The legs with which somebody begins to owe another one money or goods. There are none where one of the two
 * has given the account up: nobody could use that, or pay it.
 */
export async function newClaim(db: Db, claim: Leg & { at: string }): Promise<Leg[]> {
  const { owner, at, cents } = claim
  if (!cents) return []
  // Nobody leaves before this is written.
  const isOneOfThem = inArray(account.id, [owner, at])
  await db
    .select({ id: account.id })
    .from(account)
    .where(isOneOfThem)
    .orderBy(account.id)
    .for('share')
  if ((await leftAmong(db, [owner, at])).length) return []
  return [claim, { kind: 'issued', owner: at, cents: -cents }]
}

/** The sums that somebody keeps at a shop, or at all of them; without an `owner` those of everybody there. */
export async function keptAhead(db: Db, { owner, at }: { owner?: string; at?: string }) {
  const isMeant = and(
    owner === undefined ? undefined : eq(balance.owner, owner),
    at === undefined ? undefined : eq(balance.at, at),
  )
  const rows = await db
    .select({ kind: balance.kind, cents: sum(balance.cents).mapWith(Number) })
    .from(balance)
    .where(isMeant)
    .groupBy(balance.kind)
  return (kind: Leg['kind']) => rows.find((row) => row.kind === kind)?.cents ?? 0
}

/** The rewards among what partners keep, which nobody paid in; in the words of an index, as the next one. */
export const rewardCategory = 31
const isSettled = sql`${entry.kind} <> 'wallet' and ${entry.category} in (31, 102)`
/** What partners were given ahead, less what a shop has paid back. */
export const isGivenAhead = sql`(${entry.cents} > 0 and ${entry.category} = 201 or ${isSettled})`

/** The rewards since a shop has last paid back what was left. */
export const rewardsWith = (db: Db, which: SQL | undefined) =>
  db
    .select({ owner: entry.owner, at: entry.at, cents: sum(entry.cents).mapWith(Number) })
    .from(entry)
    .where(
      and(
        isSettled,
        eq(entry.category, rewardCategory),
        which,
        sql`not exists (select from ${entry} as later where later.owner = ${entry.owner}
          and later.at = ${entry.at} and later.time > ${entry.time}
          and later.kind <> 'wallet' and later.category = 102)`,
      ),
    )
    .groupBy(entry.owner, entry.at)
