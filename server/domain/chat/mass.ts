import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import type { MassMessageRecord } from '@contract/families/chatApi'
import { messageTypes } from '@contract/rules/chat'
import { now } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, chat, chatMember, massMessage } from '../../db/schema'
import { newId } from '../../ids'
import { sendPush } from '../../push/push'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { fansAmong } from './members'
import { frameOf, messageAt } from './messages'
import { passOn } from './passing'

/** So many conversations are held at once. */
const atOnce = 500

/** The talks of one person with many, begun where there is none. */
async function talksWith(db: Db, one: string, others: string[]) {
  const pairOf = (other: string) => [one, other].sort().join(':')
  const talks = others.map((other) => ({
    id: newId(),
    kind: 'private' as const,
    pair: pairOf(other),
  }))
  const made = await db.insert(chat).values(talks).onConflictDoNothing().returning()
  const members = made.flatMap(({ id, pair }) =>
    pair!.split(':').map((userId) => ({ chatId: id, userId, joinTime: now() })),
  )
  if (members.length) await db.insert(chatMember).values(members)
  const rows = await db
    .select({ id: chat.id })
    .from(chat)
    .where(inArray(chat.pair, others.map(pairOf)))
  return rows.map(({ id }) => id)
}

interface Sent {
  id: string
  last: number
  members: number
}

/**
 * One text with pictures to many fans, each in the talk of the two. The sender finds these talks in a
 * list of their own, and an answer in the ordinary one.
 */
export async function sendToMany(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  { text, images, userIds }: { text: string; images: string[]; userIds: string[] },
) {
  const { db, caller, later } = context
  const senderId = caller.shopId
  const bodies = [
    ...(text.trim() ? [{ type: messageTypes.text as number, body: text }] : []),
    ...images.map((body) => ({ type: messageTypes.picture as number, body })),
  ]
  if (!bodies.length) refuse('请输入群发内容或图片')
  const fans = await fansAmong(db, caller, [...new Set(userIds)])
  if (!fans.length) refuse('请选择信息接受人')

  const id = newId()
  const time = now()
  const record = { id, userId: caller.userId, message: text, images, time }
  await db.insert(massMessage).values(record)
  const parts = bodies.map((one, n) => ({ ...one, number: n + 1, key: `${id}-${n + 1}` }))
  const [sender] = await db
    .select({ sender: account.id, name: account.name, head: account.head })
    .from(account)
    .where(eq(account.id, senderId))
  for (let done = 0; done < fans.length; done += atOnce) {
    const talks = await talksWith(db, senderId, fans.slice(done, done + atOnce))
    // In the order of their ids, so that two who write to the same people never wait for each other.
    const rows = await readRows<Sent>(
      db,
      sql`
      with talk as (select id from chat where ${inArray(chat.id, talks)} order by id for update),
      next as (
        update chat c set last_place = c.last_place + ${parts.length}::int from talk
        where c.id = talk.id returning c.id, c.last_place as last, c.members
      ), side as (
        update chat_member m set
          -- What the other has said before stays unread.
          read_place = case when m.user_id = ${senderId} then m.read_place + ${parts.length}::int else m.read_place end,
          last_place = next.last,
          last_time = case when m.user_id = ${senderId} and m.last_time is null then null
            else ${time.toISOString()}::timestamptz end,
          mass_time = case when m.user_id = ${senderId} then ${time.toISOString()}::timestamptz
            else m.mass_time end
        from next where m.chat_id = next.id
      ), stored as (
        insert into message (chat_id, place, sender_id, key, type, body, time)
        select next.id, next.last - ${parts.length}::int + part.number, ${senderId}, part.key, part.type,
          part.body, ${time.toISOString()}::timestamptz
        from next, json_to_recordset(${JSON.stringify(parts)}::json)
          part(number int, key text, type smallint, body text)
      )
      select * from next`,
    )
    const lines = rows.flatMap(({ id: chatId, last, members }) =>
      parts.map(({ number, key, type, body }) => {
        const place = Number(last) - parts.length + number
        const row = messageAt(place, { key, type, body }, time, sender)
        return { chatId, members, place, frame: frameOf(chatId, 'private', row) }
      }),
    )
    later(() => Promise.all(lines.map(passOn)))
  }
  const open = `/pages/chat/groupchat?id=${senderId}`
  await sendPush(db, fans, { title: sender!.name, text: text || '[图片]', open })
}

export async function massMessagesOf(
  db: Db,
  { userId }: Caller,
  { limit = 10, offset = 1 }: PageWish,
): Promise<MassMessageRecord[]> {
  const rows = await db
    .select()
    .from(massMessage)
    .where(eq(massMessage.userId, userId))
    .orderBy(desc(massMessage.time), desc(massMessage.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ id: historyId, message, images: imageList, time }) => ({
    historyId,
    message,
    imageList,
    time: +time,
  }))
}

/** Only the record goes; what was sent stays in its talks. */
export const forgetMassMessages = (db: Db, { userId }: Caller, ids: string[]) =>
  db.delete(massMessage).where(and(eq(massMessage.userId, userId), inArray(massMessage.id, ids)))

onErase('mass messages', { owns: [massMessage] })
