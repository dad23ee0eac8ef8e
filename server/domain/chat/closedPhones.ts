import { and, eq, gte, lt, ne, sql } from 'drizzle-orm'
import type { ChatMessage } from '@contract/families/chatApi'
import { lineOfMessage } from '@contract/rules/chat'
import type { Db } from '../../db/connection'
import { chat, chatMember, pushSubscription, team } from '../../db/schema'
import { logError } from '../../log'
import { sendPush } from '../../push/push'

/** Who looks at the conversation has read it by then. */
const patience = 3000

/** What was said in a conversation since its last notice: its first place, and the newest message. */
const waiting = new Map<string, { first: number; newest: ChatMessage }>()

/**
 * Reaches those whose app is closed, some seconds later and once for all that was said meanwhile. Of a
 * talk they hear each time; of a group only when they had read everything before, or a lively one
 * would never be quiet.
 */
export function tellClosed(db: Db, chatId: string, newest: ChatMessage) {
  const before = waiting.get(chatId)
  if (before) return void (before.newest = newest)
  waiting.set(chatId, { first: Number(newest.id), newest })
  setTimeout(() => {
    const said = waiting.get(chatId)!
    waiting.delete(chatId)
    send(db, chatId, said).catch((error) => logError('notices of a chat', error))
  }, patience).unref()
}

async function send(
  db: Db,
  chatId: string,
  { first, newest }: { first: number; newest: ChatMessage },
) {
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
