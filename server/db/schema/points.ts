import { sql } from 'drizzle-orm'
import { check, index, integer, pgTable, text, uniqueIndex } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** The points that somebody has; always the sum of their moves. */
export const pointBalance = pgTable(
  'point_balance',
  { userId: idColumn().primaryKey(), points: integer().notNull() },
  (t) => [check('point_balance_covered', sql`${t.points} >= 0`)],
)

export const pointMove = pgTable(
  'point_move',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    kind: text().$type<'signIn' | 'draw' | 'prize'>().notNull(),
    /** Above 0 they came in. */
    points: integer().notNull(),
    name: text().notNull(),
    /** "2027-01-31", in China. */
    day: text().notNull(),
    time: moment().notNull(),
  },
  (t) => [
    index('point_move_user').on(t.userId, t.time),
    uniqueIndex('point_move_sign_in')
      .on(t.userId, t.day)
      .where(sql`${t.kind} = 'signIn'`),
  ],
)

/** The prizes of a draw, in the order of the wheel's cells. */
export const pointPrize = pgTable('point_prize', {
  id: idColumn().primaryKey(),
  place: integer().notNull(),
  name: text().notNull(),
  /** Won at once. */
  points: integer().notNull(),
  /** How often it comes, beside the others. */
  weight: integer().notNull(),
})
