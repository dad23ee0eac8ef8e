import { sql } from 'drizzle-orm'
import type { AnyPgColumn, PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { Db } from '../../db/connection'
import { account } from '../../db/schema'

/** Has given the account up: it is erased, or waits for that. */
export const hasLeft = (person: Record<'id' | 'phone' | 'removalTime', AnyPgColumn> = account) =>
  sql<boolean>`(${person.removalTime} is not null or ${person.phone} = 'erased ' || ${person.id})`

/**
 * The other ends in which several subjects have a part: a shop gives up its own goods for those of others,
 * or theirs for its own, and staff leave a company.
 */
export type End = 'ownGoods' | 'othersGoods' | 'job'

/** The part of a subject when somebody gives the account up. */
interface Leaving {
  /** Ends what its owner can end alone. It stays so, also where something else still holds the account. */
  settle?(db: Db, userId: string): Promise<unknown>
  /** Settles what only a yes of its owner may end, and answers the question; "" for nothing. */
  forgo?(db: Db, userId: string): Promise<string>
  /**
   * Ends at once what others could still begin with this account. Where its owner loses something by that,
   * it answers the question to them.
   */
  close?(db: Db, userId: string): Promise<string | void>
  /** The loss to the owner or to others, in words for the owner; "" when the account may go. */
  tie?(db: Db, userId: string): Promise<string>
  /** Whatever belongs to one person alone, by its `userId`. */
  owns?: (PgTable & { userId: PgColumn })[]
  /** Takes out the rest of what tells who it was. Others' orders keep the bare id. */
  erase?(db: Db, userId: string): Promise<unknown>
  /** Its part in other ends: settles what binds somebody to others, or refuses what can't be settled. */
  ends?: Partial<Record<End, (db: Db, userId: string, companyId: string) => Promise<unknown>>>
}

export const leavings = new Map<string, Leaving>()

/** Names what is looked at before an account of a subject's people goes, and what goes with it. */
export function onErase(subject: string, leaving: Leaving) {
  leavings.set(subject, leaving)
}

/** Parts somebody from all others, or staff from the company that they leave. */
export async function settleEnd(db: Db, end: End, userId: string, companyId = '') {
  for (const { ends } of leavings.values()) await ends?.[end]?.(db, userId, companyId)
}
