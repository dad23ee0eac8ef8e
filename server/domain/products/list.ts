import { and, asc, desc, eq, gt, gte, not, sql, type SQL } from 'drizzle-orm'
import { priceTypes, type PriceCode } from '@contract/rules/priceTypes'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, holds, idsOf, partsOf, wordsIn, type PageWish } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { category, listing, productCategory, sku } from '../../db/schema'
import { figuresSince } from '../figures'
import { categoriesNamed } from './categories'
import { listingWords } from './listings'
import {
  hasPriceType,
  isInLists,
  isTaken,
  mayBeSeen,
  newSince,
  productRows,
  sellerOf,
  shopShownBy,
} from './products'

interface ProductFilter extends PageWish {
  shopUserId: string
  /** The shop's regular list, or its special-offer zone. */
  productType?: PriceCode
  labelName?: string
  labelIds?: string[]
  twoLabelId?: string
  queryName?: string
  sizeName?: string
  /** New arrivals only. */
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
    where ${and(eq(productCategory.productId, listing.productId), asked)})`

/** By name, since a plan for offers, which are few, differs from one for the rest. */
const conditions = {
  regular: hasPriceType(listing.priceType, 'regular'),
  offers: hasPriceType(listing.priceType, 'offer'),
  category: inCategory(eq(category.id, given('twoLabelId'))),
  categories: inCategory(sql`${category.id} = any(${given('categories')}::text[])`),
  new: gte(listing.createTime, given('newSince')),
  inStock: sql`exists (select 1 from ${sku}
    where ${and(eq(sku.productId, listing.shownId), gt(sku.stock, 0))})`,
  free: sql`not ${isTaken(listing.shownId)}`,
  words: sql`${listing.words} @> ${given('words')}::text[]`,
  text: holds(listing.text, given('patterns')),
}
type Condition = keyof typeof conditions

const matching = (filters: Condition[]) =>
  and(
    eq(listing.ownerId, sellerOf(given('shopUserId'))),
    isInLists(listing),
    mayBeSeen(listing, listing.ownerId, listing.supplierId),
    ...filters.map((name) => conditions[name]),
  )

/** Pinned products first, then the newest. */
export const pinnedFirst = [desc(listing.state), desc(listing.time), asc(listing.productId)]
/** Products that their seller has put in order, then the rest. */
export const byRanking = [sql`${listing.ranking} asc nulls last`, ...pinnedFirst]
const orders = {
  usual: pinnedFirst,
  new: [desc(listing.createTime), asc(listing.productId)],
  asc: byRanking,
  desc: [
    sql`${listing.ranking} desc nulls first`,
    asc(listing.state),
    asc(listing.time),
    desc(listing.productId),
  ],
  /** The usual one again, out of the columns that a category's index has. */
  category: [
    desc(productCategory.state),
    desc(productCategory.time),
    asc(productCategory.productId),
  ],
}

type Shape = `${keyof typeof orders} ${string}`
const filtersOf = (shape: Shape) => shape.split(' ').slice(1) as Condition[]

function page(db: Db, shape: Shape) {
  const order = shape.split(' ')[0] as keyof typeof orders
  const rows = db.select({ id: listing.productId }).from(listing).$dynamic()
  if (order === 'category')
    rows.innerJoin(
      productCategory,
      and(
        eq(productCategory.productId, listing.productId),
        eq(productCategory.categoryId, given('twoLabelId')),
        isInLists(productCategory),
      ),
    )
  return rows
    .where(matching(filtersOf(shape)))
    .orderBy(...orders[order])
    .limit(given('limit'))
    .offset(given('skipped'))
}
const pageOf = prepared(page)
/** The best plan depends on how many products have a word: all of them or none. */
const foundPageOf = prepared(page, { plannedAnew: true })

const countOf = prepared((db, shape: Shape) =>
  db
    .select({ total: sql<number>`count(*)::int` })
    .from(listing)
    .where(matching(filtersOf(shape))),
)

/** Products on the shelf that the viewer may not see: few, while all on the shelf are counted already. */
const unseen = prepared((db) =>
  db
    .select({ total: sql<number>`count(*)::int` })
    .from(listing)
    .where(
      and(
        eq(listing.ownerId, given('ownerId')),
        isInLists(listing),
        sql`${listing.jurisdiction} <> '0'`,
        not(mayBeSeen(listing, listing.ownerId, listing.supplierId)!),
      ),
    ),
)

export async function listProducts(
  db: Db,
  caller: Caller,
  { limit = 10, offset = 1, sorting, ...filter }: ProductFilter,
) {
  const { productType, twoLabelId, labelName = '', labelIds, sizeName = '', isTop } = filter
  const asked = partsOf(filter.queryName)
  const searched = asked.length > 0 || sizeName !== ''
  const byCategory = twoLabelId && !isTop && !sorting && !searched
  const wishes: Record<Condition, unknown> = {
    regular: productType === priceTypes.regular,
    offers: productType === priceTypes.offer,
    category: twoLabelId && !byCategory,
    categories: !twoLabelId && labelName,
    new: isTop,
    inStock: filter.isStock,
    free: filter.notSyncUserId,
    words: searched,
    text: asked.length,
  }
  const filters = Object.keys(wishes).filter((name) => wishes[name as Condition])
  const unsorted = byCategory ? 'category' : 'usual'
  const order = sorting ?? (isTop ? 'new' : unsorted)
  const shape: Shape = `${order} ${filters.join(' ')}`
  const values = {
    ...filter,
    ...caller,
    words:
      searched &&
      listingWords(await shopShownBy(db, filter.shopUserId), asked.flatMap(wordsIn), sizeName),
    patterns: asked.map(containing),
    categories:
      wishes.categories && (labelIds ?? (await categoriesNamed(db, filter.shopUserId, labelName))),
    newSince: newSince(),
    limit,
    skipped: (offset - 1) * limit,
  }
  const rows = await (searched ? foundPageOf : pageOf)(db, values, shape)
  const list = await productRows(db, caller, idsOf(rows), filter.isStock)
  if (!sorting) return { list }
  if (filters.length) {
    const [count] = await countOf(db, values, shape)
    return { list, total: count!.total }
  }
  const ownerId = await shopShownBy(db, filter.shopUserId)
  const { all } = (await figuresSince(db, [ownerId], { all: '' }))(ownerId)
  const [hidden] = await unseen(db, { ...caller, ownerId })
  return { list, total: all.products - hidden!.total }
}
