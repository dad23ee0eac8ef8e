import type { PaymentRefundState, PaymentState, ShareState } from '@contract/rules/payment'
import type { WithdrawalState } from '@contract/rules/withdrawal'
import { sql } from 'drizzle-orm'
import {
  boolean,
  check,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'
import type { Side } from './shops'

/**
 * Money that is kept for somebody: in the wallet, and claims on one other person, who is named in
 * `at`. Only `transfer` changes it; it is always the sum of its entries.
 */
export const balance = pgTable(
  'balance',
  {
    owner: idColumn().notNull(),
    kind: text().notNull(),
    at: text().notNull().default(''),
    cents: cents().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.owner, t.kind, t.at] }),
    index('balance_at')
      .on(t.at, t.kind)
      .where(sql`${t.at} <> ''`),
    check('balance_covered', sql`${t.cents} >= 0`),
  ],
)

/** One side of a transfer. The sides add up to 0, for money and for claims each by itself. */
export const entry = pgTable(
  'entry',
  {
    id: idColumn().primaryKey(),
    transferId: idColumn().notNull(),
    owner: idColumn().notNull(),
    kind: text().notNull(),
    at: text().notNull().default(''),
    /** Signed: what came in is above 0. */
    cents: cents().notNull(),
    /** The kind of movement, by which the app names its time; 0 where nobody reads it. */
    category: integer().notNull().default(0),
    title: text().notNull().default(''),
    remark: text().notNull().default(''),
    /** The partner shop that took part. */
    partnerId: text().notNull().default(''),
    /** The id of the order, application … that the money was for. */
    ofId: text().notNull().default(''),
    time: moment().notNull(),
  },
  (t) => [
    // Lists show what came or what went; of one there may be very many, of the other a few.
    index('entry_in')
      .on(t.owner, t.kind, t.time)
      .where(sql`${t.cents} > 0`),
    index('entry_out')
      .on(t.owner, t.kind, t.time)
      .where(sql`${t.cents} < 0`),
    index('entry_of').on(t.ofId),
    index('entry_settled')
      .on(t.owner, t.at)
      .where(sql`${t.kind} <> 'wallet' and ${t.category} in (31, 102)`),
    index('entry_agency_fee')
      .on(t.at)
      .where(sql`kind = 'agencyFee' and category = 103`),
  ],
)

/**
 * The parts of a payment, and how each was paid: written with the payment and never worked out
 * again. Lists of sales, commissions and money on its way are sums of these.
 */
export const share = pgTable(
  'share',
  {
    id: idColumn().primaryKey(),
    /** The id of the order, application … that was paid. */
    ofId: idColumn().notNull(),
    parcelId: text().notNull().default(''),
    /** "" for the freight of the parcel. */
    itemId: text().notNull().default(''),
    userId: idColumn().notNull(),
    /** "advance": paid to the supplier before any goods, as goods money and agency fee. */
    role: text().$type<'supplier' | 'partner' | 'expert' | 'advance'>().notNull(),
    /** The seller, who answers for a commission that has to come back and can't. */
    supplierId: idColumn().notNull(),
    /** The staff account through whose shop it came. */
    staffId: text().notNull().default(''),
    /** Where it was bought: the figures of a mall front are its own. */
    side: text().$type<Side>().notNull().default('mall'),
    /** The partner who sold it; "" for a supplier's own sale. */
    distributorId: text().notNull().default(''),
    /** How many pieces were paid for, and what they earn the staff: told by each share of an item. */
    pieces: integer().notNull().default(0),
    staffEarnings: cents().notNull().default(0),
    cents: cents().notNull(),
    source: text().$type<ShareSource>().notNull(),
    /** The provider's payment, or the shop that was paid ahead. */
    sourceId: text().notNull().default(''),
    payerId: idColumn().notNull(),
    state: text().$type<ShareState>().notNull(),
    time: moment().notNull(),
  },
  (t) => [
    index('share_of').on(t.ofId),
    index('share_user').on(t.userId, t.role, t.time),
    index('share_supplier').on(t.supplierId, t.role, t.time),
    index('share_held')
      .on(t.userId)
      .where(sql`${t.state} = 'held'`),
  ],
)
export type ShareSource =
  'wallet' | 'alipay' | 'wechat' | 'goodsMoney' | 'storedValue' | 'bonus' | 'parties'

/** The WeChat account to which somebody's withdrawals go. */
export const payee = pgTable('payee', {
  userId: idColumn().primaryKey(),
  openId: text().notNull(),
  name: text().notNull(),
})

/** A payment by Alipay or WeChat. */
export const payment = pgTable(
  'payment',
  {
    id: idColumn().primaryKey(),
    /** Names the payment on the cashier's page; nobody can guess it. */
    key: text().notNull(),
    provider: text().$type<'alipay' | 'wechat'>().notNull(),
    /** The kind of the record that is paid, such as "order", and its id. */
    purpose: text().notNull(),
    refId: idColumn().notNull(),
    userId: idColumn().notNull(),
    /** What the payer and the other side agreed on, whatever either has changed by the time when it is paid. */
    agreed: jsonb(),
    /** Whom or what it is for, where each try has a record of its own: the shop, the order. */
    at: text().notNull().default(''),
    /** The same for all tries to pay one thing, of which one alone counts. */
    wishId: text().notNull().default(''),
    cents: cents().notNull(),
    refunded: cents().notNull().default(0),
    state: text().$type<PaymentState>().notNull().default('waiting'),
    createTime: moment().notNull(),
    paidTime: moment(),
    /** Nobody can begin to pay after it. */
    until: moment(),
    /** The provider takes our number for one payer at one place alone: these. Nothing until then. */
    openedAt: text().notNull().default(''),
    /** The provider's number; nothing where the payment was only played. */
    transactionId: text().notNull().default(''),
    askedTime: moment(),
    /** The last question that the provider answered was asked then. */
    answeredTime: moment(),
    /** No money can come any more. */
    closedTime: moment(),
    /** The money came, but nothing could be done for it: the operator decides. */
    unplaced: boolean().notNull().default(false),
    /** The day in whose bill the provider names it. */
    billedDay: text().notNull().default(''),
  },
  (t) => [
    uniqueIndex('payment_key').on(t.key),
    index('payment_wish').on(t.wishId),
    index('payment_for').on(t.refId),
    index('payment_tries')
      .on(t.userId, t.purpose)
      .where(sql`${t.state} <> 'paid' and ${t.closedTime} is null`),
    index('payment_open')
      .on(t.createTime)
      .where(sql`${t.openedAt} <> '' and ${t.state} <> 'paid' and ${t.closedTime} is null`),
    index('payment_unplaced')
      .on(t.paidTime)
      .where(sql`${t.unplaced}`),
    index('payment_unbilled')
      .on(t.paidTime)
      .where(sql`${t.transactionId} <> '' and ${t.billedDay} = ''`),
  ],
)

/** A payment, or a part of it, on its way back. Its id is the number by which the provider knows it. */
export const paymentRefund = pgTable(
  'payment_refund',
  {
    id: idColumn().primaryKey(),
    paymentId: idColumn().notNull(),
    cents: cents().notNull(),
    state: text().$type<PaymentRefundState>().notNull().default('waiting'),
    /** The provider's own words, for the operator. */
    trouble: text().notNull().default(''),
    createTime: moment().notNull(),
    triedTime: moment(),
    doneTime: moment(),
    billedDay: text().notNull().default(''),
  },
  (t) => [
    index('payment_refund_of').on(t.paymentId),
    index('payment_refund_open')
      .on(t.createTime)
      .where(sql`${t.state} in ('waiting', 'sent', 'failed')`),
    index('payment_refund_unbilled')
      .on(t.doneTime)
      .where(sql`${t.state} = 'done' and ${t.billedDay} = ''`),
  ],
)

/** The days of which a provider's bill was compared with our books. */
export const comparedDay = pgTable(
  'compared_day',
  {
    provider: text().$type<'alipay' | 'wechat'>().notNull(),
    day: text().notNull(),
    time: moment().notNull(),
  },
  (t) => [primaryKey({ columns: [t.provider, t.day] })],
)

/** A payment that only one of the two books has, or that differs in them; the operator clears it. */
export const bookDifference = pgTable(
  'book_difference',
  {
    provider: text().$type<'alipay' | 'wechat'>().notNull(),
    paymentId: text().notNull(),
    /** Nothing for the payment itself. */
    refundId: text().notNull(),
    day: text().notNull(),
    ours: cents().notNull(),
    theirs: cents().notNull(),
    clearedTime: moment(),
  },
  (t) => [primaryKey({ columns: [t.provider, t.paymentId, t.refundId] })],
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
    state: text().$type<WithdrawalState>().notNull().default('applied'),
    createTime: moment().notNull(),
    endTime: moment(),
  },
  (t) => [index('withdrawal_user').on(t.userId), index('withdrawal_state').on(t.state)],
)

/** A shop's gifts to customers who pay in ahead. */
export const rechargeOffer = pgTable('recharge_offer', {
  shopId: idColumn().primaryKey(),
  price: cents().notNull(),
  bonus: cents().notNull(),
})

/** A customer has paid in at a shop, for its offer. */
export const recharge = pgTable(
  'recharge',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    memberId: idColumn().notNull(),
    price: cents().notNull(),
    bonus: cents().notNull(),
    /** The staff account through whose shop it came. */
    staffId: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [index('recharge_shop').on(t.shopId, t.memberId)],
)
