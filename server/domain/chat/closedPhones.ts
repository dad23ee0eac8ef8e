import { and, eq, gte, lt, ne, sql } from 'drizzle-orm'
import type { ChatMessage } from '@contract/families/chatApi'
import { lineOfMessage } from '@contract/rules/chat'
import type { Db } from '../../db/connection'
import { chat, chatMember, pushSubscription, team } from '../../db/schema'
import { logError } from '../../log'
import { sendPush } from '../../push/push'

/** Who looks at the conversation has read it by then. Tests wait less. */
export const patience = { milliseconds: 3000 }

interface Said {
  /** The first place since the last notice. */
  first: number
  newest: ChatMessage
  timer: ReturnType<typeof setTimeout>
}
const waiting = new Map<string, Said>()

function sendNow(db: Db, chatId: string) {
  const said = waiting.get(chatId)!
  waiting.delete(chatId)
  clearTimeout(said.timer)
  return send(db, chatId, said).catch((error) => logError('notices of a chat', error))
}

/**
 * Reaches those whose app is closed, some seconds later and once for all that was said meanwhile. Of a
 * talk they hear each time; of a group only when they had read everything before, or a lively one
 * would never be quiet.
 */
export function tellClosed(db: Db, chatId: string, newest: ChatMessage) {
  const before = waiting.get(chatId)
  if (before) return void (before.newest = newest)
  const timer = setTimeout(sendNow, patience.milliseconds, db, chatId)
  waiting.set(chatId, { first: Number(newest.id), newest, timer })
}

/** Nobody else knows of them when this process ends. */
export const tellClosedNow = (db: Db) =>
  Promise.all([...waiting.keys()].map((chatId) => sendNow(db, chatId)))

async function send(db: Db, chatId: string, { first, newest }: Said) {
  const [room] = await db
    .select({ kind: chat.kind, name: team.name })
    .from(chat)
    .leftJoin(team, eq(team.id, chat.id))
    .where(eq(chat.id, chatId))
  if (!room) return
  const isTalk = room.kind === 'private'
  const people = await db
    .selectDistinct({ userId: chatMember.userId })
    .from(chatMember)
    .innerJoin(pushSubscription, eq(pushSubscription.userId, chatMember.userId))
    .where(
      and(
        eq(chatMember.chatId, chatId),
        ne(chatMember.userId, newest.sendUserId),
        lt(chatMember.readPlace, Number(newest.id)),
        isTalk ? undefined : gte(chatMember.readPlace, sql`${first}::bigint - 1`),
      ),
    )
  if (!people.length) return
  const line = lineOfMessage(Number(newest.messageType), newest.message)
  await sendPush(
    db,
    people.map(({ userId }) => userId),
    isTalk
      ? { title: newest.name, text: line, open: `/pages/chat/groupchat?id=${newest.sendUserId}` }
      : {
          title: room.name ?? '',
          text: `${newest.name}：${line}`,
          open: `/pages/chat/safegroupchat?id=${chatId}`,
        },
  )
}
