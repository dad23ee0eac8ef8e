import { sql } from 'drizzle-orm'
import {
  bigint,
  boolean,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import type { MallPrices } from '@contract/rules/price'
import type { PriceCode } from '@contract/rules/priceTypes'
import type { ShelfCode } from '@contract/rules/shelf'
import { cents, idColumn, moment } from './columns'

/**
 * A product on a shop's front, or the copy of a post in a space. Elsewhere it is listed by a row of its own that
 * names the first in `sourceProductId`: on the front of a partner, or in a space of either. Place and state are
 * those of the row, everything else, variants and stock included, is read from the source.
 */
export const product = pgTable(
  'product',
  {
    id: idColumn().primaryKey(),
    ownerId: idColumn().notNull(),
    /** The first publisher; the owner for an own product. */
    sourceUserId: idColumn().notNull(),
    /** "" for an own product. */
    sourceProductId: text().notNull().default(''),
    /** The space in which this row lists it; "" for the front. */
    spaceId: text().notNull().default(''),
    name: text().notNull().default(''),
    code: text().notNull().default(''),
    weight: text().notNull().default(''),
    unit: text().notNull().default(''),
    remarks: text().notNull().default(''),
    /** One of `seasons`, from the post that it was. */
    season: text().notNull().default(''),
    content: text().notNull().default(''),
    images: jsonb().$type<string[]>().notNull().default([]),
    moreImages: jsonb().$type<string[]>().notNull().default([]),
    video: text().notNull().default(''),
    taskId: text().notNull().default(''),
    /** Pictures of the size chart and of the after-sale statement. */
    specs: text().notNull().default(''),
    statement: text().notNull().default(''),
    priceType: text().$type<PriceCode>().notNull().default('1'),
    /** The product that this one was copied from, texts, variants and all. */
    copiedProductId: text().notNull().default(''),
    /** "" where it stands in spaces alone. */
    state: text().$type<ShelfCode | ''>().notNull().default('1'),
    /** Prices are hidden from visitors whom the owner hasn't approved; here, and at partners. */
    hide: boolean().notNull().default(false),
    /** The prices on the product's card; the sizes have their own. */
    tagPrice: cents(),
    marketPrice: cents(),
    price: cents(),
    partnerPrice: cents(),
    /** The seller's prices for all sizes, where the card tells something else. */
    typedPrices: jsonb().$type<MallPrices>().notNull().default({}),
    costPrice: cents(),
    /** The audience: "0" all, "1" nobody, "2" only `people`, "3" all but `people`. */
    jurisdiction: text().notNull().default('0'),
    people: jsonb().$type<string[]>().notNull().default([]),
    ranking: integer(),
    /** Somebody has paid for it, whatever became of that. */
    sold: boolean().notNull().default(false),
    createTime: moment().notNull(),
    /** Counts as long as it is pinned. */
    pinnedTime: moment(),
    deletedTime: moment(),
    /** Names the publishing that made it: the same form sent again makes nothing new. */
    draftId: text(),
  },
  (t) => [
    index('product_owner').on(t.ownerId),
    // Nobody takes the same product over twice.
    uniqueIndex('product_source')
      .on(t.sourceProductId, t.ownerId, t.spaceId)
      .where(sql`${t.sourceProductId} <> '' and ${t.deletedTime} is null`),
    // Each place has a copy of its own: the front, and every space.
    uniqueIndex('product_copied')
      .on(t.copiedProductId, t.ownerId, t.spaceId)
      .where(sql`${t.copiedProductId} <> '' and ${t.state} <> '' and ${t.deletedTime} is null`),
    uniqueIndex('product_draft').on(t.ownerId, t.draftId),
    index('product_season')
      .on(t.id)
      .where(sql`${t.season} <> ''`),
  ],
)

export const sku = pgTable(
  'sku',
  {
    id: idColumn().primaryKey(),
    productId: idColumn().notNull(),
    color: text().notNull(),
    size: text().notNull(),
    /** "1" a single size, "2" a pack of `sizeTotal` pieces. */
    sizeType: text().notNull().default('1'),
    sizeTotal: integer().notNull().default(1),
    colorPlace: integer().notNull().default(0),
    sizePlace: integer().notNull().default(0),
    stock: integer().notNull().default(0),
    tagPrice: cents(),
    marketPrice: cents(),
    /** The offer's price, on an offer. */
    price: cents(),
    partnerPrice: cents(),
    /** Of a post: an amount for each code of `postPrices`, 0 for none. */
    prices: cents().array(),
  },
  (t) => [uniqueIndex('sku_variant').on(t.productId, t.color, t.size, t.sizeType)],
)

/**
 * The pieces that there are of one colour and size. Album and mall may sell the same ones, each in a size of its
 * own: the stock of all these follows, by a trigger. They stay when the last side has taken that size off.
 */
export const pieces = pgTable('pieces', {
  id: bigint({ mode: 'number' }).primaryKey().generatedAlwaysAsIdentity(),
  stock: integer().notNull(),
})

/** Which pieces a size sells, also once it is gone. `joinPieces` says so for new ones. */
export const skuPieces = pgTable(
  'sku_pieces',
  {
    skuId: idColumn().primaryKey(),
    productId: idColumn().notNull(),
    piecesId: bigint({ mode: 'number' }).notNull(),
    /** What it has been called; a size that is put back is known by it. */
    names: text().array().notNull(),
  },
  (t) => [index('sku_pieces_product').on(t.productId), index('sku_pieces_sides').on(t.piecesId)],
)

/**
 * Where a product stands in the list of its shop or space and by what it is found there, for a row
 * with a source from what that shows. `refreshListings` writes it after every change of a product, and nobody else.
 */
export const listing = pgTable(
  'listing',
  {
    productId: idColumn().primaryKey(),
    /** The shop; in a space that space. */
    ownerId: idColumn().notNull(),
    /** Off the shelf also where a partner's supplier has taken it off. */
    state: text().$type<ShelfCode>().notNull(),
    /** When it was pinned, else when it came. */
    time: moment().notNull(),
    createTime: moment().notNull(),
    ranking: integer(),
    sold: boolean().notNull(),
    /** The product that it shows, itself or the supplier's, and whose that is. */
    shownId: idColumn().notNull(),
    supplierId: idColumn().notNull(),
    priceType: text().$type<PriceCode>().notNull(),
    jurisdiction: text().notNull(),
    people: jsonb().$type<string[]>().notNull(),
    /** Name, article number and description. */
    text: text().notNull(),
    sizes: text().array().notNull(),
    /** How many it shows. */
    pictures: integer().notNull(),
    films: integer().notNull(),
    /** By what a search finds it; `listingWords` tells how they look. */
    words: text().array().notNull(),
  },
  (t) => [
    index('listing_order').on(
      t.ownerId,
      t.state.desc().nullsFirst(),
      t.time.desc().nullsFirst(),
      t.productId,
    ),
    index('listing_ranking').on(
      t.ownerId,
      t.ranking,
      t.state.desc().nullsFirst(),
      t.time.desc().nullsFirst(),
      t.productId,
    ),
    index('listing_offers')
      .on(t.ownerId, t.state.desc().nullsFirst(), t.time.desc().nullsFirst(), t.productId)
      .where(sql`${t.priceType} = '2'`),
    index('listing_hidden')
      .on(t.ownerId)
      .where(sql`${t.jurisdiction} <> '0'`),
    index('listing_shown').on(t.shownId, t.ownerId),
    index('listing_sold')
      .on(t.ownerId, t.time)
      .where(sql`${t.sold}`),
    index('listing_new').on(t.ownerId, t.createTime.desc().nullsFirst()),
    index('listing_words').using('gin', t.words).with({ fastupdate: false }),
  ],
)

/** The sizes in which a shop's products come. */
export const shopSize = pgTable(
  'shop_size',
  { shopId: idColumn().notNull(), size: text().notNull(), products: integer().notNull() },
  (t) => [primaryKey({ columns: [t.shopId, t.size] })],
)

/** State and time are copies of the listing's, in whose order a category shows its products. */
export const productCategory = pgTable(
  'product_category',
  {
    productId: idColumn().notNull(),
    categoryId: idColumn().notNull(),
    state: text().$type<ShelfCode>().notNull().default('0'),
    time: moment(),
  },
  (t) => [
    primaryKey({ columns: [t.productId, t.categoryId] }),
    index('product_category_order').on(
      t.categoryId,
      t.state.desc().nullsFirst(),
      t.time.desc().nullsFirst(),
      t.productId,
    ),
  ],
)

/** Why a stock has changed; "twin": with the same goods on the mall or in the album. */
export type StockReason =
  'edit' | 'import' | 'order' | 'return' | 'bill' | 'transfer' | 'copy' | 'twin'

/** Every change of a stock, with its reason. */
export const stockMove = pgTable(
  'stock_move',
  {
    id: idColumn().primaryKey(),
    skuId: idColumn().notNull(),
    productId: idColumn().notNull(),
    delta: integer().notNull(),
    reason: text().$type<StockReason>().notNull(),
    orderId: text().notNull().default(''),
    time: moment().notNull(),
  },
  (t) => [index('stock_move_product').on(t.productId)],
)

/** Products whose stock or place in lists has changed since `sumStock` last looked. */
export const stockMoved = pgTable('stock_moved', { productId: idColumn().notNull() })

/** The stock of a listed product in all its variants, for the lists in this order. */
export const stockSum = pgTable(
  'stock_sum',
  {
    productId: idColumn().primaryKey(),
    /** The shop or space that lists it. */
    ownerId: idColumn().notNull(),
    stock: integer().notNull(),
  },
  (t) => [index('stock_sum_order').on(t.ownerId, t.stock, t.productId.desc().nullsFirst())],
)

export const favourite = pgTable(
  'favourite',
  { userId: idColumn().notNull(), targetId: idColumn().notNull(), createTime: moment().notNull() },
  (t) => [primaryKey({ columns: [t.userId, t.targetId] })],
)
