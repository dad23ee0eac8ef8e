import { and, asc, desc, eq, gt, ne, or, sql, type SQL } from 'drizzle-orm'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, type PageWish } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { category, product, productCategory, sku } from '../../db/schema'
import {
  content,
  productRows,
  isOnShelf,
  isTaken,
  listed,
  mayBeSeen,
  newFor,
  sellerOf,
  type Listing,
} from './products'

/**
 * Asks something of what a row shows: of itself for an own product, of the supplier's for a
 * partner's. Own products are most of all products, and cost no look elsewhere.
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

const hasVariant = (row: Listing, condition: SQL) =>
  sql`exists (select 1 from ${sku} where ${and(eq(sku.productId, row.id), condition)})`

export interface ProductFilter extends PageWish {
  shopUserId: string
  /** "1" the shop's regular list, "2" its special-offer zone. */
  productType?: '1' | '2'
  labelName?: string
  twoLabelId?: string
  queryName?: string
  sizeName?: string
  /** Only what was listed lately. */
  isTop?: boolean
  isStock?: boolean
  /** Leaves out what this shop has already taken over. */
  notSyncUserId?: boolean
  /** In the order of the shop's own ranking. */
  sorting?: 'asc' | 'desc'
}

const inCategory = (asked: SQL) =>
  sql`exists (select 1 from ${productCategory} join ${category}
    on ${category.id} = ${productCategory.categoryId}
    where ${and(eq(productCategory.productId, listed.id), asked)})`

/** What the filters ask of the row in the shop's list … */
const ofListed: Partial<Record<keyof ProductFilter, SQL>> = {
  twoLabelId: inCategory(eq(category.id, given('twoLabelId'))),
  // Names may hold commas themselves, so the joined text isn't taken apart.
  labelName: inCategory(
    sql`strpos(',' || ${given('labelName')}::text || ',', ',' || ${category.name} || ',') > 0`,
  ),
  isTop: gt(listed.createTime, given('newSince')),
}

/** … and of what that row shows. */
const ofShown: Partial<Record<keyof ProductFilter, (row: Listing) => SQL | undefined>> = {
  productType: (row) => eq(row.priceType, given('productType')),
  queryName: (row) =>
    or(...[row.name, row.code, row.content].map((text) => sql`${text} ilike ${given('pattern')}`)),
  sizeName: (row) => hasVariant(row, eq(sku.size, given('sizeName'))),
  isStock: (row) => hasVariant(row, gt(sku.stock, 0)),
  notSyncUserId: (row) => sql`not ${isTaken(row)}`,
}
const filterNames = Object.keys({ ...ofListed, ...ofShown }) as (keyof ProductFilter)[]

const matching = (filters: string[]) =>
  and(
    eq(listed.ownerId, sellerOf(given('shopUserId'))),
    isOnShelf(listed),
    ...filters.map((name) => ofListed[name as keyof ProductFilter]),
    whatItShows((row) =>
      and(mayBeSeen(row), ...filters.map((name) => ofShown[name as keyof ProductFilter]?.(row))),
    ),
  )

const newest = [
  desc(listed.state),
  sql`${listed.pinnedTime} desc nulls last`,
  desc(listed.createTime),
  asc(listed.id),
]
const orders = {
  newest,
  asc: [sql`${listed.ranking} asc nulls last`, ...newest],
  desc: [sql`${listed.ranking} desc nulls first`, ...newest.toReversed()],
}

/** The shape is the order, then the filters that count. */
const pageOf = prepared((db, shape: string) => {
  const [order, ...filters] = shape.split(' ')
  return db
    .select({ id: listed.id })
    .from(listed)
    .where(matching(filters))
    .orderBy(...orders[order as keyof typeof orders])
    .limit(given('limit'))
    .offset(given('skipped'))
})

const countOf = prepared((db, shape: string) =>
  db
    .select({ total: sql<number>`count(*)::int` })
    .from(listed)
    .where(matching(shape.split(' '))),
)

/** Pinned products first, then the newest. */
export async function listProducts(
  db: Db,
  caller: Caller,
  { limit = 10, offset = 1, sorting, ...filter }: ProductFilter,
) {
  const queryName = filter.queryName?.trim() ?? ''
  const asked = { ...filter, queryName, labelName: filter.twoLabelId ? '' : filter.labelName }
  const filters = filterNames.filter((name) => asked[name as keyof typeof asked]).join(' ')
  const values = {
    ...caller,
    ...asked,
    pattern: containing(queryName),
    newSince: new Date(+now() - newFor),
    limit,
    skipped: (offset - 1) * limit,
  }
  const page = await pageOf(db, values, `${sorting ?? 'newest'} ${filters}`)
  const ids = page.map(({ id }) => id)
  const list = await productRows(db, caller, ids, filter.isStock)
  if (!sorting) return { list }
  const [count] = await countOf(db, values, filters)
  return { list, total: count!.total }
}
