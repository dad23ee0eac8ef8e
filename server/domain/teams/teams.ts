import { and, eq, sql } from 'drizzle-orm'
import type { Team, TeamHome, teams } from '@contract/families/teamApi'
import type { Received } from '@contract/fields'
import { now } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { containing } from '../../db/lists'
import { chat, chatMember, team, teamComment, teamLike, teamPost } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { onErase } from '../accounts/leaving'
import { ownGroups, personOf } from '../chat/groups'
import { allowed } from '../chat/members'
import { memberOf, teamOf } from '../chat/who'
import { materialsIn, syncersIn } from './figures'

type Wish = Received<(typeof teams.addTeam)['fields']>

/** A team of sellers, with the caller as its captain. */
export async function makeTeam({ db, caller }: Pick<Context, 'db' | 'caller'>, wish: Wish) {
  const id = newId()
  const { head, teamName: name, description } = wish
  const rules = { publishRule: wish.publishPermission, inviteRule: wish.invitationPermission }
  const founded = { id, ownerId: caller.shopId, createTime: now() }
  await db.insert(chat).values({ id, kind: 'team' })
  await db.insert(team).values({ ...founded, head, name, description, ...rules })
  const captain = { chatId: id, userId: caller.shopId, role: '2' as const }
  await db.insert(chatMember).values({ ...captain, joinTime: founded.createTime })
}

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
  materials: number
  num: number
  heads: string[] | null
}

/** The teams of somebody: the pinned ones first, then the liveliest. */
export async function teamsOf(
  db: Db,
  caller: Caller,
  { type = '1', queryKey = '', role = '' }: { type?: string; queryKey?: string; role?: string },
) {
  const rows = await readRows<TeamRow>(
    db,
    sql`
    select t.id, t.name, t.head, t.publish_rule, t.invite_rule, m.role, m.pinned, m.synced,
      m.may_publish, m.may_invite, people.num, people.heads, ${materialsIn(sql`m.chat_id`)} as materials,
      (select count(*)::int from team_post p where p.team_id = m.chat_id and p.shown
        and p.user_id <> m.user_id and p.create_time > coalesce(m.visit_time, m.join_time)) as unread
    from ${ownGroups(caller, 'team')}
    where t.name ilike ${containing(queryKey.trim())}
      and (${role} = '' or m.role = ${role})
    order by m.pinned desc, greatest(t.create_time,
      (select max(n.create_time) from team_post n where n.team_id = t.id)) desc`,
  )
  const list = rows.map((row): Team => {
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
      materialsTotal: row.materials,
      readNum: row.unread,
      headList: row.heads ?? [],
    }
  })
  return {
    list: type === '2' ? list.filter(({ publishPermission }) => publishPermission) : list,
    myHead: (await personOf(db, caller.shopId)).head,
  }
}

/** A team as a member comes in; from then on nothing there is new to them. */
export async function homeOf(db: Db, caller: Caller, teamId: string): Promise<TeamHome> {
  const mine = await memberOf(db, caller, teamId)
  const { name: teamName, head, notice, publishRule, inviteRule } = await teamOf(db, teamId)
  const isMine = and(eq(chatMember.chatId, teamId), eq(chatMember.userId, mine.userId))
  await db.update(chatMember).set({ visitTime: now() }).where(isMine)
  return {
    teamId,
    teamName,
    head,
    notice,
    role: mine.role,
    userId: mine.userId,
    userName: mine.noteName || (await personOf(db, mine.userId)).name,
    publishPermission: Number(allowed(publishRule, mine, mine.mayPublish)),
    invitationPermission: Number(allowed(inviteRule, mine, mine.mayInvite)),
    peopleNum: await db.$count(chatMember, eq(chatMember.chatId, teamId)),
    list: await syncersIn(db, teamId),
  }
}

seeds('teams', ['album', 'chat'], () => import('./demo'))

onErase('teams', { owns: [teamPost, teamLike, teamComment] })
