import { sql } from 'drizzle-orm'
import { boolean, index, integer, pgTable, primaryKey, text } from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'
import type { Side } from './shops'

/** A group of the people whom somebody follows ("1"), or of fans ("2"), who see certain prices. */
export const friendGroup = pgTable(
  'friend_group',
  {
    /** The owner's own id for the default group of fans, once its prices were changed. */
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    kind: text().$type<'1' | '2'>().notNull(),
    name: text().notNull(),
    /** Codes of `postPrices`. */
    codes: integer().array().notNull(),
  },
  (t) => [index('friend_group_owner').on(t.ownerId, t.kind)],
)

/** The settings of somebody about another person. They stay when one of them stops following. */
export const relation = pgTable(
  'relation',
  {
    ownerId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** The person's group among the fans, and among those followed; "" for the default one. */
    fanGroupId: text().notNull().default(''),
    followGroupId: text().notNull().default(''),
    note: text().notNull().default(''),
    /** The friend sees none of the owner's posts. */
    shutOut: boolean().notNull().default(false),
    /** The owner doesn't want to see theirs: albums show them none. */
    muted: boolean().notNull().default(false),
    /** Whoever is on the owner's blacklist reaches them neither by messages nor by new groups. */
    black: boolean().notNull().default(false),
  },
  (t) => [
    primaryKey({ columns: [t.ownerId, t.userId] }),
    index('relation_user').on(t.userId),
    index('relation_black')
      .on(t.ownerId)
      .where(sql`${t.black}`),
    index('relation_fan_group')
      .on(t.ownerId, t.fanGroupId)
      .where(sql`${t.fanGroupId} <> ''`),
    index('relation_follow_group')
      .on(t.ownerId, t.followGroupId)
      .where(sql`${t.followGroupId} <> ''`),
  ],
)

/** A buyer who has ordered on the mall front of a shop, or through its staff's, or from its album. */
export const customer = pgTable(
  'customer',
  {
    shopId: idColumn().notNull(),
    side: text().$type<Side>().notNull(),
    buyerId: idColumn().notNull(),
    /** The last order, and when it was made. */
    orderId: idColumn().notNull(),
    time: moment().notNull(),
    /** Orders that were paid, and what was paid for all of them. */
    paidOrders: integer().notNull().default(0),
    paid: cents().notNull().default(0),
  },
  (t) => [
    primaryKey({ columns: [t.shopId, t.side, t.buyerId] }),
    index('customer_time').on(t.shopId, t.side, t.time),
  ],
)

/** Whom a shop has sent parcels to, as it stood on the last one: from this it knows its customers. */
export const recipient = pgTable(
  'recipient',
  {
    shopId: idColumn().notNull(),
    buyerId: idColumn().notNull(),
    name: text().notNull(),
    phone: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.shopId, t.buyerId] }), index('recipient_buyer').on(t.buyerId)],
)
