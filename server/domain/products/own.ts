import { and, asc, desc, eq, inArray, or, sql } from 'drizzle-orm'
import type { OwnProduct, ProductStateCounts } from '@contract/families/shoppingMall/manage'
import { yuan } from '@contract/rules/money'
import { sellingPrice } from '@contract/rules/price'
import { readPriceType, type PriceType } from '@contract/rules/priceTypes'
import { isSeason, seasons } from '@contract/rules/seasons'
import { shelfStates, type ShelfCode } from '@contract/rules/shelf'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { idsOf, madeBetween, type Days, type PageWish } from '../../db/lists'
import {
  account,
  category,
  listing,
  product,
  productCategory,
  sku,
  stockSum,
} from '../../db/schema'
import { figuresSince } from '../figures'
import { categoryTree } from './categories'
import { ownProduct } from './editing'
import { pinnedFirst } from './list'
import { tells } from './listings'
import {
  contentProduct,
  hasPriceType,
  isContent,
  isInLists,
  listedProduct,
  piecesOrdered,
  piecesSold,
} from './products'
import { sumStock } from './stockSums'
import { stockByColour, countedSku, setCounts, warningsOf, type Count } from './stocktaking'
import { byProduct, skusOf } from './variants'

/** Narrows a shop's products; whatever is left out may be anything. */
export interface OwnWish extends PageWish, Days {
  text?: string
  onShelf?: boolean
  priceType?: PriceType
  sold?: boolean
  /** The name of a second-level category or a season. */
  labelName?: string
  order?: keyof typeof orders
}

const orders = {
  newest: pinnedFirst,
  oldest: [asc(listing.state), asc(listing.time), desc(listing.productId)],
  least: [asc(stockSum.stock), desc(stockSum.productId)],
  most: [desc(stockSum.stock), asc(stockSum.productId)],
}

const atOnce = 500

/** A page of what a shop has, as its seller manages it. */
export async function ownProducts(db: Db, shopId: string, wish: OwnWish): Promise<OwnProduct[]> {
  const { limit = 10, offset = 1, order = 'newest' } = wish
  const rows = db.select({ id: listing.productId }).from(listing).$dynamic()
  if (order === 'least' || order === 'most') {
    await sumStock(db)
    rows.innerJoin(
      stockSum,
      and(eq(stockSum.productId, listing.productId), eq(stockSum.ownerId, shopId)),
    )
  }
  const page = await rows
    .where(
      and(
        eq(listing.ownerId, shopId),
        wish.onShelf === true ? isInLists(listing) : undefined,
        wish.onShelf === false ? eq(listing.state, shelfStates.off) : undefined,
        wish.priceType && hasPriceType(listing.priceType, wish.priceType),
        wish.sold ? sql`${listing.sold}` : undefined,
        wish.labelName ? isLabelled(wish.labelName) : undefined,
        madeBetween(listing.createTime, wish),
        tells(shopId, wish.text),
      ),
    )
    .orderBy(...orders[order])
    .limit(limit)
    .offset((offset - 1) * limit)
  const products: OwnProduct[] = []
  // Others are answered between the parts of a long list.
  for (let at = 0; at < page.length; at += atOnce)
    products.push(...(await rowsOf(db, idsOf(page.slice(at, at + atOnce)))))
  return products
}

/** In a category of this name, or published for this season. */
const isLabelled = (name: string) =>
  or(
    sql`exists (select 1 from ${productCategory} join ${category}
      on ${category.id} = ${productCategory.categoryId}
      where ${and(eq(productCategory.productId, listing.productId), eq(category.name, name))})`,
    isSeason(name)
      ? sql`${listing.shownId} in (select ${product.id} from ${product}
          where ${product.season} <> '' and ${product.season} = ${name})`
      : undefined,
  )

/**
 * The seasons that products were published with, and those that the shop keeps as categories below
 * one named 季节.
 */
export async function seasonsOf(db: Db, shopId: string) {
  const typed = await db
    .selectDistinct({ season: product.season })
    .from(product)
    .innerJoin(listing, eq(listing.shownId, product.id))
    .where(and(eq(listing.ownerId, shopId), sql`${product.season} <> ''`))
  const known = new Set(typed.map(({ season }) => season))
  const tree = await categoryTree(db, shopId)
  const kept = tree.find(({ labelName }) => labelName === '季节')?.labelList ?? []
  return [
    ...new Set([
      ...seasons.filter((season) => known.has(season)),
      ...kept.map(({ labelName }) => labelName),
    ]),
  ]
}

async function rowsOf(db: Db, ids: string[]): Promise<OwnProduct[]> {
  if (!ids.length) return []
  const rows = await db
    .select({
      listing: { id: listing.productId, state: listing.state },
      content: contentProduct,
      source: { id: account.id, name: account.name, head: account.head },
      ordered: piecesOrdered(listing.ownerId),
      sold: piecesSold(listing.ownerId),
      labels: sql<string>`(select coalesce(string_agg(${category.name}, '、' order by ${category.sorting}), '')
        from ${productCategory} join ${category} on ${category.id} = ${productCategory.categoryId}
        where ${eq(productCategory.productId, listing.productId)})`,
    })
    .from(listing)
    .innerJoin(listedProduct, eq(listedProduct.id, listing.productId))
    .innerJoin(contentProduct, isContent)
    .leftJoin(
      account,
      and(eq(account.id, contentProduct.sourceUserId), sql`${account.id} <> ${listing.ownerId}`),
    )
    .where(inArray(listing.productId, ids))
  const skus = await db
    .select()
    .from(sku)
    .where(
      inArray(
        sku.productId,
        rows.map((row) => row.content.id),
      ),
    )
    .orderBy(asc(sku.colorPlace), asc(sku.sizeType), asc(sku.sizePlace))
  const known = new Map(rows.map((row) => [row.listing.id, row]))
  const skusOfProduct = byProduct(skus)
  return ids.flatMap((id) => {
    const row = known.get(id)
    if (!row) return []
    const { content, source, ordered, sold, labels } = row
    const sizes = skusOfProduct.get(content.id) ?? []
    const stock = sum(sizes, (size) => size.stock)
    return {
      productId: id,
      productName: content.name,
      productCode: content.code,
      mainImage: content.images[0] ?? '',
      images: content.images.join(','),
      imageNum: content.images.length,
      state: row.listing.state,
      colorStr: [...new Set(sizes.map(({ color }) => color))].join('、'),
      labelStr: labels,
      tagPrice: yuan(content.tagPrice),
      marketPrice: yuan(content.marketPrice || content.tagPrice),
      price: yuan(sellingPrice(content, readPriceType(content.priceType))),
      purchaseNum: stock + ordered,
      salesNum: sold,
      stock,
      list: warningsOf(sizes),
      sourceUserId: source?.id ?? '',
      sourceUserName: source?.name ?? '',
      sourceUserHead: source?.head ?? '',
    }
  })
}

/** Counts what each list holds. */
export async function ownCounts(db: Db, shopId: string): Promise<ProductStateCounts> {
  const { all } = (await figuresSince(db, [shopId], { all: '' }))(shopId)
  return {
    addNum: all.products,
    saleNum: all.soldProducts,
    stockNum: all.products + all.offShelf,
    downAllNum: all.offShelf,
    downProNum: all.offShelf - all.offersOff,
    upCheapNum: all.offers,
    downCheapNum: all.offersOff,
  }
}

/** The stock of a product, to be counted by its seller. */
export async function stockSheet(db: Db, shopId: string, id: string) {
  const goods = await ownProduct(db, shopId, id)
  return {
    mainImage: goods.images[0] ?? '',
    productName: goods.name,
    productCode: goods.code,
    state: goods.state === shelfStates.off ? shelfStates.off : shelfStates.on,
    list: stockByColour(await skusOf(db, id)),
  }
}

/** Sets the stock of sizes of own products. */
export const countStock = (db: Db, shopId: string, counts: Count[]) =>
  setCounts(db, counts, (ids) =>
    db
      .select(countedSku)
      .from(sku)
      .innerJoin(product, eq(product.id, sku.productId))
      .where(
        and(inArray(sku.id, ids), eq(product.ownerId, shopId), sql`${product.deletedTime} is null`),
      )
      .orderBy(asc(sku.id))
      .for('update', { of: sku }),
  )

const heads = [
  '商品名称',
  '货号',
  '状态',
  '分类',
  '颜色',
  '吊牌价',
  '折后价',
  '售价',
  '进货数量',
  '销售数量',
  '库存数量',
  '来源',
]
const stateWords: Record<ShelfCode, string> = { 0: '已下架', 1: '上架中', 2: '置顶' }

/** All that a shop has, as a spreadsheet. */
export async function exportedProducts(db: Db, shopId: string) {
  const { stockNum } = await ownCounts(db, shopId)
  const rows = await ownProducts(db, shopId, { limit: stockNum })
  return [
    heads,
    ...rows.map((row) => [
      row.productName,
      row.productCode,
      stateWords[row.state],
      row.labelStr,
      row.colorStr,
      ...[row.tagPrice, row.marketPrice, row.price].map((price) => price && Number(price)),
      row.purchaseNum,
      row.salesNum,
      row.stock,
      row.sourceUserName,
    ]),
  ]
}
