import { sql } from 'drizzle-orm'
import { bigint, check, index, integer, pgTable, text, uniqueIndex } from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** A wallet's row is made by its first movement. */
export const wallet = pgTable(
  'wallet',
  {
    userId: idColumn().primaryKey(),
    /** In cents; always the sum of the records. */
    balance: bigint({ mode: 'number' }).notNull().default(0),
    /** The WeChat account to which withdrawals go. */
    payeeOpenId: text().notNull().default(''),
    payeeName: text().notNull().default(''),
  },
  (t) => [check('wallet_covered', sql`${t.balance} >= 0`)],
)

export const balanceRecord = pgTable(
  'balance_record',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    /** Signed: what came in is above 0. */
    cents: cents().notNull(),
    /** The kind of movement, by which the app names its time. */
    category: integer().notNull(),
    title: text().notNull(),
    orderId: text().notNull().default(''),
    remark: text().notNull().default(''),
    /** The partner shop that took part. */
    partnerId: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [index('balance_record_user').on(t.userId, t.createTime)],
)

/** A seller's money for an order whose buyer hasn't confirmed the receipt. */
export const moneyOnWay = pgTable(
  'money_on_way',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    orderId: idColumn().notNull(),
    cents: cents().notNull(),
    category: integer().notNull(),
    title: text().notNull(),
    remark: text().notNull(),
    partnerId: text().notNull(),
    /** "held", then "released" to the wallet or "takenBack". */
    state: text().notNull().default('held'),
    createTime: moment().notNull(),
  },
  (t) => [index('money_on_way_order').on(t.orderId), index('money_on_way_user').on(t.userId)],
)

/** A payment by Alipay or WeChat. */
export const payment = pgTable(
  'payment',
  {
    id: idColumn().primaryKey(),
    /** Names the payment on the cashier's page; nobody can guess it. */
    key: text().notNull(),
    provider: text().$type<'alipay' | 'wechat'>().notNull(),
    /** What it pays, such as "mallOrder", and that record's id. */
    purpose: text().notNull(),
    refId: idColumn().notNull(),
    userId: idColumn().notNull(),
    cents: cents().notNull(),
    refunded: cents().notNull().default(0),
    state: text().$type<'waiting' | 'paid' | 'cancelled'>().notNull().default('waiting'),
    createTime: moment().notNull(),
    paidTime: moment(),
  },
  (t) => [uniqueIndex('payment_key').on(t.key), index('payment_ref').on(t.refId)],
)

export const withdrawal = pgTable(
  'withdrawal',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    cents: cents().notNull(),
    charge: cents().notNull(),
    openId: text().notNull(),
    wechatName: text().notNull(),
    /** "1" applied, "2" in progress, "4" paid out, "3" refused and given back. */
    state: text().notNull().default('1'),
    createTime: moment().notNull(),
    endTime: moment(),
  },
  (t) => [index('withdrawal_user').on(t.userId), index('withdrawal_state').on(t.state)],
)
