import { and, eq, inArray, lte, ne, sql } from 'drizzle-orm'
import type { teamAdministration, TeamDetail } from '@contract/families/teamApi'
import type { Received } from '@contract/fields'
import { refusalOf } from '@contract/rules/account'
import { groupRoles, groupRules, type GroupRoleCode } from '@contract/rules/group'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import {
  allocation,
  chat,
  chatMember,
  groupRemoval,
  staffMember,
  team,
  teamPost,
} from '../../db/schema'
import { afterCommit } from '../../db/transaction'
import { notify } from '../../notices'
import { refuse } from '../../refusal'
import { lockedPerson } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { endInvitations } from './invitations'
import {
  changeColleague,
  closeLeftPosts,
  mayRemove,
  oneByOne,
  sendOut,
  takePostsAlong,
  tellChange,
  wordFor,
} from './members'
import { faceOf, isKeeper, isOwner, memberOf, membershipOf, teamOf, type Member } from './who'

const notAllowed = '您没有权限进行此操作'

async function roomOf(db: Db, id: string) {
  const [row] = await db.select().from(chat).where(eq(chat.id, id))
  return row!
}

const rowOf = ({ chatId, userId }: Member) =>
  and(eq(chatMember.chatId, chatId), eq(chatMember.userId, userId))

async function ownerOf(db: Db, caller: Caller, teamId: string) {
  const mine = await memberOf(db, caller, teamId)
  if (!isOwner(mine)) refuse(notAllowed)
  return mine
}

/** A group as its settings show it to one of its members. */
export async function groupSettingsOf(db: Db, caller: Caller, teamId: string): Promise<TeamDetail> {
  const mine = await memberOf(db, caller, teamId)
  const group = await teamOf(db, teamId)
  const { muted } = await roomOf(db, teamId)
  const noteName = mine.noteName || (await faceOf(db, mine.userId)).name
  return {
    teamName: group.name,
    head: group.head,
    description: group.description,
    notice: group.notice,
    noteName,
    userId: mine.userId,
    userName: noteName,
    top: mine.pinned,
    isSync: Number(mine.synced),
    publishPermission: group.publishRule,
    invitationPermission: group.inviteRule,
    identity: mine.role,
    gag: !muted,
  }
}

type Change = Omit<Received<(typeof teamAdministration.updateTeam)['fields']>, 'userId' | 'teamId'>

/** A group chat is kept by its assistants too, a team by its captain alone. */
export async function changeGroup(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  change: Change,
) {
  const { db, caller } = context
  const mine = await memberOf(db, caller, teamId)
  const { kind } = await roomOf(db, teamId)
  if (!(kind === 'team' ? isOwner(mine) : isKeeper(mine))) refuse(notAllowed)
  const { teamName, description, notice, memberUserIds } = change
  const { publishPermission: publishRule, invitationPermission: inviteRule } = change
  if (teamName !== undefined && !teamName.trim()) refuse('请输入名称')
  const group = { name: teamName?.trim(), description, notice, publishRule, inviteRule }
  if (Object.values(group).some((value) => value !== undefined))
    await db.update(team).set(group).where(eq(team.id, teamId))
  if (memberUserIds) {
    const listed = sql`${inArray(chatMember.userId, memberUserIds)}`
    await db
      .update(chatMember)
      .set(publishRule === groupRules.listed ? { mayPublish: listed } : { mayInvite: listed })
      .where(eq(chatMember.chatId, teamId))
  }
  await endInvitations(db, teamId)
  await tellChange(context, teamId)
}

export async function changeRole(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  userId: string,
  role: Exclude<GroupRoleCode, typeof groupRoles.owner>,
) {
  const { db, caller } = context
  await ownerOf(db, caller, teamId)
  const member = and(eq(chatMember.chatId, teamId), eq(chatMember.userId, userId))
  await db
    .update(chatMember)
    .set({ role })
    .where(and(member, ne(chatMember.role, groupRoles.owner)))
  await endInvitations(db, teamId)
  await tellChange(context, teamId)
}

/** Lets nobody but the owner and the assistants speak, or all again. */
export async function muteAll(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  muted: boolean,
) {
  const { db, caller } = context
  await ownerOf(db, caller, teamId)
  await db.update(chat).set({ muted }).where(eq(chat.id, teamId))
  await tellChange(context, teamId)
}

/** Mutes these members, and nobody else. */
export async function muteMembers(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  userIds: string[],
) {
  const { db, caller } = context
  await ownerOf(db, caller, teamId)
  await db
    .update(chatMember)
    .set({ muted: sql`${inArray(chatMember.userId, userIds)}` })
    .where(and(eq(chatMember.chatId, teamId), ne(chatMember.role, groupRoles.owner)))
  await tellChange(context, teamId)
}

export async function removeMembers(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  userIds: string[],
) {
  const { db, caller } = context
  await oneByOne(db, teamId)
  const mine = await memberOf(db, caller, teamId)
  const members = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, teamId), inArray(chatMember.userId, userIds)))
  if (!members.every((member) => mayRemove(mine, member))) refuse('您没有权限移除该成员')
  await shutOut(
    context,
    teamId,
    members.map(({ userId }) => userId),
  )
}

/** Takes people out of a group, and bars its invitations to them. */
async function shutOut(context: Pick<Context, 'db' | 'later'>, teamId: string, userIds: string[]) {
  if (!userIds.length) return
  const { db } = context
  const removals = userIds.map((userId) => ({ chatId: teamId, userId }))
  await db.insert(groupRemoval).values(removals).onConflictDoNothing()
  const { kind } = await roomOf(db, teamId)
  await sendOut(context, teamId, userIds, `您已被移出${wordFor(kind)}`)
}

/**
 * Takes somebody who leaves a company out of its groups, and what they showed for it out of its teams. The
 * invitations that were made in its name end: they know them.
 */
async function leaveCompanyGroups(db: Db, staffId: string, companyId: string) {
  await db.update(chatMember).set({ inviteKey: null }).where(eq(chatMember.userId, companyId))
  const owned = await db.select().from(team).where(eq(team.ownerId, companyId)).orderBy(team.id)
  for (const { id } of owned) {
    await oneByOne(db, id)
    await shutOut({ db, later: laterIn(db) }, id, [staffId])
  }
  await takePostsAlong(db, eq(teamPost.userId, companyId))
  await changeColleague(db, companyId, staffId)
}

/** An older version left people in the groups of a company that had dismissed them. */
export async function endFormerSeats(db: Db) {
  const seats = await db
    .select({ chatId: chatMember.chatId, userId: chatMember.userId })
    .from(staffMember)
    .innerJoin(chatMember, eq(chatMember.userId, staffMember.userId))
    .innerJoin(team, and(eq(team.id, chatMember.chatId), eq(team.ownerId, staffMember.companyId)))
    // Who came later was let in as anybody else.
    .where(and(eq(staffMember.state, 'left'), lte(chatMember.joinTime, staffMember.leftTime)))
  for (const { chatId, userId } of seats)
    await shutOut({ db, later: laterIn(db) }, chatId, [userId])
}

/**
 * Ends the own stay. Whoever isn't there any more has left: the first reply may have been lost. A company's
 * stay only its head can end.
 */
export async function leaveGroup(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
) {
  const { db, caller } = context
  const [own] = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, teamId), eq(chatMember.userId, caller.userId)))
  if (own && isOwner(own)) refuse('群主不能退出，可以解散群聊')
  if (!own && (await membershipOf(db, caller, teamId)))
    refuse('您以公司身份在该群中，只有公司负责人可以退出')
  if (!own) return
  // Nobody speaks again by leaving and coming back by an invitation.
  if (own.muted)
    await db
      .insert(groupRemoval)
      .values({ chatId: teamId, userId: caller.userId })
      .onConflictDoNothing()
  await sendOut(context, teamId, [caller.userId])
}

/**
 * Ends a group, or finds it ended. Its messages stay in the database, since somebody may have complained
 * of them.
 */
export async function dissolve(context: Pick<Context, 'db' | 'later' | 'caller'>, teamId: string) {
  const { db, caller } = context
  await oneByOne(db, teamId)
  if (!(await db.$count(team, eq(team.id, teamId)))) return
  const mine = await ownerOf(db, caller, teamId)
  // Staff keep their company's groups, and don't end them.
  if (mine.userId !== caller.userId) refuse(notAllowed)
  const members = await db
    .select({ userId: chatMember.userId })
    .from(chatMember)
    .where(and(eq(chatMember.chatId, teamId), ne(chatMember.userId, mine.userId)))
  const others = members.map(({ userId }) => userId)
  const [{ kind }, { name }] = [await roomOf(db, teamId), await teamOf(db, teamId)]
  const reason = `该${wordFor(kind)}已解散`
  await sendOut(context, teamId, others, reason)
  // It leaves the lists of those who haven't opened it, too.
  await notify(db, others, 'news', reason, { message: name })
  await db.delete(chatMember).where(rowOf(mine))
  await closeLeftPosts(db, eq(allocation.teamId, teamId))
  await db.delete(groupRemoval).where(eq(groupRemoval.chatId, teamId))
  await db.delete(team).where(eq(team.id, teamId))
}

/** Changes what a member settles for nobody but themselves. */
export async function changeOwn(
  db: Db,
  caller: Caller,
  teamId: string,
  change: Partial<Pick<Member, 'pinned' | 'synced' | 'noteName'>>,
) {
  const mine = await memberOf(db, caller, teamId)
  // It would fill the album of the head.
  if (change.synced !== undefined && mine.userId !== caller.userId)
    refuse(refusalOf(caller.kind, 'manage'))
  await db.update(chatMember).set(change).where(rowOf(mine))
}

const laterIn = (db: Db) => (work: () => unknown) => void afterCommit(db, async () => work())

// A group goes with its owner, as if they had ended it.
onErase('groups', {
  async close(db, userId) {
    const caller = { ...(await lockedPerson(db, userId)), tokenHash: '' }
    const owned = await db.select().from(team).where(eq(team.ownerId, userId)).orderBy(team.id)
    for (const { id } of owned) await dissolve({ db, caller, later: laterIn(db) }, id)
  },
  ends: { job: leaveCompanyGroups },
})
