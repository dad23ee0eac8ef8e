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

/** Counts the posts of an album that somebody sees, and the new ones among them. */
export async function postsSeen(db: Db, userId: string, ownerId: string) {
  const [counts] = await seenPosts(db, { userId, ownerId, since: daysAgo(newDays) })
  return counts!
}
