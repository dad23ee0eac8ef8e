import type { EntryKind, MapRight } from '@contract/rules/goodsMap'
import { sql } from 'drizzle-orm'
import {
  boolean,
  doublePrecision,
  index,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'
import { wordsOf } from './words'

/** A brand that watches its dealers on the goods-control map; no account of the app. */
export const regionCompany = pgTable('region_company', {
  id: idColumn().primaryKey(),
  name: text().notNull(),
  createTime: moment().notNull(),
})

/** From what amount on a dealer has a rank, and how many kilometres around are its own. */
export const regionRank = pgTable(
  'region_rank',
  {
    companyId: idColumn().notNull(),
    rank: text().notNull(),
    unit: text().notNull(),
    detail: text().notNull(),
    diameter: text().notNull(),
  },
  (t) => [primaryKey({ columns: [t.companyId, t.rank] })],
)

/** A company's own names for the people to whom it shows the map, besides the usual ones. */
export const regionLabel = pgTable(
  'region_label',
  { companyId: idColumn().notNull(), label: text().notNull(), createTime: moment().notNull() },
  (t) => [primaryKey({ columns: [t.companyId, t.label] })],
)

/** The dealers' stores of a company, and the people who may look at them. */
export const regionUser = pgTable(
  'region_user',
  {
    id: idColumn().primaryKey(),
    companyId: idColumn().notNull(),
    kind: text().$type<EntryKind>().notNull(),
    /** Of a store: who is to be asked for there. */
    name: text().notNull(),
    phone: text().notNull(),
    /** First and last day, "2027-01-31"; empty without an end. */
    startTime: text().notNull().default(''),
    endTime: text().notNull().default(''),
    stopped: boolean().notNull().default(false),
    createTime: moment().notNull(),

    shopName: text().notNull().default(''),
    address: text().notNull().default(''),
    longitude: doublePrecision().notNull().default(0),
    latitude: doublePrecision().notNull().default(0),
    /** Where it lies, as provinces are granted. */
    province: text().notNull().default(''),
    image: text().notNull().default(''),
    rank: text().notNull().default(''),

    label: text().notNull().default(''),
    may: text().$type<MapRight>().notNull().default('look'),
    /** Names of the provinces that are shown to them; an administrator sees all. */
    provinces: jsonb().$type<string[]>().notNull().default([]),
    passwordHash: text().notNull().default(''),
    words: text()
      .notNull()
      .generatedAlwaysAs(sql`name || ' ' || phone || ' ' || shop_name || ' ' || label`),
  },
  (t) => [
    index('region_user_list').on(t.companyId, t.kind, t.createTime, t.id),
    index('region_user_rank').on(t.companyId, t.kind, t.rank, t.createTime, t.id),
    index('region_user_words').using('gin', wordsOf(t.words)).with({ fastupdate: false }),
    // One sign-in for each phone of a company.
    uniqueIndex('region_user_phone')
      .on(t.phone, t.companyId)
      .where(sql`${t.kind} <> 'store'`),
  ],
)
