import { sql } from 'drizzle-orm'
import {
  boolean,
  index,
  integer,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
  type AnyPgColumn,
} from 'drizzle-orm/pg-core'
import type { AllocationKind, AllocationState } from '@contract/rules/allocation'
import { idColumn, moment } from './columns'
import { wordsOf } from './words'

/** An album post as it stands in a team. */
export const teamPost = pgTable(
  'team_post',
  {
    id: idColumn().primaryKey(),
    teamId: idColumn().notNull(),
    postId: idColumn().notNull(),
    /** The member who brought it; staff do it for their company. */
    userId: idColumn().notNull(),
    /** "" for none. */
    labelId: text().notNull().default(''),
    essence: boolean().notNull().default(false),
    pinned: boolean().notNull().default(false),
    /** False: it was brought without its prices. */
    priced: boolean().notNull().default(true),
    /**
     * Facts of the post for counts: whether it is on its album's shelf, and how many pictures or films
     * it shows. `placePosts` writes both; null where nobody has yet.
     */
    shown: boolean(),
    pieces: integer().notNull().default(0),
    createTime: moment().notNull(),
  },
  (t) => [
    uniqueIndex('team_post_once').on(t.teamId, t.postId),
    index('team_post_list').on(t.teamId, t.pinned, sql`(id::bigint)`),
    index('team_post_post').on(t.postId),
    index('team_post_unplaced')
      .on(t.postId)
      .where(sql`${t.shown} is null`),
  ],
)

export const teamLike = pgTable(
  'team_like',
  { teamPostId: idColumn().notNull(), userId: idColumn().notNull() },
  (t) => [primaryKey({ columns: [t.teamPostId, t.userId] }), index('team_like_user').on(t.userId)],
)

export const teamComment = pgTable(
  'team_comment',
  {
    id: idColumn().primaryKey(),
    teamPostId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** The person who is answered; "" for nobody. */
    targetUserId: text().notNull().default(''),
    content: text().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [index('team_comment_post').on(t.teamPostId), index('team_comment_user').on(t.userId)],
)

/** A category under which a team finds its posts. */
export const teamLabel = pgTable(
  'team_label',
  {
    id: idColumn().primaryKey(),
    teamId: idColumn().notNull(),
    name: text().notNull(),
    paused: boolean().notNull().default(false),
  },
  (t) => [index('team_label_team').on(t.teamId)],
)

/** The text of a post in which searches on the square look. */
export const goodsText = (t: Record<'code' | 'color' | 'size' | 'remark', AnyPgColumn>) =>
  sql`(${t.code} || ' ' || ${t.color} || ' ' || ${t.size} || ' ' || ${t.remark})`

/** Goods that a member seeks or offers, and the trade that becomes of it. */
export const allocation = pgTable(
  'allocation',
  {
    id: idColumn().primaryKey(),
    teamId: idColumn().notNull(),
    kind: text().$type<AllocationKind>().notNull(),
    state: text().$type<AllocationState>().notNull().default('open'),
    publisherId: idColumn().notNull(),
    /** "" until it is assigned. */
    takerId: text().notNull().default(''),
    images: text().array().notNull(),
    code: text().notNull(),
    color: text().notNull(),
    size: text().notNull(),
    num: text().notNull(),
    /** Amounts in yuan as they were typed: the two settle them outside of the app. */
    price: text().notNull(),
    freight: text().notNull(),
    total: text().notNull(),
    remark: text().notNull(),
    /** The receiver of the goods. On a supply that is the taker: only the two may read it. */
    receivingId: text().notNull(),
    receivingName: text().notNull(),
    receivingPhone: text().notNull(),
    receivingAddress: text().notNull(),
    supplierId: text().notNull(),
    supplierName: text().notNull(),
    supplierPhone: text().notNull(),
    supplierAddress: text().notNull(),
    courierName: text().notNull().default(''),
    courierCode: text().notNull().default(''),
    trackingNumber: text().notNull().default(''),
    createTime: moment().notNull(),
    updateTime: moment().notNull(),
    takenTime: moment(),
    doneTime: moment(),
    /** Deleted from the lists of one side. */
    hiddenForPublisher: boolean().notNull().default(false),
    hiddenForTaker: boolean().notNull().default(false),
  },
  (t) => [
    index('allocation_team').on(t.teamId, sql`(id::bigint)`),
    // Few trades go on, beside all that are over.
    index('allocation_running')
      .on(t.teamId)
      .where(sql`state in ('open', 'taken', 'shipped')`),
    index('allocation_running_publisher')
      .on(t.publisherId)
      .where(sql`state in ('taken', 'shipped')`),
    index('allocation_running_taker')
      .on(t.takerId)
      .where(sql`state in ('taken', 'shipped')`),
    index('allocation_publisher').on(t.publisherId, t.teamId, sql`(id::bigint)`),
    index('allocation_taker').on(t.takerId),
    index('allocation_words')
      .using('gin', wordsOf(goodsText(t)))
      .with({ fastupdate: false }),
  ],
)

export const allocationComment = pgTable(
  'allocation_comment',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** The comment under which it stands; its own id for one that answers the post. */
    threadId: idColumn().notNull(),
    content: text().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [
    index('allocation_comment_order').on(t.orderId),
    index('allocation_comment_user').on(t.userId),
  ],
)
