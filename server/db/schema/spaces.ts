import { sql } from 'drizzle-orm'
import { boolean, index, integer, pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** A place for a seller's goods apart from album and mall front. They are rows of `product`. */
export const space = pgTable(
  'space',
  {
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    name: text().notNull(),
    cover: text().notNull().default(''),
    introduction: text().notNull().default(''),
    /** "0" public, "1" private, "2" for who answers the question. */
    jurisdiction: text().notNull().default('1'),
    question: text().notNull().default(''),
    answer: text().notNull().default(''),
    /** Visitors may keep and share its goods. */
    openShare: boolean().notNull().default(false),
    /** The place among the owner's spaces. */
    sorting: integer().notNull().default(0),
    createTime: moment().notNull(),
  },
  (t) => [index('space_owner').on(t.ownerId, t.sorting)],
)

/** A visitor of somebody's space, or one who has answered its question. */
export const spaceGuest = pgTable(
  'space_guest',
  {
    spaceId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** Knew the answer to the question as it is now. */
    passed: boolean().notNull().default(false),
    /** May not enter, whoever else may. */
    black: boolean().notNull().default(false),
    /** The last visit; none yet for who only answered. */
    time: moment(),
  },
  (t) => [
    primaryKey({ columns: [t.spaceId, t.userId] }),
    index('space_guest_time')
      .on(t.spaceId, t.time)
      .where(sql`${t.time} is not null`),
    index('space_guest_user').on(t.userId),
  ],
)
