import { pgTable, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** The log of somebody's app, asked for at the operator desk. */
export const askedLog = pgTable('asked_log', {
  userId: idColumn().primaryKey(),
  askedTime: moment().notNull(),
  receivedTime: moment(),
  log: text().notNull().default(''),
})
