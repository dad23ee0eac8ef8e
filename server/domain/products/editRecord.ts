/*
 * Reads one of the shop's own products back in the shape of the editor's form, with lists joined
 * by commas, flags as '1' or '0' and amounts as text. It isn't a pure read: `ownProduct` locks the
 * row, and the variants are handed to the library.
 */
import { asc, eq } from 'drizzle-orm'
import type { MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import { yuan } from '@contract/rules/money'
import type { MallPrices } from '@contract/rules/price'
import type { Db } from '../../db/connection'
import { category, product, productCategory, sku } from '../../db/schema'
import { learnVariants } from './library'
import { ownProduct } from './editing'

/** A product as its editor opens it. */
export async function editRecord(
  db: Db,
  shopId: string,
  id: string,
): Promise<MallProductEditRecord> {
  // `id` may be a listing in a space; `goods` is then the source product, and variants and labels
  // hang on its id.
  const goods = await ownProduct(db, shopId, id)
  // Read from the row that was asked for, because `editProduct` writes `hide` there too, and not
  // to the source.
  const [here] = await db.select({ hide: product.hide }).from(product).where(eq(product.id, id))
  const skus = await db
    .select()
    .from(sku)
    .where(eq(sku.productId, goods.id))
    .orderBy(asc(sku.sizeType), asc(sku.sizePlace), asc(sku.colorPlace))
  // A colour that was tidied away would leave the goods with the next look at their colours.
  await learnVariants(db, shopId, skus)
  const labelList = await db
    .select({ id: category.id, labelName: category.name })
    .from(productCategory)
    .innerJoin(category, eq(category.id, productCategory.categoryId))
    .where(eq(productCategory.productId, goods.id))
  const priceTexts = (row: MallPrices) => ({
    tagPrice: yuan(row.tagPrice),
    marketPrice: yuan(row.marketPrice),
    price: yuan(row.price),
    partnerPrice: yuan(row.partnerPrice),
  })
  // The rows are sorted by size first, so the set yields sizes in their order, each with its
  // colours by place.
  const sizes = [...new Set(skus.map((row) => row.size))]
  // Typed prices lie over those of the card, and a typed null wins: a field the seller emptied
  // opens empty, even if the card shows the cheapest size's price.
  return {
    id,
    hide: here?.hide ? '1' : '0',
    priceType: goods.priceType,
    content: goods.content,
    images: goods.images.join(','),
    video: goods.video,
    taskId: goods.taskId,
    moreImage: goods.moreImages.join(','),
    specs: goods.specs,
    statement: goods.statement,
    productUnit: goods.unit,
    labelList,
    skuStockList2: sizes.map((size) => ({
      size,
      list: skus
        .filter((row) => row.size === size)
        .map((row) => ({
          color: row.color,
          size,
          skuId: row.id,
          skuStock: String(row.stock),
          ...priceTexts(row),
        })),
    })),
    ...priceTexts({ ...goods, ...goods.typedPrices }),
    productName: goods.name,
    productCode: goods.code,
    weight: goods.weight,
    remarks: goods.remarks,
  }
}
