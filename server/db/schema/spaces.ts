import { index, pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** A place of a seller's apart from album and mall front. */
export const space = pgTable(
  'space',
  {
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    name: text().notNull(),
    cover: text().notNull().default(''),
    /** "0" public, "1" private, "2" for who answers a question. */
    jurisdiction: text().notNull().default('1'),
    createTime: moment().notNull(),
  },
  (t) => [index('space_owner').on(t.ownerId, t.createTime)],
)

export const spacePost = pgTable(
  'space_post',
  { spaceId: idColumn().notNull(), postId: idColumn().notNull(), createTime: moment().notNull() },
  (t) => [primaryKey({ columns: [t.spaceId, t.postId] }), index('space_post_post').on(t.postId)],
)
