import { and, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { TeamPost, TeamPostDetail, TeamPostSetting } from '@contract/families/teamApi'
import { now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import { readRows, type Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { chatMember, favourite, teamComment, teamLabel, teamLike, teamPost } from '../../db/schema'
import { afterCommit, transaction } from '../../db/transaction'
import { newId } from '../../ids'
import { logError } from '../../log'
import { found, refuse } from '../../refusal'
import { placeInTeams } from '../album/places'
import { postRecord, postsFor } from '../album/posts'
import { receivePost } from '../album/receiving'
import { allowed } from '../chat/members'
import { memberOf, teamOf, type Member } from '../chat/who'
import { commentsOf } from './talk'

const notAllowed = '您没有权限进行此操作'

/** Posts `p` that stand in teams: what its owner deleted or took off the shelf stands in none. */
export const standing = sql`team_post t join post p on p.id = t.post_id
  and p.deleted_time is null and p.state in ('1', '2')`

/** In the text, because only then the index of copies serves. */
export const isCopy = sql`c.source_product_id = t.post_id and c.source_product_id <> ''`

/**
 * The copies `c` of a post that members of its team took over, by each of them (`m`); staff take them for
 * their company. Every count and list of who has synced a post asks here.
 */
export const copiesOf = sql`post c join account o on o.id = c.owner_id
  join chat_member m on m.chat_id = t.team_id
    and m.user_id in (o.id, case when o.sys_level = '88' then o.company_id end)
  where ${isCopy} and c.deleted_time is null and m.user_id <> t.user_id`

interface Row {
  id: string
  team_id: string
  post_id: string
  user_id: string
  essence: boolean
  pinned: boolean
  priced: boolean
  time: string
  num: number
  copy: { id: string; time: string } | null
  liked: boolean
  likes: string[]
  comments: number
}

/** Posts of a team as one of its members sees them. */
export async function postsOf(
  db: Db,
  caller: Caller,
  mine: Member,
  which: SQL,
  { limit = 10, offset = 1, counted = true }: PageWish & { counted?: boolean } = {},
): Promise<TeamPost[]> {
  // A post has thousands of copies, and only its owner reads how many.
  const num = counted
    ? sql`case when t.user_id = ${mine.userId} then (select count(distinct m.user_id)::int from ${copiesOf}) else 0 end`
    : sql`0`
  const rows = await readRows<Row>(
    db,
    sql`
    select t.id, t.team_id, t.post_id, t.user_id, t.essence, t.pinned, t.priced, t.create_time::text as time,
      ${num} as num,
      (select json_build_object('id', c.id, 'time', c.create_time) from post c
        where ${isCopy} and c.owner_id = ${caller.userId} and c.deleted_time is null
        order by c.id desc limit 1) as copy,
      exists (select 1 from team_like l where l.team_post_id = t.id and l.user_id = ${mine.userId}) as liked,
      array(select a.head from team_like l join account a on a.id = l.user_id
        where l.team_post_id = t.id order by l.user_id) as likes,
      (select count(*)::int from team_comment k where k.team_post_id = t.id) as comments
    from ${standing}
    where t.team_id = ${mine.chatId} and ${which}
    order by t.pinned desc, t.id::bigint desc
    limit ${limit} offset ${(offset - 1) * limit}`,
  )
  const posts = await postsFor(
    db,
    caller,
    rows.map((row) => row.post_id),
  )
  return rows.flatMap((row) => {
    const seen = posts.get(row.post_id)
    if (!seen) return []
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
      isMe: row.user_id === mine.userId,
      newProductId: row.copy?.id ?? (seen.post.ownerId === caller.userId ? id : ''),
      meCreateTime:
        row.copy && row.user_id !== mine.userId ? timeText(new Date(row.copy.time)) : '',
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

/** A post of a team, with the place in that team of the caller, who must be a member. */
async function teamPostOf(db: Db, caller: Caller, id: string) {
  const [row] = await db.select().from(teamPost).where(eq(teamPost.id, id))
  const post = found(row, '该素材已被删除')
  return { post, mine: await memberOf(db, caller, post.teamId) }
}

export async function detailOf(db: Db, caller: Caller, id: string): Promise<TeamPostDetail> {
  const { post, mine } = await teamPostOf(db, caller, id)
  const [shown] = await postsOf(db, caller, mine, sql`t.id = ${id}`)
  return {
    ...found(shown, '该素材已被删除'),
    teamId: post.teamId,
    role: mine.role,
    commentsList: await commentsOf(db, id),
  }
}

export async function settingOf(db: Db, caller: Caller, id: string): Promise<TeamPostSetting> {
  const detail = await detailOf(db, caller, id)
  const { teamId, role, isMe, essence, topping, newProductId, albumType, imageList, video } = detail
  // Whoever has a copy keeps that one among the favourites.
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
  if ([...posts.values()].some(({ post }) => !['1', '2'].includes(post.state)))
    refuse('请先重新上架')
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
    // Whoever publishes waits for a few of them, and not for thousands.
    if (copies.length <= 50) await received
  })
}

/** Each by itself: one that fails keeps none of the others back. */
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

/** What the captain and the assistants arrange: marks, pins and labels. */
export async function arrange(
  db: Db,
  caller: Caller,
  id: string,
  change: Partial<Pick<typeof teamPost.$inferSelect, 'essence' | 'pinned' | 'labelId'>>,
) {
  const { post, mine } = await teamPostOf(db, caller, id)
  if (mine.role === '0') refuse(notAllowed)
  if (change.labelId) await labelIn(db, post.teamId, change.labelId)
  await db.update(teamPost).set(change).where(eq(teamPost.id, id))
}

/** Takes a post out of a team; in its album and in those of others it stays. */
export async function takeOutOfTeam(db: Db, caller: Caller, id: string) {
  const { post, mine } = await teamPostOf(db, caller, id)
  if (mine.role === '0' && post.userId !== mine.userId) refuse(notAllowed)
  await db.delete(teamLike).where(eq(teamLike.teamPostId, id))
  await db.delete(teamComment).where(eq(teamComment.teamPostId, id))
  await db.delete(teamPost).where(eq(teamPost.id, id))
}

export async function likeTeamPost(db: Db, caller: Caller, id: string, likes: boolean) {
  const { mine } = await teamPostOf(db, caller, id)
  const like = { teamPostId: id, userId: mine.userId }
  if (likes) return void (await db.insert(teamLike).values(like).onConflictDoNothing())
  await db
    .delete(teamLike)
    .where(and(eq(teamLike.teamPostId, id), eq(teamLike.userId, mine.userId)))
}
