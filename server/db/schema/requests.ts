import { index, jsonb, pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** Requests that must not happen twice, with what they were answered; kept for a day. */
export const answeredRequest = pgTable(
  'answered_request',
  {
    userId: idColumn().notNull(),
    /** The app's name for the one wish. */
    requestId: text().notNull(),
    /** The operation, by family and name. */
    operation: text().notNull().default(''),
    answer: jsonb().$type<unknown>(),
    time: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.userId, t.requestId] }),
    index('answered_request_time').on(t.time),
  ],
)
