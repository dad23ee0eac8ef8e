import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import type { CollectedPost } from '@contract/families/userInfoApi'
import { postMedia } from '@contract/rules/album'
import { audiences, isShown, shelfStates } from '@contract/rules/shelf'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf, type PageWish } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import {
  account,
  audience,
  favourite,
  follow,
  post,
  product,
  relation,
  sharedList,
} from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { productsFor } from '../products/detail'
import { coverOf, postsFor } from './posts'
import { inOwnTeam, ofFollow, ofRelation, sees } from './seen'

/** What few may see is passed on by its owner alone. */
const mayPassOn = ({ userId }: Caller, ownerId: string, kind: string) =>
  ownerId === userId || kind === audiences.everybody

/** The covers of posts and mall products that somebody may see, by their ids, and who may pass them on. */
export async function coversSeen(db: Db, caller: Caller, ids: string[]) {
  const posts = await postsFor(db, caller, ids)
  const others = ids.filter((id) => !posts.has(id))
  const products = others.length ? [...(await productsFor(db, caller, others))] : []
  return new Map([
    ...[...posts].map(
      ([id, seen]) =>
        [
          id,
          { cover: coverOf(seen.post), mayShare: mayPassOn(caller, seen.post.ownerId, seen.kind) },
        ] as const,
    ),
    ...products.map(([id, { content, mayShare }]) => {
      return [id, { cover: coverOf(content), mayShare }] as const
    }),
  ])
}

/** Marks a post or a mall product, or unmarks it, even when it is gone. */
export async function collect(db: Db, caller: Caller, targetId: string, wanted: boolean) {
  const { userId } = caller
  if (!wanted) {
    await db
      .delete(favourite)
      .where(and(eq(favourite.userId, userId), eq(favourite.targetId, targetId)))
    return
  }
  found((await coversSeen(db, caller, [targetId])).has(targetId) || undefined, '商品已下架')
  await db.insert(favourite).values({ userId, targetId, createTime: now() }).onConflictDoNothing()
}

/** Posts that somebody kept, in whatever state; `seen`: they may know what it shows. */
export const markedPosts = prepared((db) =>
  db
    .select({
      post,
      head: account.head,
      name: account.name,
      kind: audience.kind,
      seen: sql<boolean>`(${sees} or ${inOwnTeam})`,
    })
    .from(post)
    .innerJoin(audience, eq(audience.id, post.audienceId))
    .innerJoin(account, eq(account.id, post.ownerId))
    .leftJoin(relation, ofRelation)
    .leftJoin(follow, ofFollow)
    .where(sql`${post.id} = any(${given('ids')})`),
)

/**
 * The favourites, the latest first. What was taken down stays among them and says so; what its owner
 * no longer shows to the caller has lost its text and pictures too. `only` those of mall fronts.
 */
export async function favouritesOf(
  db: Db,
  caller: Caller,
  { limit = 10, offset = 1 }: PageWish,
  only?: 'mall',
): Promise<CollectedPost[]> {
  const marks = await db
    .select({ id: favourite.targetId })
    .from(favourite)
    .where(
      and(
        eq(favourite.userId, caller.userId),
        only
          ? sql`exists (select 1 from ${product} where ${eq(product.id, favourite.targetId)})`
          : undefined,
      ),
    )
    .orderBy(desc(favourite.createTime), desc(favourite.targetId))
    .limit(limit)
    .offset((offset - 1) * limit)
  const ids = idsOf(marks)
  if (!ids.length) return []
  const marked = [
    ...(await postsMarked(db, caller, ids)),
    ...(await productsMarked(db, caller, ids)),
  ]
  const rows = new Map(marked.map((row) => [row.id, rowOf(row)]))
  return ids.flatMap((id) => rows.get(id) ?? [])
}

async function postsMarked(db: Db, caller: Caller, ids: string[]): Promise<Marked[]> {
  const rows = await markedPosts(db, { userId: caller.userId, ids })
  return rows.map(({ post: kept, kind, head, name, seen }) => ({
    ...kept,
    head,
    name,
    seen,
    isMall: false,
    mayKeep: true,
    mayShare: isShown(kept) && mayPassOn(caller, kept.ownerId, kind),
    isOn: isShown(kept),
  }))
}

async function productsMarked(db: Db, caller: Caller, ids: string[]): Promise<Marked[]> {
  const seen = await productsFor(db, caller, ids)
  const rows = await db
    .select({ kept: product, head: account.head, name: account.name })
    .from(product)
    .innerJoin(account, eq(account.id, product.ownerId))
    .where(inArray(product.id, ids))
  return rows.map(({ kept, head, name }) => {
    const { content: shown, mayKeep = false, mayShare = false } = seen.get(kept.id) ?? {}
    return {
      ...(shown ?? kept),
      id: kept.id,
      ownerId: kept.ownerId,
      createTime: kept.createTime,
      head,
      name,
      seen: Boolean(shown) || (kept.jurisdiction === audiences.everybody && !kept.spaceId),
      isMall: true,
      mayKeep,
      mayShare,
      isOn: Boolean(shown),
    }
  })
}

interface Marked {
  id: string
  ownerId: string
  head: string
  name: string
  createTime: Date
  content: string
  images: string[]
  video: string
  deletedTime: Date | null
  isMall: boolean
  mayKeep: boolean
  mayShare: boolean
  /** The caller may know what it shows, whether it is on the shelf or not. */
  seen: boolean
  isOn: boolean
}

function rowOf(marked: Marked): CollectedPost {
  const { id, seen, isOn, deletedTime } = marked
  const images = seen ? marked.images : []
  const video = seen ? marked.video : ''
  const cover = coverOf({ images, video })
  return {
    productId: id,
    id,
    createUserId: marked.ownerId,
    head: marked.head,
    name: marked.name,
    createTime: timeText(marked.createTime),
    content: seen ? marked.content : '',
    albumType: marked.video ? postMedia.film : postMedia.pictures,
    strings: images,
    imageList: images,
    images: cover,
    mainImage: cover,
    video,
    productDeleted: deletedTime ? 1 : 0,
    state: seen && isOn && !deletedTime ? shelfStates.on : shelfStates.off,
    isMall: marked.isMall,
    mayKeep: marked.mayKeep,
    mayShare: marked.mayShare,
  }
}

/** Keeps a list, as far as somebody may see it and pass it on, under an id for a card that opens it. */
export async function shareList(db: Db, caller: Caller, ids: string[]) {
  const seen = await coversSeen(db, caller, ids)
  const targets = ids.filter((id) => seen.get(id)?.mayShare)
  if (!targets.length) refuse('暂无商品可分享')
  const id = newId()
  await db.insert(sharedList).values({ id, userId: caller.userId, targets, createTime: now() })
  return id
}
