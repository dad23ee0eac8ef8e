import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, chatMember, team } from '../../db/schema'
import { found } from '../../refusal'

export type Member = typeof chatMember.$inferSelect

/** Staff may be in a conversation themselves, or as their company. */
export const identities = ({ userId, shopId }: Pick<Caller, 'userId' | 'shopId'>) => [
  ...new Set([userId, shopId]),
]

/** As whom the caller is in a conversation; refuses whoever isn't in it. */
export async function memberOf(db: Db, caller: Caller, chatId: string): Promise<Member> {
  const [row] = await db
    .select()
    .from(chatMember)
    .where(and(eq(chatMember.chatId, chatId), inArray(chatMember.userId, identities(caller))))
    .orderBy(desc(eq(chatMember.userId, caller.userId)))
    .limit(1)
  return found(row, '您不在该聊天中')
}

/**
 * As whom somebody is in each of their groups and teams, `m`: themselves, or else their company.
 * `userId` and `shopId` are those of the caller.
 */
export const ownPlaces = (userId: unknown, shopId: unknown) => sql`(
  select distinct on (chat_id) * from chat_member
  where user_id in (${userId}, ${shopId}) and last_time is null
  order by chat_id, user_id = ${userId} desc
) m`

export async function teamOf(db: Db, id: string) {
  const [row] = await db.select().from(team).where(eq(team.id, id))
  return found(row, '该群聊已解散')
}

/** The name inside a group, or else the account's. */
export const shownName = sql<string>`coalesce(nullif(${chatMember.noteName}, ''), ${account.name}, '')`
