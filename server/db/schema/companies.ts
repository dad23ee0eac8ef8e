import { index, pgTable, primaryKey, text, uniqueIndex } from 'drizzle-orm/pg-core'
import type { LevelSide } from '@contract/rules/price'
import type { ApplicationState } from '@contract/rules/application'
import { idColumn, moment } from './columns'

/** A company's price levels. */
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
