/*
 * Founds teams and lists them, both under the caller's shopId: it is stored as owner and first
 * member, and the list looks for seats by it alone. A team consists of a chat, a team and a member
 * row, and the list joins all three, so a team without one of them wouldn't appear.
 */
import { sql } from 'drizzle-orm'
import type { Team, teams } from '@contract/families/teamApi'
import type { Received } from '@contract/fields'
import { now } from '../../clock'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import { containing } from '../../db/lists'
import { chat, chatMember, team } from '../../db/schema'
import { newId } from '../../ids'
import { personOf } from './groups'
import { allowed } from './members'

type Wish = Received<(typeof teams.addTeam)['fields']>

/** A team of sellers, with the caller as its captain. */
export async function makeTeam({ db, caller }: Pick<Context, 'db' | 'caller'>, wish: Wish) {
  // Chat and team share this id; teamsOf joins them on it.
  const id = newId()
  const { head, teamName: name, description } = wish
  const rules = { publishRule: wish.publishPermission, inviteRule: wish.invitationPermission }
  // One clock reading serves as the founding time and the captain's joining time.
  const founded = { id, ownerId: caller.shopId, createTime: now() }
  await db.insert(chat).values({ id, kind: 'team' })
  await db.insert(team).values({ ...founded, head, name, description, ...rules })
  const captain = { chatId: id, userId: caller.shopId, role: '2' as const }
  await db.insert(chatMember).values({ ...captain, joinTime: founded.createTime })
}

/**
 * Raw SQL skips the column mapping of drizzle, so these names must match the select below by hand.
 */
interface TeamRow {
  id: string
  name: string
  head: string
  publish_rule: number
  invite_rule: number
  role: Team['role']
  pinned: boolean
  synced: boolean
  may_publish: boolean
  may_invite: boolean
  unread: number
  num: number
  heads: string[]
}

/** The teams of somebody: the pinned ones first, then the liveliest. */
export async function teamsOf(
  db: Db,
  { shopId }: Caller,
  { type = '1', queryKey = '', role = '' }: { type?: string; queryKey?: string; role?: string },
) {
  // Unread is the distance between two places: last 12, read 9 gives 3. The left join keeps teams
  // without a message, which sort by their founding time. The lateral part counts all members but
  // takes at most eight heads, higher roles first, then by joining time. An empty role means no
  // filter.
  const { rows } = (await db.execute(sql`
    select t.id, t.name, t.head, t.publish_rule, t.invite_rule, m.role, m.pinned, m.synced,
      m.may_publish, m.may_invite, c.last_place - m.read_place as unread, people.num, people.heads
    from chat_member m
    join chat c on c.id = m.chat_id and c.kind = 'team'
    join team t on t.id = c.id
    left join message l on l.chat_id = c.id and l.place = c.last_place
    cross join lateral (
      select count(*) as num, (array_agg(p.head order by o.role desc, o.join_time, o.user_id))[1:8] as heads
      from chat_member o join account p on p.id = o.user_id where o.chat_id = c.id
    ) people
    where m.user_id = ${shopId} and t.name ilike ${containing(queryKey.trim())}
      and (${role} = '' or m.role = ${role})
    order by m.pinned desc, coalesce(l.time, t.create_time) desc`)) as unknown as {
    rows: TeamRow[]
  }
  const list = rows.map((row): Team => {
    // The stored rule becomes this caller's own 1 or 0, with their role and their listed mark
    // taken into account.
    const may = (rule: number, listed: boolean) => Number(allowed(rule, row, listed))
    return {
      teamId: row.id,
      teamName: row.name,
      head: row.head,
      role: row.role,
      sorted: Number(row.pinned),
      isSync: Number(row.synced),
      publishPermission: may(row.publish_rule, row.may_publish),
      invitationPermission: may(row.invite_rule, row.may_invite),
      peopleNum: Number(row.num),
      readNum: Number(row.unread),
      headList: row.heads,
    }
  })
  // Type '2' keeps the teams where the caller may publish; this is filtered here because the
  // answer comes from allowed, not from the query.
  return {
    list: type === '2' ? list.filter(({ publishPermission }) => publishPermission) : list,
    myHead: (await personOf(db, shopId)).head,
  }
}
