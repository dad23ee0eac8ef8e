import { index, pgTable, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** Somebody at the operator desk, from entering to leaving it. */
export const deskSession = pgTable('desk_session', {
  /** Only the digest of what their browser keeps. */
  tokenHash: text().primaryKey(),
  address: text().notNull(),
  createTime: moment().notNull(),
  /** Left before its time. */
  endTime: moment(),
})

/** The log of the operator desk; it is never changed. */
export const deskRecord = pgTable(
  'desk_record',
  {
    id: idColumn().primaryKey(),
    time: moment().notNull(),
    address: text().notNull(),
    device: text().notNull(),
    deed: text().notNull(),
  },
  (t) => [index('desk_record_time').on(t.time)],
)
