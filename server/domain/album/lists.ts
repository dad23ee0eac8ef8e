import { eq, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { AlbumSizes, CategoryLabel } from '@contract/families/labelApi'
import type { AlbumTopInfo, GalleryDay } from '@contract/families/productAlbumApi'
import { sizeKinds, type SizeKind } from '@contract/rules/sizeKinds'
import { dayText, momentOf } from '../../clock'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, idsOf, partsOf, type PageWish } from '../../db/lists'
import { given, prepared, preparedSql } from '../../db/prepared'
import { account, audience, follow, onTop, post, postTag, shop, sku } from '../../db/schema'
import { idBefore } from '../../ids'
import { found } from '../../refusal'
import { bySize } from '../products/sizes'
import { categoryTree } from '../products/categories'
import { daysAgo, figuresSince } from '../figures'
import { postsSeen } from './counts'
import { coverOf } from './posts'
import { bond, isOffShelf, isInAlbum, shows } from './seen'

export interface Wish extends PageWish {
  /** The place of the last known row. */
  after?: string
  text?: string
  only?: 'videos' | 'pictures'
  /** No older than so many days. */
  days?: number
  /** Any of these categories; none of them finds nothing. */
  categories?: string[]
  size?: string
  /** Off the shelf, which only the owner may ask for. */
  removed?: boolean
  /** By time alone, as the gallery stands. */
  byTime?: boolean
}

/** The parts that a question may have; for each combination the SQL is written once. */
type Part = 'own' | 'removed' | 'tags' | 'size' | 'text' | 'videos' | 'pictures' | 'days' | 'byTime'

/** Posts by one of the wanted tags, those of an owner, or those of an audience that is open. */
function sourceOf(parts: Set<Part>) {
  if (parts.has('own')) return sql`${post} where ${post.ownerId} = ${given('ownerId')}`
  if (!parts.has('tags')) return sql`${post} where ${post.audienceId} = open.id`
  return sql`${postTag} join ${post} on ${post.id} = ${postTag.postId}
    where ${postTag.audienceId} = open.id
      and ${postTag.kind} = wanted.kind and ${postTag.tag} = wanted.tag`
}

const isRecent = (place: AnyPgColumn) => sql`
  ${place} >= ${given('sinceId')}::bigint and ${post.createTime} >= ${given('sinceTime')}::timestamptz`
const holdsText = sql`
  concat_ws(' ', ${post.name}, ${post.code}, ${post.content}) ilike all (${given('text')}::text[])`
const hasSize = sql`exists (
  select 1 from ${sku} where ${sku.productId} = ${post.id} and ${sku.size} = ${given('size')})`

/** Places behind every other, and behind every other that isn't on top. */
const last = '9223372036854775807'
const lastByTime = '4611686018427387903'

/**
 * The posts of an album from a place on. For who isn't its owner it reads the first ones of each
 * audience that is open to them, so that the cost doesn't follow the number of posts. What is on top
 * stands behind all other places: a list by time reads it as a second stretch.
 */
function pageOf(parts: Set<Part>) {
  const where = (part: Part, condition: SQL) => (parts.has(part) ? sql` and ${condition}` : sql``)
  const own = parts.has('own')
  const byTag = parts.has('tags') && !own
  const place = byTag ? postTag.place : post.place
  const stretch = parts.has('byTime') ? sql`stretch` : sql`0`
  const rows = sql`select ${post.id} as id, ${place} - ${stretch} as place from ${sourceOf(parts)}
    and ${post.deletedTime} is null and ${parts.has('removed') ? isOffShelf : isInAlbum}
    and ${place} >= ${stretch} and ${place} < ${stretch} + ${given('after')}::bigint
    ${where('videos', sql`${post.isVideo}`)} ${where('pictures', sql`not ${post.isVideo}`)}
    ${where('days', isRecent(place))} ${where('text', holdsText)} ${where('size', hasSize)}
    ${own ? where('tags', sql`${post.categories} && ${given('tags')}::text[]`) : sql``}
    order by ${place} desc limit ${given('most')}::int`
  const sources = [
    ...(own ? [] : [sql`open`]),
    ...(parts.has('byTime') ? [sql`(values (0::bigint), (${onTop})) side (stretch)`] : []),
    ...(byTag
      ? [sql`unnest(${given('kinds')}::text[], ${given('tags')}::text[]) wanted (kind, tag)`]
      : []),
    sql`lateral (${rows}) one`,
  ]
  const open = sql`with open as materialized (
    select ${audience.id} as id from ${audience} ${bond}
    where ${audience.ownerId} = ${given('ownerId')} and ${shows})`
  return preparedSql<{ id: string; place: string }>(sql`${own ? sql`` : open}
    select id, place::text as place from (
      select ${byTag ? sql`distinct` : sql``} one.id, one.place from ${sql.join(sources, sql`, `)}
    ) found order by found.place desc limit ${given('limit')}::int offset ${given('skip')}::int`)
}

const pages = new Map<string, ReturnType<typeof pageOf>>()

type Viewer = Pick<Caller, 'userId'>

/** One page of the posts of an album that somebody sees: their ids and places. */
export async function pageOfPosts(db: Db, { userId }: Viewer, ownerId: string, wish: Wish) {
  const { limit = 10, offset = 1, after, only, days, categories, size } = wish
  const words = partsOf(wish.text)
  const own = userId === ownerId
  // A size alone is looked up like a category, as a single one and as a pack.
  const tags = categories ?? (size && !own ? [size, size] : undefined)
  const has: Record<Part, unknown> = {
    own,
    removed: wish.removed,
    tags,
    size: size && (own || categories),
    text: words.length,
    videos: only === 'videos',
    pictures: only === 'pictures',
    days,
    byTime: wish.byTime,
  }
  const parts = (Object.keys(has) as Part[]).filter((part) => has[part])
  const page = pages.get(parts.join()) ?? pageOf(new Set(parts))
  pages.set(parts.join(), page)
  const skip = after ? 0 : (offset - 1) * limit
  const end = wish.byTime ? lastByTime : last
  const isPlace = /^\d{1,19}$/.test(after ?? '') && BigInt(after!) < BigInt(end)
  return page(db, {
    userId,
    ownerId,
    after: isPlace ? after : end,
    limit,
    skip,
    most: skip + limit,
    ...(days && { sinceId: idBefore(days), sinceTime: momentOf(daysAgo(days)).toISOString() }),
    text: words.map(containing),
    kinds: categories ? categories.map(() => 'category') : Object.values(sizeKinds),
    tags,
    size,
  })
}

/** How many pictures of a day one row holds; more of them begin another. */
const tilesInRow = 30

const tilesWith = prepared((db) =>
  db
    .select({ id: post.id, images: post.images, video: post.video, createTime: post.createTime })
    .from(post)
    .where(sql`${post.id} = any(${given('ids')})`),
)

async function galleryPage(db: Db, viewer: Viewer, ownerId: string, limit: number, wish: Wish) {
  const places = await pageOfPosts(db, viewer, ownerId, {
    ...wish,
    limit: limit * tilesInRow,
    byTime: true,
  })
  const rows = await tilesWith(db, { ids: idsOf(places) })
  const tiles = new Map(rows.map((row) => [row.id, row]))
  const days: GalleryDay[] = []
  for (const { id, place } of places) {
    const { images, video, createTime } = tiles.get(id)!
    const date = dayText(createTime)
    let day = days.at(-1)
    if (day?.date !== date || day.list.length === tilesInRow) {
      if (days.length === limit) break
      day = { date, list: [], place }
      days.push(day)
    }
    day.list.push({ id, mainImage: coverOf({ images, video }), num: images.length || 1 })
    day.place = place
  }
  return days
}

/** The posts that somebody sees, day by day. */
export async function gallery(
  db: Db,
  viewer: Viewer,
  ownerId: string,
  { limit = 10, offset = 1, after, categories }: Wish,
): Promise<GalleryDay[]> {
  const pageBehind = (place?: string) =>
    galleryPage(db, viewer, ownerId, limit, { after: place, categories })
  let days = await pageBehind(after)
  // Where a page begins is known only from the end of the one before.
  for (let before = 1; before < offset && !after; before++)
    days = days.length < limit ? [] : await pageBehind(days.at(-1)!.place)
  return days
}

const ownerWith = prepared((db) =>
  db
    .select({
      person: account,
      banners: shop.banners,
      isLive: shop.isLive,
      follows: sql<boolean>`exists (select 1 from ${follow}
        where ${follow.followerId} = ${given('userId')} and ${follow.followedId} = ${account.id})`,
    })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.id))
    .where(eq(account.id, given('ownerId'))),
)

/** The head of an album: its owner, and how much a viewer sees there. */
export async function albumTop(db: Db, { userId }: Viewer, ownerId: string): Promise<AlbumTopInfo> {
  const [owner] = await ownerWith(db, { userId, ownerId })
  const { person, banners, isLive, follows } = found(owner, '账号不存在')
  const { all } = (await figuresSince(db, [ownerId], { all: '' }))(ownerId)
  return {
    userId: ownerId,
    name: person.name,
    head: person.head,
    autograph: person.autograph,
    backgroundImage: banners.join(','),
    ...(await postsSeen(db, userId, [ownerId]))(ownerId),
    popularity: all.albumVisits,
    isMe: userId === ownerId,
    openShop: personOf(person).kind !== 'buyer',
    isFollow: follows,
    liveState: isLive ? '1' : '0',
  }
}

/** The categories of an album that a list asks for, by ids or by names; undefined for all posts. */
export async function categoriesAsked(
  db: Db,
  ownerId: string,
  {
    labelIds,
    oneLabel = '',
    twoLabel,
  }: { labelIds: string[]; oneLabel?: string; twoLabel: string },
) {
  if (!labelIds.length && !oneLabel && !twoLabel) return undefined
  const tree = await categoryTree(db, ownerId)
  const groups = tree.filter(({ labelName }) => !oneLabel || labelName === oneLabel)
  const all = groups.flatMap(({ labelList }) => labelList)
  const isWanted = ({ labelId, labelName }: CategoryLabel) => {
    if (labelIds.length) return labelIds.includes(labelId)
    return !twoLabel || labelName === twoLabel || twoLabel.split(',').includes(labelName)
  }
  return all.filter(isWanted).map(({ labelId }) => labelId)
}

const sizesSeen = preparedSql<{ kind: string; size: string }>(sql`
  with recursive open as materialized (
    select ${audience.id} as id from ${audience} ${bond}
    where ${audience.ownerId} = ${given('ownerId')} and ${shows} and ${audience.posts} > 0
  ), step as (
    select id, kind, (select min(${postTag.tag}) from ${postTag}
      where ${postTag.audienceId} = open.id and ${postTag.kind} = side.kind) as size
    from open, (values ('1'), ('2')) side (kind)
    union all
    select id, kind, (select min(${postTag.tag}) from ${postTag}
      where ${postTag.audienceId} = step.id and ${postTag.kind} = step.kind
        and ${postTag.tag} > step.size)
    from step where size is not null
  ) select distinct kind, size from step where size is not null`)

/** The sizes of the posts that somebody sees in an album, single ones and packs. */
export async function albumSizes(db: Db, { userId }: Viewer, ownerId: string): Promise<AlbumSizes> {
  const seen = await sizesSeen(db, { userId, ownerId })
  const ofKind = (kind: SizeKind) =>
    seen
      .filter((row) => row.kind === sizeKinds[kind])
      .map(({ size }) => size)
      .toSorted(bySize)
  return { sizeList: ofKind('single'), sizeListLM: ofKind('pack') }
}
