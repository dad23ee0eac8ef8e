import { eq, inArray, sql } from 'drizzle-orm'
import type { TeamChatHistory } from '@contract/families/teamApi'
import type { GroupChatList, GroupChatSummary } from '@contract/families/teamChatApi'
import { lineOfMessage, messageTypes } from '@contract/rules/chat'
import { groupRoles } from '@contract/rules/group'
import { now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { account, allocation, chat, chatMember, groupRemoval, message, team } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { onErase } from '../accounts/leaving'
import { closeLeftPosts, fansAmong, takeIn } from './members'
import { messagesOf, type Which } from './messages'
import { faceOf, isKeeper, memberOf, seat, seatsOf, shownName, teamOf } from './who'

/** A group chat with the caller as its owner; staff make it for their company. */
export async function makeGroup(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  userIds: string[],
) {
  const { db, caller } = context
  const ownerId = caller.shopId
  const { name } = await faceOf(db, ownerId)
  const id = newId()
  const createTime = now()
  await db.insert(chat).values({ id, kind: 'group' })
  await db.insert(team).values({ id, ownerId, name: `${name}的群聊`, createTime })
  await db
    .insert(chatMember)
    .values({ chatId: id, userId: ownerId, role: groupRoles.owner, joinTime: createTime })
  await takeIn(context, id, await fansAmong(db, caller, userIds))
  return id
}

/** The members of a group, its owner first. */
export const inOrderOfRank = sql`${chatMember.role} desc, ${chatMember.joinTime}, ${chatMember.userId}`

/** The groups of a kind in which the caller has a `seat`, with `people.num` and `people.heads`. */
export const ownGroups = ({ userId, shopId }: Caller, kind: 'group' | 'team') => sql`
  ${seatsOf(userId, shopId)}
  join ${chat} on ${chat.id} = ${seat.chatId} and ${chat.kind} = ${kind}
  join ${team} on ${team.id} = ${chat.id}
  cross join lateral (
    select count(*) as num, (array_agg(${account.head} order by ${inOrderOfRank})
      filter (where ${account.head} <> ''))[1:9] as heads
    from ${chatMember} join ${account} on ${account.id} = ${chatMember.userId}
    where ${chatMember.chatId} = ${chat.id}
  ) people`

interface GroupRow {
  id: string
  name: string
  num: number
  heads: string[] | null
  unread: number
  sender: string
  body: string
  type: number
  time: string
}

/** The group chats in which the caller is, those of one owner or all; the liveliest first. */
export async function groupChatsOf(db: Db, caller: Caller, ownerId = ''): Promise<GroupChatList> {
  const latest = sql`coalesce(${message.time}, ${team.createTime})`
  const rows = await readRows<GroupRow>(
    db,
    sql`
    select ${team.id}, ${team.name}, ${chat.lastPlace} - ${seat.readPlace} as unread,
      people.num, people.heads, coalesce(${message.body}, '') as body,
      coalesce(${message.type}, 0) as type, ${latest}::text as time, ${shownName} as sender
    from ${ownGroups(caller, 'group')}
    left join ${message} on ${message.chatId} = ${chat.id} and ${message.place} = ${chat.lastPlace}
    left join ${account} on ${account.id} = ${message.senderId}
    left join ${chatMember}
      on ${chatMember.chatId} = ${chat.id} and ${chatMember.userId} = ${message.senderId}
    where ${ownerId} = '' or ${team.ownerId} = ${ownerId}
    order by ${seat.pinned} desc, ${latest} desc`,
  )
  const { name: myName, head: myHead } = await faceOf(db, caller.shopId)
  const list = rows.map((row): GroupChatSummary => ({
    teamId: row.id,
    teamName: row.name,
    num: row.num,
    headList: row.heads ?? [],
    readNum: row.unread,
    sendName: row.sender,
    lastMessage: lineOfMessage(row.type, row.body),
    lastType: row.type,
    lastTime: timeText(new Date(row.time)),
  }))
  return { list, myName, myHead }
}

/** A group's newest messages, and how the caller stands in it. */
export async function historyOf(
  db: Db,
  caller: Caller,
  teamId: string,
  which: Which,
): Promise<TeamChatHistory> {
  const mine = await memberOf(db, caller, teamId)
  const { name: teamName, notice, ownerId } = await teamOf(db, teamId)
  const [room] = await db.select({ muted: chat.muted }).from(chat).where(eq(chat.id, teamId))
  const { name, head } = await faceOf(db, mine.userId)
  return {
    teamName,
    notice,
    createUserId: ownerId,
    gag: !mine.muted && (!room!.muted || isKeeper(mine)),
    userId: mine.userId,
    name: mine.noteName || name,
    head,
    chatObjectId: teamId,
    list: await messagesOf(db, teamId, which),
  }
}

/** The pictures and films of a group, without thrown dice, the newest first; each tells its day. */
export async function mediaOf(db: Db, caller: Caller, teamId: string, which: Which) {
  await memberOf(db, caller, teamId)
  const media = [messageTypes.picture, messageTypes.video]
  const list = await messagesOf(db, teamId, { ...which, types: media, thrown: false })
  return list.reverse().map((one) => ({ ...one, createTime: one.createTime.slice(0, 10) }))
}

// Groups go with their owner. What somebody said to others stays with them, under the bare id.
onErase('chats', {
  owns: [chatMember, groupRemoval],
  async erase(db, userId) {
    const owned = db.select({ id: team.id }).from(team).where(eq(team.ownerId, userId))
    await db.delete(chatMember).where(inArray(chatMember.chatId, owned))
    await closeLeftPosts(db, inArray(allocation.teamId, owned))
    await db.delete(groupRemoval).where(inArray(groupRemoval.chatId, owned))
    await db.delete(team).where(eq(team.ownerId, userId))
  },
})

seeds('chat', ['people', 'products'], () => import('./demo'))
