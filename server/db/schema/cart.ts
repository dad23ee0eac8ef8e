import { boolean, index, integer, pgTable, text, uniqueIndex } from 'drizzle-orm/pg-core'
import { idColumn, moment } from './columns'

/** A buyer's cart in the malls: one line a variant and seller. */
export const cartLine = pgTable(
  'cart_line',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    /** The product as its shop lists it: a partner's own row, not the supplier's. */
    productId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    sellerId: idColumn().notNull(),
    /** The staff shop and the expert through whom it was put in; "" for none. */
    staffId: text().notNull().default(''),
    expertId: text().notNull().default(''),
    num: integer().notNull(),
    /** The buyer has sent its seller the list that it stands on. */
    shared: boolean().notNull().default(false),
    createTime: moment().notNull(),
  },
  (t) => [
    uniqueIndex('cart_line_variant').on(t.userId, t.skuId, t.sellerId),
    index('cart_line_product').on(t.productId),
  ],
)
