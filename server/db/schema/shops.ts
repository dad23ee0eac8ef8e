import type { ApplicationState, PaperState } from '@contract/rules/application'
import { sql } from 'drizzle-orm'
import {
  bigint,
  boolean,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** The settings of an account's shop front. Every account has this row. */
export const shop = pgTable('shop', {
  userId: idColumn().primaryKey(),
  banners: jsonb().$type<string[]>().notNull().default([]),
  qrCode: text().notNull().default(''),
  /** A live stream in WeChat is about to begin. */
  isLive: boolean().notNull().default(false),
  qrCodeTwo: text().notNull().default(''),
  /** The shop's names for its two dimensions of variants. */
  specsOne: text().notNull().default('颜色'),
  specsTwo: text().notNull().default('尺码'),
  /** The shop takes partners; its owner has set the terms first. */
  openDistribution: boolean().notNull().default(false),
  openDistributionEntrance: boolean().notNull().default(true),
  openDiscount: boolean().notNull().default(true),
  openCoupon: boolean().notNull().default(true),
  openNewPeople: boolean().notNull().default(true),
  openBlindBox: boolean().notNull().default(false),
  openRecharge: boolean().notNull().default(false),
  showVisitorPhone: boolean().notNull().default(false),
  /** Buyers pay the shop themselves, outside the app. */
  offline: boolean().notNull().default(false),
  /** The experts' part of a sale, in per cent. */
  expertPercent: text().notNull().default('0'),
  /** Prices of hidden products are told to people that the owner approved. */
  certificatesState: text().$type<PaperState>().notNull().default('none'),
  /** Posts may be ordered beyond their stock. */
  beyondStock: boolean().notNull().default(false),
  /** The audience of the last post; "" while there was none. */
  lastAudienceId: text().notNull().default(''),
  /** The owner was asked whether the sign-in phone may be shown. */
  phoneAsked: boolean().notNull().default(false),
  more: jsonb().$type<Record<string, unknown>>().notNull().default({}),
})

export const follow = pgTable(
  'follow',
  {
    followerId: idColumn().notNull(),
    followedId: idColumn().notNull(),
    /** Where a shop stands in its follower's directory; "" for who has no shop. */
    place: text().notNull(),
    /** The follower has bought from the shop. */
    hasBought: boolean().notNull().default(false),
    createTime: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.followerId, t.followedId] }),
    index('follow_followed').on(t.followedId, t.createTime),
    index('follow_directory')
      .on(t.followerId, sql`${t.place} collate "C"`, t.followedId)
      .where(sql`${t.place} <> ''`),
  ],
)

/** The two places in which a shop shows itself and sells. */
export type Side = 'mall' | 'album'

/** The visitors of a shop on each day, and when they last came on it. */
export const visit = pgTable(
  'visit',
  {
    shopId: idColumn().notNull(),
    side: text().$type<Side>().notNull(),
    visitorId: idColumn().notNull(),
    /** "2027-01-31", in China. */
    day: text().notNull(),
    time: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.shopId, t.side, t.visitorId, t.day] }),
    index('visit_time').on(t.shopId, t.side, t.time),
  ],
)

/**
 * A shop's figures of one day, and of all time under the day "". A day has as many rows as there
 * were writers at one moment, so that none waits for another; what counts is their sum.
 */
export const shopDay = pgTable(
  'shop_day',
  {
    id: bigint({ mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
    shopId: idColumn().notNull(),
    /** "2027-01-31", in China. */
    day: text().notNull(),
    /** Earned on the mall front, and in the album. */
    income: cents().notNull().default(0),
    albumIncome: cents().notNull().default(0),
    /** Of the former, what came of goods that partners have sold. */
    distributionIncome: cents().notNull().default(0),
    /** The payments for own sales; pieces of these, and of those that partners have sold. */
    turnover: cents().notNull().default(0),
    soldPieces: integer().notNull().default(0),
    distributedPieces: integer().notNull().default(0),
    /** The staff's earnings from their own sales. */
    staffEarnings: cents().notNull().default(0),
    /** On the shelf now, counted on the day of their coming. */
    products: integer().notNull().default(0),
    /** The pictures of the posts. */
    pictures: integer().notNull().default(0),
    films: integer().notNull().default(0),
    /** Products off the shelf, products of special offers on and off it, and products that were ever sold. */
    offShelf: integer().notNull().default(0),
    offers: integer().notNull().default(0),
    offersOff: integer().notNull().default(0),
    soldProducts: integer().notNull().default(0),
    /** Followers, counted on the day on which they began, and followers who have bought. */
    fans: integer().notNull().default(0),
    buyingFans: integer().notNull().default(0),
    mallVisits: integer().notNull().default(0),
    /** Counted on the day of their last visit: the sum since any day holds nobody twice. */
    mallVisitors: integer().notNull().default(0),
    albumVisits: integer().notNull().default(0),
    albumVisitors: integer().notNull().default(0),
    /**
     * Mall orders that are over, as the lists show them: of what it sends, of what it sold for others,
     * of what it bought. Those that go on are few, and counted when somebody asks.
     */
    endedSales: integer().notNull().default(0),
    endedDistributions: integer().notNull().default(0),
    endedPurchases: integer().notNull().default(0),
    /** Orders of its posts that were made, and pieces in those that were paid. */
    albumOrders: integer().notNull().default(0),
    albumPieces: integer().notNull().default(0),
    /** Buyers on the mall front, counted on the day of their last order. */
    customers: integer().notNull().default(0),
  },
  (t) => [index('shop_day_shop').on(t.shopId, t.day)],
)

/** The two-level category tree of a shop, shared by mall and album. A first level has no parent. */
export const category = pgTable(
  'category',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    parentId: text().notNull().default(''),
    name: text().notNull(),
    image: text().notNull().default(''),
    /** The place among its siblings, from 1. */
    sorting: integer().notNull(),
  },
  (t) => [
    index('category_user').on(t.userId),
    uniqueIndex('category_name').on(t.userId, t.parentId, t.name),
  ],
)

/** Visitors who don't want to be offered the owner's WeChat account again. */
export const wechatDeclined = pgTable(
  'wechat_declined',
  { shopId: idColumn().notNull(), userId: idColumn().notNull() },
  (t) => [primaryKey({ columns: [t.shopId, t.userId] })],
)

/** Papers that prove who runs a shop; `shop.certificatesState` tells how far they got. */
export const certificate = pgTable('certificate', {
  userId: idColumn().primaryKey(),
  realName: text().notNull(),
  businessLicense: text().notNull().default(''),
  cardFront: text().notNull().default(''),
  cardBack: text().notNull().default(''),
  bankCard: text().notNull().default(''),
  /** The phone that the bank knows, and the usual one. */
  bankPhone: text().notNull().default(''),
  usualPhone: text().notNull().default(''),
  /** When they were handed in. */
  time: moment(),
})

/** A buyer asks to join a seller's group chats. */
export const groupApplication = pgTable(
  'group_application',
  {
    sellerId: idColumn().notNull(),
    userId: idColumn().notNull(),
    remark: text().notNull(),
    state: text().$type<ApplicationState>().notNull().default('asked'),
    /** Why it was refused. */
    shopRemark: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.sellerId, t.userId] }),
    index('group_application_list').on(t.sellerId, t.state, t.createTime, t.userId),
  ],
)
