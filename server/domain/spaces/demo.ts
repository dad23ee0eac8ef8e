import { and, desc, eq } from 'drizzle-orm'
import { post, space, spacePost } from '../../db/schema'
import { salesroomOf, storefrontOf } from '../../demo/gallery'
import type { DemoStep } from '../../demo/world'
import { newId } from '../../ids'

/** One shop keeps what is left over for regular customers, and photos for its resellers. */
export const seed: DemoStep = async (db, { people, idOf, daysAgo }) => {
  const owner = people.find(({ name }) => name === '林夕女装')!
  const ownerId = idOf(owner.name)
  const posts = await db
    .select({ id: post.id })
    .from(post)
    .where(and(eq(post.ownerId, ownerId), eq(post.state, '1')))
    .orderBy(desc(post.id))
  const spaces = [
    { name: '老客尾货专区', cover: storefrontOf(owner), jurisdiction: '1', from: 14, to: 20 },
    { name: '代理素材', cover: salesroomOf(owner), jurisdiction: '0', from: 2, to: 11 },
  ]
  for (const [n, { from, to, ...about }] of spaces.entries()) {
    const id = newId()
    await db.insert(space).values({ ...about, id, ownerId, createTime: daysAgo(40 - n * 12) })
    const chosen = posts.slice(from, to)
    await db
      .insert(spacePost)
      .values(chosen.map((one, i) => ({ spaceId: id, postId: one.id, createTime: daysAgo(i + 1) })))
  }
}
