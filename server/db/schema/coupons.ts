import { index, pgTable, text } from 'drizzle-orm/pg-core'
import type { CouponType, HeldState } from '@contract/rules/coupon'
import { cents, idColumn, moment } from './columns'

/** A coupon that somebody holds. */
export const userCoupon = pgTable(
  'user_coupon',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    shopId: idColumn().notNull(),
    code: text().notNull(),
    /** An amount off, or a free order worth at most `maxAmount`. */
    type: text().$type<CouponType>().notNull(),
    amount: cents().notNull().default(0),
    minCondition: cents().notNull().default(0),
    maxAmount: cents().notNull().default(0),
    startTime: moment().notNull(),
    endTime: moment().notNull(),
    state: text().$type<HeldState>().notNull().default('held'),
    /** The order that it is applied to; no other one can take it meanwhile. */
    orderId: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [
    index('user_coupon_user').on(t.userId, t.shopId),
    index('user_coupon_order').on(t.orderId),
  ],
)
