import { eq, inArray, sql } from 'drizzle-orm'
import type { TeamChatHistory } from '@contract/families/teamApi'
import type { GroupChatList, GroupChatSummary } from '@contract/families/teamChatApi'
import { lineOfMessage, messageTypes } from '@contract/rules/chat'
import { now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { account, chat, chatMember, groupRemoval, team } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { onErase } from '../accounts/leaving'
import { fansAmong, takeIn } from './members'
import { messagesOf, type Which } from './messages'
import { memberOf, ownPlaces, teamOf } from './who'

export const personOf = async (db: Db, id: string) => {
  const { name, head } = account
  const [row] = await db.select({ name, head }).from(account).where(eq(account.id, id))
  return row ?? { name: '', head: '' }
}

/** A group chat with the caller as its owner; staff make it for their company. */
export async function makeGroup(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  userIds: string[],
) {
  const { db, caller } = context
  const ownerId = caller.shopId
  const { name } = await personOf(db, ownerId)
  const id = newId()
  const createTime = now()
  await db.insert(chat).values({ id, kind: 'group' })
  await db.insert(team).values({ id, ownerId, name: `${name}的群聊`, createTime })
  await db
    .insert(chatMember)
    .values({ chatId: id, userId: ownerId, role: '2', joinTime: createTime })
  await takeIn(context, id, await fansAmong(db, caller, userIds))
  return id
}

/** The groups `t` of a kind in which the caller is, as `m`, with their `people`. */
export const ownGroups = ({ userId, shopId }: Caller, kind: 'group' | 'team') => sql`
  ${ownPlaces(userId, shopId)}
  join chat c on c.id = m.chat_id and c.kind = ${kind}
  join team t on t.id = c.id
  cross join lateral (
    select count(*) as num, (array_agg(p.head order by o.role desc, o.join_time, o.user_id)
      filter (where p.head <> ''))[1:9] as heads
    from chat_member o join account p on p.id = o.user_id where o.chat_id = c.id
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
export async function groupsOf(db: Db, caller: Caller, ownerId = ''): Promise<GroupChatList> {
  const rows = await readRows<GroupRow>(
    db,
    sql`
    select t.id, t.name, c.last_place - m.read_place as unread,
      people.num, people.heads, coalesce(l.body, '') as body, coalesce(l.type, 0) as type,
      coalesce(l.time, t.create_time)::text as time,
      coalesce(nullif(s.note_name, ''), a.name, '') as sender
    from ${ownGroups(caller, 'group')}
    left join message l on l.chat_id = c.id and l.place = c.last_place
    left join account a on a.id = l.sender_id
    left join chat_member s on s.chat_id = c.id and s.user_id = l.sender_id
    where ${ownerId} = '' or t.owner_id = ${ownerId}
    order by m.pinned desc, coalesce(l.time, t.create_time) desc`,
  )
  const own = await personOf(db, caller.shopId)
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
  return { list, myName: own.name, myHead: own.head }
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
  const { name, head } = await personOf(db, mine.userId)
  return {
    teamName,
    notice,
    createUserId: ownerId,
    gag: !mine.muted && (!room!.muted || mine.role !== '0'),
    userId: mine.userId,
    name: mine.noteName || name,
    head,
    chatObjectId: teamId,
    list: await messagesOf(db, teamId, which),
  }
}

/** Pictures and films of a group, the newest first, each with its day. Thrown dice are none. */
export async function mediaOf(db: Db, caller: Caller, teamId: string, which: Which) {
  await memberOf(db, caller, teamId)
  const media = [messageTypes.picture, messageTypes.video]
  const list = await messagesOf(db, teamId, { ...which, types: media, thrown: false })
  return list.reverse().map((one) => ({ ...one, createTime: one.createTime.slice(0, 10) }))
}

/** Groups go with their owner. What somebody said to others stays with them, under the bare id. */
onErase('chats', {
  owns: [chatMember, groupRemoval],
  async erase(db, userId) {
    const own = db.select({ id: team.id }).from(team).where(eq(team.ownerId, userId))
    await db.delete(chatMember).where(inArray(chatMember.chatId, own))
    await db.delete(groupRemoval).where(inArray(groupRemoval.chatId, own))
    await db.delete(team).where(eq(team.ownerId, userId))
  },
})

seeds('chat', ['people', 'products'], () => import('./demo'))
