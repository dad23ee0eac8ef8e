import { and, eq, gte, lt, ne, or } from 'drizzle-orm'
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
  const { sendUserId, name, messageType, message } = newest
  const people = await db
    .selectDistinct({ userId: chatMember.userId, kind: chat.kind, group: team.name })
    .from(chatMember)
    .innerJoin(pushSubscription, eq(pushSubscription.userId, chatMember.userId))
    .innerJoin(chat, eq(chat.id, chatMember.chatId))
    .leftJoin(team, eq(team.id, chatMember.chatId))
    .where(
      and(
        eq(chatMember.chatId, chatId),
        ne(chatMember.userId, sendUserId),
        lt(chatMember.readPlace, Number(newest.id)),
        or(eq(chat.kind, 'private'), gte(chatMember.readPlace, first - 1)),
      ),
    )
  const [one] = people
  if (!one) return
  const line = lineOfMessage(Number(messageType), message) || '[货品]'
  const notice =
    one.kind === 'private'
      ? { title: name, text: line, open: `/pages/chat/groupchat?id=${sendUserId}` }
      : {
          title: one.group ?? '',
          text: `${name}：${line}`,
          open: `/pages/${one.kind === 'team' ? 'team/teamChat' : 'chat/safegroupchat'}?id=${chatId}`,
        }
  const userIds = people.map(({ userId }) => userId)
  await sendPush(db, userIds, notice)
}
