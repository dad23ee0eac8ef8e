/*
 * Finds the goods that a viewer may see in a shop's list and turns them into rows with the prices
 * meant for that viewer. A product either has its own content or points to a supplier's product by
 * `sourceProductId`, so the queries use one table under two aliases: `listed` for the place in the
 * shop, `content` for what is shown there. `listGoods` picks a page of ids, `goodsRows` loads
 * them, and `pricesSeen` decides on prices by the dealings between viewer and supplier. Conditions
 * take the alias as a parameter, so one rule can be asked of either side.
 */
import {
  aliasedTable,
  and,
  asc,
  desc,
  eq,
  gt,
  inArray,
  isNull,
  ne,
  or,
  sql,
  type SQL,
} from 'drizzle-orm'
import type { MallProduct } from '@contract/families/shoppingMall/records'
import { yuan } from '@contract/rules/money'
import {
  commission,
  lowerPrice,
  sellingPrice,
  type MallPrices,
  type PriceType,
} from '@contract/rules/price'
import { now, timeText } from '../clock'
import type { Caller } from '../context'
import type { Db } from '../db/connection'
import {
  account,
  category,
  favourite,
  product,
  productCategory,
  sku,
  stockMove,
} from '../db/schema'
import { dealingsWith, type Dealings } from './dealings'

/** How long a product counts as newly listed. */
export const newFor = 7 * 24 * 3600_000

/** The row in a shop's list, and the product whose texts, prices and stock it shows. */
export const listed = aliasedTable(product, 'listed')
export const content = aliasedTable(product, 'content')
/**
 * An empty `sourceProductId` becomes null, and the row's own id steps in: product P1 without a
 * source reads its content from P1, with source S7 from S7.
 */
export const isContent = eq(
  content.id,
  sql`coalesce(nullif(${listed.sourceProductId}, ''), ${listed.id})`,
)

/** Staff list their company's goods. */
export const sellerOf = (shopId: string) =>
  sql`(select case when ${account.sysLevel} = '88' and ${account.companyId} <> ''
    then ${account.companyId} else ${account.id} end from ${account} where ${account.id} = ${shopId})`

type Listing = typeof listed | typeof content

/**
 * `state` is text: '0' and an empty one are off the shelf, '1' is on it.
 */
export const isOnShelf = (row: Listing) => and(isNull(row.deletedTime), gt(row.state, '0'))

/**
 * '0' is open to everybody, '2' to the people named, '3' to everybody but them; with other values
 * just the owners see it. The shop that lists a product passes as well as the supplier, so a
 * partner isn't shut out of its own list.
 */
export const mayBeSeenBy = (caller: Caller) => (row: Listing) => {
  // `people` is a jsonb list, and `@>` asks whether it contains the caller's id.
  const named = sql`${row.people} @> ${JSON.stringify([caller.userId])}::jsonb`
  return or(
    eq(row.jurisdiction, '0'),
    eq(row.ownerId, caller.shopId),
    eq(listed.ownerId, caller.shopId),
    and(eq(row.jurisdiction, '2'), named),
    and(eq(row.jurisdiction, '3'), sql`not ${named}`),
  )
}

/**
 * Asks something of what a row shows: of itself for an own product, of the supplier's for a
 * partner's. Own goods are most of all goods, and cost no look elsewhere.
 */
const whatItShows = (condition: (row: Listing) => SQL | undefined) =>
  or(
    and(eq(listed.sourceProductId, ''), condition(listed)),
    and(
      ne(listed.sourceProductId, ''),
      sql`exists (select 1 from ${product} "content" where ${and(
        eq(content.id, listed.sourceProductId),
        isOnShelf(content),
        condition(content),
      )})`,
    ),
  )

/** Whether a shop has taken a product over: as a partner, or as a copy. */
const takenBy = (shopId: string, row: Listing) => {
  // The raw SQL below writes this alias by hand, so both names must stay the same.
  const taken = aliasedTable(product, 'taken')
  // Deleted rows don't count, so a shop that removed its copy may take the product over again.
  const by = (source: typeof taken.sourceProductId | typeof taken.copiedProductId) =>
    sql`exists (select 1 from ${product} "taken" where ${and(
      eq(source, row.id),
      ne(source, ''),
      eq(taken.ownerId, shopId),
      isNull(taken.deletedTime),
    )})`
  return sql`(${by(taken.sourceProductId)} or ${by(taken.copiedProductId)})`
}

/**
 * One variant that meets the condition is enough for the product.
 */
const hasVariant = (row: Listing, condition: SQL) =>
  sql`exists (select 1 from ${sku} where ${and(eq(sku.productId, row.id), condition)})`

/**
 * Apart from the shop everything is optional, and a condition that is left out narrows nothing.
 */
export interface GoodsFilter {
  shopUserId: string
  /** "1" the shop's regular list, "2" its special-offer zone. */
  productType?: '1' | '2'
  /**
   * One or several category names, joined by commas; not used where `twoLabelId` is given.
   */
  labelName?: string
  twoLabelId?: string
  queryName?: string
  sizeName?: string
  /** Only what was listed lately. */
  isTop?: boolean
  /**
   * Also makes the rows carry real stock and sales; without it both are 0.
   */
  isStock?: boolean
  /** Leaves out what this shop has already taken over. */
  notSyncUserId?: boolean
  /** In the order of the shop's own ranking. */
  sorting?: 'asc' | 'desc'
  limit?: number
  /**
   * The number of the page, beginning at 1, not a count of rows to skip.
   */
  offset?: number
}

/**
 * Escapes what `ilike` takes as wildcards, so typed signs are searched as they stand: `50%`
 * becomes `%50\%%`.
 */
const contains = (text: string) => `%${text.replace(/[\\%_]/g, '\\$&')}%`

/**
 * Looks at the categories of the listed row, not of the supplier's product. The commas around both
 * sides make names match as a whole: ",Shoes,Bags," contains ",Bags," but not ",Bag,".
 */
function inCategory({ twoLabelId, labelName }: GoodsFilter) {
  if (!twoLabelId && !labelName) return undefined
  // Names may hold commas themselves, so the joined text isn't taken apart.
  const named = sql`strpos(${`,${labelName},`}::text, ',' || ${category.name} || ',') > 0`
  return sql`exists (select 1 from ${productCategory} join ${category}
    on ${category.id} = ${productCategory.categoryId} where ${and(
      eq(productCategory.productId, listed.id),
      twoLabelId ? eq(category.id, twoLabelId) : named,
    )})`
}

/** Pinned goods first, then the newest. */
export async function listGoods(db: Db, caller: Caller, filter: GoodsFilter) {
  const { limit = 10, offset = 1, sorting } = filter
  const search = filter.queryName?.trim()
  const { productType, sizeName, notSyncUserId } = filter
  // Serves both the page and the total, so the two can't disagree about what matches. The shop's
  // own row must be on the shelf; `whatItShows` asks the same of a supplier's product.
  const matching = and(
    eq(listed.ownerId, sellerOf(filter.shopUserId)),
    isOnShelf(listed),
    inCategory(filter),
    filter.isTop ? gt(listed.createTime, new Date(+now() - newFor)) : undefined,
    whatItShows((row) =>
      and(
        mayBeSeenBy(caller)(row),
        productType && eq(row.priceType, productType),
        search
          ? or(
              ...[row.name, row.code, row.content].map(
                (column) => sql`${column} ilike ${contains(search)}`,
              ),
            )
          : undefined,
        sizeName ? hasVariant(row, eq(sku.size, sizeName)) : undefined,
        filter.isStock ? hasVariant(row, gt(sku.stock, 0)) : undefined,
        notSyncUserId ? sql`not ${takenBy(caller.shopId, row)}` : undefined,
      ),
    ),
  )
  // The id comes last to settle ties, as otherwise a product could show on two pages or on none.
  const newest = [
    desc(listed.state),
    sql`${listed.pinnedTime} desc nulls last`,
    desc(listed.createTime),
    asc(listed.id),
  ]
  // Goods without a ranking stand at the end going up and at the start going down.
  const ranked = {
    asc: [sql`${listed.ranking} asc nulls last`, ...newest],
    desc: [sql`${listed.ranking} desc nulls first`, ...newest.toReversed()],
  }
  // Reads just the ids, so the joins and sums of `goodsRows` run for one page and not for all
  // matches.
  const page = await db
    .select({ id: listed.id })
    .from(listed)
    .where(matching)
    .orderBy(...(sorting ? ranked[sorting] : newest))
    .limit(limit)
    .offset((offset - 1) * limit)
  const list = await goodsRows(
    db,
    caller,
    page.map(({ id }) => id),
    filter.isStock,
  )
  // The total takes a second run of the whole filter, so it is counted for ranked lists alone.
  if (!sorting) return { list }
  const [count] = await db
    .select({ total: sql<number>`count(*)::int` })
    .from(listed)
    .where(matching)
  return { list, total: count!.total }
}

type Product = typeof product.$inferSelect

/** What a viewer sees of prices. A hidden one never leaves the server. */
export function pricesSeen(
  prices: MallPrices,
  {
    listed,
    content,
  }: {
    listed: Pick<Product, 'ownerId'>
    content: Pick<Product, 'ownerId' | 'hide' | 'priceType'>
  },
  caller: Caller,
  { insider, tenths }: Dealings,
) {
  // Both the shop that lists the product and the one that supplies it count as owners.
  const own = caller.shopId === listed.ownerId || caller.shopId === content.ownerId
  const hidden = content.hide && !own && !insider
  const type = Number(content.priceType) as PriceType
  // A price of 0 is treated like a missing one: both reach `yuan` as undefined.
  const seen = (cents: number | null | undefined) => (hidden ? '' : yuan(cents || undefined))
  // Owners get no lower price, so `paid` falls back to the selling price for them. For others, a
  // lower price of 8000 cents beside a selling price of 10000 makes `paid` 8000.
  const lower = own ? undefined : lowerPrice(prices, type, tenths)
  const selling = sellingPrice(prices, type)
  // `paid` is a number in cents for further reckoning, the other prices are text for display. A
  // market price of 0 or null gives way to the tag price.
  return {
    isHide: hidden ? '1' : '0',
    tagPrice: seen(prices.tagPrice),
    marketPrice: seen(prices.marketPrice || prices.tagPrice),
    price: seen(selling),
    distributionPrice: seen(selling),
    lowerPrice: seen(lower),
    /** What one piece costs this viewer; undefined: it isn't for sale to them. */
    paid: hidden ? undefined : (lower ?? selling),
    /** What the viewer would earn on one piece; who only buys earns nothing. */
    commission: hidden ? '' : caller.shopType === '0' ? '0' : yuan(commission(prices, type)),
  }
}

/** Goods as rows of a list, in the order of their ids. */
export async function goodsRows(
  db: Db,
  caller: Caller,
  ids: string[],
  counted = false,
): Promise<MallProduct[]> {
  if (ids.length === 0) return []
  // The inner join drops a row whose source no longer exists, while a missing supplier account or
  // favourite leaves nulls. Sales are the stock moves with their sign turned: -3 by an order and
  // +1 by a return make 2 sold.
  const rows = await db
    .select({
      listed: {
        id: listed.id,
        ownerId: listed.ownerId,
        state: listed.state,
        createTime: listed.createTime,
      },
      content: {
        id: content.id,
        ownerId: content.ownerId,
        sourceUserId: content.sourceUserId,
        name: content.name,
        code: content.code,
        content: content.content,
        images: content.images,
        video: content.video,
        hide: content.hide,
        priceType: content.priceType,
        tagPrice: content.tagPrice,
        marketPrice: content.marketPrice,
        price: content.price,
        partnerPrice: content.partnerPrice,
      },
      head: account.head,
      name: account.name,
      liked: favourite.targetId,
      taken: sql<boolean>`${takenBy(caller.shopId, content)}`,
      stock: counted
        ? sql<number>`(select coalesce(sum(${sku.stock}), 0)::int from ${sku}
            where ${eq(sku.productId, content.id)})`
        : sql<number>`0`,
      sold: counted
        ? sql<number>`(select coalesce(-sum(${stockMove.delta}), 0)::int from ${stockMove}
            where ${and(eq(stockMove.productId, content.id), inArray(stockMove.reason, ['order', 'return']))})`
        : sql<number>`0`,
    })
    .from(listed)
    .innerJoin(content, isContent)
    .leftJoin(account, eq(account.id, content.sourceUserId))
    .leftJoin(
      favourite,
      and(eq(favourite.userId, caller.userId), eq(favourite.targetId, listed.id)),
    )
    .where(inArray(listed.id, ids))
  // One call for the whole page, instead of one for each row.
  const dealings = await dealingsWith(
    db,
    caller,
    rows.map((row) => row.content.ownerId),
  )
  // The database may return the rows in another order than that of `ids`, so each id's place is
  // noted for sorting.
  const place = new Map(ids.map((id, index) => [id, index]))
  return rows
    .toSorted((a, b) => place.get(a.listed.id)! - place.get(b.listed.id)!)
    .map((row) => {
      const { listed, content } = row
      // `paid` is taken out here, so it doesn't get into the rows that are sent.
      const { paid, ...prices } = pricesSeen(content, row, caller, dealings(content.ownerId))
      return {
        shopProductId: listed.id,
        productName: content.name,
        productCode: content.code,
        content: content.content,
        mainImage: content.images[0] ?? '',
        images: content.images,
        albumType: content.video ? '1' : '0',
        state: listed.state,
        priceType: content.priceType,
        ...prices,
        isLike: row.liked ? '1' : '0',
        isSync: row.taken ? '1' : '',
        head: row.head ?? '',
        name: row.name ?? '',
        shopName: row.name ?? '',
        sourceUserId: content.sourceUserId,
        stock: row.stock,
        salesNum: row.sold,
        createTime: timeText(listed.createTime),
      }
    })
}
