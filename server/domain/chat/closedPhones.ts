import { sql } from 'drizzle-orm'
import type { ChatMessage } from '@contract/families/chatApi'
import { lineOfMessage } from '@contract/rules/chat'
import { readRows, type Db } from '../../db/connection'
import { logError } from '../../log'
import { sendPush } from '../../push/push'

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
  if (before) return void (before.newest = newest)
  const timer = setTimeout(sendNow, patience, db, chatId)
  waiting.set(chatId, { first: Number(newest.id), newest, timer })
}

/** Nobody else knows of them when this process ends. */
export const tellClosedNow = (db: Db) =>
  Promise.all([...waiting.keys()].map((chatId) => sendNow(db, chatId)))

async function send(db: Db, chatId: string, { first, newest }: Said) {
  const { sendUserId, name, messageType, message } = newest
  // What is said to a company waits for its staff too.
  const people = await readRows<{ userId: string; kind: string; group: string }>(
    db,
    sql`
    select distinct phone.user_id as "userId", c.kind, coalesce(t.name, '') as "group"
    from chat_member m
    join chat c on c.id = m.chat_id
    left join team t on t.id = m.chat_id
    cross join lateral (
      select m.user_id as id
      union select id from account where company_id = m.user_id and sys_level = '88'
    ) reader
    join push_subscription phone on phone.user_id = reader.id
    where m.chat_id = ${chatId} and m.user_id <> ${sendUserId} and m.read_place < ${newest.id}::bigint
      and (c.kind = 'private' or m.read_place >= ${first - 1}::bigint)`,
  )
  const [one] = people
  if (!one) return
  const line = lineOfMessage(Number(messageType), message) || '[货品]'
  const notice =
    one.kind === 'private'
      ? { title: name, text: line, open: `/pages/chat/groupchat?id=${sendUserId}` }
      : {
          title: one.group,
          text: `${name}：${line}`,
          open: `/pages/${one.kind === 'team' ? 'team/teamChat' : 'chat/safegroupchat'}?id=${chatId}`,
        }
  const userIds = people.map(({ userId }) => userId)
  await sendPush(db, userIds, notice)
}
