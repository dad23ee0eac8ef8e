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
import type { MallProduct, MallProductDetail } from '@contract/families/shoppingMall/records'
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
  shop,
  sku,
  stockMove,
} from '../db/schema'
import { newId } from '../ids'
import { found, refuse } from '../refusal'
import { dealingsWith, type Dealings } from './dealings'

/** How long a product counts as newly listed. */
export const newFor = 7 * 24 * 3600_000

/** The row in a shop's list, and the product whose texts, prices and stock it shows. */
const listed = aliasedTable(product, 'listed')
const content = aliasedTable(product, 'content')
const isContent = eq(content.id, sql`coalesce(nullif(${listed.sourceProductId}, ''), ${listed.id})`)

/** Staff list their company's goods. */
export const sellerOf = (shopId: string) =>
  sql`(select case when ${account.sysLevel} = '88' and ${account.companyId} <> ''
    then ${account.companyId} else ${account.id} end from ${account} where ${account.id} = ${shopId})`

type Listing = typeof listed | typeof content

const isOnShelf = (row: Listing) => and(isNull(row.deletedTime), gt(row.state, '0'))

const mayBeSeenBy = (caller: Caller) => (row: Listing) => {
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
  const taken = aliasedTable(product, 'taken')
  const by = (source: typeof taken.sourceProductId | typeof taken.copiedProductId) =>
    sql`exists (select 1 from ${product} "taken" where ${and(
      eq(source, row.id),
      ne(source, ''),
      eq(taken.ownerId, shopId),
      isNull(taken.deletedTime),
    )})`
  return sql`(${by(taken.sourceProductId)} or ${by(taken.copiedProductId)})`
}

const hasVariant = (row: Listing, condition: SQL) =>
  sql`exists (select 1 from ${sku} where ${and(eq(sku.productId, row.id), condition)})`

export interface GoodsFilter {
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
  limit?: number
  offset?: number
}

const contains = (text: string) => `%${text.replace(/[\\%_]/g, '\\$&')}%`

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
  const newest = [
    desc(listed.state),
    sql`${listed.pinnedTime} desc nulls last`,
    desc(listed.createTime),
    asc(listed.id),
  ]
  const ranked = {
    asc: [sql`${listed.ranking} asc nulls last`, ...newest],
    desc: [sql`${listed.ranking} desc nulls first`, ...newest.toReversed()],
  }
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
  if (!sorting) return { list }
  const [count] = await db
    .select({ total: sql<number>`count(*)::int` })
    .from(listed)
    .where(matching)
  return { list, total: count!.total }
}

type Product = typeof product.$inferSelect

/** What a viewer sees of prices. A hidden one never leaves the server. */
function pricesSeen(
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
  const own = caller.shopId === listed.ownerId || caller.shopId === content.ownerId
  const hidden = content.hide && !own && !insider
  const type = Number(content.priceType) as PriceType
  const seen = (cents: number | null | undefined) => (hidden ? '' : yuan(cents || undefined))
  const lower = own ? undefined : lowerPrice(prices, type, tenths)
  const selling = sellingPrice(prices, type)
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
  const dealings = await dealingsWith(
    db,
    caller,
    rows.map((row) => row.content.ownerId),
  )
  const place = new Map(ids.map((id, index) => [id, index]))
  return rows
    .toSorted((a, b) => place.get(a.listed.id)! - place.get(b.listed.id)!)
    .map((row) => {
      const { listed, content } = row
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

/** The sizes in which a shop's goods come, in the order of size charts. */
export async function sizesOf(db: Db, shopId: string) {
  const shown = db
    .select({ id: sql<string>`coalesce(nullif(${listed.sourceProductId}, ''), ${listed.id})` })
    .from(listed)
    .where(and(eq(listed.ownerId, sellerOf(shopId)), isOnShelf(listed)))
  const rows = await db
    .selectDistinct({ size: sku.size })
    .from(sku)
    .where(inArray(sku.productId, shown))
  return rows.map((row) => row.size).toSorted(bySize)
}

const letterSizes = ['XXS', 'XS', 'S', 'M', 'L', 'XL', 'XXL', '2XL', '3XL', '4XL', '5XL']

/** S before M before L, 36 before 110, names last. */
function bySize(a: string, b: string) {
  const place = (size: string) =>
    letterSizes.indexOf(size.toUpperCase()) + 1 || letterSizes.length + 1
  return place(a) - place(b) || a.localeCompare(b, 'zh', { numeric: true })
}

type Variant = typeof sku.$inferSelect

/** A product as one viewer may buy it. */
export interface Offer {
  listed: Product
  content: Product
  dealings: Dealings
  /** In the order of colours, then sizes. `paid` is missing where they may not buy. */
  variants: (Variant & { paid?: number })[]
}

/** Prices and variants of goods on the shelf, for baskets and orders as for the detail. */
export async function offersTo(db: Db, caller: Caller, ids: string[]) {
  const rows = ids.length
    ? await db
        .select({ listed, content })
        .from(listed)
        .innerJoin(content, isContent)
        .where(
          and(
            inArray(listed.id, ids),
            isOnShelf(listed),
            isOnShelf(content),
            mayBeSeenBy(caller)(content),
          ),
        )
    : []
  const contentIds = rows.map((row) => row.content.id)
  const variants = contentIds.length
    ? await db
        .select()
        .from(sku)
        .where(inArray(sku.productId, contentIds))
        .orderBy(asc(sku.colorPlace), asc(sku.sizeType), asc(sku.sizePlace))
    : []
  const dealings = await dealingsWith(
    db,
    caller,
    rows.map((row) => row.content.ownerId),
  )
  return new Map<string, Offer>(
    rows.map((row) => {
      const settled = dealings(row.content.ownerId)
      const own = variants
        .filter(({ productId }) => productId === row.content.id)
        .map((variant) => ({ ...variant, paid: pricesSeen(variant, row, caller, settled).paid }))
      return [row.listed.id, { ...row, dealings: settled, variants: own }]
    }),
  )
}

export async function productDetail(
  db: Db,
  caller: Caller,
  id: string,
): Promise<MallProductDetail> {
  const offer = found((await offersTo(db, caller, [id])).get(id), '商品已下架')
  const { listed, content, dealings, variants } = offer
  const [seller] = await db
    .select({
      name: account.name,
      head: account.head,
      specsOne: shop.specsOne,
      specsTwo: shop.specsTwo,
      liked: sql<boolean>`exists (select 1 from ${favourite}
        where ${favourite.userId} = ${caller.userId} and ${favourite.targetId} = ${id})`,
    })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.id))
    .where(eq(account.id, listed.ownerId))
  const { paid, ...prices } = pricesSeen(content, offer, caller, dealings)
  const colours = [...new Set(variants.map((variant) => variant.color))]
  return {
    id,
    shopProductId: id,
    productName: content.name,
    productCode: content.code,
    content: content.content,
    mainImage: content.images[0] ?? '',
    imageList: content.images,
    moreImageList: content.moreImages,
    specs: content.specs,
    statement: content.statement,
    video: content.video,
    specsOne: seller!.specsOne,
    specsTwo: seller!.specsTwo,
    list: colours.map((color) => ({
      color,
      sizeList: variants
        .filter((variant) => variant.color === color)
        .map((variant) => ({
          size: variant.size,
          price: yuan(variant.paid),
          tagPrice: pricesSeen(variant, offer, caller, dealings).tagPrice,
          skuStock: String(variant.stock),
          skuId: variant.id,
          shopSkuId: variant.id,
        })),
    })),
    priceType: content.priceType,
    state: listed.state,
    ...prices,
    publicPrice: content.hide
      ? ''
      : yuan(sellingPrice(content, Number(content.priceType) as PriceType)),
    role: dealings.partner ? '3' : '1',
    isMe: listed.ownerId === caller.shopId,
    isCollection: seller!.liked,
    productUserId: listed.ownerId,
    sourceUserId: content.sourceUserId,
    userId: listed.ownerId,
    head: seller!.head,
    name: seller!.name,
    shopName: seller!.name,
  }
}

/** Puts an own product on the shelf ("1"), to its top ("2") or off it ("0"). */
export async function shelve(db: Db, caller: Caller, id: string, state: '0' | '1' | '2') {
  const [row] = await db
    .update(product)
    .set({ state, pinnedTime: state === '2' ? now() : null })
    .where(and(eq(product.id, id), eq(product.ownerId, caller.shopId), isNull(product.deletedTime)))
    .returning({ id: product.id })
  found(row, '商品不存在或已被删除')
}

/** Lists a supplier's product in the partner's own shop. False: it stands there already. */
export async function sellFor(db: Db, caller: Caller, id: string) {
  const { content, dealings } = found((await offersTo(db, caller, [id])).get(id), '商品已下架')
  if (!dealings.partner) refuse('您还不是该店铺的合伙人')
  const added = await db
    .insert(product)
    .values({
      id: newId(),
      ownerId: caller.shopId,
      sourceUserId: content.sourceUserId,
      sourceProductId: content.id,
      createTime: now(),
    })
    .onConflictDoNothing()
    .returning({ id: product.id })
  return added.length > 0
}

/**
 * Copies goods of the company into the shops that belong to it, variants and stock included; from
 * then on the copy is the shop's own. What was copied before stays as it is. Sellers without a
 * company copy special offers from each other, without what is the seller's own business.
 */
export async function copyToShop(db: Db, caller: Caller, ids: string[]) {
  const [viewer] = await db
    .select({ jumpShopId: account.jumpShopId, companyId: account.companyId })
    .from(account)
    .where(eq(account.id, caller.userId))
  const alone = caller.shopType === '1' && !viewer?.companyId
  const offers = await offersTo(db, caller, ids)
  for (const id of ids) {
    const { listed, content, variants } = found(offers.get(id), '商品已下架')
    const ofCompany = listed.ownerId === viewer?.jumpShopId
    const offered = alone && content.priceType === '2' && variants.every(({ paid }) => paid)
    if (listed.ownerId === caller.shopId || !(ofCompany || offered))
      refuse('只能同步所属公司的商品')
    const secret = ofCompany ? {} : { partnerPrice: null, costPrice: null, remarks: '' }
    const [copy] = await db
      .insert(product)
      .values({
        ...content,
        ...secret,
        id: newId(),
        ownerId: caller.shopId,
        copiedProductId: content.id,
        draftId: null,
        state: '1',
        pinnedTime: null,
        ranking: null,
        jurisdiction: '0',
        people: [],
        createTime: now(),
      })
      .onConflictDoNothing()
      .returning({ id: product.id })
    if (!copy || variants.length === 0) continue
    const own = variants.map(({ paid, ...variant }) => ({
      ...variant,
      partnerPrice: ofCompany ? variant.partnerPrice : null,
      id: newId(),
      productId: copy.id,
    }))
    await db.insert(sku).values(own)
    await db.insert(stockMove).values(
      own.map(({ id, stock }) => ({
        id: newId(),
        skuId: id,
        productId: copy.id,
        delta: stock,
        reason: 'copy',
        time: now(),
      })),
    )
  }
}
