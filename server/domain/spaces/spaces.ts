import { and, asc, count, desc, eq, ilike, inArray, isNull, ne, or } from 'drizzle-orm'
import type { SpaceAlbum, SpaceProduct } from '@contract/families/spaceAlbumApi'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, partsOf, type PageWish } from '../../db/lists'
import { post, space, spacePost } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { found, refuse } from '../../refusal'
import { placePosts } from '../album/places'
import { coverOf } from '../album/posts'
import { onErase } from '../accounts/leaving'

type Viewer = Pick<Caller, 'userId'>

/** Nobody answers questions yet: others see what is public. */
const open = ({ userId }: Viewer) => or(eq(space.ownerId, userId), eq(space.jurisdiction, '0'))

export function spacesOf(db: Db, viewer: Viewer, ownerId: string): Promise<SpaceAlbum[]> {
  return db
    .select({
      spaceAlbumId: space.id,
      cover: space.cover,
      albumName: space.name,
      imageNum: count(spacePost.postId),
      jurisdiction: space.jurisdiction,
    })
    .from(space)
    .leftJoin(spacePost, eq(spacePost.spaceId, space.id))
    .where(and(eq(space.ownerId, ownerId), open(viewer)))
    .groupBy(space.id)
    .orderBy(asc(space.createTime))
}

export async function spaceProducts(
  db: Db,
  viewer: Viewer,
  spaceId: string,
  { limit = 20, offset = 1, text = '' }: PageWish & { text?: string },
): Promise<SpaceProduct[]> {
  const rows = await db
    .select({ post, createTime: spacePost.createTime })
    .from(spacePost)
    .innerJoin(space, eq(space.id, spacePost.spaceId))
    .innerJoin(post, eq(post.id, spacePost.postId))
    .where(
      and(
        eq(space.id, spaceId),
        open(viewer),
        isNull(post.deletedTime),
        ne(post.state, '0'),
        ...partsOf(text).map((part) => ilike(post.content, containing(part))),
      ),
    )
    .orderBy(desc(spacePost.createTime), desc(post.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ post, createTime }) => ({
    id: post.id,
    mainImage: coverOf(post),
    imageList: post.images,
    createTime: timeText(createTime),
  }))
}

/** Puts own posts into an own space; what stands there already stays where it is. */
export async function putIntoSpace(db: Db, userId: string, spaceId: string, ids: string[]) {
  if (!ids.length) refuse('请选择商品')
  const [own] = await db
    .select({ id: space.id })
    .from(space)
    .where(and(eq(space.id, spaceId), eq(space.ownerId, userId)))
  found(own, '该相册已被删除')
  const posts = await db
    .select({ id: post.id })
    .from(post)
    .where(and(inArray(post.id, ids), eq(post.ownerId, userId), isNull(post.deletedTime)))
  if (posts.length < new Set(ids).size) refuse('只能选择自己的商品')
  await db
    .insert(spacePost)
    .values(posts.map(({ id: postId }) => ({ spaceId, postId, createTime: now() })))
    .onConflictDoNothing()
}

/** The same, and the album shows them no longer. */
export async function moveIntoSpace(db: Db, userId: string, spaceId: string, ids: string[]) {
  await putIntoSpace(db, userId, spaceId, ids)
  await db.update(post).set({ state: '3' }).where(inArray(post.id, ids))
  await placePosts(db, ids)
}

onErase('spaces', {
  async erase(db, userId) {
    const own = await db.delete(space).where(eq(space.ownerId, userId)).returning({ id: space.id })
    const ids = own.map(({ id }) => id)
    await db.delete(spacePost).where(inArray(spacePost.spaceId, ids))
  },
})

seeds('spaces', ['album'], () => import('./demo'))
