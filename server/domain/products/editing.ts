import { and, eq, isNull } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { editor } from '@contract/families/shoppingMall/editor'
import { pricesOnCard, sellingPrice, type MallPrices, type PriceType } from '@contract/rules/price'
import { needs } from '@contract/rules/needs'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { product } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { fileUnder } from '../storefront/categories'
import { refreshListings } from './listings'
import { saveVariants, sizeOf, variantsOf, type Variant } from './variants'

type NewForm = Received<typeof editor.addProduct.fields>
type EditForm = Received<typeof editor.editProduct.fields>
type Product = typeof product.$inferSelect
/** The shop's own product, to be written to. */
export async function ownProduct(db: Db, shopId: string, id: string): Promise<Product> {
  const [row] = await db
    .select()
    .from(product)
    .where(and(eq(product.id, id), eq(product.ownerId, shopId), isNull(product.deletedTime)))
    .for('update')
  const own = found(row, '商品不存在或已被删除')
  if (own.sourceProductId) refuse('该商品来自其他店铺，不能编辑')
  return own
}

/** Answers the id of the new product. A form that arrives again makes no second one. */
export async function publishProduct(db: Db, shopId: string, form: NewForm): Promise<string> {
  const id = newId()
  const variants = variantsOf(form)
  if (variants.length === 0) refuse(needs.product.colours)
  const edit = { ...form, id, price: form.discountPrice }
  const priced = pricesOf(edit, form.priceType, variants)
  const [made] = await db
    .insert(product)
    .values({
      id,
      ownerId: shopId,
      sourceUserId: shopId,
      draftId: form.draftId ?? null,
      priceType: form.priceType,
      createTime: now(),
      ...contentOf(form),
      ...priced.own,
    })
    .onConflictDoNothing({ target: [product.ownerId, product.draftId] })
    .returning({ id: product.id })
  if (!made) {
    // The answer to it was lost, and the seller may have changed the form since.
    const isFirst = and(eq(product.ownerId, shopId), eq(product.draftId, form.draftId!))
    const first = found((await db.select({ id: product.id }).from(product).where(isFirst))[0])
    await editProduct(db, shopId, { ...edit, ...first })
    return first.id
  }
  await saveVariants(db, id, variants, priced.ofSize)
  await fileUnder(db, shopId, id, form.labelList)
  await refreshListings(db, [{ id }])
  return id
}

export async function editProduct(db: Db, shopId: string, form: EditForm) {
  const old = await ownProduct(db, shopId, form.id)
  const variants = variantsOf(form)
  const priced = pricesOf(form, old.priceType, variants)
  await db
    .update(product)
    .set({ ...contentOf(form), ...priced.own })
    .where(eq(product.id, old.id))
  const again = form.draftId && [old.draftId, old.savedDraftId].includes(form.draftId)
  if (variants.length) await saveVariants(db, old.id, variants, priced.ofSize, Boolean(again))
  await fileUnder(db, shopId, old.id, form.labelList)
  await refreshListings(db, [old])
}

function contentOf(form: NewForm | EditForm) {
  if (form.images.length === 0) refuse(needs.product.images)
  return {
    name: form.productName.trim(),
    code: form.productCode.trim(),
    weight: form.weight,
    unit: form.productUnit,
    content: form.content,
    images: form.images,
    moreImages: form.moreImage,
    video: form.video,
    taskId: form.taskId,
    specs: form.specs,
    statement: form.statement,
    hide: form.hide,
    savedDraftId: form.draftId ?? null,
  }
}

/** What each size costs, and what the product's card says. */
function pricesOf(
  form: MallPrices & Pick<EditForm, 'skuPriceList'>,
  priceType: string,
  variants: Variant[],
) {
  const type = Number(priceType) as PriceType
  const set = (prices: MallPrices) => {
    const values = {
      tagPrice: prices.tagPrice || null,
      marketPrice: prices.marketPrice || null,
      price: (type === 2 && prices.price) || null,
      partnerPrice: prices.partnerPrice || null,
    }
    if (Object.values(values).some((value) => value! > 2_000_000_000))
      refuse('价格过高，请重新填写')
    return values
  }
  const typed = set(form)
  const bySize = new Map(
    form.skuPriceList.map((row) => [sizeOf({ ...row, sizeType: row.sizeType ?? '1' }), set(row)]),
  )
  const ofSize = (variant: Variant) => bySize.get(sizeOf(variant)) ?? typed
  const sold = variants.map(ofSize)
  if (!sold.every((prices) => sellingPrice(prices, type))) refuse(needs.product.price)
  return { own: { ...pricesOnCard(typed, sold, type), typedPrices: typed }, ofSize }
}
