import { sql, type SQL } from 'drizzle-orm'
import {
  bigint,
  boolean,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** One row for each different choice of a seller of who may see posts. */
export const audience = pgTable(
  'audience',
  {
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    /** "0" everybody, "1" nobody else, "2" only `members`, "3" the fans but `members`. */
    kind: text().notNull(),
    /** Ids of groups and of people; the default group bears its owner's id. */
    members: text().array().notNull(),
    /** Of kind and members, by which the same choice is found again. */
    hash: text().notNull(),
    /** How many of its posts are on the shelf. */
    posts: integer().notNull().default(0),
  },
  (t) => [
    uniqueIndex('audience_choice').on(t.ownerId, t.hash),
    // Lists of people count what everybody sees of each.
    index('audience_public')
      .on(t.ownerId)
      .where(sql`kind = '0'`),
  ],
)

/** How many of an audience's posts on the shelf came on a day, "2027-01-31" in China. */
export const audienceDay = pgTable(
  'audience_day',
  { audienceId: idColumn().notNull(), day: text().notNull(), posts: integer().notNull() },
  (t) => [primaryKey({ columns: [t.audienceId, t.day] })],
)

/** Added to the place of a post on top. */
export const onTop = sql.raw('4611686018427387904')

/** A post of somebody's album. Its sizes and their stock are variants as those of mall products. */
export const post = pgTable(
  'post',
  {
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    /** The post that this one was taken over from, and its owner; "" for an own post. */
    sourceUserId: text().notNull().default(''),
    sourceProductId: text().notNull().default(''),
    name: text().notNull().default(''),
    code: text().notNull().default(''),
    weight: text().notNull().default(''),
    remarks: text().notNull().default(''),
    brand: text().notNull().default(''),
    unit: text().notNull().default(''),
    years: text().notNull().default(''),
    season: text().notNull().default(''),
    content: text().notNull(),
    isVideo: boolean().notNull(),
    images: jsonb().$type<string[]>().notNull(),
    /** The same pictures without the watermarks of this post; a copy has them as its source shows them. */
    originals: jsonb().$type<string[]>().notNull(),
    video: text().notNull().default(''),
    taskId: text().notNull().default(''),
    /** Ids of its categories. */
    categories: text().array().notNull(),
    audienceId: idColumn().notNull(),
    /** "0" off the shelf, "1" on it, "2" on top, "3" moved into a space. */
    state: text().notNull().default('1'),
    /** The amounts on the post's card, one for each code of `postPrices`, 0 for none. */
    prices: cents().array().notNull(),
    /** The amounts that were typed for all sizes. */
    typedPrices: cents().array().notNull(),
    /** The seller's name for the price of their own kind. */
    customName: text().notNull().default(''),
    /** The seller's own cost, which nobody else sees. */
    costPrice: cents(),
    /** Where it stands in its album. Too long for a number: ask for it as text. */
    place: bigint({ mode: 'bigint' })
      .notNull()
      .generatedAlwaysAs(
        (): SQL => sql`id::bigint + case when state = '2' then ${onTop} else 0 end`,
      ),
    /** The audience that counts it; "" while it is off the shelf. */
    countedIn: text().notNull().default(''),
    createTime: moment().notNull(),
    /** When it last came on the shelf or went off it, since it was published. */
    shelfTime: moment(),
    deletedTime: moment(),
    /** Came by itself out of a team whose posts its owner receives. */
    received: boolean().notNull().default(false),
    /** Names the publishing that made it: the same form sent again makes nothing new. */
    draftId: text(),
  },
  (t) => [
    index('post_seen')
      .on(t.audienceId, t.place)
      .where(sql`deleted_time is null and state in ('1', '2')`),
    index('post_films')
      .on(t.audienceId, t.place)
      .where(sql`deleted_time is null and state in ('1', '2') and is_video`),
    index('post_owner')
      .on(t.ownerId, t.place)
      .where(sql`deleted_time is null`),
    index('post_removed')
      .on(t.ownerId, t.place)
      .where(sql`deleted_time is null and state = '0'`),
    index('post_came')
      .on(t.ownerId, sql`coalesce(shelf_time, create_time)`)
      .where(sql`deleted_time is null and state in ('1', '2')`),
    index('post_went')
      .on(t.ownerId, sql`coalesce(shelf_time, create_time)`)
      .where(sql`deleted_time is null and state = '0'`),
    index('post_code').on(t.ownerId, t.code.op('text_pattern_ops')),
    uniqueIndex('post_draft').on(t.ownerId, t.draftId),
    index('post_copy')
      .on(t.ownerId, t.place)
      .where(sql`source_product_id <> '' and deleted_time is null`),
    index('post_source')
      .on(t.sourceProductId)
      .where(sql`source_product_id <> ''`),
    index('post_doubled')
      .on(t.id)
      .where(sql`source_user_id = owner_id`),
  ],
)

/** By what a post on the shelf is found besides its place. `placePosts` writes it, and nobody else. */
export const postTag = pgTable(
  'post_tag',
  {
    audienceId: idColumn().notNull(),
    /** "category", whose id it is; "1" a single size or "2" a pack, by its name. */
    kind: text().notNull(),
    tag: text().notNull(),
    place: bigint({ mode: 'bigint' }).notNull(),
    postId: idColumn().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.audienceId, t.kind, t.tag, t.place, t.postId] }),
    index('post_tag_post').on(t.postId),
  ],
)

export const postLike = pgTable(
  'post_like',
  { postId: idColumn().notNull(), userId: idColumn().notNull() },
  (t) => [primaryKey({ columns: [t.postId, t.userId] }), index('post_like_user').on(t.userId)],
)

export const postComment = pgTable(
  'post_comment',
  {
    id: idColumn().primaryKey(),
    postId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** The user whom the comment answers; "" for nobody. */
    targetUserId: text().notNull().default(''),
    content: text().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [
    index('post_comment_post').on(t.postId, t.createTime),
    index('post_comment_user').on(t.userId),
  ],
)

/** A buyer's cart for albums, in sizes and packs. */
export const albumCartLine = pgTable(
  'album_cart_line',
  {
    userId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    postId: idColumn().notNull(),
    num: integer().notNull(),
    /** Names the list on which its buyer has sent it to others; "" for none. */
    listKey: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [primaryKey({ columns: [t.userId, t.skuId] })],
)

/** Posts and mall products that somebody shared as one list. */
export const sharedList = pgTable('shared_list', {
  id: idColumn().primaryKey(),
  userId: idColumn().notNull(),
  targets: jsonb().$type<string[]>().notNull(),
  createTime: moment().notNull(),
})
