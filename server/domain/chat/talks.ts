import { eq } from 'drizzle-orm'
import type { ChatObject } from '@contract/families/chatApi'
import { now } from '../../clock'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { chat, chatMember } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { readAccount } from '../accounts/accounts'
import { settle } from '../people/groups'
import { messagesOf } from './messages'
import { faceOf, memberOf, pairOf } from './who'

/** The one conversation of two people, begun when there is none. */
export async function talkOf(db: Db, one: string, other: string): Promise<string> {
  const pair = pairOf(one, other)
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

/** As whom the caller sells to somebody: among colleagues everybody speaks for themselves. */
async function sellerTo(db: Db, { userId, shopId }: Caller, otherId: string) {
  const other = personOf(await readAccount(db, otherId))
  return other.shopId === shopId ? userId : shopId
}

/** The conversation with somebody; `asShop` the one that they have with the shop for which the caller sells. */
async function talkWith(db: Db, caller: Caller, otherId: string, asShop: boolean) {
  const seller = await sellerTo(db, caller, otherId)
  const speaker = asShop ? seller : caller.userId
  if (otherId === speaker) refuse('不能和自己聊天')
  return talkOf(db, speaker, otherId)
}

interface TalkWish {
  chatObjectId?: string
  needContactId?: string
  asShop?: boolean
}

/** Opens the conversation that is named, or that with somebody. */
export async function openTalk(db: Db, caller: Caller, wish: TalkWish): Promise<ChatObject> {
  const { needContactId = '', asShop = false } = wish
  const chatObjectId = wish.chatObjectId ?? (await talkWith(db, caller, needContactId, asShop))
  const { userId } = await memberOf(db, caller, chatObjectId)
  const mine = await faceOf(db, userId)
  const [room] = await db.select({ pair: chat.pair }).from(chat).where(eq(chat.id, chatObjectId))
  const otherId = found(
    room?.pair?.split(':').find((id) => id !== userId),
    '该聊天不存在',
  )
  const other = await faceOf(db, otherId)
  return {
    chatObjectId,
    needContactUserId: otherId,
    needContactName: other.name,
    needContactHead: other.head,
    userId,
    userName: mine.name,
    userHead: mine.head,
    list: await messagesOf(db, chatObjectId),
  }
}

/**
 * Puts somebody on the blacklist. Where staff talk with them for their company, they stand on its list too,
 * and its head can take them off.
 */
export async function bar(db: Db, caller: Caller, otherId: string) {
  await settle(db, caller.userId, otherId, { black: true })
  const seller = await sellerTo(db, caller, otherId)
  if (await db.$count(chat, eq(chat.pair, pairOf(seller, otherId))))
    await settle(db, seller, otherId, { black: true })
}
