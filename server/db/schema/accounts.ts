import { sql } from 'drizzle-orm'
import {
  boolean,
  index,
  integer,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'
import { wordsOf } from './words'

/** One account is one person and one shop; `shopId`, `shopUserId` and `companyId` are account ids. */
export const account = pgTable(
  'account',
  {
    id: idColumn().primaryKey(),
    phone: text().notNull(),
    passwordHash: text().notNull().default(''),
    payPasswordHash: text().notNull().default(''),
    name: text().notNull(),
    head: text().notNull().default(''),
    autograph: text().notNull().default(''),
    /** Contact data that others may see; the sign-in phone is never shown. */
    telephone: text().notNull().default(''),
    wechat: text().notNull().default(''),
    wechatImage: text().notNull().default(''),
    birthday: text().notNull().default(''),
    sex: text().notNull().default(''),
    /** "0" only buys, "1" sells itself, "2" sells for others. */
    shopType: text().notNull().default('0'),
    accountType: text().notNull().default('2'),
    /** "99" alone, "0" head of a company, "88" its staff, "1.1" … "3" its lower stores. */
    sysLevel: text().notNull().default('99'),
    /** The company that it belongs to; "" for none. */
    companyId: text().notNull().default(''),
    /** The company's shop whose goods this account sells. */
    jumpShopId: text().notNull().default(''),
    staffName: text().notNull().default(''),
    isExpert: boolean().notNull().default(false),
    openId: text().notNull().default(''),
    unionId: text().notNull().default(''),
    wechatName: text().notNull().default(''),
    createTime: moment().notNull(),
    /** When the app was last started. */
    activeTime: moment(),
    /** Asked to be removed at; erased two working days later. */
    removalTime: moment(),
  },
  (t) => [
    uniqueIndex('account_phone').on(t.phone),
    index('account_company').on(t.companyId),
    index('account_staff')
      .on(t.companyId)
      .where(sql`${t.sysLevel} = '88'`),
    index('account_birthday')
      .on(sql`right(${t.birthday}, 5)`)
      .where(sql`${t.birthday} <> ''`),
    index('account_name').using('gin', wordsOf(t.name)).with({ fastupdate: false }),
    uniqueIndex('account_union')
      .on(t.unionId)
      .where(sql`union_id <> ''`),
  ],
)

export const session = pgTable(
  'session',
  {
    /** Only the token's digest is kept. */
    tokenHash: text().primaryKey(),
    userId: idColumn().notNull(),
    device: text().notNull().default(''),
    /** Where it was seen last. */
    address: text().notNull().default(''),
    /** "active", "replaced" by a sign-in on another device, "ended" by a sign-out. */
    state: text().notNull().default('active'),
    /** The user of a goods-control map on this phone; that sign-in ends with this one. */
    regionUserId: idColumn().notNull().default(''),
    createTime: moment().notNull(),
    seenTime: moment().notNull(),
  },
  (t) => [index('session_user').on(t.userId)],
)

export const smsCode = pgTable(
  'sms_code',
  {
    id: idColumn().primaryKey(),
    phone: text().notNull(),
    type: text().notNull(),
    code: text().notNull(),
    sentTime: moment().notNull(),
    /** As a real message, so that the operator desk keeps it to itself. */
    isTexted: boolean().notNull().default(false),
    /** Nobody knows whether the message went out: the service gave no answer. */
    isDoubtful: boolean().notNull().default(false),
    tries: integer().notNull().default(0),
    acceptedTime: moment(),
    /** The account that was signed in then, where no other may go on with the code. */
    acceptedBy: text().notNull().default(''),
    usedTime: moment(),
  },
  (t) => [index('sms_code_phone').on(t.phone, t.type)],
)

/** Failed tries of a password or code, counted by what they were aimed at. */
export const failedTry = pgTable('failed_try', {
  aim: text().primaryKey(),
  count: integer().notNull(),
  since: moment().notNull(),
})

/** Somebody's identity at WeChat, confirmed by WeChat's one-time code. */
export const wechatGrant = pgTable('wechat_grant', {
  code: text().primaryKey(),
  /** Of the app that asked; "" for the stand-in. */
  appId: text().notNull().default(''),
  openId: text().notNull(),
  unionId: text().notNull(),
  nickName: text().notNull().default(''),
  avatarUrl: text().notNull().default(''),
  createTime: moment().notNull(),
})

/** An account's WeChat as one of the operator's apps knows it: messages and payments ask for that. */
export const wechatIdentity = pgTable(
  'wechat_identity',
  {
    appId: text().notNull(),
    openId: text().notNull(),
    userId: idColumn().notNull(),
  },
  (t) => [primaryKey({ columns: [t.appId, t.openId] }), index('wechat_identity_user').on(t.userId)],
)

export const address = pgTable(
  'address',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    /** "1" receiving, "2" sending, "3" a billing customer's. */
    type: text().notNull(),
    name: text().notNull(),
    phone: text().notNull(),
    /** Codes of the administrative regions. */
    province: text().notNull().default(''),
    city: text().notNull().default(''),
    region: text().notNull().default(''),
    /** Street, building, room. */
    address: text().notNull().default(''),
    /** The whole of it in one line, as it is shown and searched. */
    allAddress: text().notNull().default(''),
    isDefault: boolean().notNull().default(false),
    createTime: moment().notNull(),
  },
  (t) => [index('address_user').on(t.userId, t.type, t.createTime)],
)
