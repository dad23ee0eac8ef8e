import { randomBytes } from 'node:crypto'
import { and, eq, inArray, isNotNull, notExists } from 'drizzle-orm'
import type { Shared } from '@contract/families/shareApi'
import { invitationEnded } from '@contract/rules/shareLinks'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import { chatMember, groupRemoval, staffMember, team } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { allowed, oneByOne, takeIn } from './members'
import { identities, memberOf, membershipOf, refuseBarred, teamOf } from './who'

/** A group chat or a team. */
const groupWith = async (db: Db, id: string) => {
  const [row] = await db.select().from(team).where(eq(team.id, id))
  return row
}

/** The key of the caller's own invitations into a group. */
export async function invitationTo(db: Db, caller: Caller, teamId: string) {
  await oneByOne(db, teamId)
  const mine = await memberOf(db, caller, teamId)
  const { inviteRule } = await teamOf(db, teamId)
  if (!allowed(inviteRule, mine, mine.mayInvite)) refuse('您没有权限添加成员')
  if (mine.inviteKey) return mine.inviteKey
  const inviteKey = randomBytes(12).toString('hex')
  await db
    .update(chatMember)
    .set({ inviteKey })
    .where(and(eq(chatMember.chatId, teamId), eq(chatMember.userId, mine.userId)))
  return inviteKey
}

/** Ends the invitations of members who may invite nobody any more, also for the time when they may again. */
export async function endInvitations(db: Db, teamId: string) {
  await oneByOne(db, teamId)
  const { inviteRule } = await teamOf(db, teamId)
  const inviting = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, teamId), isNotNull(chatMember.inviteKey)))
  const ended = inviting.filter((one) => !allowed(inviteRule, one, one.mayInvite))
  const theirs = inArray(
    chatMember.userId,
    ended.map(({ userId }) => userId),
  )
  await db
    .update(chatMember)
    .set({ inviteKey: null })
    .where(and(eq(chatMember.chatId, teamId), theirs))
}

/** The company whose seat this is was left by the caller. */
const leftBy = (db: Db, { userId }: Caller) =>
  db
    .select()
    .from(staffMember)
    .where(
      and(
        eq(staffMember.companyId, chatMember.userId),
        eq(staffMember.userId, userId),
        eq(staffMember.state, 'left'),
      ),
    )

/**
 * Checks a member's key, which lets in everybody but those who were removed; a company's also those who
 * have left it.
 */
async function letsIn(db: Db, caller: Caller, teamId: string, key: string) {
  const hosts = and(
    eq(chatMember.chatId, teamId),
    eq(chatMember.inviteKey, key),
    notExists(leftBy(db, caller)),
  )
  const removals = and(
    eq(groupRemoval.chatId, teamId),
    inArray(groupRemoval.userId, identities(caller)),
  )
  return (await db.$count(chatMember, hosts)) > 0 && !(await db.$count(groupRemoval, removals))
}

/** The group of an invitation, as its guest sees it. */
export async function groupShared(
  db: Db,
  viewer: Caller,
  id: string,
  key: string,
): Promise<Shared | null> {
  const group = await groupWith(db, id)
  if (!group) return null
  const { name, head } = group
  const members = await db.$count(chatMember, eq(chatMember.chatId, id))
  const joined = !!(await membershipOf(db, viewer, id))
  const invited = await letsIn(db, viewer, id, key)
  return { ownerId: '', name, head, goods: [], members, joined, invited }
}

export async function joinInvited(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  key: string,
) {
  const { db, caller } = context
  const { ownerId } = found(await groupWith(db, teamId), '该群聊已解散')
  await refuseBarred(db, ownerId, caller)
  await oneByOne(db, teamId)
  if (await membershipOf(db, caller, teamId)) return
  if (!(await letsIn(db, caller, teamId, key))) refuse(invitationEnded)
  await takeIn(context, teamId, [caller.userId])
}
