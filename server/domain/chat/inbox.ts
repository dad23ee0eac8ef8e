import { and, desc, eq, isNotNull, sql } from 'drizzle-orm'
import type { ChatConversation } from '@contract/families/chatApi'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { account, chat, chatMember, message, opinion } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { unreadNotices } from '../../notices'
import { memberOf, ownPlaces } from './who'

/** With whom somebody has a talk. */
const otherOf = (userId: string) => sql`case split_part(${chat.pair}, ':', 1)
  when ${userId} then split_part(${chat.pair}, ':', 2) else split_part(${chat.pair}, ':', 1) end`

/** The talks of the list, or those that began with a message to many; the liveliest first. */
export async function talksOf(
  db: Db,
  { shopId }: Caller,
  mass: boolean,
  { limit = 100, offset = 1 }: PageWish = {},
): Promise<ChatConversation[]> {
  const since = mass ? chatMember.massTime : chatMember.lastTime
  const latest = mass
    ? sql`greatest(${chatMember.massTime}, ${chatMember.lastTime}) desc`
    : sql`${chatMember.lastTime} desc nulls last`
  const mine = db
    .select({
      chatId: chatMember.chatId,
      lastPlace: chatMember.lastPlace,
      unread: sql<number>`${chatMember.lastPlace} - ${chatMember.readPlace}`.as('unread'),
    })
    .from(chatMember)
    .where(and(eq(chatMember.userId, shopId), isNotNull(since)))
    .orderBy(latest, desc(chatMember.chatId))
    .limit(limit)
    .offset((offset - 1) * limit)
    .as('mine')
  const rows = await db
    .select({ chatId: mine.chatId, unread: mine.unread, other: account, last: message })
    .from(mine)
    .innerJoin(message, and(eq(message.chatId, mine.chatId), eq(message.place, mine.lastPlace)))
    .innerJoin(chat, eq(chat.id, mine.chatId))
    // Whoever has given up their account is no member any more, and what was said stays.
    .innerJoin(account, eq(account.id, otherOf(shopId)))
    .orderBy(desc(message.time), desc(mine.chatId))
  return rows.map(({ chatId, unread, other, last }) => ({
    chatObjectId: chatId,
    needContactId: other.id,
    head: other.head,
    username: other.name,
    time: timeText(last.time),
    lastType: last.type,
    lastText: last.type === 1 ? last.body : '',
    readNum: Number(unread),
  }))
}

/** Takes a talk off one of the lists. The next message brings it back into the ordinary one. */
export async function takeOff(db: Db, caller: Caller, chatId: string, mass: boolean) {
  const { userId } = await memberOf(db, caller, chatId)
  const off = mass
    ? { massTime: null }
    : { lastTime: null, readPlace: sql`greatest(${chatMember.readPlace}, ${chatMember.lastPlace})` }
  await db
    .update(chatMember)
    .set(off)
    .where(and(eq(chatMember.chatId, chatId), eq(chatMember.userId, userId)))
}

const counting = preparedSql<{ talks: number; mass: number; groups: number }>(sql`
  select talks, mass, groups from (
    select coalesce(sum(last_place - read_place), 0)::int talks,
      coalesce(sum(last_place - read_place) filter (where mass_time is not null), 0)::int mass
    from chat_member where user_id = ${given('shopId')} and last_place > read_place
  ) one, (
    select coalesce(sum(c.last_place - m.read_place), 0)::int groups
    from ${ownPlaces(given('userId'), given('shopId'))}
    join chat c on c.id = m.chat_id and c.kind = 'group'
  ) other`)

/** All that waits unread. Whatever shows a number of it takes it from here. */
export async function unreadOf(db: Db, { userId, shopId }: Caller) {
  const [[chats], { orders, news }] = await Promise.all([
    counting(db, { userId, shopId }),
    unreadNotices(db, userId),
  ])
  const { talks, mass, groups } = chats!
  return { talks, mass, groups, orders, news, all: talks + groups + orders + news }
}

export async function complain(
  db: Db,
  caller: Caller,
  about: { needContactId: string; chatObjectId: string; text: string; image: string },
) {
  const { needContactId: respondentUserId, chatObjectId: chatId, text, image } = about
  if (!text.trim() && !image) refuse('必须填写一项投诉内容')
  await memberOf(db, caller, chatId)
  const who = { userId: caller.userId, respondentUserId, chatId }
  const said = { type: 'chat', content: text, image }
  await db.insert(opinion).values({ id: newId(), ...who, ...said, createTime: now() })
}
