import { sql, type AnyColumn } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { audience, audienceDay } from '../../db/schema'
import { daysAgo } from '../storefront/figures'
import { bond, sees } from './seen'

/** For this long a post is new. */
export const newDays = 30

const lately = (since: unknown) => sql`(
  select coalesce(sum(${audienceDay.posts}), 0) from ${audienceDay}
  where ${audienceDay.audienceId} = ${audience.id} and ${audienceDay.day} >= ${since})`

const seenPosts = preparedSql<{ all: number; new: number }>(sql`
  select coalesce(sum(${audience.posts}), 0)::int as "all",
    coalesce(sum(${lately(given('since'))}), 0)::int as "new"
  from ${audience} ${bond}
  where ${audience.ownerId} = ${given('ownerId')} and ${audience.posts} > 0 and ${sees}`)

/** How many posts of an album somebody sees, and how many of them are new. */
export async function postsSeen(db: Db, userId: string, ownerId: string) {
  const [counts] = await seenPosts(db, { userId, ownerId, since: daysAgo(newDays) })
  return counts!
}

/** The same of what everybody sees, as columns of a list of people. */
export function publicPosts(person: AnyColumn) {
  const sum = (counted: unknown) =>
    sql<number>`(select coalesce(sum(${counted}), 0)::int from ${audience}
      where ${audience.ownerId} = ${person} and ${audience.kind} = '0')`
  return { newTop: sum(lately(daysAgo(newDays))), total: sum(audience.posts) }
}
