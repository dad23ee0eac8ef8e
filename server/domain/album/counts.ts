import { sql, type AnyColumn } from 'drizzle-orm'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { audience, post } from '../../db/schema'
import { idBefore } from '../../ids'
import { bond, sees } from './seen'

/** For this long a post is new. */
export const newDays = 30
export const daysBack = (days: number) => ({
  sinceId: idBefore(days),
  sinceTime: new Date(+now() - days * 24 * 3600_000).toISOString(),
})

/** Posts of an audience that came since `sinceId` and `sinceTime`; the id only saves reading on. */
const lately = (sinceId: unknown, sinceTime: unknown) => sql`(
  select count(*)::int from ${post} where ${post.audienceId} = ${audience.id}
    and ${post.deletedTime} is null and ${post.state} in ('1', '2')
    and ${post.place} >= ${sinceId}::bigint and ${post.createTime} >= ${sinceTime}::timestamptz)`

const seenPosts = preparedSql<{ all: number; new: number }>(sql`
  select coalesce(sum(${audience.posts}), 0)::int as "all",
    coalesce(sum(${lately(given('sinceId'), given('sinceTime'))}), 0)::int as "new"
  from ${audience} ${bond} where ${audience.ownerId} = ${given('ownerId')} and ${sees}`)

/** How many posts of an album somebody sees, and how many of them are new. */
export async function postsSeen(db: Db, userId: string, ownerId: string) {
  const [counts] = await seenPosts(db, { userId, ownerId, ...daysBack(newDays) })
  return counts!
}

/** The same of what everybody sees, as columns of a list of people. */
export function publicPosts(person: AnyColumn) {
  const { sinceId, sinceTime } = daysBack(newDays)
  const sum = (counted: unknown) =>
    sql<number>`(select coalesce(sum(${counted}), 0)::int from ${audience}
      where ${audience.ownerId} = ${person} and ${audience.kind} = '0')`
  return { newTop: sum(lately(sinceId, sinceTime)), total: sum(audience.posts) }
}
