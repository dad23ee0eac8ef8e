/*
 * Finds the goods that a shop may put on a bill and prices them for each level. What a shop lists
 * is either its own product or a partner's, so queries pair the listed product with the one that
 * holds the content: the id comes from the first, while names, images and sizes come from the
 * second. Searches by number or label give only short records, and productFor gives the whole
 * product with its colours. billableSizes goes the other way, from sizes to the products under
 * which the shop lists them.
 */
import { and, asc, desc, eq, inArray, isNull, or, sql } from 'drizzle-orm'
import type { BillProduct, FoundProduct, StockColour } from '@contract/families/billRecords'
import type { LevelPrices } from '@contract/rules/billSums'
import { yuan } from '@contract/rules/money'
import { lowerPrice, sellingPrice } from '@contract/rules/price'
import { readPriceType } from '@contract/rules/priceTypes'
import type { Db } from '../../db/connection'
import { containing, holds, partsOf, wordsIn } from '../../db/lists'
import { account, category, listing, product, productCategory, sku } from '../../db/schema'
import { found } from '../../refusal'
import { listingWords } from '../products/listings'
import { contentProduct as content, isContent, listedProduct as listed } from '../products/products'
import { skusOf, type Sku } from '../products/variants'
import { priceLevels } from './book'

type Product = typeof product.$inferSelect

/**
 * The keys are those that priceLevels gives out, and the fields are where the contract expects
 * their prices.
 */
const priceFields = {
  '1': 'priceOne',
  '2': 'priceTwo',
  '3': 'priceThree',
  '4': 'priceFour',
} as const

export function levelPrices(
  levels: Awaited<ReturnType<typeof priceLevels>>,
  goods: Pick<Product, 'tagPrice' | 'marketPrice' | 'price' | 'priceType'>,
): LevelPrices {
  const type = readPriceType(goods.priceType)
  // As on the mall, a level never pays more than everybody does.
  const priceAt = (key: string) => {
    // A level that the shop does not have gets an empty discount, just as key "4" does.
    const { discount = '' } = levels.find((level) => level.key === key) ?? {}
    // Where lowerPrice has no answer, the ordinary selling price counts, and 0 where there is none
    // either.
    return yuan(lowerPrice(goods, type, discount) ?? sellingPrice(goods, type) ?? 0)
  }
  return Object.fromEntries(
    Object.entries(priceFields).map(([key, field]) => [field, priceAt(key)]),
  ) as unknown as LevelPrices
}

const foundRecord = ({ id, code }: { id: string; code: string }): FoundProduct => ({
  id,
  productId: id,
  productCode: code,
})

/** Goods without an article number go by their name. */
export const codeOf = sql<string>`coalesce(nullif(${product.code}, ''), ${product.name})`

/** The listed products with a part of this article number, that very one first: of very many only the latest. */
export async function productsByCode(db: Db, shopId: string, search: string) {
  // A blank search has no parts and so no filter: it gives the shop's listed products up to the
  // limit.
  const parts = partsOf(search)
  const isExact = sql<boolean>`lower(${codeOf}) = ${search.trim().toLowerCase()}`
  // The words narrow the rows down through the listing, and `holds` then makes sure that the parts
  // really stand in the article number.
  const words = sql.param(listingWords(shopId, parts.flatMap(wordsIn)))
  // Exact matches come first here already, because the limit would otherwise cut one off behind
  // fifty newer products.
  const rows = await db
    .select({ id: listing.productId, code: codeOf, isExact })
    .from(listing)
    .innerJoin(product, eq(product.id, listing.shownId))
    .where(
      and(
        eq(listing.ownerId, shopId),
        parts.length
          ? and(
              sql`${listing.words} @> ${words}::text[]`,
              holds(codeOf, sql.param(parts.map(containing))),
            )
          : undefined,
      ),
    )
    .orderBy(desc(isExact), desc(listing.state), desc(listing.time), asc(listing.productId))
    .limit(50)
  // Sorts the rows that are left by number, exact ones still in front: a search for "a1" gives A1,
  // A10, A12, whichever is the latest.
  return rows
    .toSorted((a, b) => Number(b.isExact) - Number(a.isExact) || (a.code < b.code ? -1 : 1))
    .map(foundRecord)
}

/** A label bears the number of its size, or the article's. */
export async function productByBarcode(db: Db, shopId: string, label: string) {
  // The number of a size is its id. It counts only if this shop lists the product.
  const [size] = await db
    .select({ id: listing.productId, code: product.code })
    .from(sku)
    .innerJoin(listing, and(eq(listing.shownId, sku.productId), eq(listing.ownerId, shopId)))
    .innerJoin(product, eq(product.id, sku.productId))
    .where(eq(sku.id, label.trim()))
  if (size) return foundRecord(size)
  // A blank label is stopped here, since productsByCode would answer it with the whole list.
  // Looking at the first hit is enough because exact ones lead, and a mere part of a number is not
  // accepted.
  const [first] = label.trim() ? await productsByCode(db, shopId, label) : []
  return first?.productCode.toLowerCase() === label.trim().toLowerCase() ? first : undefined
}

/** A single size and a pack may bear the same name. */
export const sizeName = ({
  size,
  sizeType,
  sizeTotal,
}: Pick<Sku, 'size' | 'sizeType' | 'sizeTotal'>) =>
  sizeType === '2' ? `${size}(${sizeTotal}件)` : size

/**
 * It refers to the listed product of the surrounding query, so whoever selects goodsColumns has to
 * join `listed`, as well as `content` and `account`. Without a category it is an empty text.
 */
const categoryName = sql<string>`coalesce((select ${category.name} from ${productCategory}
  join ${category} on ${category.id} = ${productCategory.categoryId}
  where ${eq(productCategory.productId, listed.id)} limit 1), '')`

/** The brand on a bill is the shop whose product it is. */
export const goodsColumns = { content, brand: account.name, type: categoryName }

export async function productFor(
  db: Db,
  shopId: string,
  id: string,
): Promise<{ product: BillProduct; colorList: StockColour[] }> {
  // The account joined is that of the content's owner, so a partner's listing shows the supplier
  // as brand.
  const [row] = await db
    .select(goodsColumns)
    .from(listed)
    .innerJoin(content, isContent)
    .innerJoin(account, eq(account.id, content.ownerId))
    .where(and(eq(listed.id, id), eq(listed.ownerId, shopId), isNull(listed.deletedTime)))
  const { content: goods, brand, type } = found(row, '商品不存在')
  const prices = levelPrices(await priceLevels(db, shopId), goods)
  // Sizes belong to the content, so they are asked for by its id and not by the listed one.
  const skus = await skusOf(db, goods.id)
  const tagPrice = yuan(goods.tagPrice)
  // The id that goes out is the listed one, which bills refer to. Colours keep the order in which
  // their first size comes, as a Set remembers it.
  return {
    product: {
      ...foundRecord({
        id,
        code: goods.code || goods.name,
      }),
      ...prices,
      brand,
      type,
      tagPrice,
      productName: goods.name,
      mainImage: goods.images[0] ?? '',
      retailPrice: tagPrice,
      marketPrice: yuan(goods.marketPrice ?? goods.tagPrice),
      price: prices.priceFour,
    },
    colorList: [...new Set(skus.map(({ color }) => color))].map((colorName) => ({
      colorName,
      sizeList: skus
        .filter(({ color }) => color === colorName)
        .map((size) => ({
          sizeName: sizeName(size),
          stock: size.stock,
          skuId: size.id,
          weight: goods.weight,
          pieces: size.sizeTotal,
        })),
    })),
  }
}

interface Billable {
  skuId: string
  /** As the shop lists it. */
  productId: string
  code: string
  image: string
  color: string
  size: string
  /**
   * In cents: the size's own, or else the product's.
   */
  tagPrice: number | null
  weight: string
  pieces: number
  goods: Product
  /** A partner's goods lie with the supplier, who books them. */
  stocked: boolean
}

/** The sizes that a shop may write on a bill, out of those that were named. */
export async function billableSizes(db: Db, shopId: string, skuIds: string[]) {
  if (!skuIds.length) return new Map<string, Billable>()
  // The shop's own product is found even after it was taken off the list, while a partner's is
  // found only as long as the listing stands.
  const rows = await db
    .select({ size: sku, goods: content, listedId: listed.id })
    .from(sku)
    .innerJoin(content, eq(content.id, sku.productId))
    .innerJoin(
      listed,
      // Each side has its own index.
      or(
        and(eq(listed.id, content.id), eq(listed.sourceProductId, '')),
        and(
          eq(listed.sourceProductId, content.id),
          sql`${listed.sourceProductId} <> '' and ${listed.deletedTime} is null`,
        ),
      ),
    )
    .where(and(inArray(sku.id, skuIds), eq(listed.ownerId, shopId)))
    // The last row of a size counts: that of the front, where a product stands in spaces too.
    .orderBy(sql`${listed.spaceId} desc`)
  // Sizes that the shop may not bill are simply missing from the map, so callers have to say what
  // happens then.
  return new Map(
    rows.map(({ size, goods, listedId }): [string, Billable] => [
      size.id,
      {
        skuId: size.id,
        productId: listedId,
        code: goods.code || goods.name,
        color: size.color,
        image: goods.images[0] ?? '',
        size: sizeName(size),
        weight: goods.weight,
        tagPrice: size.tagPrice ?? goods.tagPrice,
        pieces: size.sizeTotal,
        goods,
        stocked: goods.ownerId === shopId,
      },
    ]),
  )
}
