/*
 * Serves the inbox from the chatMember rows, one for each seat in a talk. A talk stands in the
 * ordinary list while its lastTime is set and in the mass list while its massTime is, so talksOf
 * filters by these columns and takeOff empties them. Unread counts are differences of places and
 * need no look at the messages themselves. Complaints go into opinion once the caller's seat in
 * the chat is confirmed.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { ChatConversation } from '@contract/families/chatApi'
import { messageTypes } from '@contract/rules/chat'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { account, chat, chatMember, message, opinion } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { unreadNotices } from '../../notices'
import { identities, isSeatOf, memberOf, seat, seatsOf } from './who'

/**
 * Places number the messages of a talk, so lastPlace 12 and readPlace 9 make 3 unread.
 */
const unreadInTalk = sql`${chatMember.lastPlace} - ${chatMember.readPlace}`

/** The other one of the two in a talk. */
const partner = sql`case split_part(${chat.pair}, ':', 1)
  when ${chatMember.userId} then split_part(${chat.pair}, ':', 2) else split_part(${chat.pair}, ':', 1) end`

/** The talks of the list, or those that began with a message to many; the liveliest first. */
export async function talksOf(
  db: Db,
  caller: Caller,
  mass: boolean,
  { limit = 100, offset = 1 }: PageWish = {},
): Promise<ChatConversation[]> {
  const { userId, shopId } = caller
  const since = mass ? chatMember.massTime : chatMember.lastTime
  // In Postgres greatest skips nulls, so a talk with no lastTime is still placed by its massTime.
  const latest = mass
    ? sql`greatest(${chatMember.massTime}, ${chatMember.lastTime}) desc`
    : sql`${chatMember.lastTime} desc nulls last`
  // The chat id settles equal times, which keeps pages from overlapping. One identity may fill a
  // whole page, so each gives its first limit * offset rows: page 3 of 20 takes 60 from each,
  // skips 40 of the merged rows and keeps 20.
  const order = sql`${latest}, ${chatMember.chatId} desc`
  // Own talks and those of a company stand each in the order of an index.
  const listed = sql`(
    select ${chatMember}.* from unnest(${sql.param(identities(caller))}::text[]) me (id)
    cross join lateral (
      select * from ${chatMember}
      where ${chatMember.userId} = me.id and ${isSeatOf(userId, shopId)} and ${since} is not null
      order by ${order} limit ${limit * offset}
    ) ${chatMember}
    order by ${order} limit ${limit} offset ${(offset - 1) * limit}
  ) ${chatMember}`
  // The joins come after paging and may drop rows, so a page can be shorter than its limit. They
  // promise no order either, hence the sorting at the end.
  const rows = await db
    .select({
      chatId: chat.id,
      speaker: sql<string>`${chatMember.userId}`,
      unread: sql<number>`${unreadInTalk}`,
      other: account,
      last: message,
    })
    .from(listed)
    .innerJoin(
      message,
      sql`${message.chatId} = ${chatMember.chatId} and ${message.place} = ${chatMember.lastPlace}`,
    )
    .innerJoin(chat, eq(chat.id, message.chatId))
    // Somebody who has given up their account is no member any more; the messages stay.
    .innerJoin(account, eq(account.id, partner))
    .orderBy(desc(message.time), desc(chat.id))
  // The type given to sql converts nothing at run time, so Number makes sure that the count is
  // one.
  return rows.map(({ chatId, speaker, unread, other, last }) => ({
    chatObjectId: chatId,
    needContactId: other.id,
    head: other.head,
    username: other.name,
    asCompany: speaker !== userId,
    time: timeText(last.time),
    lastType: last.type,
    lastText: last.type === messageTypes.text ? last.body : '',
    readNum: Number(unread),
  }))
}

/** Takes a talk off one of the lists. The next message brings it back into the ordinary one. */
export async function takeOff(db: Db, caller: Caller, chatId: string, mass: boolean) {
  const { userId } = await memberOf(db, caller, chatId)
  // countUnread doesn't look at lastTime, so a hidden talk would go on counting if its readPlace
  // weren't raised too: 4 of 9 becomes 9 of 9. Leaving the mass list changes no count.
  const removal = mass
    ? { massTime: null }
    : { lastTime: null, readPlace: sql`greatest(${chatMember.readPlace}, ${chatMember.lastPlace})` }
  await db
    .update(chatMember)
    .set(removal)
    .where(and(eq(chatMember.chatId, chatId), eq(chatMember.userId, userId)))
}

/**
 * Sums over no rows are null, hence coalesce. Groups are measured against the last place of the
 * chat, talks against that of the member's row.
 */
const countUnread = preparedSql<{ talks: number; mass: number; groups: number }>(sql`
  select talks, mass, groups from (
    select coalesce(sum(${unreadInTalk}), 0)::int talks,
      coalesce(sum(${unreadInTalk}) filter (where ${chatMember.massTime} is not null), 0)::int mass
    from ${chatMember}
    where ${isSeatOf(given('userId'), given('shopId'))} and ${chatMember.lastPlace} > ${chatMember.readPlace}
  ) in_talks, (
    select coalesce(sum(${chat.lastPlace} - ${seat.readPlace}), 0)::int groups
    from ${seatsOf(given('userId'), given('shopId'))}
    join ${chat} on ${chat.id} = ${seat.chatId} and ${chat.kind} = 'group'
  ) in_groups`)

/** All that waits unread, for whatever shows a number of it. */
export async function unreadOf(db: Db, { userId, shopId }: Caller) {
  const [[chats], { orders, news }] = await Promise.all([
    countUnread(db, { userId, shopId }),
    unreadNotices(db, userId),
  ])
  // Both halves of the query are aggregates without grouping, so there is exactly one row even for
  // somebody without chats.
  const { talks, mass, groups } = chats!
  // The mass talks are already among talks and aren't added again: talks 5 with mass 2, groups 3,
  // orders 1 and news 1 make 10.
  return { talks, mass, groups, orders, news, all: talks + groups + orders + news }
}

export async function complain(
  db: Db,
  caller: Caller,
  about: { needContactId: string; chatObjectId: string; text: string; image: string },
) {
  const { needContactId: respondentUserId, chatObjectId: chatId, text, image } = about
  // Either a text or an image is enough; a text of blanks counts as none.
  if (!text.trim() && !image) refuse('必须填写一项投诉内容')
  await memberOf(db, caller, chatId)
  await db.insert(opinion).values({
    id: newId(),
    userId: caller.userId,
    respondentUserId,
    chatId,
    type: 'chat',
    content: text,
    image,
    createTime: now(),
  })
}
