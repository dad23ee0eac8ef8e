import { and, desc, eq } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { PostComment } from '@contract/families/productAlbumApi'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, postComment, postLike } from '../../db/schema'
import { newId } from '../../ids'
import { found } from '../../refusal'
import { postFor } from './posts'

const answered = alias(account, 'answered')

/** The comments on a post, the latest first. */
export async function commentsOf(
  db: Db,
  caller: Caller,
  postId: string,
  { limit = 10, offset = 1 }: PageWish,
): Promise<PostComment[]> {
  await postFor(db, caller, postId)
  const rows = await db
    .select({ comment: postComment, name: account.name, head: account.head, target: answered.name })
    .from(postComment)
    .innerJoin(account, eq(account.id, postComment.userId))
    .leftJoin(answered, eq(answered.id, postComment.targetUserId))
    .where(eq(postComment.postId, postId))
    .orderBy(desc(postComment.createTime), desc(postComment.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ comment, name, head, target }) => ({
    id: comment.id,
    userId: comment.userId,
    head,
    name,
    targetUserName: target ?? '',
    content: comment.content,
    createTime: timeText(comment.createTime),
  }))
}

export async function addComment(
  db: Db,
  caller: Caller,
  postId: string,
  { content, answers }: { content: string; answers?: string },
) {
  await postFor(db, caller, postId)
  let targetUserId = ''
  if (answers) {
    const [target] = await db
      .select()
      .from(postComment)
      .where(and(eq(postComment.id, answers), eq(postComment.postId, postId)))
    targetUserId = found(target, '该评论已被删除').userId
  }
  const comment = { id: newId(), postId, userId: caller.userId, targetUserId, content }
  await db.insert(postComment).values({ ...comment, createTime: now() })
}

export async function likePost(db: Db, caller: Caller, postId: string, likes: boolean) {
  const like = { postId, userId: caller.userId }
  if (likes) {
    await postFor(db, caller, postId)
    await db.insert(postLike).values(like).onConflictDoNothing()
  } else
    await db
      .delete(postLike)
      .where(and(eq(postLike.postId, postId), eq(postLike.userId, caller.userId)))
}
