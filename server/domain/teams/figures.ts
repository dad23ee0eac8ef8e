import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type {
  TeamMaterialGroup,
  TeamMemberProfile,
  TeamPostDay,
  TeamRankRow,
} from '@contract/families/teamApi'
import type { TeamDeed } from '@contract/rules/group'
import { sum } from '@contract/rules/sum'
import { daysSince, timeText } from '../../clock'
import type { Caller } from '../../context'
import { readRows, type Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, chatMember, post, teamLike, teamPost } from '../../db/schema'
import { idBefore } from '../../ids'
import { found } from '../../refusal'
import { coverOf } from '../album/posts'
import { inOrderOfRank } from '../chat/groups'
import { memberOf, shownName, teamOf } from '../chat/who'
import { daysAgo } from '../figures'
import { isStaffOf } from '../people/belonging'
import { copiesOf, copy, isCopy, postsOf, standing } from './posts'

const dayOf = (time: SQL | AnyPgColumn) =>
  sql<string>`to_char(${time} at time zone 'Asia/Shanghai', 'YYYY-MM-DD')`
const dayOfPost = dayOf(teamPost.createTime)

const inTeam = (teamId: string) => sql`${teamPost.teamId} = ${teamId} and ${teamPost.shown}`
const isOthers = sql`${teamPost.userId} <> album.user_id`

/**
 * The albums into which the members of a team take its posts: staff do it for their company, unless they are
 * there themselves.
 */
const albumsOf = (teamId: string, userId?: string) => {
  const who = and(eq(chatMember.chatId, teamId), userId ? eq(chatMember.userId, userId) : undefined)
  return sql`(
    select ${chatMember.userId} as user_id, ${chatMember.userId} as owner_id from ${chatMember} where ${who}
    union all select ${chatMember.userId}, ${account.id} from ${chatMember}
      join ${account} on ${isStaffOf(chatMember.userId)}
      where ${who} and not exists (select from ${chatMember} own
        where own.chat_id = ${teamId} and own.user_id = ${account.id})) album`
}

interface Which {
  teamId: string
  /** Counts one member alone. */
  userId?: string
  /** Only what has an id from this one on. */
  since?: string
}

/** Deeds of members in a team, a row for each time. Posts that came into an album by themselves aren't counted. */
const deeds: Record<TeamDeed, (which: Which) => SQL> = {
  published: ({ teamId, since = '0' }) => sql`
    select ${teamPost.userId} as user_id, ${teamPost.createTime} as time from ${teamPost}
    where ${inTeam(teamId)} and ${teamPost.id}::bigint >= ${since}::bigint`,
  taken: ({ teamId, userId, since = '0' }) => sql`
    select album.user_id, ${copy.createTime} as time from ${albumsOf(teamId, userId)}
    join ${post} copy on ${copy.ownerId} = album.owner_id and ${copy.place} >= ${since}::bigint
      and ${copy.deletedTime} is null and not ${copy.received}
    join ${teamPost} on ${isCopy} and ${inTeam(teamId)} and ${isOthers}`,
  liked: ({ teamId }) => sql`
    select ${teamLike.userId} as user_id, ${teamPost.createTime} as time from ${teamPost}
    join ${teamLike} on ${teamLike.teamPostId} = ${teamPost.id} where ${inTeam(teamId)}`,
}

/** Counts the deeds of each member of a team, or of one. */
const counted = (deed: TeamDeed, teamId: string, userId = '') => sql`(
  select deed.user_id, count(*)::int as num from (${deeds[deed]({ teamId, userId })}) deed
  where ${userId} in ('', deed.user_id) group by deed.user_id)`

/** The members who did something, whoever did it most on top. */
export async function rankingOf(db: Db, caller: Caller, teamId: string, deed: TeamDeed) {
  await memberOf(db, caller, teamId)
  return readRows<TeamRankRow>(
    db,
    sql`select ${chatMember.userId} as "userId", ${account.head}, ${shownName} as name, done.num
      from ${counted(deed, teamId)} done
      join ${chatMember} on ${chatMember.chatId} = ${teamId} and ${chatMember.userId} = done.user_id
      join ${account} on ${account.id} = ${chatMember.userId}
      order by done.num desc, ${chatMember.userId}`,
  )
}

type Totals = Omit<TeamMemberProfile, 'teamName'>

/** All members and their deeds since the team was founded, its captain first; or one of them. */
async function totalsOf(db: Db, teamId: string, userId = '') {
  const rows = await readRows<Omit<Totals, 'days'> & { joined: string }>(
    db,
    sql`select ${account.head}, ${shownName} as name, ${chatMember.role},
      ${chatMember.joinTime}::text as joined,
      coalesce(${chatMember.visitTime}, ${chatMember.joinTime})::text as time,
      coalesce(published.num, 0) as "createNum", coalesce(taken.num, 0) as share
    from ${chatMember} join ${account} on ${account.id} = ${chatMember.userId}
    left join ${counted('published', teamId, userId)} published
      on published.user_id = ${chatMember.userId}
    left join ${counted('taken', teamId, userId)} taken on taken.user_id = ${chatMember.userId}
    where ${chatMember.chatId} = ${teamId} and (${userId} = '' or ${chatMember.userId} = ${userId})
    order by ${inOrderOfRank}`,
  )
  return rows.map(({ joined, time, ...row }): Totals => ({
    ...row,
    time: timeText(new Date(time)),
    days: daysSince(new Date(joined)),
  }))
}

export async function memberTotals(db: Db, caller: Caller, teamId: string) {
  await memberOf(db, caller, teamId)
  return (await totalsOf(db, teamId)).map(({ time: _, ...row }) => row)
}

export async function profileOf(db: Db, caller: Caller, teamId: string, userId: string) {
  await memberOf(db, caller, teamId)
  const { name: teamName } = await teamOf(db, teamId)
  const [member] = await totalsOf(db, teamId, userId)
  return { ...found(member, '该成员已不在团队中'), teamName }
}

/** The days on which a member brought posts into a team, the latest first, each with all of them. */
export async function daysOf(
  db: Db,
  caller: Caller,
  teamId: string,
  userId: string,
  { limit = 10, offset = 1 }: PageWish,
): Promise<TeamPostDay[]> {
  const mine = await memberOf(db, caller, teamId)
  const days = await readRows<{ date: string }>(
    db,
    sql`select distinct ${dayOfPost} as date from ${teamPost}
      where ${inTeam(teamId)} and ${teamPost.userId} = ${userId}
      order by date desc limit ${limit} offset ${(offset - 1) * limit}`,
  )
  const dates = days.map(({ date }) => date)
  const onDays = and(eq(teamPost.userId, userId), inArray(dayOfPost, dates))
  const posts = days.length
    ? await postsOf(db, caller, mine, onDays, { limit: 1000, counted: false })
    : []
  return days.map(({ date }) => ({
    day: date.slice(8),
    mon: String(Number(date.slice(5, 7))),
    time: date,
    list: posts.filter(({ time }) => time.startsWith(date)),
  }))
}

/** The members who have a post in their albums, the latest first. */
export async function syncersOf(db: Db, caller: Caller, teamId: string, postId: string) {
  await memberOf(db, caller, teamId)
  const rows = await readRows<{ userId: string; head: string; name: string; time: string }>(
    db,
    sql`select ${chatMember.userId} as "userId", ${account.head}, ${shownName} as name,
        synced.time::text as time
      from ${teamPost} join lateral (
        select ${chatMember.userId} as user_id, min(${copy.createTime}) as time from ${copiesOf}
        group by ${chatMember.userId}
      ) synced on true
      join ${account} on ${account.id} = synced.user_id
      join ${chatMember}
        on ${chatMember.chatId} = ${teamPost.teamId} and ${chatMember.userId} = synced.user_id
      where ${teamPost.teamId} = ${teamId} and ${teamPost.postId} = ${postId} order by synced.time desc`,
  )
  return rows.map(({ time, ...row }) => ({ ...row, createTime: timeText(new Date(time)) }))
}

/** The members who have any post of a team in their albums. */
export const syncersIn = (db: Db, teamId: string) =>
  readRows<{ userId: string }>(
    db,
    sql`select distinct album.user_id as "userId" from ${albumsOf(teamId)} where exists (
      select from ${post} copy join ${teamPost} on ${isCopy} and ${inTeam(teamId)} and ${isOthers}
      where ${copy.ownerId} = album.owner_id and ${copy.deletedTime} is null)`,
  )

const deedNames = { published: '发布', taken: '转发' }

/** Counts the deeds of the last seven days, today at the end. */
export async function weekOf(db: Db, caller: Caller, teamId: string, deed: keyof typeof deedNames) {
  await memberOf(db, caller, teamId)
  const dates = [6, 5, 4, 3, 2, 1, 0].map(daysAgo)
  const rows = await readRows<{ date: string; num: number }>(
    db,
    sql`select ${dayOf(sql`deed.time`)} as date, count(*)::int as num
      from (${deeds[deed]({ teamId, since: idBefore(dates.length) })}) deed
      where ${dayOf(sql`deed.time`)} >= ${dates[0]} group by date`,
  )
  const data = dates.map((date) => rows.find((row) => row.date === date)?.num ?? 0)
  return {
    all: sum(data),
    ColumnB: {
      categories: dates.map((date) => date.slice(5)),
      series: [{ name: deedNames[deed], data }],
    },
  }
}

/** Every picture and film of a team's posts, by the member who brought them or by the day. */
export async function materialsOf(
  db: Db,
  caller: Caller,
  teamId: string,
  by: 'member' | 'day',
  { limit = 5, offset = 1 }: PageWish,
): Promise<{ materialsTotal: number; list: TeamMaterialGroup[] }> {
  await memberOf(db, caller, teamId)
  const key = by === 'member' ? teamPost.userId : dayOfPost
  const latestFirst = sql`${teamPost.id}::bigint desc`
  const media = sql`
    select json_agg(json_build_object('images', ${post.images}, 'video', ${post.video}) order by ${latestFirst})
    from ${standing} where ${teamPost.teamId} = ${teamId} and ${key} = one.key`
  const rows = await readRows<{
    key: string
    head: string
    name: string
    posts: { images: string[]; video: string }[]
  }>(
    db,
    sql`select one.key, coalesce(${account.head}, '') as head, coalesce(${account.name}, '') as name,
        (${media}) as posts
      from (
        select ${key} as key, max(${teamPost.id}::bigint) as latest
        from ${teamPost} where ${inTeam(teamId)} group by key
        order by latest desc limit ${limit} offset ${(offset - 1) * limit}
      ) one left join ${account} on ${account.id} = one.key
      order by one.latest desc`,
  )
  const [total] = await readRows<{ num: number }>(
    db,
    sql`select ${materialsIn(sql`${teamId}`)} as num`,
  )
  return {
    materialsTotal: total!.num,
    list: rows.map((row) => ({
      head: row.head,
      name: row.name,
      time: by === 'day' ? row.key : '',
      list: row.posts.flatMap(({ images, video }): TeamMaterialGroup['list'] => {
        const albumType = video ? 1 : 0
        const shown = video ? [coverOf({ images, video })] : images
        return shown.map((image) => ({ albumType, image, video }))
      }),
    })),
  }
}

/** Counts the pictures and films of a team. */
export const materialsIn = (teamId: SQL | AnyPgColumn) =>
  sql`(select coalesce(sum(${teamPost.pieces}), 0)::int from ${teamPost}
    where ${teamPost.teamId} = ${teamId} and ${teamPost.shown})`
