import { and, eq, sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { groupRoleOf, groupRoles, keepsGroup } from '@contract/rules/group'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, chat, chatMember, relation, staffMember, team } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { isStaffOf } from '../people/belonging'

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

/** Refuses somebody whom the owner of a group, or of a shop, has barred: they reach nobody there. */
export async function refuseBarred(db: Db, ownerId: string, caller: Caller) {
  const ids = identities(caller).map((id) => sql`${id}`)
  const [row] = await db
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.id, ownerId), bars(sql`${ownerId}`, ids)))
  if (row) refuse('对方未接收您的申请')
}

/** The talk of a company with one of its own people, which is for these two alone, also once they have left. */
export const isInner = sql<boolean>`exists (
  select from ${chat} join ${account} on ${account.id} = any(string_to_array(${chat.pair}, ':'))
  where ${chat.id} = ${chatMember.chatId} and (${isStaffOf(chatMember.userId)} or exists (
    select from ${staffMember}
    where ${staffMember.companyId} = ${chatMember.userId} and ${staffMember.userId} = ${account.id})))`

/** The members as whom somebody speaks: themselves, and for staff their company too. */
export const isSeatOf = (userId: unknown, shopId: unknown) => sql<boolean>`(
  ${chatMember.userId} in (${userId}, ${shopId}) and (${chatMember.userId} = ${userId} or not ${isInner}))`

/** Whoever is in a conversation in both ways speaks there with the higher role, or else as themselves. */
export const highestFirst = (userId: unknown) =>
  sql`${chatMember.role} desc, ${chatMember.userId} = ${userId} desc`

/** As whom the caller is in a conversation; nothing for others. */
export async function membershipOf(
  db: Db,
  { userId, shopId }: Caller,
  chatId: string,
): Promise<Member | undefined> {
  const [row] = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, chatId), isSeatOf(userId, shopId)))
    .orderBy(highestFirst(userId))
    .limit(1)
  return row
}

/** The same, and others are refused. */
export const memberOf = async (db: Db, caller: Caller, chatId: string) =>
  found(await membershipOf(db, caller, chatId), '您不在该聊天中')

/** As whom the caller is in each group and team, to select from. */
export const seat = alias(chatMember, 'seat')
export const seatsOf = (userId: unknown, shopId: unknown): SQL => sql`(
  select distinct on (${chatMember.chatId}) * from ${chatMember}
  where ${isSeatOf(userId, shopId)} and ${chatMember.lastTime} is null
  order by ${chatMember.chatId}, ${highestFirst(userId)}
) seat`

/** The two of a talk, in the one order by which it is found. */
export const pairOf = (one: string, other: string) => [one, other].sort().join(':')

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
