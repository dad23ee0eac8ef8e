import { eq } from 'drizzle-orm'
import type { ChatObject } from '@contract/families/chatApi'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { chat, chatMember } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { messagesOf } from './messages'
import { faceOf } from './who'

/** The one conversation of two people, begun when there is none. */
export async function talkOf(db: Db, one: string, other: string): Promise<string> {
  const pair = [one, other].sort().join(':')
  const [before] = await db.select({ id: chat.id }).from(chat).where(eq(chat.pair, pair))
  if (before) return before.id
  const id = newId()
  const [made] = await db
    .insert(chat)
    .values({ id, kind: 'private', pair })
    .onConflictDoNothing()
    .returning({ id: chat.id })
  // Both opened it in the same moment: the other's is there by now.
  if (!made) return talkOf(db, one, other)
  await db
    .insert(chatMember)
    .values([one, other].map((userId) => ({ chatId: id, userId, joinTime: now() })))
  return id
}

/** Staff talk to customers as their company, which is one side of the conversation. */
export async function openTalk(db: Db, caller: Caller, otherId: string): Promise<ChatObject> {
  if (otherId === caller.shopId || otherId === caller.userId) refuse('不能和自己聊天')
  const other = await faceOf(db, otherId)
  const mine = await faceOf(db, caller.shopId)
  const chatObjectId = await talkOf(db, caller.shopId, otherId)
  return {
    chatObjectId,
    needContactUserId: otherId,
    needContactName: other.name,
    needContactHead: other.head,
    userId: caller.shopId,
    userName: mine.name,
    userHead: mine.head,
    list: await messagesOf(db, chatObjectId),
  }
}
