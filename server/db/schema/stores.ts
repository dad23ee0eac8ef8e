import { index, jsonb, pgTable, text } from 'drizzle-orm/pg-core'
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
