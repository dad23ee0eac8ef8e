import { and, asc, desc, eq, inArray, not, sql, type SQL } from 'drizzle-orm'
import type { TeamMembers } from '@contract/families/teamApi'
import { allocationKinds, allocationMoves, allocationsIn } from '@contract/rules/allocation'
import { frameTypes } from '@contract/rules/frames'
import { groupRules } from '@contract/rules/group'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import {
  account,
  allocation,
  chat,
  chatMember,
  follow,
  groupRemoval,
  post,
  teamPost,
} from '../../db/schema'
import { takeTurns } from '../../db/transaction'
import { now } from '../../clock'
import { refuse } from '../../refusal'
import { employerOf } from '../people/belonging'
import { stepAll } from '../steps'
import { say } from './messages'
import { passOn } from './passing'
import {
  bars,
  identities,
  isKeeper,
  isOwner,
  memberOf,
  pairOf,
  shownName,
  teamOf,
  type Member,
} from './who'

/** Applies a rule of a group to a member; `listed`: the group names them for it. */
export const allowed = (rule: number, member: Pick<Member, 'role'>, listed: boolean) =>
  isOwner(member) ||
  rule === groupRules.everybody ||
  (rule === groupRules.keepers && isKeeper(member)) ||
  (rule === groupRules.listed && listed)

/** The owner may remove everybody else, an assistant the plain members. */
export const mayRemove = (mine: Member, { userId, role }: Pick<Member, 'userId' | 'role'>) =>
  userId !== mine.userId && Number(role) < Number(mine.role)

/** The kind of goods of each member's latest open post on the square. */
const openPosts = (db: Db, teamId: string) =>
  db
    .selectDistinctOn([allocation.publisherId], {
      userId: allocation.publisherId,
      kind: allocation.kind,
    })
    .from(allocation)
    .where(
      // The conditions stand in the query's text, or the small index of open posts doesn't serve.
      sql`${allocation.teamId} = ${teamId} and ${isOneOf(allocation.state, allocationsIn('waiting'))}
        and not ${allocation.hiddenForPublisher}`,
    )
    .orderBy(allocation.publisherId, desc(sql`${allocation.id}::bigint`))
    .as('open_post')

/**
 * Closes the open posts of people who aren't in their group any more: those of one group, or of all.
 * Trades that have begun stay with both sides.
 */
export function closeLeftPosts(db: Db, which?: SQL) {
  const machine = { table: allocation, steps: { close: allocationMoves.close[0] } }
  const isLeft = sql`not exists (select from ${chatMember}
    where ${chatMember.chatId} = ${allocation.teamId} and ${chatMember.userId} = ${allocation.publisherId})`
  const isOpen = isOneOf(allocation.state, allocationsIn('waiting'))
  return stepAll(db, machine, and(isOpen, which, isLeft), 'close', { updateTime: now() })
}

/**
 * Posts leave a team with whoever brought them, and those that staff brought for their company with their
 * dismissal. Copies that others took stay.
 */
export const takePostsAlong = (db: Db, which?: SQL) =>
  db.delete(teamPost).where(
    and(
      which,
      sql`(not exists (select from ${chatMember}
          where ${chatMember.chatId} = ${teamPost.teamId} and ${chatMember.userId} = ${teamPost.userId})
        or not exists (select from ${post} join ${account} on ${account.id} = ${post.ownerId}
          where ${post.id} = ${teamPost.postId}
            and ${teamPost.userId} in (${account.id}, ${employerOf()})))`,
    ),
  )

/** The members of a group, its owner first. */
export async function membersOf(
  db: Db,
  caller: Caller,
  teamId: string,
  { isDelete = false, queryName = '' } = {},
): Promise<TeamMembers> {
  const mine = await memberOf(db, caller, teamId)
  const { inviteRule } = await teamOf(db, teamId)
  const openPost = openPosts(db, teamId)
  const rows = await db
    .select({ member: chatMember, name: shownName, head: account.head, sought: openPost.kind })
    .from(chatMember)
    .innerJoin(account, eq(account.id, chatMember.userId))
    .leftJoin(openPost, eq(openPost.userId, chatMember.userId))
    .where(eq(chatMember.chatId, teamId))
    .orderBy(desc(chatMember.role), asc(chatMember.joinTime), asc(chatMember.userId))
  const wanted = rows.filter(
    ({ member, name }) => name.includes(queryName.trim()) && (!isDelete || mayRemove(mine, member)),
  )
  return {
    list: wanted.map(({ member, name, head, sought }) => ({
      userId: member.userId,
      userHead: head,
      noteName: name,
      role: member.role,
      publishPermission: member.mayPublish,
      invitationPermission: member.mayInvite,
      gag: !member.muted,
      demandGoods: sought ? Number(allocationKinds[sought]) : 0,
    })),
    add: allowed(inviteRule, mine, mine.mayInvite),
    del: isKeeper(mine),
    role: mine.role,
  }
}

/** A conversation of many, as phones call it. */
export const wordFor = (kind: string) => (kind === 'team' ? '团队' : '群聊')

type Writing = Pick<Context, 'db' | 'later'>

/** Every process reads anew who is in a conversation when a message names a higher number. */
async function countChange(db: Db, chatId: string) {
  const [row] = await db
    .update(chat)
    .set({ members: sql`${chat.members} + 1` })
    .where(eq(chat.id, chatId))
    .returning({ members: chat.members })
  return row!.members
}

/** Whoever begins or ends to work for a company reads their talk with it alone from now on. */
export async function changeColleague(db: Db, companyId: string, userId: string) {
  const [talk] = await db
    .select({ id: chat.id })
    .from(chat)
    .where(eq(chat.pair, pairOf(companyId, userId)))
  if (talk) await countChange(db, talk.id)
}

/** Tells open rooms that members, their rights or the group itself changed; they read it anew. */
export async function tellChange({ db, later }: Writing, chatId: string) {
  const members = await countChange(db, chatId)
  later(() =>
    passOn({ chatId, members, frame: { jsonType: 'groupChanged', chatObjectId: chatId } }),
  )
}

/** Nobody joins a group while it ends, while others are removed from it, or while rights to invite change. */
export const oneByOne = (db: Db, teamId: string) => takeTurns(db, `group ${teamId}`)

/**
 * Takes people into a group, also those who were once removed from it; those who are in it already stay
 * as they are.
 */
export async function takeIn(
  context: Writing & { caller: Caller },
  teamId: string,
  userIds: string[],
) {
  const { db } = context
  const people = userIds.length
    ? await db
        .select({ userId: account.id, name: account.name })
        .from(account)
        .where(inArray(account.id, userIds))
    : []
  if (!people.length) return
  await oneByOne(db, teamId)
  await teamOf(db, teamId)
  await db
    .delete(groupRemoval)
    .where(and(eq(groupRemoval.chatId, teamId), inArray(groupRemoval.userId, userIds)))
  const [row] = await db
    .select({ place: chat.lastPlace, kind: chat.kind })
    .from(chat)
    .where(eq(chat.id, teamId))
  // Messages from before they came aren't unread.
  const joined = { chatId: teamId, readPlace: row!.place, joinTime: now() }
  const added = await db
    .insert(chatMember)
    .values(people.map(({ userId }) => ({ userId, ...joined })))
    .onConflictDoNothing()
    .returning({ userId: chatMember.userId })
  const names = people
    .filter(({ userId }) => added.some((one) => one.userId === userId))
    .map(({ name }) => name)
  if (!names.length) return
  await tellChange(context, teamId)
  const more = names.length > 5 ? `等${names.length}人` : ''
  await say(context, teamId, `${names.slice(0, 5).join('、')}${more}加入了${wordFor(row!.kind)}`)
}

/**
 * The caller's fans among these people: nobody is drawn into a stranger's group, nor into one of somebody
 * whom they have barred.
 */
export async function fansAmong(db: Db, caller: Caller, userIds: string[]) {
  if (!userIds.length) return []
  const rows = await db
    .selectDistinct({ userId: follow.followerId })
    .from(follow)
    .where(
      and(
        inArray(follow.followedId, identities(caller)),
        inArray(follow.followerId, userIds),
        not(
          bars(
            follow.followerId,
            identities(caller).map((id) => sql`${id}`),
          ),
        ),
      ),
    )
  return rows.map(({ userId }) => userId)
}

export async function addFans(
  context: Pick<Context, 'db' | 'later' | 'caller'>,
  teamId: string,
  userIds: string[],
) {
  const { db, caller } = context
  const mine = await memberOf(db, caller, teamId)
  const { inviteRule } = await teamOf(db, teamId)
  if (!allowed(inviteRule, mine, mine.mayInvite)) refuse('您没有权限添加成员')
  await takeIn(context, teamId, await fansAmong(db, caller, userIds))
}

/**
 * Ends people's stay in a group. An open room shows `reason` and closes, without one they left by
 * themselves; nothing that is said from now on reaches them, and their posts leave team and square.
 */
export async function sendOut(
  context: Writing,
  teamId: string,
  userIds: string[],
  reason?: string,
) {
  const { db, later } = context
  if (!userIds.length) return
  await db
    .delete(chatMember)
    .where(and(eq(chatMember.chatId, teamId), inArray(chatMember.userId, userIds)))
  await closeLeftPosts(db, eq(allocation.teamId, teamId))
  await takePostsAlong(db, eq(teamPost.teamId, teamId))
  await tellChange(context, teamId)
  if (!reason) return
  const frame = { jsonType: frameTypes.sentOut, chatObjectId: teamId, message: reason }
  later(() => passOn({ to: userIds, frame }))
}
