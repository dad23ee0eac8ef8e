import { sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { audience } from '../../db/schema'
import { daysAgo } from '../figures'
import { lately, newDays } from '../people/audiences'
import { bond, shows } from './seen'

const seenPosts = preparedSql<{ all: number; new: number }>(sql`
  select coalesce(sum(${audience.posts}), 0)::int as "all",
    coalesce(sum(${lately(given('since'))}), 0)::int as "new"
  from ${audience} ${bond}
  where ${audience.ownerId} = ${given('ownerId')} and ${audience.posts} > 0 and ${shows}`)

/** How many posts of an album somebody sees, and how many of them are new. */
export async function postsSeen(db: Db, userId: string, ownerId: string) {
  const [counts] = await seenPosts(db, { userId, ownerId, since: daysAgo(newDays) })
  return counts!
}
