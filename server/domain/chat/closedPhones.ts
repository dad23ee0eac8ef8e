import { sql } from 'drizzle-orm'
import type { ChatMessage } from '@contract/families/chatApi'
import { lineOfMessage, type ChatType } from '@contract/rules/chat'
import { readRows, type Db } from '../../db/connection'
import { account, chat, chatMember, pushSubscription, team } from '../../db/schema'
import { logError } from '../../log'
import { sendPush, type Notice } from '../../push/push'
import { isStaffOf } from '../people/belonging'
import { isInner } from './who'

/** In milliseconds: who looks at the conversation has read it by then. */
const patience = 3000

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
  if (before) {
    before.newest = newest
    return
  }
  const timer = setTimeout(sendNow, patience, db, chatId)
  waiting.set(chatId, { first: Number(newest.id), newest, timer })
}

/** Before this process ends: no other knows of these notices. */
export const tellClosedNow = (db: Db) =>
  Promise.all([...waiting.keys()].map((chatId) => sendNow(db, chatId)))

async function send(db: Db, chatId: string, { first, newest }: Said) {
  const { sendUserId, name, messageType, message } = newest
  // Messages to a company wait for its staff too.
  const people = await readRows<{ userId: string; kind: ChatType; group: string }>(
    db,
    sql`
    select distinct ${pushSubscription.userId} as "userId", ${chat.kind},
      coalesce(${team.name}, '') as "group"
    from ${chatMember}
    join ${chat} on ${chat.id} = ${chatMember.chatId}
    left join ${team} on ${team.id} = ${chatMember.chatId}
    cross join lateral (
      select ${chatMember.userId} as id
      union select ${account.id} from ${account}
        where ${isStaffOf(chatMember.userId)} and not ${isInner}
    ) reader
    join ${pushSubscription} on ${pushSubscription.userId} = reader.id
    where ${chatMember.chatId} = ${chatId} and ${chatMember.userId} <> ${sendUserId}
      and ${chatMember.readPlace} < ${newest.id}::bigint
      and (${chat.kind} = 'private' or ${chatMember.readPlace} >= ${first - 1}::bigint)`,
  )
  if (!people[0]) return
  const { kind, group } = people[0]
  const line = lineOfMessage(Number(messageType), message) || '[货品]'
  const inGroup = { title: group, text: `${name}：${line}` }
  const notices: Record<ChatType, Notice> = {
    private: { title: name, text: line, open: `/pages/chat/groupchat?talk=${chatId}` },
    group: { ...inGroup, open: `/pages/chat/safegroupchat?id=${chatId}` },
    team: { ...inGroup, open: `/pages/team/teamChat?id=${chatId}` },
  }
  const userIds = people.map(({ userId }) => userId)
  await sendPush(db, userIds, notices[kind])
}
