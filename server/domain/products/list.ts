import { and, asc, desc, eq, gt, gte, not, sql, type SQL } from 'drizzle-orm'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, holds, partsOf, wordsIn, type PageWish } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { category, listing, productCategory, sku } from '../../db/schema'
import { figuresSince } from '../figures'
import { listingWords } from './listings'
import { isTaken, mayBeSeen, newSince, productRows, sellerOf, shopShownBy } from './products'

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
    where ${and(eq(productCategory.productId, listing.productId), asked)})`

/** By name, since a plan for offers, which are few, differs from one for the rest. */
const conditions = {
  regular: sql`${listing.priceType} = '1'`,
  offers: sql`${listing.priceType} = '2'`,
  category: inCategory(eq(category.id, given('twoLabelId'))),
  // Names may hold commas themselves, so the joined text isn't taken apart.
  categories: inCategory(
    sql`strpos(',' || ${given('labelName')}::text || ',', ',' || ${category.name} || ',') > 0`,
  ),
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
    gt(listing.state, '0'),
    mayBeSeen(listing, listing.ownerId, listing.supplierId),
    ...filters.map((name) => conditions[name]),
  )

const inOrder = [desc(listing.state), desc(listing.time), asc(listing.productId)]
/** What its seller has put in order, then the rest. */
export const byRanking = [sql`${listing.ranking} asc nulls last`, ...inOrder]
const orders = {
  /** Pinned products first, then the newest. */
  usual: inOrder,
  new: [desc(listing.createTime), asc(listing.productId)],
  asc: byRanking,
  desc: [
    sql`${listing.ranking} desc nulls first`,
    asc(listing.state),
    asc(listing.time),
    desc(listing.productId),
  ],
  /** The same as the usual one, as the category's own table has it. */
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
        gt(productCategory.state, '0'),
      ),
    )
  return rows
    .where(matching(filtersOf(shape)))
    .orderBy(...orders[order])
    .limit(given('limit'))
    .offset(given('skipped'))
}
const pageOf = prepared(page)
/** Whether a word is on every product or on none makes all the difference. */
const foundPageOf = prepared(page, { plannedAnew: true })

const countOf = prepared((db, shape: Shape) =>
  db
    .select({ total: sql<number>`count(*)::int` })
    .from(listing)
    .where(matching(filtersOf(shape))),
)

/** Of what is on a shelf, which is counted already: nearly everything there may be seen. */
const unseen = prepared((db) =>
  db
    .select({ total: sql<number>`count(*)::int` })
    .from(listing)
    .where(
      and(
        eq(listing.ownerId, given('ownerId')),
        gt(listing.state, '0'),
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
  const { productType, twoLabelId, sizeName = '', isTop } = filter
  const asked = partsOf(filter.queryName)
  const searched = asked.length > 0 || sizeName !== ''
  const byCategory = twoLabelId && !isTop && !sorting && !searched
  const wishes: Record<Condition, unknown> = {
    regular: productType === '1',
    offers: productType === '2',
    category: twoLabelId && !byCategory,
    categories: !twoLabelId && filter.labelName,
    new: isTop,
    inStock: filter.isStock,
    free: filter.notSyncUserId,
    words: searched,
    text: asked.length,
  }
  const filters = Object.keys(wishes).filter((name) => wishes[name as Condition])
  const order = sorting ?? (byCategory ? 'category' : isTop ? 'new' : 'usual')
  const shape: Shape = `${order} ${filters.join(' ')}`
  const values = {
    ...caller,
    ...filter,
    words:
      searched &&
      listingWords(await shopShownBy(db, filter.shopUserId), asked.flatMap(wordsIn), sizeName),
    patterns: asked.map(containing),
    newSince: newSince(),
    limit,
    skipped: (offset - 1) * limit,
  }
  const rows = await (searched ? foundPageOf : pageOf)(db, values, shape)
  const ids = rows.map(({ id }) => id)
  const list = await productRows(db, caller, ids, filter.isStock)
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
