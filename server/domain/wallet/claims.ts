import { inArray } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { account } from '../../db/schema'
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
