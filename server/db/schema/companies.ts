import { sql } from 'drizzle-orm'
import { boolean, index, pgTable, primaryKey, text, uniqueIndex } from 'drizzle-orm/pg-core'
import type { LevelSide } from '@contract/rules/price'
import type { ApplicationState } from '@contract/rules/application'
import type { StaffPay, StaffState } from '@contract/rules/company'
import { cents, idColumn, moment } from './columns'

export const companyLevel = pgTable(
  'company_level',
  {
    companyId: idColumn().notNull(),
    side: text().$type<LevelSide>().notNull(),
    /** "1.3" is the third level of the stores, "2.1" the first of the customers; a code never moves. */
    levelCode: text().notNull(),
    name: text().notNull(),
    /** In tenths of the tag price, "8.5". Name and discount are empty where a level isn't used. */
    discount: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.levelCode] })],
)

/** Somebody asks a company to see its purchase prices. */
export const priceApplication = pgTable(
  'price_application',
  {
    id: idColumn().primaryKey(),
    companyId: idColumn().notNull(),
    userId: idColumn().notNull(),
    name: text().notNull(),
    phone: text().notNull(),
    address: text().notNull(),
    message: text().notNull(),
    state: text().$type<ApplicationState>().notNull().default('asked'),
    /** The customer price level that was granted. */
    levelCode: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [
    uniqueIndex('price_application_user').on(t.companyId, t.userId),
    index('price_application_state').on(t.companyId, t.state, t.createTime),
  ],
)

/** Somebody's employment with a company, and its terms. The row stays when they leave, for name and sales. */
export const staffMember = pgTable(
  'staff_member',
  {
    companyId: idColumn().notNull(),
    userId: idColumn().notNull(),
    name: text().notNull(),
    state: text().$type<StaffState>().notNull().default('open'),
    pay: text().$type<StaffPay>().notNull().default('percent'),
    /** Of what is paid, "2.5". */
    percent: text().notNull().default(''),
    perPiece: cents().notNull().default(0),
    department: text().notNull().default(''),
    /** "2027-01-31" */
    dateEntry: text().notNull().default(''),
    /** The phone was proved by a code: the account and its password are the owner's, not the company's. */
    ownPassword: boolean().notNull().default(false),
    createTime: moment().notNull(),
    leftTime: moment(),
  },
  (t) => [
    primaryKey({ columns: [t.companyId, t.userId] }),
    // Nobody works for two companies at once.
    uniqueIndex('staff_member_current')
      .on(t.userId)
      .where(sql`${t.state} <> 'left'`),
    index('staff_member_user').on(t.userId),
  ],
)

/**
 * Since when a shop is a company's lower store, and who of the staff brought it; or since when the last
 * company let it go.
 */
export const lowerStore = pgTable(
  'lower_store',
  {
    userId: idColumn().primaryKey(),
    companyId: idColumn().notNull(),
    staffId: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [
    index('lower_store_company').on(t.companyId, t.createTime),
    index('lower_store_staff')
      .on(t.staffId, t.createTime)
      .where(sql`${t.staffId} <> ''`),
  ],
)

/** When a company let a store go: its older invitations don't admit that one any more. */
export const storeRelease = pgTable(
  'store_release',
  {
    companyId: idColumn().notNull(),
    userId: idColumn().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.companyId, t.userId] }),
    index('store_release_user').on(t.userId),
  ],
)

/** An invitation makes the one who opens it a lower store at its level. */
export const storeInvitation = pgTable('store_invitation', {
  code: text().primaryKey(),
  companyId: idColumn().notNull(),
  userId: idColumn().notNull(),
  levelCode: text().notNull(),
  createTime: moment().notNull(),
})
