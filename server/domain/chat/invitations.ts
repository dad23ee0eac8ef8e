import { and, eq } from 'drizzle-orm'
import type { Shared } from '@contract/families/shareApi'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import { chatMember, team } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { allowed, takeIn } from './members'

/** A group chat or a team. */
const groupWith = async (db: Db, id: string) => {
  const [row] = await db.select().from(team).where(eq(team.id, id))
  return row
}

/** What an invitation tells of its group. */
export async function groupShared(db: Db, viewer: Caller, id: string): Promise<Shared | null> {
  const group = await groupWith(db, id)
  if (!group) return null
  const { ownerId, name, head } = group
  const mine = and(eq(chatMember.chatId, id), eq(chatMember.userId, viewer.userId))
  const members = await db.$count(chatMember, eq(chatMember.chatId, id))
  const joined = (await db.$count(chatMember, mine)) > 0
  return { ownerId, name, head, goods: [], members, joined }
}

/** By an invitation of a member who may add others, and still does. */
export async function joinInvited(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  invitedBy: string,
) {
  const { db, caller } = context
  const { inviteRule } = found(await groupWith(db, teamId), '该群聊已解散')
  const [host] = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, teamId), eq(chatMember.userId, invitedBy)))
  if (!host || !allowed(inviteRule, host, host.mayInvite)) refuse('该邀请已失效，请联系群主')
  await takeIn(context, teamId, [caller.userId])
}
