import { asc, eq } from 'drizzle-orm'
import type { MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import { yuan } from '@contract/rules/money'
import type { MallPrices } from '@contract/rules/price'
import type { Db } from '../../db/connection'
import { category, product, productCategory, sku } from '../../db/schema'
import { learnVariants } from './library'
import { ownProduct } from './editing'

/** An own product as its editor opens it. */
export async function editRecord(
  db: Db,
  shopId: string,
  id: string,
): Promise<MallProductEditRecord> {
  const own = await ownProduct(db, shopId, id)
  const [here] = await db.select({ hide: product.hide }).from(product).where(eq(product.id, id))
  const skus = await db
    .select()
    .from(sku)
    .where(eq(sku.productId, own.id))
    .orderBy(asc(sku.sizeType), asc(sku.sizePlace), asc(sku.colorPlace))
  // A colour that was tidied away would leave the goods with the next look at their colours.
  await learnVariants(db, shopId, skus)
  const labelList = await db
    .select({ id: category.id, labelName: category.name })
    .from(productCategory)
    .innerJoin(category, eq(category.id, productCategory.categoryId))
    .where(eq(productCategory.productId, own.id))
  const priceTexts = (row: MallPrices) => ({
    tagPrice: yuan(row.tagPrice),
    marketPrice: yuan(row.marketPrice),
    price: yuan(row.price),
    partnerPrice: yuan(row.partnerPrice),
  })
  const sizes = [...new Set(skus.map((row) => row.size))]
  return {
    id,
    hide: here?.hide ? '1' : '0',
    priceType: own.priceType,
    content: own.content,
    images: own.images.join(','),
    video: own.video,
    taskId: own.taskId,
    moreImage: own.moreImages.join(','),
    specs: own.specs,
    statement: own.statement,
    productUnit: own.unit,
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
    ...priceTexts({ ...own, ...own.typedPrices }),
    productName: own.name,
    productCode: own.code,
    weight: own.weight,
    remarks: own.remarks,
  }
}
