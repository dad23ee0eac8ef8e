import { sql, type SQL } from 'drizzle-orm'
import type {
  TeamMaterialGroup,
  TeamMemberProfile,
  TeamPostDay,
  TeamRankRow,
} from '@contract/families/teamApi'
import { daysSince, timeText } from '../../clock'
import type { Caller } from '../../context'
import { readRows, type Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { idBefore } from '../../ids'
import { found } from '../../refusal'
import { coverOf } from '../album/posts'
import { daysAgo } from '../figures'
import { memberOf, teamOf } from '../chat/who'
import { copiesOf, isCopy, postsOf, standing } from './posts'

const dayOf = (time: SQL) => sql`to_char(${time} at time zone 'Asia/Shanghai', 'YYYY-MM-DD')`

/** In whose albums the members of a team have what they took over: staff take it for their company. */
const albumsOf = (teamId: string, userId = '') => {
  const who = sql`m.chat_id = ${teamId} ${userId ? sql`and m.user_id = ${userId}` : sql``}`
  return sql`(
    select m.user_id, m.user_id as owner_id from chat_member m where ${who}
    union all select m.user_id, o.id from chat_member m
      join account o on o.company_id = m.user_id and o.sys_level = '88' where ${who})`
}

interface Which {
  teamId: string
  /** One of the members. */
  userId?: string
  /** Only what has an id from this one on. */
  since?: string
}

/** What members did in a team, one row for each time. What came into an album by itself isn't counted. */
const deeds = {
  published: ({ teamId, since = '0' }: Which) => sql`
    select t.user_id, t.create_time as time from team_post t
    where t.team_id = ${teamId} and t.shown and t.id::bigint >= ${since}::bigint`,
  taken: ({ teamId, userId, since = '0' }: Which) => sql`
    select album.user_id, c.create_time as time from ${albumsOf(teamId, userId)} album
    join post c on c.owner_id = album.owner_id and c.place >= ${since}::bigint
      and c.deleted_time is null and not c.received
    join team_post t on ${isCopy} and t.team_id = ${teamId} and t.shown and t.user_id <> album.user_id`,
  liked: ({ teamId }: Which) => sql`
    select l.user_id, t.create_time as time from team_post t
    join team_like l on l.team_post_id = t.id where t.team_id = ${teamId} and t.shown`,
}
export type Deed = keyof typeof deeds

/** How often each member of a team did it; or one of them. */
const counted = (deed: Deed, teamId: string, userId = '') => sql`(
  select d.user_id, count(*)::int as num from (${deeds[deed]({ teamId, userId })}) d
  where ${userId} in ('', d.user_id) group by d.user_id)`

/** Who did it most; who never did isn't among them. */
export async function rankingOf(db: Db, caller: Caller, teamId: string, deed: Deed) {
  await memberOf(db, caller, teamId)
  return readRows<TeamRankRow>(
    db,
    sql`select m.user_id as "userId", a.head, coalesce(nullif(m.note_name, ''), a.name) as name, d.num
      from ${counted(deed, teamId)} d
      join chat_member m on m.chat_id = ${teamId} and m.user_id = d.user_id
      join account a on a.id = m.user_id
      order by d.num desc, m.user_id`,
  )
}

type Totals = Omit<TeamMemberProfile, 'teamName'>

/** All members with what they did since the team was founded, its captain first; or one of them. */
async function totalsOf(db: Db, teamId: string, userId = '') {
  const rows = await readRows<Omit<Totals, 'days'> & { joined: string }>(
    db,
    sql`select a.head, coalesce(nullif(m.note_name, ''), a.name) as name, m.role, m.join_time::text as joined,
      coalesce(m.visit_time, m.join_time)::text as time,
      coalesce(published.num, 0) as "createNum", coalesce(taken.num, 0) as share
    from chat_member m join account a on a.id = m.user_id
    left join ${counted('published', teamId, userId)} published on published.user_id = m.user_id
    left join ${counted('taken', teamId, userId)} taken on taken.user_id = m.user_id
    where m.chat_id = ${teamId} and (${userId} = '' or m.user_id = ${userId})
    order by m.role desc, m.join_time, m.user_id`,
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
    sql`select distinct ${dayOf(sql`t.create_time`)} as date from team_post t
      where t.team_id = ${teamId} and t.shown and t.user_id = ${userId}
      order by date desc limit ${limit} offset ${(offset - 1) * limit}`,
  )
  const dates = sql.join(
    days.map(({ date }) => sql`${date}`),
    sql`, `,
  )
  const posts = days.length
    ? await postsOf(
        db,
        caller,
        mine,
        sql`t.user_id = ${userId} and ${dayOf(sql`t.create_time`)} in (${dates})`,
        { limit: 1000, counted: false },
      )
    : []
  return days.map(({ date }) => ({
    day: date.slice(8),
    mon: String(Number(date.slice(5, 7))),
    time: date,
    list: posts.filter(({ time }) => time.startsWith(date)),
  }))
}

/** Which members have a post in their albums, the latest first. */
export async function syncersOf(db: Db, caller: Caller, teamId: string, postId: string) {
  await memberOf(db, caller, teamId)
  const rows = await readRows<{ userId: string; head: string; name: string; time: string }>(
    db,
    sql`select s.user_id as "userId", a.head, coalesce(nullif(n.note_name, ''), a.name) as name, s.time::text as time
      from team_post t join lateral (
        select m.user_id, min(c.create_time) as time from ${copiesOf} group by m.user_id
      ) s on true
      join account a on a.id = s.user_id
      join chat_member n on n.chat_id = t.team_id and n.user_id = s.user_id
      where t.team_id = ${teamId} and t.post_id = ${postId} order by s.time desc`,
  )
  return rows.map(({ time, ...row }) => ({ ...row, createTime: timeText(new Date(time)) }))
}

/** The members who have any post of a team in their albums. */
export const syncersIn = (db: Db, teamId: string) =>
  readRows<{ userId: string }>(
    db,
    sql`select distinct album.user_id as "userId" from ${albumsOf(teamId)} album where exists (
      select from post c join team_post t on ${isCopy} and t.team_id = ${teamId}
        and t.shown and t.user_id <> album.user_id
      where c.owner_id = album.owner_id and c.deleted_time is null)`,
  )

/** The last seven days, today at the end. */
export async function weekOf(db: Db, caller: Caller, teamId: string, deed: 'published' | 'taken') {
  await memberOf(db, caller, teamId)
  const dates = [6, 5, 4, 3, 2, 1, 0].map(daysAgo)
  const rows = await readRows<{ date: string; num: number }>(
    db,
    sql`select ${dayOf(sql`d.time`)} as date, count(*)::int as num
      from (${deeds[deed]({ teamId, since: idBefore(dates.length) })}) d
      where ${dayOf(sql`d.time`)} >= ${dates[0]} group by date`,
  )
  const data = dates.map((date) => rows.find((row) => row.date === date)?.num ?? 0)
  return {
    all: data.reduce((sum, num) => sum + num, 0),
    ColumnB: {
      categories: dates.map((date) => date.slice(5)),
      series: [{ name: deed === 'published' ? '发布' : '转发', data }],
    },
  }
}

/** Every picture and film of a team's posts, by who brought them or by the day. */
export async function materialsOf(
  db: Db,
  caller: Caller,
  teamId: string,
  by: 'member' | 'day',
  { limit = 5, offset = 1 }: PageWish,
): Promise<{ materialsTotal: number; list: TeamMaterialGroup[] }> {
  await memberOf(db, caller, teamId)
  const group = by === 'member' ? sql`t.user_id` : dayOf(sql`t.create_time`)
  const posts = sql`(
    select json_agg(json_build_object('images', p.images, 'video', p.video) order by t.id::bigint desc)
    from ${standing} where t.team_id = ${teamId} and ${group} = g.key)`
  const rows = await readRows<{
    key: string
    head: string
    name: string
    posts: { images: string[]; video: string }[]
  }>(
    db,
    sql`select g.key, coalesce(a.head, '') as head, coalesce(a.name, '') as name, ${posts} as posts from (
        select ${group} as key, max(t.id::bigint) as latest
        from team_post t where t.team_id = ${teamId} and t.shown group by key
        order by latest desc limit ${limit} offset ${(offset - 1) * limit}
      ) g left join account a on a.id = g.key
      order by g.latest desc`,
  )
  const [total] = await readRows<{ num: number }>(
    db,
    sql`select ${materialsIn(sql`${teamId}`)} as num`,
  )
  return {
    materialsTotal: total!.num,
    list: rows.map(({ key, head, name, posts }) => ({
      head,
      name,
      time: by === 'day' ? key : '',
      list: posts.flatMap(({ images, video }): TeamMaterialGroup['list'] => {
        const albumType = video ? 1 : 0
        const shown = video ? [coverOf({ images, video })] : images
        return shown.map((image) => ({ albumType, image, video }))
      }),
    })),
  }
}

/** How many pictures and films a team has. */
export const materialsIn = (teamId: SQL) =>
  sql`(select coalesce(sum(pieces), 0)::int from team_post where team_id = ${teamId} and shown)`
