import { index, integer, pgTable, primaryKey, text, uniqueIndex } from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** A coupon that visitors collect on a shop's front; a shop has the slots "A", "B" and "C". */
export const shopCoupon = pgTable(
  'shop_coupon',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    slot: text().notNull(),
    minCondition: cents().notNull().default(0),
    amount: cents().notNull(),
    total: integer().notNull(),
    surplus: integer().notNull(),
  },
  (t) => [uniqueIndex('shop_coupon_slot').on(t.shopId, t.slot)],
)

/**
 * Each person gets a gift once. Its id is that of a coupon on a shop's front, of a sending, or, for the blind
 * boxes, of the shop itself.
 */
export const takenGift = pgTable(
  'taken_gift',
  { giftId: idColumn().notNull(), userId: idColumn().notNull(), time: moment().notNull() },
  (t) => [primaryKey({ columns: [t.giftId, t.userId] })],
)

/** The contents of a shop's six blind boxes; the counts of its rows add up to six. */
export const blindBox = pgTable(
  'blind_box',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    /** "1" a coupon without threshold, "2" with one, "3" nothing. */
    type: text().notNull(),
    num: integer().notNull(),
    amount: cents().notNull().default(0),
    minCondition: cents().notNull().default(0),
    /** Without a range the coupon is for the day on which it is drawn. */
    startTime: moment(),
    endTime: moment(),
  },
  (t) => [index('blind_box_shop').on(t.shopId)],
)
