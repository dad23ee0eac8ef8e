import { sql } from 'drizzle-orm'
import { index, integer, pgTable, text } from 'drizzle-orm/pg-core'
import type { CouponType, HeldState, PushTarget } from '@contract/rules/coupon'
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
    /** What was paid to the shop for it, which it owes as long as the coupon isn't used. */
    paid: cents().notNull().default(0),
    startTime: moment().notNull(),
    endTime: moment().notNull(),
    state: text().$type<HeldState>().notNull().default('held'),
    /** The order that it is applied to; no other one can take it meanwhile. */
    orderId: text().notNull().default(''),
    /** The friend who has taken it; they hold one of their own since. */
    takenBy: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [
    index('user_coupon_user').on(t.userId, t.shopId),
    index('user_coupon_order').on(t.orderId),
    index('user_coupon_paid')
      .on(t.shopId)
      .where(sql`${t.paid} > 0`),
  ],
)

/** A kind of coupon that a shop may send out again and again. */
export const couponTemplate = pgTable(
  'coupon_template',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    amount: cents().notNull(),
    /** 0 without a threshold. */
    minCondition: cents().notNull().default(0),
    startTime: moment().notNull(),
    endTime: moment().notNull(),
    /** How many more may go out; null where nobody counts. */
    left: integer(),
    createTime: moment().notNull(),
  },
  (t) => [index('coupon_template_shop').on(t.shopId)],
)

/** Coupons on their way to whoever opens the link. */
export const couponPush = pgTable(
  'coupon_push',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    amount: cents().notNull(),
    minCondition: cents().notNull(),
    startTime: moment().notNull(),
    endTime: moment().notNull(),
    target: text().$type<PushTarget>().notNull(),
    /** The phone that alone may take the coupons; "" for any. */
    phone: text().notNull().default(''),
    num: integer().notNull(),
    taken: integer().notNull().default(0),
    createTime: moment().notNull(),
  },
  (t) => [index('coupon_push_shop').on(t.shopId, t.createTime)],
)
