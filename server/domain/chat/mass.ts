import { and, desc, eq, inArray, or, sql } from 'drizzle-orm'
import type { MassMessageRecord } from '@contract/families/chatApi'
import { messageTypes } from '@contract/rules/chat'
import { now } from '../../clock'
import type { Caller, Context } from '../../context'
import { bare, bareList } from '../../db/columns'
import { readRows, type Db } from '../../db/connection'
import { idsOf, type PageWish } from '../../db/lists'
import { account, chat, chatMember, massMessage, message } from '../../db/schema'
import { newId } from '../../ids'
import { sendPush } from '../../push/push'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { isStaffOf } from '../people/belonging'
import { fansAmong } from './members'
import { frameOf, messageAt } from './messages'
import { passOn } from './passing'
import { pairOf } from './who'

/** The most conversations that are held at once. */
const atOnce = 500

/** The talks of somebody with many others, begun where there is none. */
async function talksWith(db: Db, one: string, others: string[]) {
  const talks = others.map((other) => ({
    id: newId(),
    kind: 'private' as const,
    pair: pairOf(one, other),
  }))
  const made = await db.insert(chat).values(talks).onConflictDoNothing().returning()
  const members = made.flatMap(({ id, pair }) =>
    pair!.split(':').map((userId) => ({ chatId: id, userId, joinTime: now() })),
  )
  if (members.length) await db.insert(chatMember).values(members)
  const rows = await db
    .select({ id: chat.id })
    .from(chat)
    .where(
      inArray(
        chat.pair,
        others.map((other) => pairOf(one, other)),
      ),
    )
  return rows.map(({ id }) => id)
}

interface Part {
  number: number
  key: string
  type: number
  body: string
}

interface Sent {
  id: string
  last: number
  members: number
}

/** Stores the parts of a message at the end of each of these talks, and answers where each ends now. */
function storeInTalks(db: Db, senderId: string, parts: Part[], time: Date, talks: string[]) {
  const count = sql`${parts.length}::int`
  const sentAt = sql`${time.toISOString()}::timestamptz`
  const isSender = eq(chatMember.userId, senderId)
  // Held in the order of their ids, so that two who write to the same people never wait for each other.
  const held = sql`
    select ${chat.id} from ${chat} where ${inArray(chat.id, talks)} order by ${chat.id} for update`
  const lengthened = sql`
    update ${chat} set ${bare(chat.lastPlace)} = ${chat.lastPlace} + ${count} from talk
    where ${chat.id} = talk.id returning ${chat.id}, ${chat.lastPlace} as last, ${chat.members}`
  // The other's earlier messages stay unread.
  const marked = sql`
    update ${chatMember} set
      ${bare(chatMember.readPlace)} =
        ${chatMember.readPlace} + case when ${isSender} then ${count} else 0 end,
      ${bare(chatMember.lastPlace)} = next.last,
      ${bare(chatMember.lastTime)} =
        case when ${isSender} and ${chatMember.lastTime} is null then null else ${sentAt} end,
      ${bare(chatMember.massTime)} = case when ${isSender} then ${sentAt} else ${chatMember.massTime} end
    from next where ${chatMember.chatId} = next.id`
  const columns = [
    message.chatId,
    message.place,
    message.senderId,
    message.key,
    message.type,
    message.body,
    message.time,
  ]
  const stored = sql`
    insert into ${message} (${bareList(...columns)})
    select next.id, next.last - ${count} + part.number, ${senderId}, part.key, part.type, part.body, ${sentAt}
    from next, json_to_recordset(${JSON.stringify(parts)}::json)
      part(number int, key text, type smallint, body text)`
  return readRows<Sent>(
    db,
    sql`with talk as (${held}), next as (${lengthened}), marked as (${marked}), stored as (${stored})
      select * from next`,
  )
}

/** The company of staff, and all who work there: they would take what is said in its name for a word of its head. */
async function colleaguesOf(db: Db, { userId, shopId }: Caller) {
  if (userId === shopId) return []
  const isColleague = or(eq(account.id, shopId), isStaffOf(shopId))
  return idsOf(await db.select({ id: account.id }).from(account).where(isColleague))
}

/**
 * Sends a text with pictures to many fans, each in the talk of the two. The sender finds these talks in a
 * list of their own, and an answer in the ordinary one.
 */
export async function sendToMany(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  { text, images, userIds }: { text: string; images: string[]; userIds: string[] },
) {
  const { db, caller, later } = context
  const senderId = caller.shopId
  const bodies = images.map((body) => ({ type: messageTypes.picture as number, body }))
  if (text.trim()) bodies.unshift({ type: messageTypes.text, body: text })
  if (!bodies.length) refuse('请输入群发内容或图片')
  const colleagues = await colleaguesOf(db, caller)
  const others = userIds.filter((userId) => !colleagues.includes(userId))
  const fans = await fansAmong(db, caller, [...new Set(others)])
  if (!fans.length) refuse('请选择信息接受人')

  const id = newId()
  const time = now()
  await db.insert(massMessage).values({ id, userId: caller.userId, message: text, images, time })
  const parts = bodies.map((one, n) => ({ ...one, number: n + 1, key: `${id}-${n + 1}` }))
  const [sender] = await db
    .select({ sender: account.id, name: account.name, head: account.head })
    .from(account)
    .where(eq(account.id, senderId))
  for (let done = 0; done < fans.length; done += atOnce) {
    const talks = await talksWith(db, senderId, fans.slice(done, done + atOnce))
    const rows = await storeInTalks(db, senderId, parts, time, talks)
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
  return rows.map((row) => ({
    historyId: row.id,
    message: row.message,
    imageList: row.images,
    time: +row.time,
  }))
}

/** Only the record goes; what was sent stays in its talks. */
export const forgetMassMessages = (db: Db, { userId }: Caller, ids: string[]) =>
  db.delete(massMessage).where(and(eq(massMessage.userId, userId), inArray(massMessage.id, ids)))

onErase('mass messages', { owns: [massMessage] })
