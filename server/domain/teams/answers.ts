import { and, asc, eq, sql } from 'drizzle-orm'
import type { AllocationComment } from '@contract/families/demandGoodsOrderApi'
import { now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import { account, allocationComment, chatMember } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { identities, memberOf } from '../chat/who'
import { moveOrder, orderFor } from './allocation'

/** The answers to a post, the oldest first, each with the replies below it. */
export async function answersTo(
  db: Db,
  caller: Caller,
  orderId: string,
): Promise<AllocationComment[]> {
  await orderFor(db, caller, orderId)
  const rows = await db
    .select({ comment: allocationComment, name: account.name, head: account.head })
    .from(allocationComment)
    .innerJoin(account, eq(account.id, allocationComment.userId))
    .where(eq(allocationComment.orderId, orderId))
    .orderBy(asc(sql`${allocationComment.id}::bigint`))
  const all = rows.map(({ comment: { id, userId, content, createTime, threadId }, ...who }) => ({
    id,
    userId,
    ...who,
    content,
    createTime: timeText(createTime),
    demandGoodsOrderId: orderId,
    sourceCommentId: threadId,
  }))
  const isFirst = (one: (typeof all)[0]) => one.id === one.sourceCommentId
  return all.filter(isFirst).map((first) => ({
    ...first,
    list: all.filter((one) => one.sourceCommentId === first.id && one.id !== first.id),
  }))
}

/** The people to whom a post can be given: they answered it and are still in the team. */
export async function answerersOf(db: Db, caller: Caller, orderId: string) {
  const { teamId } = await orderFor(db, caller, orderId)
  return db
    .selectDistinct({ userId: account.id, name: account.name, head: account.head })
    .from(allocationComment)
    .innerJoin(account, eq(account.id, allocationComment.userId))
    .innerJoin(
      chatMember,
      and(eq(chatMember.chatId, teamId), eq(chatMember.userId, allocationComment.userId)),
    )
    .where(
      and(
        eq(allocationComment.orderId, orderId),
        sql`${allocationComment.threadId} = ${allocationComment.id}`,
      ),
    )
    .orderBy(asc(account.id))
}

export async function answerOrder(db: Db, caller: Caller, orderId: string, content: string) {
  const { teamId, publisherId } = await orderFor(db, caller, orderId)
  const { userId } = await memberOf(db, caller, teamId)
  if (userId === publisherId) refuse('这是您自己发布的信息')
  const id = newId()
  const said = { id, threadId: id, orderId, userId, content }
  await db.insert(allocationComment).values({ ...said, createTime: now() })
}

/** Replies to a comment; the reply stands below it, or beside it when that one is a reply too. */
export async function replyTo(
  db: Db,
  caller: Caller,
  { orderId, answers, content }: Record<'orderId' | 'answers' | 'content', string>,
) {
  const { teamId, publisherId } = await orderFor(db, caller, orderId)
  const { userId } = await memberOf(db, caller, teamId)
  const [row] = await db
    .select()
    .from(allocationComment)
    .where(and(eq(allocationComment.id, answers), eq(allocationComment.orderId, orderId)))
  const target = found(row, '该留言已被删除')
  if (userId === publisherId && userId === target.userId) refuse('不能回复自己的留言')
  const said = { id: newId(), threadId: target.threadId, orderId, userId, content }
  await db.insert(allocationComment).values({ ...said, createTime: now() })
}

/** Gives a post to one of those who answered it. */
export async function assignOrder(
  context: Pick<Context, 'db' | 'caller'>,
  orderId: string,
  takerId: string,
) {
  const { db, caller } = context
  const order = await orderFor(db, caller, orderId, true)
  const answerers = await answerersOf(db, caller, orderId)
  const isPublisher = identities(caller).includes(order.publisherId)
  if (isPublisher && !answerers.some(({ userId }) => userId === takerId))
    refuse('只能指派给留言的成员')
  // Asked again, since the answer was lost.
  if (isPublisher && order.state === 'taken' && order.takerId === takerId) return
  await moveOrder(context, order, 'assign', { takerId, takenTime: now() })
}
