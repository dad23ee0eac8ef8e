import { and, desc, eq, gt, ilike, inArray, lt, notLike, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { ChatMessage } from '@contract/families/chatApi'
import { chatMarkup, chatTypes, messageTypes, type ChatType } from '@contract/rules/chat'
import { frameTypes } from '@contract/rules/frames'
import { now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import { bare, bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { account, chat, chatMember, message } from '../../db/schema'
import { newId } from '../../ids'
import { hasLeft } from '../accounts/leaving'
import { tellClosed } from './closedPhones'
import { passOn } from './passing'
import { bars, highestFirst, isSeatOf, shownName } from './who'

export interface NewMessage {
  chatId: string
  key: string
  type: number
  body: string
  duration?: string
  orderId?: string
}

interface Stored {
  place: number
  members: number
  kind: ChatType
  sender: string
  name: string
  head: string
}

const value = {
  chatId: given('chatId'),
  userId: given('userId'),
  shopId: given('shopId'),
  time: given('time'),
}

const other = alias(chatMember, 'other')

/**
 * Stores a message by one statement, without a transaction around it: a conversation is held for as short
 * as can be. No row is answered when the sender isn't in the conversation or may not speak, nor where the
 * other one has barred them or has gone.
 */
const storeMessage = preparedSql<Stored>(sql`
  with speaker as (
    select * from ${chatMember}
    where ${chatMember.chatId} = ${value.chatId} and ${isSeatOf(value.userId, value.shopId)}
    order by ${highestFirst(value.userId)} limit 1
  ), me as (
    select ${chatMember.userId} as sender, ${shownName} as name, ${account.head}
    from speaker ${chatMember}
    join ${chat} on ${chat.id} = ${chatMember.chatId}
    join ${account} on ${account.id} = ${chatMember.userId}
    where not ${chatMember.muted} and (not ${chat.muted} or ${chatMember.role} <> '0')
      and not (${chat.kind} = 'private' and exists (
        select from ${chatMember} ${other} where ${other.chatId} = ${chat.id}
          and ${other.userId} <> ${chatMember.userId}
          and ${bars(other.userId, [value.userId, chatMember.userId])}))
      and not exists (select from ${account} where ${account.id} = any(string_to_array(${chat.pair}, ':')) and ${hasLeft()})
  ), next as (
    update ${chat} set ${bare(chat.lastPlace)} = ${chat.lastPlace} + 1 from me
    where ${chat.id} = ${value.chatId}
    returning ${chat.lastPlace} as place, ${chat.members}, ${chat.kind}, me.*
  ), marked as (
    update ${chatMember} set
      ${bare(chatMember.readPlace)} =
        case when ${chatMember.userId} = next.sender then next.place else ${chatMember.readPlace} end,
      ${bare(chatMember.lastPlace)} = case next.kind when 'private' then next.place else 0 end,
      ${bare(chatMember.lastTime)} = case next.kind when 'private' then ${value.time}::timestamptz end
    from next
    where ${chatMember.chatId} = ${value.chatId}
      and (next.kind = 'private' or ${chatMember.userId} = next.sender)
  ), stored as (
    insert into ${message} (${bareList(
      message.chatId,
      message.place,
      message.senderId,
      message.key,
      message.type,
      message.body,
      message.duration,
      message.orderId,
      message.time,
    )})
    select ${value.chatId}, place, sender, ${given('key')}, ${given('type')}::smallint, ${given('body')},
      ${given('duration')}, ${given('orderId')}, ${value.time}::timestamptz
    from next
  )
  select * from next`)

type Said = Pick<NewMessage, 'key' | 'type' | 'body' | 'duration' | 'orderId'>

/** A message as phones hold it; the server itself speaks without a sender. */
export const messageAt = (
  place: number,
  { key, type, body, duration = '', orderId = '' }: Said,
  time: Date,
  { sender = '', name = '', head = '' } = {},
): ChatMessage => ({
  id: String(place),
  key,
  sendUserId: sender,
  name,
  head,
  messageType: type,
  message: body,
  duration,
  demandGoodsOrderId: orderId,
  createTime: timeText(time),
})

/** The frame in which a message reaches phones. */
export const frameOf = (chatObjectId: string, kind: ChatType, row: ChatMessage) => {
  const { name: sendUserName, head: sendUserHead, ...rest } = row
  return {
    jsonType: frameTypes.message,
    chatType: chatTypes[kind],
    chatObjectId,
    ...rest,
    sendUserName,
    sendUserHead,
  }
}

/**
 * Stores what a phone sent and passes it on, to that phone too: there it says that the message has
 * arrived. False: the sender may not speak here.
 */
export async function receive(db: Db, caller: Caller, sent: NewMessage): Promise<boolean> {
  const { chatId, key, type, body, duration = '', orderId = '' } = sent
  const time = now()
  const about = { chatId, key, type, body, duration, orderId, time: time.toISOString() }
  const who = { userId: caller.userId, shopId: caller.shopId }
  try {
    const [stored] = await storeMessage(db, { ...about, ...who })
    if (!stored) return false
    const { place, members, kind } = stored
    const row = messageAt(place, sent, time, stored)
    await passOn({ chatId, members, place, frame: frameOf(chatId, kind, row) })
    tellClosed(db, chatId, row)
    return true
  } catch (error) {
    const { code, cause } = error as { code?: string; cause?: { code?: string } }
    // Two statements waited for each other, and this one was ended.
    if ((cause?.code ?? code) === '40P01') return receive(db, caller, sent)
    if ((cause?.code ?? code) !== '23505') throw error
  }
  // The message came again, because the phone never heard that it had arrived.
  const known = await db
    .select({ place: message.place })
    .from(message)
    .where(
      and(
        eq(message.chatId, chatId),
        eq(message.key, key),
        sql`${message.senderId} in (${caller.userId}, ${caller.shopId})`,
      ),
    )
  await announceStored(db, chatId, known[0]!.place)
  return true
}

/** Passes on a message that stands in the database. */
async function announceStored(db: Db, chatId: string, place: number) {
  const frame = await storedFrame(db, chatId, place)
  const [row] = await db.select({ members: chat.members }).from(chat).where(eq(chat.id, chatId))
  if (frame && row) await passOn({ chatId, members: row.members, place, frame })
}

export async function storedFrame(db: Db, chatId: string, place: number) {
  const [row] = await read(db, chatId, eq(message.place, place), 1)
  const [kept] = await db.select({ kind: chat.kind }).from(chat).where(eq(chat.id, chatId))
  return row && kept && frameOf(chatId, kept.kind, row)
}

/** A notice in the conversation that nobody wrote. It is no news to anybody who had read so far. */
export async function say(
  { db, later }: Pick<Context, 'db' | 'later'>,
  chatId: string,
  text: string,
) {
  const [row] = await db
    .update(chat)
    .set({ lastPlace: sql`${chat.lastPlace} + 1` })
    .where(eq(chat.id, chatId))
    .returning({ place: chat.lastPlace, kind: chat.kind, members: chat.members })
  const { place, kind, members } = row!
  await db
    .update(chatMember)
    .set({ readPlace: place })
    .where(and(eq(chatMember.chatId, chatId), eq(chatMember.readPlace, place - 1)))
  const said = { key: newId(), type: messageTypes.notice, body: text }
  const time = now()
  await db.insert(message).values({ chatId, place, senderId: '', ...said, time })
  const shown = messageAt(place, said, time)
  later(() => passOn({ chatId, members, place, frame: frameOf(chatId, kind, shown) }))
}

/** The newest messages that match, the oldest of them first. */
async function read(db: Db, chatId: string, which: SQL | undefined, limit: number, skip = 0) {
  const rows = await db
    .select({ row: message, name: shownName, head: account.head })
    .from(message)
    .leftJoin(account, eq(account.id, message.senderId))
    .leftJoin(
      chatMember,
      and(eq(chatMember.chatId, message.chatId), eq(chatMember.userId, message.senderId)),
    )
    .where(and(eq(message.chatId, chatId), which))
    .orderBy(desc(message.place))
    .limit(limit)
    .offset(skip)
  return rows.reverse().map(({ row, name, head }): ChatMessage => ({
    id: String(row.place),
    key: row.key,
    sendUserId: row.senderId,
    name,
    head: head ?? '',
    messageType: row.type,
    message: row.body,
    duration: row.duration,
    demandGoodsOrderId: row.orderId,
    createTime: timeText(row.time),
  }))
}

/** A text as it is read: nobody finds its markup by a search. */
const typed = sql`regexp_replace(${message.body}, ${chatMarkup}, chr(10), 'g')`

export interface Which {
  before?: number
  after?: number
  text?: string
  senderId?: string
  types?: number[]
  /** False: without hands and dice. */
  thrown?: boolean
  limit?: number
  page?: number
}

/** Messages of a conversation. Whether the caller may read them is asked before. */
export async function messagesOf(db: Db, chatId: string, which: Which = {}) {
  const { before, after, text = '', senderId, types, thrown = true } = which
  const { limit = 30, page = 1 } = which
  const pattern = `%${text.replaceAll(/[\\%_]/g, String.raw`\$&`)}%`
  const wanted = [
    before === undefined ? undefined : lt(message.place, before),
    after === undefined ? undefined : gt(message.place, after),
    senderId ? eq(message.senderId, senderId) : undefined,
    types && inArray(message.type, types),
    thrown ? undefined : notLike(message.body, '%/static/chat/emoji/%'),
    text
      ? and(
          eq(message.type, messageTypes.text),
          ilike(message.body, pattern),
          ilike(typed, pattern),
        )
      : undefined,
  ]
  return read(db, chatId, and(...wanted), limit, (page - 1) * limit)
}
