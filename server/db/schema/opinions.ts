import { pgTable, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** Complaints about a seller ("2") or a conversation ("chat"), and opinions for who runs the service ("3"). */
export const opinion = pgTable('opinion', {
  id: idColumn().primaryKey(),
  userId: idColumn().notNull(),
  type: text().notNull(),
  respondentUserId: text().notNull(),
  content: text().notNull(),
  image: text().notNull().default(''),
  /** The conversation that it is about. */
  chatId: text().notNull().default(''),
  createTime: moment().notNull(),
})
