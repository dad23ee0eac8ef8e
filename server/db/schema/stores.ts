import type { ApplicationState } from '@contract/rules/application'
import { sql } from 'drizzle-orm'
import { index, jsonb, pgTable, text, uniqueIndex } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** A shop of bricks and stone that somebody keeps beside the one in the app. */
export const physicalStore = pgTable(
  'physical_store',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    shopName: text().notNull(),
    contacts: text().notNull(),
    phone: text().notNull(),
    wechat: text().notNull(),
    /** Codes of province, city and district. */
    province: text().notNull(),
    city: text().notNull(),
    region: text().notNull(),
    /** Street, building, room. */
    address: text().notNull(),
    images: jsonb().$type<string[]>().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [index('physical_store_user').on(t.userId)],
)

/** Papers and the account of who wants to be paid online; one of each person. */
export const merchant = pgTable('merchant', {
  userId: idColumn().primaryKey(),
  /** "2" a sole trader, "3" a company. */
  type: text().$type<'2' | '3'>().notNull(),
  businessLicense: text().notNull(),
  cardFront: text().notNull(),
  cardBack: text().notNull(),
  /** "1" a person's account, "2" a company's. */
  accountType: text().$type<'1' | '2'>().notNull(),
  bankCarUserName: text().notNull(),
  bankCarNumber: text().notNull(),
  accountName: text().notNull(),
  corporateAccount: text().notNull(),
  openBank: text().notNull(),
  accountOpeningCertificate: text().notNull(),
  phone: text().notNull(),
  state: text().$type<ApplicationState>().notNull(),
  /** Why it was refused, in the operator's words. */
  refusal: text().notNull().default(''),
  time: moment().notNull(),
})

/** Somebody wants to be a seller's agent, and once it is granted is one. */
export const agency = pgTable(
  'agency',
  {
    id: idColumn().primaryKey(),
    agentId: idColumn().notNull(),
    sellerId: idColumn().notNull(),
    name: text().notNull(),
    phone: text().notNull(),
    wechat: text().notNull(),
    /** Names of province, city and district. */
    province: text().notNull(),
    city: text().notNull(),
    region: text().notNull(),
    address: text().notNull(),
    message: text().notNull(),
    state: text().$type<ApplicationState>().notNull().default('asked'),
    createTime: moment().notNull(),
  },
  (t) => [
    index('agency_seller').on(t.sellerId, t.state, t.createTime),
    // Nobody waits twice for the same answer, or is the same seller's agent twice.
    uniqueIndex('agency_once')
      .on(t.agentId, t.sellerId)
      .where(sql`${t.state} <> 'refused'`),
    index('agency_agent').on(t.agentId, t.createTime),
  ],
)
