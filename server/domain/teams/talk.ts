/*
 * Reads, adds and deletes the comments under a team's posts. Adding and deleting both find the
 * post's team first and then ask memberOf for the caller's seat there; the userId of that seat
 * becomes the author or is compared with it. Reading takes no caller and leaves the question of
 * membership to whoever calls it.
 */
import { and, asc, eq } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { TeamComment } from '@contract/families/teamApi'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, teamComment, teamPost } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { isOwner, memberOf } from '../chat/who'

/**
 * The list joins account twice, for the author and for the person answered, so the second join
 * needs a name of its own.
 */
const answered = alias(account, 'answered')

/** The comments on a post in its team, the oldest first. */
export async function teamCommentsOf(db: Db, teamPostId: string): Promise<TeamComment[]> {
  const rows = await db
    .select({ comment: teamComment, name: account.name, target: answered.name })
    .from(teamComment)
    .innerJoin(account, eq(account.id, teamComment.userId))
    .leftJoin(answered, eq(answered.id, teamComment.targetUserId))
    .where(eq(teamComment.teamPostId, teamPostId))
    .orderBy(asc(teamComment.createTime), asc(teamComment.id))
  // An empty targetUserId marks a comment on the post itself and gives type 1; any other value is
  // an answer and gives type 2. The left join keeps a comment without a target, whose name then
  // reads ''.
  return rows.map(({ comment: { id, userId, content, targetUserId }, name, target }) => ({
    id,
    userId,
    name,
    content,
    type: targetUserId ? 2 : 1,
    targetUserName: target ?? '',
  }))
}

export async function addTeamComment(
  db: Db,
  caller: Caller,
  teamPostId: string,
  { content, answers }: { content: string; answers?: string },
) {
  const [row] = await db.select().from(teamPost).where(eq(teamPost.id, teamPostId))
  // The team is taken from the post, so a caller can't name a team of their own to comment
  // elsewhere.
  const mine = await memberOf(db, caller, found(row, '该素材已被删除').teamId)
  let targetUserId = ''
  if (answers) {
    // The answered comment must stand under the same post: an id from another post finds no row,
    // just as a deleted one does.
    const [target] = await db
      .select()
      .from(teamComment)
      .where(and(eq(teamComment.id, answers), eq(teamComment.teamPostId, teamPostId)))
    targetUserId = found(target, '该评论已被删除').userId
  }
  const comment = { id: newId(), teamPostId, userId: mine.userId, targetUserId, content }
  await db.insert(teamComment).values({ ...comment, createTime: now() })
}

/** A comment may be deleted by its author and by the captain; one that is gone already is deleted. */
export async function deleteTeamComment(db: Db, caller: Caller, id: string) {
  const [row] = await db
    .select({ userId: teamComment.userId, teamId: teamPost.teamId })
    .from(teamComment)
    .innerJoin(teamPost, eq(teamPost.id, teamComment.teamPostId))
    .where(eq(teamComment.id, id))
  // Without the row there is no team to check against, so a repeated delete ends here quietly,
  // before any question of rights.
  if (!row) return
  const { userId, teamId } = row
  const mine = await memberOf(db, caller, teamId)
  if (userId !== mine.userId && !isOwner(mine)) refuse('您没有权限进行此操作')
  await db.delete(teamComment).where(eq(teamComment.id, id))
}
