import { asc, sql } from 'drizzle-orm'
import type {
  PostBuyDetail,
  PostPriceLine,
  PostSize,
  PostSpecDetail,
} from '@contract/families/productAlbumApi'
import { yuan } from '@contract/rules/money'
import { codeOf, priceIn, type PostPriceField } from '@contract/rules/postPrices'
import { isPack } from '@contract/rules/sizeKinds'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { shop, sku } from '../../db/schema'
import { found } from '../../refusal'
import { productsFor, type SeenProduct } from '../products/detail'
import { attribute, categoriesOf, coverOf, postsFor, type SeenPost } from './posts'
import { priceLines } from './seen'

const skusWith = prepared((db) =>
  db
    .select()
    .from(sku)
    .where(sql`${sku.productId} = any(${given('ids')})`)
    .orderBy(asc(sku.colorPlace), asc(sku.sizePlace)),
)
export const skusOfPosts = (db: Db, ids: string[]) => skusWith(db, { ids })
export type Sku = Awaited<ReturnType<typeof skusWith>>[number]

/** The size that somebody means; a single one and a pack may bear the same name. */
export const sizeNamed = (
  skus: Sku[],
  wish: { productId: string; color: string; size: string; sizeType?: string },
) =>
  skus.find(
    ({ productId, color, size, sizeType }) =>
      productId === wish.productId &&
      color === wish.color &&
      size === wish.size &&
      (!wish.sizeType || wish.sizeType === sizeType),
  )

const sellsBeyond = prepared((db) =>
  db
    .select({ beyond: shop.beyondStock })
    .from(shop)
    .where(sql`${shop.userId} = ${given('ownerId')}`),
)
/** Some sellers take orders for goods that aren't there yet. */
export const beyondStock = async (db: Db, ownerId: string) =>
  (await sellsBeyond(db, { ownerId }))[0]?.beyond ?? false

/** The prices of one size that somebody may know. */
export const linesOfSize = (seen: SeenPost, size: Pick<Sku, 'prices' | 'sizeType' | 'sizeTotal'>) =>
  priceLines(size.prices ?? [], seen, isPack(size) ? size.sizeTotal : 0)

type Size = Pick<Sku, 'id' | 'color' | 'size' | 'sizeType' | 'sizeTotal' | 'stock'>

function coloursOf<S extends Size>(skus: S[], linesOf: (size: S) => PostPriceLine[]) {
  const colours = [...new Set(skus.map(({ color }) => color))]
  return colours.map((color) => ({
    color,
    list: skus
      .filter((row) => row.color === color)
      .map((row): PostSize => ({
        size: row.size,
        sizeType: row.sizeType as PostSize['sizeType'],
        sizeTotal: row.sizeTotal,
        skuId: row.id,
        stock: row.stock,
        skuStock: row.stock,
        priceList: linesOf(row),
        jc: 0,
      })),
  }))
}

/** The specification of a post, or of a mall product, as one viewer may buy it. */
export async function specDetail(db: Db, caller: Caller, id: string): Promise<PostSpecDetail> {
  const seen = (await postsFor(db, caller, [id])).get(id)
  if (!seen)
    return ofProduct(found((await productsFor(db, caller, [id])).get(id), '该商品已下架或不存在'))
  const { post, codes } = seen
  const skus = await skusOfPosts(db, [id])
  const known = (field: PostPriceField) =>
    codes.includes(codeOf(field)) ? yuan(priceIn(post.prices, field) || null) : ''
  return {
    id,
    productName: post.name,
    productCode: post.code,
    mainImage: coverOf(post),
    attrType: skus.length ? 4 : 1,
    attrList: [...attribute('2', '重量(kg)', [post.weight]), ...categoriesOf(seen)],
    priceList: priceLines(post.prices, seen),
    marketPrice: known('marketPrice'),
    wholesalePrice: known('wholesalePrice'),
    packagePrice: known('packagePrice'),
    agencyPrice: known('agencyPrice'),
    productNum: 0,
    grey: await beyondStock(db, post.ownerId),
    colorList: coloursOf(skus, (size) => linesOfSize(seen, size)),
    list2: [],
  }
}

function linesOfVariant({ tagPrice, paid }: SeenProduct['variants'][number]): PostPriceLine[] {
  if (paid === undefined) return []
  const lines = [{ name: '折后价', price: yuan(paid) }]
  return tagPrice ? [{ name: '吊牌价', price: yuan(tagPrice) }, ...lines] : lines
}

/** The prices of a mall product for a viewer, told as those of a post are. */
export const linesOfProduct = ({ variants: [first] }: SeenProduct) =>
  first ? linesOfVariant(first) : []

function ofProduct(seen: SeenProduct): PostSpecDetail {
  const { listed, content, variants } = seen
  const [first] = variants
  return {
    id: listed.id,
    productName: content.name,
    productCode: content.code,
    mainImage: content.images[0] ?? '',
    attrType: 4,
    attrList: [],
    priceList: linesOfProduct(seen),
    marketPrice: first?.paid === undefined ? '' : yuan(first.tagPrice),
    wholesalePrice: '',
    packagePrice: '',
    agencyPrice: '',
    productNum: 0,
    grey: false,
    colorList: coloursOf(variants, linesOfVariant),
    list2: [],
  }
}

export async function buyDetail(db: Db, caller: Caller, id: string): Promise<PostBuyDetail> {
  const spec = await specDetail(db, caller, id)
  const paid = (lines: PostPriceLine[]) => lines.at(-1)?.price ?? ''
  return {
    productId: id,
    attrType: spec.attrType,
    grey: spec.grey,
    productName: spec.productName,
    mainImage: spec.mainImage,
    price: paid(spec.priceList),
    list: spec.colorList.map(({ color, list }) => ({
      color,
      sizeList: list.map(({ size, sizeType, skuStock, priceList, jc }) => ({
        size,
        sizeType,
        skuStock,
        price: paid(priceList),
        jc,
      })),
    })),
    list2: spec.list2,
  }
}
