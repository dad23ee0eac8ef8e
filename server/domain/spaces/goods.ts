import { and, asc, desc, eq, gt, inArray, isNull, ne, not, sql } from 'drizzle-orm'
import type { SpaceProduct } from '@contract/families/spaceAlbumApi'
import { inSpacesAlone, shelfStates } from '@contract/rules/shelf'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, holds, idsOf, partsOf, wordsIn, type PageWish } from '../../db/lists'
import { listing, post, product } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { copyIntoSpace, postsOnMall } from '../album/onMall'
import { placePosts } from '../album/places'
import { coverOf } from '../album/posts'
import { linesOfProduct } from '../album/spec'
import { productsFor } from '../products/detail'
import { listingWords, refreshListings } from '../products/listings'
import { contentProduct, isContent, listedProduct } from '../products/products'
import { inSpace, refuseUnsellable } from '../products/shelf'

type Product = typeof product.$inferSelect

interface GoodsWish extends PageWish {
  text?: string
  oldestFirst?: boolean
}

/** The goods of a space into which the caller may look, those on top first. */
export async function goodsOf(
  db: Db,
  caller: Caller,
  spaceId: string,
  { limit = 10, offset = 1, text = '', oldestFirst = false }: GoodsWish,
): Promise<SpaceProduct[]> {
  const parts = partsOf(text)
  const words = sql.param(listingWords(spaceId, parts.flatMap(wordsIn)))
  const rows = await db
    .select({ id: listing.productId })
    .from(listing)
    .where(
      and(
        eq(listing.ownerId, spaceId),
        gt(listing.state, shelfStates.off),
        parts.length ? sql`${listing.words} @> ${words}::text[]` : undefined,
        parts.length ? holds(listing.text, sql.param(parts.map(containing))) : undefined,
      ),
    )
    .orderBy(desc(listing.state), (oldestFirst ? asc : desc)(listing.time), asc(listing.productId))
    .limit(limit)
    .offset((offset - 1) * limit)
  const ids = idsOf(rows)
  const products = await productsFor(db, caller, ids)
  return ids.flatMap((id) => {
    const seen = products.get(id)
    if (!seen) return []
    const { listed, content } = seen
    const time = timeText(listed.createTime)
    return {
      id,
      shopProductId: id,
      content: content.content || content.name,
      mainImage: coverOf(content),
      imageList: content.images,
      video: content.video,
      priceList: linesOfProduct(seen),
      state: listed.state as SpaceProduct['state'],
      createTime: time,
      mon: String(Number(time.slice(5, 7))),
      day: time.slice(8, 10),
    }
  })
}

/** The post of which something was made, or else the product, whatever places show it. */
const goods = sql<string>`coalesce(nullif(${contentProduct.copiedProductId}, ''), ${contentProduct.id})`

/** Of these, the ones whose goods a space doesn't show yet, and each goods once. */
async function lackingIn(db: Db, spaceId: string, ids: string[]) {
  const there = await db
    .select({ goods })
    .from(listing)
    .innerJoin(contentProduct, eq(contentProduct.id, listing.shownId))
    .where(eq(listing.ownerId, spaceId))
  const wished = await db
    .select({ id: listedProduct.id, goods })
    .from(listedProduct)
    .innerJoin(contentProduct, isContent)
    .where(inArray(listedProduct.id, ids))
    .orderBy(asc(listedProduct.id))
  const known = new Set(there.map((row) => row.goods))
  const fresh = new Map(
    wished.flatMap((row) => (known.has(row.goods) ? [] : [[row.goods, row.id]])),
  )
  return new Set(fresh.values())
}

/**
 * Lists products in a space of their shop, under ids of their own there. One that stands there already
 * stays where it is.
 */
export async function listIn(db: Db, { shopId }: Caller, spaceId: string, ids: string[]) {
  if (!ids.length) refuse('请选择商品再进行操作')
  const own = await db
    .select()
    .from(product)
    .where(and(inArray(product.id, ids), eq(product.ownerId, shopId), isNull(product.deletedTime)))
  if (own.length < new Set(ids).size) refuse('只能选择自己的商品')
  const lacking = await lackingIn(db, spaceId, ids)
  const place = new Map(ids.map((id, at) => [id, at]))
  // At one moment, or they would stand in another order where the clock ticked between two.
  const createTime = now()
  const rows = own
    .filter(({ id }) => lacking.has(id))
    .toSorted((a, b) => place.get(a.id)! - place.get(b.id)!)
    .map((row) => ({
      id: newId(),
      ownerId: shopId,
      spaceId,
      sourceUserId: row.sourceUserId,
      sourceProductId: row.sourceProductId || row.id,
      hide: row.hide,
      createTime,
    }))
  if (!rows.length) return
  const added = await db
    .insert(product)
    .values(rows)
    .onConflictDoNothing()
    .returning({ id: product.id })
  await refreshListings(db, added)
}

/**
 * Puts own products into a space, and own posts as goods that can be bought there. `moved`: the album,
 * or the mall front, shows them no longer.
 */
export async function putInto(
  db: Db,
  caller: Caller,
  spaceId: string,
  ids: string[],
  moved = false,
) {
  const ofMall = await db
    .select({ id: product.id })
    .from(product)
    .where(and(inArray(product.id, ids), eq(product.spaceId, '')))
  const onFront = new Set(idsOf(ofMall))
  const posts = ids.filter((id) => !onFront.has(id))
  // At one moment, as `listIn` has it.
  const createTime = now()
  for (const id of posts) await copyIntoSpace(db, caller, id, spaceId, createTime)
  if (onFront.size || !posts.length) await listIn(db, caller, spaceId, [...onFront])
  if (!moved) return
  const left = await db
    .update(product)
    .set({ state: inSpacesAlone.product })
    .where(and(inArray(product.id, [...onFront]), eq(product.sourceProductId, '')))
    .returning({ id: product.id })
  await refreshListings(db, left)
  await db.update(post).set({ state: inSpacesAlone.post }).where(inArray(post.id, posts))
  await placePosts(db, posts)
}

/** Goods of the caller's spaces, to be changed. */
async function inOwnSpaces(db: Db, { userId }: Caller, ids: string[]) {
  if (!ids.length) refuse('请选择商品再进行操作')
  const rows = await db
    .select()
    .from(product)
    .where(
      and(
        inArray(product.id, ids),
        eq(product.ownerId, userId),
        ne(product.spaceId, ''),
        isNull(product.deletedTime),
      ),
    )
    .orderBy(asc(product.id))
    .for('update')
  if (rows.length < new Set(ids).size) refuse('商品不存在或已被删除')
  return rows
}

/** Moves goods into another space of the caller's. What it has already only leaves the old one. */
export async function moveToSpace(db: Db, caller: Caller, spaceId: string, ids: string[]) {
  const moved = (await inOwnSpaces(db, caller, ids)).filter((row) => row.spaceId !== spaceId)
  const lacking = await lackingIn(db, spaceId, idsOf(moved))
  const fresh = moved.filter(({ id }) => lacking.has(id))
  await db
    .update(product)
    .set({ spaceId })
    .where(inArray(product.id, idsOf(fresh)))
  await refreshListings(db, fresh)
  await takeOut(db, idsOf(moved.filter(({ id }) => !lacking.has(id))))
}

export async function removeGoods(db: Db, caller: Caller, ids: string[]) {
  await inOwnSpaces(db, caller, ids)
  await takeOut(db, ids)
}

/** Another place still shows a copy of the post. */
const isCopied = sql`exists (select from ${product}
  where ${product.copiedProductId} = ${post.id} and ${product.copiedProductId} <> '' and ${product.deletedTime} is null)`

/**
 * Takes goods out of spaces; on the mall front they stay. What stood nowhere else has gone, and a post
 * that was moved here lies among those off the shelf.
 */
export async function takeOut(db: Db, ids: string[]) {
  if (!ids.length) return
  const gone = await db
    .update(product)
    .set({ deletedTime: now() })
    .where(inArray(product.id, ids))
    .returning({
      id: product.id,
      source: product.sourceProductId,
      postId: product.copiedProductId,
    })
  const homeless = await db
    .update(product)
    .set({ deletedTime: now() })
    .where(
      and(
        inArray(
          product.id,
          gone.map(({ source }) => source),
        ),
        eq(product.state, inSpacesAlone.product),
        not(inSpace),
      ),
    )
    .returning({ id: product.id, postId: product.copiedProductId })
  await refreshListings(db, [...gone, ...homeless])
  const posts = await db
    .update(post)
    .set({ state: shelfStates.off, shelfTime: now() })
    .where(
      and(
        inArray(
          post.id,
          [...gone, ...homeless].map(({ postId }) => postId),
        ),
        eq(post.state, inSpacesAlone.post),
        not(isCopied),
      ),
    )
    .returning({ id: post.id })
  await placePosts(db, idsOf(posts))
}

/**
 * Shows goods of a space on the mall front too, where they are one product from then on. One that is there already
 * keeps its place, and a post that is sold there its price.
 */
export async function showOnFront(db: Db, caller: Caller, ids: string[], hide: boolean) {
  const rows = await inOwnSpaces(db, caller, ids)
  const contents = rows.map((row) => row.sourceProductId || row.id)
  const own = await db
    .select()
    .from(product)
    .where(
      and(
        inArray(product.id, contents),
        eq(product.ownerId, caller.userId),
        isNull(product.deletedTime),
      ),
    )
  const posts = own.map(({ copiedProductId }) => copiedProductId)
  const there = await postsOnMall(db, caller.userId, posts)
  const known = new Set(there.map(({ copiedProductId }) => copiedProductId))
  const fresh = own.filter(({ copiedProductId }) => !known.has(copiedProductId))
  await bringToFront(
    db,
    fresh.filter((row) => row.spaceId),
  )
  const isTheirs = inArray(product.id, idsOf([...there, ...fresh]))
  await db
    .update(product)
    .set({ state: shelfStates.on, createTime: now() })
    .where(and(isTheirs, inArray(product.state, [inSpacesAlone.product, shelfStates.off])))
  const shown = await db.update(product).set({ hide }).where(isTheirs).returning({ id: product.id })
  await refreshListings(db, shown)
  await refuseUnsellable(db, idsOf(shown))
}

/** Makes copies that only a space had products of the front, and lists them in the space as before. */
async function bringToFront(db: Db, copies: Product[]) {
  if (!copies.length) return
  await db
    .update(product)
    .set({ spaceId: '', state: shelfStates.on, createTime: now() })
    .where(inArray(product.id, idsOf(copies)))
  const places = copies.map(({ ownerId, spaceId, sourceUserId, state, hide, ...row }) => ({
    id: newId(),
    ownerId,
    spaceId,
    sourceUserId,
    sourceProductId: row.id,
    state,
    hide,
    createTime: row.createTime,
    pinnedTime: row.pinnedTime,
  }))
  await db.insert(product).values(places)
  await refreshListings(db, places)
}
