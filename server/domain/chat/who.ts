import { and, desc, eq, inArray, sql, type SQLWrapper } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { groupRoleOf, groupRoles, keepsGroup } from '@contract/rules/group'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, chatMember, relation, team } from '../../db/schema'
import { found } from '../../refusal'

export type Member = typeof chatMember.$inferSelect
type Ranked = Pick<Member, 'role'>

export const isOwner = ({ role }: Ranked) => role === groupRoles.owner
export const isKeeper = ({ role }: Ranked) => keepsGroup[groupRoleOf(role)]

/** Staff may be in a conversation themselves, or as their company. */
export const identities = ({ userId, shopId }: Pick<Caller, 'userId' | 'shopId'>) => [
  ...new Set([userId, shopId]),
]

/** Somebody has put one of these people on the blacklist. */
export const bars = (ownerId: SQLWrapper, userIds: SQLWrapper[]) => sql`exists (
  select from ${relation} where ${relation.ownerId} = ${ownerId} and ${relation.black}
    and ${relation.userId} in (${sql.join(userIds, sql`, `)}))`

/** The caller's membership in a conversation; nothing for others. */
export async function membershipOf(
  db: Db,
  caller: Caller,
  chatId: string,
): Promise<Member | undefined> {
  const [row] = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, chatId), inArray(chatMember.userId, identities(caller))))
    .orderBy(desc(eq(chatMember.userId, caller.userId)))
    .limit(1)
  return row
}

/** The caller's membership in a conversation; others are refused. */
export const memberOf = async (db: Db, caller: Caller, chatId: string) =>
  found(await membershipOf(db, caller, chatId), '您不在该聊天中')

/** The caller's membership in a group or a team: their own, or else that of their company. */
export const seat = alias(chatMember, 'seat')
/** All seats of the caller, to select from. */
export const seatsOf = (userId: unknown, shopId: unknown) => sql`(
  select distinct on (${chatMember.chatId}) * from ${chatMember}
  where ${chatMember.userId} in (${userId}, ${shopId}) and ${chatMember.lastTime} is null
  order by ${chatMember.chatId}, ${chatMember.userId} = ${userId} desc
) seat`

export async function faceOf(db: Db, id: string) {
  const { name, head } = account
  const [face] = await db.select({ name, head }).from(account).where(eq(account.id, id))
  return found(face, '账号不存在')
}

export async function teamOf(db: Db, id: string) {
  const [row] = await db.select().from(team).where(eq(team.id, id))
  return found(row, '该群聊已解散')
}

/** A member's name inside the group, or else the account's. */
export const shownName = sql<string>`coalesce(nullif(${chatMember.noteName}, ''), ${account.name}, '')`
