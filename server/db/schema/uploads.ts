import { bigint, index, pgTable, text } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** A file that somebody sent, or is sending. */
export const upload = pgTable(
  'upload',
  {
    /** As records name it: "/media/2027-01/….jpg", or "/papers/….jpg" for what only few may see. */
    address: text().primaryKey(),
    userId: idColumn().notNull(),
    /** With what was made of it on the phone. */
    bytes: bigint({ mode: 'number' }).notNull(),
    time: moment().notNull(),
    /** When a request named it last. */
    namedTime: moment(),
    /** Of a paper: what signs the addresses under which it is shown for a while. */
    secret: text().notNull().default(''),
  },
  (t) => [index('upload_user').on(t.userId, t.time)],
)
