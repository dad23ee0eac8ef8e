/*
 * Makes teams, lists those of a caller and answers a team's home page. A team is a chat, a team
 * row and its chat members under one id, so seats, roles and visit times come from the chat
 * tables. The two reads are linked through visitTime: homeOf writes it, and teamsOf counts as
 * unread what others have posted since.
 */
import { and, eq, sql } from 'drizzle-orm'
import type { Team, TeamHome, teams } from '@contract/families/teamApi'
import type { Received } from '@contract/fields'
import { groupRoles, teamLists } from '@contract/rules/group'
import { now } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { containing } from '../../db/lists'
import { chat, chatMember, team, teamComment, teamLike, teamPost } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { onErase } from '../accounts/leaving'
import { ownGroups } from '../chat/groups'
import { allowed } from '../chat/members'
import { faceOf, memberOf, seat, teamOf } from '../chat/who'
import { materialsIn, syncersIn } from './figures'

type Wish = Received<(typeof teams.addTeam)['fields']>

/** A team of sellers, with the caller as its captain. */
export async function makeTeam({ db, caller }: Pick<Context, 'db' | 'caller'>, wish: Wish) {
  // One id serves the chat and the team, which is why memberOf and the counts here can be asked
  // with a team's id.
  const id = newId()
  const createTime = now()
  await db.insert(chat).values({ id, kind: 'team' })
  await db.insert(team).values({
    id,
    ownerId: caller.shopId,
    createTime,
    head: wish.head,
    name: wish.teamName,
    description: wish.description,
    publishRule: wish.publishPermission,
    inviteRule: wish.invitationPermission,
  })
  // The captain needs a seat like anybody else: the list of teams and the number of people are
  // both read from the members.
  await db.insert(chatMember).values({
    chatId: id,
    userId: caller.shopId,
    role: groupRoles.owner,
    joinTime: createTime,
  })
}

/**
 * The names have to match the quoted aliases of the select letter by letter; without the quotes
 * Postgres would fold them to lower case.
 */
interface TeamRow {
  id: string
  name: string
  head: string
  publishRule: number
  inviteRule: number
  role: Team['role']
  pinned: boolean
  synced: boolean
  mayPublish: boolean
  mayInvite: boolean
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
  // Unread are shown posts by others since the last visit, or since joining where there was none.
  // Somebody who joined on day 3 and never came in has one unread of two posts from days 1 and 5.
  const unread = sql`select count(*)::int from ${teamPost}
    where ${teamPost.teamId} = ${seat.chatId} and ${teamPost.shown} and ${teamPost.userId} <> ${seat.userId}
      and ${teamPost.createTime} > coalesce(${seat.visitTime}, ${seat.joinTime})`
  // This is null for a team without posts. Postgres leaves nulls out of greatest, so such a team
  // is sorted by its createTime.
  const latest = sql`select max(${teamPost.createTime}) from ${teamPost}
    where ${teamPost.teamId} = ${team.id}`
  // An empty role switches the filter by role off.
  const rows = await readRows<TeamRow>(
    db,
    sql`
    select ${team.id}, ${team.name}, ${team.head}, ${team.publishRule} as "publishRule",
      ${team.inviteRule} as "inviteRule", ${seat.role}, ${seat.pinned}, ${seat.synced},
      ${seat.mayPublish} as "mayPublish", ${seat.mayInvite} as "mayInvite",
      people.num, people.heads, ${materialsIn(seat.chatId)} as materials, (${unread}) as unread
    from ${ownGroups(caller, 'team')}
    where ${team.name} ilike ${containing(queryKey.trim())}
      and (${role} = '' or ${seat.role} = ${role})
    order by ${seat.pinned} desc, greatest(${team.createTime}, (${latest})) desc`,
  )
  const list = rows.map((row): Team => {
    // The rights leave as 1 or 0, and the filter for open teams below relies on 0 being falsy.
    const may = (rule: number, listed: boolean) => Number(allowed(rule, row, listed))
    return {
      teamId: row.id,
      teamName: row.name,
      head: row.head,
      role: row.role,
      sorted: Number(row.pinned),
      isSync: Number(row.synced),
      publishPermission: may(row.publishRule, row.mayPublish),
      invitationPermission: may(row.inviteRule, row.mayInvite),
      peopleNum: Number(row.num),
      materialsTotal: row.materials,
      readNum: row.unread,
      headList: row.heads ?? [],
    }
  })
  // Whether the caller may publish is worked out above in TypeScript, so open teams are picked
  // from the finished list and not in the query.
  return {
    list:
      type === teamLists.open ? list.filter(({ publishPermission }) => publishPermission) : list,
    myHead: (await faceOf(db, caller.shopId)).head,
  }
}

/** A team as a member comes in; from then on nothing there is new to them. */
export async function homeOf(db: Db, caller: Caller, teamId: string): Promise<TeamHome> {
  // Membership is settled before the visit is written or anything of the team is read.
  const mine = await memberOf(db, caller, teamId)
  const { name: teamName, head, notice, publishRule, inviteRule } = await teamOf(db, teamId)
  const isMine = and(eq(chatMember.chatId, teamId), eq(chatMember.userId, mine.userId))
  // Setting the visit time is what brings the unread number in teamsOf back to 0.
  await db.update(chatMember).set({ visitTime: now() }).where(isMine)
  // A name that the member uses in this team goes before the account's name, which is looked up
  // only if the first is empty.
  return {
    teamId,
    teamName,
    head,
    notice,
    role: mine.role,
    userId: mine.userId,
    userName: mine.noteName || (await faceOf(db, mine.userId)).name,
    publishPermission: Number(allowed(publishRule, mine, mine.mayPublish)),
    invitationPermission: Number(allowed(inviteRule, mine, mine.mayInvite)),
    peopleNum: await db.$count(chatMember, eq(chatMember.chatId, teamId)),
    list: await syncersIn(db, teamId),
  }
}

// The demo is imported inside the function, so it isn't loaded together with this module.
seeds('teams', ['album', 'chat'], () => import('./demo'))

onErase('teams', { owns: [teamPost, teamLike, teamComment] })
