import { sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { audience } from '../../db/schema'
import { daysAgo } from '../figures'
import { lately, newDays } from '../people/audiences'
import { countPostsBy } from '../people/friends'
import { bond, shows } from './seen'

const seenPosts = preparedSql<{ ownerId: string; all: number; new: number }>(sql`
  select ${audience.ownerId} as "ownerId", sum(${audience.posts})::int as "all",
    sum(${lately(given('since'))})::int as "new"
  from ${audience} ${bond}
  where ${audience.ownerId} = any(${given('owners')}) and ${audience.posts} > 0 and ${shows}
  group by ${audience.ownerId}`)

/** Counts the posts of albums that somebody sees, and the new ones among them. */
export async function postsSeen(db: Db, userId: string, owners: string[]) {
  const rows = await seenPosts(db, { userId, owners, since: daysAgo(newDays) })
  const counts = new Map(rows.map(({ ownerId, ...counted }) => [ownerId, counted]))
  return (ownerId: string) => counts.get(ownerId) ?? { all: 0, new: 0 }
}
countPostsBy(postsSeen)
