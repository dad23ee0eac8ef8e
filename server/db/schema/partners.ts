import type { PartnerState } from '@contract/rules/application'
import { sql } from 'drizzle-orm'
import { boolean, index, integer, pgTable, text, uniqueIndex } from 'drizzle-orm/pg-core'
import { cents, idColumn, moment } from './columns'

/** A shop's terms for its partners. A shop that never set any has no row. */
export const partnerTerms = pgTable('partner_terms', {
  shopId: idColumn().primaryKey(),
  /**
   * In tenths of the tag price, "8.5": what buyers pay (A) and what partners pay (B), for regular goods
   * (one) and for special offers (two). "" is not set.
   */
  oneDiscountA: text().notNull().default(''),
  oneDiscountB: text().notNull().default(''),
  twoDiscountA: text().notNull().default(''),
  twoDiscountB: text().notNull().default(''),
  /** The partners' part of a sale, in per cent, "25.00". */
  commissionRateOne: text().notNull().default(''),
  commissionRateTwo: text().notNull().default(''),
  /** The payment of a new partner: goods money, and an agency fee that comes back. Empty: not set. */
  price: cents(),
  agencyFee: cents(),
  /** So much of the agency fee comes back with a piece, until it is back with the last of them. */
  single: cents().notNull().default(0),
  num: integer().notNull().default(0),
  /** For a partner who brings another one. */
  invitationReward: cents().notNull().default(0),
})

/**
 * Somebody wants to sell a supplier's products; once that is granted they are its partner, until one of the two
 * ends it. What was paid ahead stays between them all the same.
 */
export const partnership = pgTable(
  'partnership',
  {
    id: idColumn().primaryKey(),
    partnerId: idColumn().notNull(),
    supplierId: idColumn().notNull(),
    state: text().$type<PartnerState>().notNull(),
    name: text().notNull().default(''),
    phone: text().notNull().default(''),
    wechat: text().notNull().default(''),
    address: text().notNull().default(''),
    message: text().notNull().default(''),
    /** "1" Alipay, "2" WeChat, "4" wallet, "5" settled between the parties. */
    payType: text().$type<'1' | '2' | '4' | '5'>().notNull().default('5'),
    /** The terms under which it was applied for. */
    price: cents().notNull().default(0),
    agencyFee: cents().notNull().default(0),
    /** So much of the agency fee comes back with a piece. Null for older ones: as the terms say. */
    single: cents(),
    /** The partner who brought this one, and what that is worth. */
    inviterId: text().notNull().default(''),
    reward: cents().notNull().default(0),
    /** The supplier holds the goods money and the agency fee. */
    credited: boolean().notNull().default(false),
    createTime: moment().notNull(),
    examineTime: moment(),
  },
  (t) => [
    // Nobody applies twice, or to whom they sell for already.
    uniqueIndex('partnership_current')
      .on(t.partnerId, t.supplierId)
      .where(sql`${t.state} in ('asked', 'granted')`),
    index('partnership_partner').on(t.partnerId, t.supplierId),
    index('partnership_supplier').on(t.supplierId, t.state, t.createTime),
    index('partnership_inviter')
      .on(t.inviterId)
      .where(sql`${t.inviterId} <> ''`),
  ],
)

/** The price of becoming a shop's expert, and what it brings; the commission stands in `shop`. */
export const expertTerms = pgTable('expert_terms', {
  shopId: idColumn().primaryKey(),
  threshold: cents().notNull(),
  /** For who brought the new expert, out of that. */
  invitationReward: cents().notNull().default(0),
  /** Coupons of 20 yuan that a new expert gets. */
  coupons: integer().notNull().default(0),
})

/** A shop's experts, and what each has paid for it. The row stays as the receipt. */
export const expert = pgTable(
  'expert',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    shopId: idColumn().notNull(),
    name: text().notNull(),
    phone: text().notNull(),
    address: text().notNull(),
    price: cents().notNull(),
    inviterId: text().notNull().default(''),
    reward: cents().notNull().default(0),
    createTime: moment().notNull(),
    /** Since when they aren't its expert any more. */
    endTime: moment(),
  },
  (t) => [
    uniqueIndex('expert_current')
      .on(t.userId)
      .where(sql`${t.endTime} is null`),
    index('expert_shop').on(t.shopId, t.createTime),
    index('expert_inviter').on(t.inviterId, t.createTime),
  ],
)
