import { sql } from 'drizzle-orm'
import { boolean, index, pgTable, text } from 'drizzle-orm/pg-core'
import type { NoticeKind } from '@contract/rules/notices'
import { idColumn, moment } from './columns'

/** Notices of the message centre. Names, lines and pictures are copies of that day. */
export const notice = pgTable(
  'notice',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    /** Notices of orders stand in a list of their own. */
    kind: text().$type<NoticeKind>().notNull(),
    title: text().notNull(),
    message: text().notNull().default(''),
    /** The account of which it speaks. */
    aboutId: text().notNull().default(''),
    orderId: text().notNull().default(''),
    buyerName: text().notNull().default(''),
    image: text().notNull().default(''),
    read: boolean().notNull().default(false),
    createTime: moment().notNull(),
  },
  (t) => [
    index('notice_user').on(t.userId, t.kind, t.createTime),
    index('notice_unread')
      .on(t.userId, t.kind)
      .where(sql`not ${t.read}`),
  ],
)
