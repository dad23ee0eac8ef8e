import { and, asc, eq, inArray, isNull, sql, sum } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { editor } from '@contract/families/shoppingMall/editor'
import { sellingPrice, type MallPrices, type PriceType } from '@contract/rules/price'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { product, sku, stockMove } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { fileUnder } from '../storefront/categories'

type NewForm = Received<typeof editor.addProduct.fields>
type EditForm = Received<typeof editor.editProduct.fields>
type Product = typeof product.$inferSelect
type Sku = typeof sku.$inferSelect
type Variant = Pick<Sku, 'color' | 'size' | 'sizeType' | 'sizeTotal'> & {
  count: number
  loadedCount?: number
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
  const priceType = Number(form.priceType) as PriceType
  const variants = variantsOf(form)
  if (variants.length === 0) refuse('请填写商品颜色')
  const priced = pricesOf({ ...form, price: form.discountPrice }, priceType, variants)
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
  if (!made) return publishAgain(db, shopId, form)
  await saveVariants(db, id, variants, priced.bySize)
  await fileUnder(db, shopId, id, form.labelList)
  return id
}

/**
 * The answer to a publishing was lost, and the seller may have changed the form since. What was sold
 * meanwhile stays sold: the counts first sent are those of the first moves.
 */
async function publishAgain(db: Db, shopId: string, form: NewForm): Promise<string> {
  const [first] = await db
    .select({ id: product.id })
    .from(product)
    .where(and(eq(product.ownerId, shopId), eq(product.draftId, form.draftId!)))
  const { id } = found(first)
  const sent = await db
    .select({ color: sku.color, size: sku.size, count: sum(stockMove.delta).mapWith(Number) })
    .from(sku)
    .innerJoin(stockMove, and(eq(stockMove.skuId, sku.id), eq(stockMove.reason, 'edit')))
    .where(eq(sku.productId, id))
    .groupBy(sku.id)
  const skuStockList = form.skuStockList.map((row) => ({
    ...row,
    loadedStock: sent.find(({ color, size }) => color === row.color && size === row.size)?.count,
  }))
  await editProduct(db, shopId, { ...form, id, price: form.discountPrice, skuStockList })
  return id
}

export async function editProduct(db: Db, shopId: string, form: EditForm) {
  const old = await ownProduct(db, shopId, form.id)
  const variants = variantsOf(form)
  const priced = pricesOf(form, Number(old.priceType) as PriceType, variants)
  await db
    .update(product)
    .set({ ...contentOf(form), ...priced.own })
    .where(eq(product.id, old.id))
  if (variants.length) await saveVariants(db, old.id, variants, priced.bySize)
  await fileUnder(db, shopId, old.id, form.labelList)
}

function contentOf(form: NewForm | EditForm) {
  if (form.images.length === 0) refuse('请上传图片')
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
    loadedCount: row.loadedStock,
  }))
  if (rows.length === 0)
    for (const color of form.colors)
      for (const size of form.sizes)
        rows.push({ color, size, sizeType: '1', sizeTotal: 1, count: 0 })
  return [...new Map(rows.map((row) => [keyOf(row), row])).values()]
}

const keyOf = (row: Pick<Sku, 'color' | 'size' | 'sizeType'>) =>
  JSON.stringify([row.color, row.size, row.sizeType])

/** The prices of every size, and those of the product, which a size may be without. */
function pricesOf(
  form: MallPrices & Pick<EditForm, 'skuPriceList'>,
  type: PriceType,
  variants: Variant[],
) {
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
  const own = set(form)
  const bySize = new Map(
    variants.map(({ size }) => [
      size,
      set(form.skuPriceList.find((row) => row.size === size) ?? own),
    ]),
  )
  const paid = (prices: MallPrices) => sellingPrice(prices, type) ?? refuse('价格不能为空或0')
  const cheapest = [...bySize.values()].toSorted((a, b) => paid(a) - paid(b))[0]
  if (cheapest) paid(cheapest)
  return { own: sellingPrice(own, type) || !cheapest ? own : cheapest, bySize }
}

async function saveVariants(
  db: Db,
  productId: string,
  variants: Variant[],
  prices: Map<string, ReturnType<typeof pricesOf>['own']>,
) {
  // Locked, so that nothing is sold between reading a stock and writing it; in the order of orders.
  const before = await db
    .select()
    .from(sku)
    .where(eq(sku.productId, productId))
    .orderBy(asc(sku.id))
    .for('update')
  const known = new Map(before.map((row) => [keyOf(row), row]))
  const colours = [...new Set(variants.map((row) => row.color))]
  const sizes = [...new Set(variants.map((row) => `${row.sizeType} ${row.size}`))]
  const rows = variants.map(({ count, loadedCount, ...variant }) => {
    const old = known.get(keyOf(variant))
    return {
      id: old?.id ?? newId(),
      productId,
      ...variant,
      ...prices.get(variant.size)!,
      colorPlace: colours.indexOf(variant.color),
      sizePlace: sizes.indexOf(`${variant.sizeType} ${variant.size}`),
      stock: old && loadedCount === count ? old.stock : count,
    }
  })

  const kept = new Set(rows.map((row) => row.id))
  const gone = before.filter((row) => !kept.has(row.id)).map((row) => row.id)
  if (gone.length) await db.delete(sku).where(inArray(sku.id, gone))
  const incoming = (name: string) => sql.raw(`excluded."${name}"`)
  await db
    .insert(sku)
    .values(rows)
    .onConflictDoUpdate({
      target: sku.id,
      set: {
        sizeTotal: incoming('size_total'),
        colorPlace: incoming('color_place'),
        sizePlace: incoming('size_place'),
        stock: incoming('stock'),
        tagPrice: incoming('tag_price'),
        marketPrice: incoming('market_price'),
        price: incoming('price'),
        partnerPrice: incoming('partner_price'),
      },
    })
  const moves = rows.flatMap((row) => {
    const delta = row.stock - (known.get(keyOf(row))?.stock ?? 0)
    return delta
      ? [{ id: newId(), skuId: row.id, productId, delta, reason: 'edit', time: now() }]
      : []
  })
  if (moves.length) await db.insert(stockMove).values(moves)
}
