import { and, eq, isNull, or, sql } from 'drizzle-orm'
import type { AttrGroup, ProductPost } from '@contract/families/productAlbumApi'
import { postMedia } from '@contract/rules/album'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import {
  account,
  audience,
  category,
  favourite,
  follow,
  post,
  postLike,
  relation,
  sku,
} from '../../db/schema'
import { found } from '../../refusal'
import {
  inOwnTeam,
  isInAlbum,
  levelOpen,
  ofFollow,
  ofRelation,
  priceLines,
  pricesOfPost,
  sees,
} from './seen'

/** The names of the colours, or of the sizes, of a post in their order. */
const variantNames = (kind: 'color' | 'size', place: 'colorPlace' | 'sizePlace') =>
  sql<string[]>`array(select ${sku[kind]} from ${sku}
    where ${sku.productId} = ${post.id} and ${sku[kind]} <> ''
    group by ${sku[kind]} order by min(${sku[place]}))`

const postsWith = prepared((db) =>
  db
    .select({
      post: {
        id: post.id,
        ownerId: post.ownerId,
        name: post.name,
        code: post.code,
        weight: post.weight,
        content: post.content,
        isVideo: post.isVideo,
        images: post.images,
        video: post.video,
        state: post.state,
        prices: post.prices,
        customName: post.customName,
        createTime: post.createTime,
      },
      kind: audience.kind,
      place: sql<string>`${post.place}::text`,
      codes: pricesOfPost,
      tenths: levelOpen,
      head: account.head,
      name: account.name,
      colours: variantNames('color', 'colorPlace'),
      sizes: variantNames('size', 'sizePlace'),
      categories: sql<{ id: string; labelName: string }[]>`(
        select coalesce(json_agg(json_build_object('id', ${category.id}, 'labelName', ${category.name})), '[]')
        from ${category} where ${category.id} = any(${post.categories}))`,
      isLike: sql<0 | 1>`(select count(*)::int from ${postLike}
        where ${postLike.postId} = ${post.id} and ${postLike.userId} = ${given('userId')})`,
      isCollection: sql<0 | 1>`(select count(*)::int from ${favourite}
        where ${favourite.targetId} = ${post.id} and ${favourite.userId} = ${given('userId')})`,
    })
    .from(post)
    .innerJoin(audience, eq(audience.id, post.audienceId))
    .innerJoin(account, eq(account.id, post.ownerId))
    .leftJoin(relation, ofRelation)
    .leftJoin(follow, ofFollow)
    .where(
      and(
        sql`${post.id} = any(${given('ids')})`,
        isNull(post.deletedTime),
        or(eq(post.ownerId, given('userId')), isInAlbum),
        or(sees, inOwnTeam),
      ),
    ),
)

type Viewer = Pick<Caller, 'userId'>
export type SeenPost = Awaited<ReturnType<typeof postsWith>>[number]

/** Posts by their ids, as far as a viewer may see them and know their prices. */
export async function postsFor(db: Db, { userId }: Viewer, ids: string[]) {
  const rows = ids.length ? await postsWith(db, { userId, ids }) : []
  return new Map(rows.map((row) => [row.post.id, row]))
}

export const postFor = async (db: Db, viewer: Viewer, id: string) =>
  found((await postsFor(db, viewer, [id])).get(id), '该动态已下架或不存在')

/** The cover of a post; that of a video is its first second. */
export const coverOf = ({ images, video }: { images: string[]; video: string }) =>
  images[0] ?? (video && `${video}?x-oss-process=video/snapshot,t_1000,f_jpg,w_0,h_0,m_fast`)

/** The name of a post where it is sold; without one its first words. */
export const nameOf = ({ name, content }: { name: string; content: string }) =>
  name || [...content].slice(0, 50).join('')

/** A group of attributes; one without values isn't there. */
export const attribute = (type: '1' | '2', name: string, list: string[]): AttrGroup[] =>
  list.some(Boolean) ? [{ type, name, list }] : []

export const categoriesOf = ({ categories }: SeenPost): AttrGroup[] =>
  categories.length ? [{ type: '3', name: '分类', list: categories }] : []

export function postRecord(row: SeenPost, { userId }: Viewer): ProductPost {
  const { ownerId, isVideo, images, ...content } = row.post
  const time = timeText(content.createTime)
  return {
    id: content.id,
    createUserId: ownerId,
    isMe: ownerId === userId,
    head: row.head,
    name: row.name,
    time,
    createTime: time,
    mon: String(Number(time.slice(5, 7))),
    day: time.slice(8, 10),
    content: content.content,
    productName: content.name,
    productCode: content.code,
    albumType: isVideo ? postMedia.film : postMedia.pictures,
    imageList: images,
    mainImage: coverOf(row.post),
    video: content.video,
    jurisdiction: row.kind,
    state: content.state,
    isLike: row.isLike,
    isCollection: row.isCollection,
    priceList: priceLines(content.prices, row),
    attrList: [
      ...attribute('1', '颜色', row.colours),
      ...attribute('1', '尺码', row.sizes),
      ...attribute('2', '货号', [content.code]),
      ...categoriesOf(row),
    ],
    place: row.place,
  }
}

/** Posts as rows of a list, in the order of their ids. */
export async function postRows(db: Db, viewer: Viewer, ids: string[]) {
  const posts = await postsFor(db, viewer, ids)
  return ids.flatMap((id) => {
    const row = posts.get(id)
    return row ? postRecord(row, viewer) : []
  })
}
