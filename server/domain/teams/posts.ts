import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { TeamPost, TeamPostDetail, TeamPostSetting } from '@contract/families/teamApi'
import { isShown, shownCodes } from '@contract/rules/shelf'
import { now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { isOneOf, type PageWish } from '../../db/lists'
import {
  account,
  chatMember,
  favourite,
  post,
  teamComment,
  teamLabel,
  teamLike,
  teamPost,
} from '../../db/schema'
import { afterCommit, transaction } from '../../db/transaction'
import { newId } from '../../ids'
import { logError } from '../../log'
import { found, refuse } from '../../refusal'
import { placeInTeams } from '../album/places'
import { postRecord, postsFor } from '../album/posts'
import { receivePost } from '../album/receiving'
import { allowed } from '../chat/members'
import { isKeeper, memberOf, teamOf, type Member } from '../chat/who'
import { employerOf } from '../people/belonging'
import { teamCommentsOf } from './talk'

const notAllowed = '您没有权限进行此操作'

/** Posts that stand in teams: one that its owner deleted or took off the shelf stands in none. */
export const standing = sql`${teamPost} join ${post} on ${post.id} = ${teamPost.postId}
  and ${post.deletedTime} is null and ${isOneOf(post.state, shownCodes)}`

/** A post in somebody's album that was taken over from a team. */
export const copy = alias(post, 'copy')
/** The condition stands in the query's text, or the index of copies doesn't serve. */
export const isCopy = sql`${copy.sourceProductId} = ${teamPost.postId} and ${copy.sourceProductId} <> ''`

/**
 * The copies of a post that members of its team took over, by each of them; staff take them for their
 * company, unless they are there themselves. Every count and list of who has synced a post asks here.
 */
export const copiesOf = sql`${post} copy join ${account} on ${account.id} = ${copy.ownerId}
  join ${chatMember} on ${chatMember.chatId} = ${teamPost.teamId} and ${chatMember.userId}
    in (${account.id}, ${employerOf()}) and (${chatMember.userId} = ${account.id} or not exists (
      select from ${chatMember} own where own.chat_id = ${teamPost.teamId} and own.user_id = ${account.id}))
  where ${isCopy} and ${copy.deletedTime} is null and ${chatMember.userId} <> ${teamPost.userId}`

interface Row {
  id: string
  postId: string
  userId: string
  essence: boolean
  pinned: boolean
  priced: boolean
  time: string
  num: number
  taken: { id: string; time: string } | null
  liked: boolean
  likes: string[]
  comments: number
}

/** Posts of a team as one of its members sees them. */
export async function postsOf(
  db: Db,
  caller: Caller,
  mine: Member,
  which: SQL | undefined,
  { limit = 10, offset = 1, counted = true }: PageWish & { counted?: boolean } = {},
): Promise<TeamPost[]> {
  // A post has thousands of copies, and only its owner reads how many.
  const num = counted
    ? sql`case when ${teamPost.userId} = ${mine.userId}
        then (select count(distinct ${chatMember.userId})::int from ${copiesOf}) else 0 end`
    : sql`0`
  const taken = sql`
    select json_build_object('id', ${copy.id}, 'time', ${copy.createTime}) from ${post} copy
    where ${isCopy} and ${copy.ownerId} = ${caller.userId} and ${copy.deletedTime} is null
    order by ${copy.id} desc limit 1`
  const likes = sql`select ${account.head} from ${teamLike}
    join ${account} on ${account.id} = ${teamLike.userId}
    where ${teamLike.teamPostId} = ${teamPost.id} order by ${teamLike.userId}`
  const rows = await readRows<Row>(
    db,
    sql`
    select ${teamPost.id}, ${teamPost.postId} as "postId", ${teamPost.userId} as "userId",
      ${teamPost.essence}, ${teamPost.pinned}, ${teamPost.priced}, ${teamPost.createTime}::text as time,
      ${num} as num, (${taken}) as taken, array(${likes}) as likes,
      exists (select 1 from ${teamLike} where ${teamLike.teamPostId} = ${teamPost.id}
        and ${teamLike.userId} = ${mine.userId}) as liked,
      (select count(*)::int from ${teamComment}
        where ${teamComment.teamPostId} = ${teamPost.id}) as comments
    from ${standing}
    where ${and(eq(teamPost.teamId, mine.chatId), which)}
    order by ${teamPost.pinned} desc, ${teamPost.id}::bigint desc
    limit ${limit} offset ${(offset - 1) * limit}`,
  )
  const posts = await postsFor(
    db,
    caller,
    rows.map(({ postId }) => postId),
  )
  const shown = rows.filter(({ postId }) => posts.has(postId))
  return shown.map((row) => {
    const seen = posts.get(row.postId)!
    const isMe = row.userId === mine.userId
    const { id, head, name, content, albumType, imageList, mainImage, video, priceList, attrList } =
      postRecord(seen, caller)
    return {
      id,
      head,
      name,
      content,
      albumType,
      imageList,
      mainImage,
      video,
      attrList,
      priceList: row.priced ? priceList : [],
      teamProductRecordId: row.id,
      time: timeText(new Date(row.time)),
      isMe,
      newProductId: row.taken?.id ?? (seen.post.ownerId === caller.userId ? id : ''),
      meCreateTime: row.taken && !isMe ? timeText(new Date(row.taken.time)) : '',
      num: row.num,
      isLike: row.liked ? 1 : 0,
      likeNum: row.likes.length,
      likeList: row.likes,
      commentsNum: row.comments,
      topping: row.pinned,
      essence: row.essence,
    }
  })
}

/** The place of a post in a team, and the caller, who must be a member there. */
async function teamPostOf(db: Db, caller: Caller, id: string) {
  const [row] = await db.select().from(teamPost).where(eq(teamPost.id, id))
  const place = found(row, '该素材已被删除')
  return { place, mine: await memberOf(db, caller, place.teamId) }
}

export async function detailOf(db: Db, caller: Caller, id: string): Promise<TeamPostDetail> {
  const { place, mine } = await teamPostOf(db, caller, id)
  const [shown] = await postsOf(db, caller, mine, eq(teamPost.id, id))
  return {
    ...found(shown, '该素材已被删除'),
    teamId: place.teamId,
    role: mine.role,
    commentsList: await teamCommentsOf(db, id),
  }
}

export async function settingOf(db: Db, caller: Caller, id: string): Promise<TeamPostSetting> {
  const detail = await detailOf(db, caller, id)
  const { teamId, role, isMe, essence, topping, newProductId, albumType, imageList, video } = detail
  // A member with a copy keeps that one among the favourites.
  const kept = and(
    eq(favourite.userId, caller.userId),
    eq(favourite.targetId, newProductId || detail.id),
  )
  return {
    teamId,
    role,
    isMe,
    essence,
    topping,
    newProductId,
    albumType,
    imageList,
    video,
    teamProductRecordId: id,
    oldProductId: detail.id,
    isCollection: (await db.$count(favourite, kept)) > 0,
  }
}

/**
 * Brings own posts into a team. Whoever receives its posts has them in the own album at once. One that
 * stands there already stays as it is, but for a label that is chosen now.
 */
export async function bringInto(
  { db, caller }: Pick<Context, 'db' | 'caller'>,
  teamId: string,
  postIds: string[],
  { labelId = '', priced = true } = {},
) {
  const mine = await memberOf(db, caller, teamId)
  const { publishRule } = await teamOf(db, teamId)
  if (!allowed(publishRule, mine, mine.mayPublish)) refuse('您没有权限在该团队发布')
  if (labelId) await labelIn(db, teamId, labelId)
  const posts = await postsFor(db, caller, postIds)
  if (postIds.some((id) => posts.get(id)?.post.ownerId !== caller.userId))
    refuse('只能操作自己发布的动态')
  if ([...posts.values()].some((seen) => !isShown(seen.post))) refuse('请先重新上架')
  const about = { teamId, userId: mine.userId, labelId, priced, createTime: now() }
  const rows = postIds.map((postId) => ({ id: newId(), postId, ...about }))
  if (!rows.length) return
  const brought = await db
    .insert(teamPost)
    .values(rows)
    .onConflictDoNothing()
    .returning({ postId: teamPost.postId })
  if (labelId)
    await db
      .update(teamPost)
      .set({ labelId })
      .where(and(eq(teamPost.teamId, teamId), inArray(teamPost.postId, postIds)))
  await placeInTeams(db, { ids: postIds })
  const receivers = (await receiversOf(db, teamId)).filter((userId) => userId !== mine.userId)
  const copies = brought.flatMap(({ postId }) =>
    receivers.map((userId) => ({ userId, postId, priced })),
  )
  await afterCommit(db, async (database) => {
    const received = receiveAll(database, copies)
    // The publisher waits for a few of them, and not for thousands.
    if (copies.length <= 50) await received
  })
}

/** Takes the copies over one by one: one that fails keeps none of the others back. */
async function receiveAll(
  database: Db,
  copies: { userId: string; postId: string; priced: boolean }[],
) {
  for (const { userId, postId, priced } of copies)
    await transaction(database, (db) => receivePost(db, userId, postId, priced)).catch((error) =>
      logError('a post for a member', error),
    )
}

/** The members whose albums take in what the others publish. */
async function receiversOf(db: Db, teamId: string) {
  const rows = await db
    .select({ userId: chatMember.userId })
    .from(chatMember)
    .where(and(eq(chatMember.chatId, teamId), eq(chatMember.synced, true)))
    .orderBy(chatMember.userId)
  return rows.map(({ userId }) => userId)
}

export async function labelIn(db: Db, teamId: string, labelId: string) {
  const [label] = await db
    .select()
    .from(teamLabel)
    .where(and(eq(teamLabel.id, labelId), eq(teamLabel.teamId, teamId)))
  return found(label, '该分类已被删除')
}

/** Marks, pins or labels a post of a team. */
export async function arrange(
  db: Db,
  caller: Caller,
  id: string,
  change: Partial<Pick<typeof teamPost.$inferSelect, 'essence' | 'pinned' | 'labelId'>>,
) {
  const { place, mine } = await teamPostOf(db, caller, id)
  if (!isKeeper(mine)) refuse(notAllowed)
  if (change.labelId) await labelIn(db, place.teamId, change.labelId)
  await db.update(teamPost).set(change).where(eq(teamPost.id, id))
}

/** Takes a post out of a team, or finds it gone; in its album and in those of others it stays. */
export async function takeOutOfTeam(db: Db, caller: Caller, id: string) {
  if (!(await db.$count(teamPost, eq(teamPost.id, id)))) return
  const { place, mine } = await teamPostOf(db, caller, id)
  if (!isKeeper(mine) && place.userId !== mine.userId) refuse(notAllowed)
  await db.delete(teamLike).where(eq(teamLike.teamPostId, id))
  await db.delete(teamComment).where(eq(teamComment.teamPostId, id))
  await db.delete(teamPost).where(eq(teamPost.id, id))
}

export async function likeTeamPost(db: Db, caller: Caller, id: string, likes: boolean) {
  const { mine } = await teamPostOf(db, caller, id)
  const like = { teamPostId: id, userId: mine.userId }
  if (likes) await db.insert(teamLike).values(like).onConflictDoNothing()
  else
    await db
      .delete(teamLike)
      .where(and(eq(teamLike.teamPostId, id), eq(teamLike.userId, mine.userId)))
}
