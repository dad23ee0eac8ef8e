import { jsonb, pgTable, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** Frames that are too long for the database's own announcements; kept for a minute. */
export const longFrame = pgTable('long_frame', {
  id: text().primaryKey(),
  userId: idColumn().notNull(),
  frame: jsonb().$type<object>().notNull(),
  time: moment().notNull(),
})
