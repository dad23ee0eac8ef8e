import { and, asc, eq, inArray, isNull, sql } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { editor } from '@contract/families/shoppingMall/editor'
import { pricesOnCard, sellingPrice, type MallPrices, type PriceType } from '@contract/rules/price'
import { needs } from '@contract/rules/needs'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { fileUnder } from '../storefront/categories'
import { refreshListings } from './listings'
import { moveStock } from './stock'

type NewForm = Received<typeof editor.addProduct.fields>
type EditForm = Received<typeof editor.editProduct.fields>
type Product = typeof product.$inferSelect
type Sku = typeof sku.$inferSelect
type Variant = Pick<Sku, 'color' | 'size' | 'sizeType' | 'sizeTotal'> & {
  count: number
  /** Which one it was when the product was opened, and the stock that it had then. */
  skuId?: string
  loaded?: number
}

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

/** Names may hold commas, so the joined `colors` count only where no stock rows came. */
function variantsOf(form: NewForm | EditForm): Variant[] {
  const rows: Variant[] = form.skuStockList.map((row) => ({
    color: row.color,
    size: row.size,
    sizeType: row.sizeType ?? '1',
    sizeTotal: row.sizeTotal ?? 1,
    count: row.skuStock ?? 0,
    skuId: row.skuId,
    loaded: row.loadedStock,
  }))
  if (rows.length === 0)
    for (const color of form.colors)
      for (const size of form.sizes)
        rows.push({ color, size, sizeType: '1', sizeTotal: 1, count: 0 })
  return [...new Map(rows.map((row) => [keyOf(row), row])).values()]
}

/** A single size and a pack may bear the same name. */
const sizeOf = (row: Pick<Sku, 'size' | 'sizeType'>) => `${row.sizeType} ${row.size}`
const keyOf = (row: Pick<Sku, 'color' | 'size' | 'sizeType'>) =>
  JSON.stringify([row.color, sizeOf(row)])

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

/**
 * Which of the variants are there already: by their ids first, since a name may have passed from one
 * to another.
 */
function knownAmong(before: Sku[], variants: Variant[]) {
  const known = new Map<Variant, Sku>()
  const free = new Map(before.map((row) => [row.id, row]))
  const take = (variant: Variant, row: Sku | undefined) => {
    if (row && free.delete(row.id)) known.set(variant, row)
  }
  for (const variant of variants) take(variant, free.get(variant.skuId ?? ''))
  const named = new Map([...free.values()].map((row) => [keyOf(row), row]))
  for (const variant of variants) if (!known.has(variant)) take(variant, named.get(keyOf(variant)))
  return known
}

/** `again`: this very editing was saved before, and its answer lost. */
async function saveVariants(
  db: Db,
  productId: string,
  variants: Variant[],
  pricesOf: (variant: Variant) => MallPrices,
  again = false,
) {
  // Locked, so that nothing is sold between reading a stock and writing it; in the order of orders.
  const before = await db
    .select()
    .from(sku)
    .where(eq(sku.productId, productId))
    .orderBy(asc(sku.id))
    .for('update')
  const known = knownAmong(before, variants)
  const colours = [...new Set(variants.map((row) => row.color))]
  const sizes = [...new Set(variants.map(sizeOf))]
  const rows = variants.map((variant) => ({
    id: known.get(variant)?.id ?? newId(),
    productId,
    color: variant.color,
    size: variant.size,
    sizeType: variant.sizeType,
    sizeTotal: variant.sizeTotal,
    colorPlace: colours.indexOf(variant.color),
    sizePlace: sizes.indexOf(sizeOf(variant)),
    typedStock: variant.count,
    ...pricesOf(variant),
  }))

  const kept = new Set(rows.map((row) => row.id))
  const gone = before.filter((row) => !kept.has(row.id)).map((row) => row.id)
  if (gone.length) await db.delete(sku).where(inArray(sku.id, gone))
  // Two sizes may have changed names with each other.
  const renamed = [...known].flatMap(([now, old]) => (keyOf(now) === keyOf(old) ? [] : old.id))
  if (renamed.length) await db.update(sku).set({ size: sku.id }).where(inArray(sku.id, renamed))
  const incoming = (name: string) => sql.raw(`excluded."${name}"`)
  await db
    .insert(sku)
    .values(rows)
    .onConflictDoUpdate({
      target: sku.id,
      set: {
        color: incoming('color'),
        size: incoming('size'),
        sizeType: incoming('size_type'),
        sizeTotal: incoming('size_total'),
        colorPlace: incoming('color_place'),
        sizePlace: incoming('size_place'),
        typedStock: incoming('typed_stock'),
        tagPrice: incoming('tag_price'),
        marketPrice: incoming('market_price'),
        price: incoming('price'),
        partnerPrice: incoming('partner_price'),
      },
    })

  const changes = variants.map((variant, at) => {
    const old = known.get(variant)
    const untouched = old && variant.count === (again ? old.typedStock : variant.loaded)
    return { skuId: rows[at]!.id, delta: untouched ? 0 : variant.count - (old?.stock ?? 0) }
  })
  await moveStock(db, changes, { reason: 'edit' })
}
