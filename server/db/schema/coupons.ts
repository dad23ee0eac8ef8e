import { index, pgTable, text } from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** A coupon that somebody holds. */
export const userCoupon = pgTable(
  'user_coupon',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    shopId: idColumn().notNull(),
    code: text().notNull(),
    /** "2" an amount off, "1" a free order worth at most `maxAmount`. */
    type: text().$type<'1' | '2'>().notNull(),
    amount: cents().notNull().default(0),
    minCondition: cents().notNull().default(0),
    maxAmount: cents().notNull().default(0),
    startTime: moment().notNull(),
    endTime: moment().notNull(),
    /** "1" held, "2" used, "3" being given to a friend, "4" given away. */
    state: text().notNull().default('1'),
    /** The order that it is applied to; no other one can take it meanwhile. */
    orderId: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [
    index('user_coupon_user').on(t.userId, t.shopId),
    index('user_coupon_order').on(t.orderId),
  ],
)
