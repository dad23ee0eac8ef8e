import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { Received } from '@contract/fields'
import type { editor } from '@contract/families/shoppingMall/editor'
import type { MallPrices } from '@contract/rules/price'
import { brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { sku, stockMove } from '../../db/schema'
import { newId } from '../../ids'
import { joinPieces } from './pieces'
import { setCounts } from './stocktaking'

type StockForm = Pick<
  Received<typeof editor.addProduct.fields>,
  'skuStockList' | 'colors' | 'sizes'
>
export type Sku = typeof sku.$inferSelect
export type Variant = Pick<Sku, 'color' | 'size' | 'sizeType' | 'sizeTotal'> & {
  count: number
  /** As the product was opened: its id, and the stock that it had. */
  skuId?: string
  loaded?: number
}

/** Names may hold commas, so the joined `colors` count only where no stock rows came. */
export function variantsOf(form: StockForm): Variant[] {
  const rows: Variant[] = (form.skuStockList ?? []).map((row) => ({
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

/** A variant of a product or a post, for an editing that doesn't touch it. */
export const unchanged = (row: Sku): Variant => ({
  ...row,
  skuId: row.id,
  count: row.stock,
  loaded: row.stock,
})

export const skusOf = (db: Db, productId: string) =>
  db
    .select()
    .from(sku)
    .where(eq(sku.productId, productId))
    .orderBy(asc(sku.colorPlace), asc(sku.sizeType), asc(sku.sizePlace))

/** The variants of many products by the products' ids. */
export function byProduct<Row extends Pick<Sku, 'productId'>>(rows: Row[]) {
  const groups = new Map<string, Row[]>()
  for (const row of rows) {
    const group = groups.get(row.productId)
    if (group) group.push(row)
    else groups.set(row.productId, [row])
  }
  return groups
}

/** A single size and a pack may bear the same name. */
export const sizeOf = (row: Pick<Sku, 'size' | 'sizeType'>) => `${row.sizeType} ${row.size}`
const keyOf = (row: Pick<Sku, 'color' | 'size' | 'sizeType'>) =>
  JSON.stringify([row.color, sizeOf(row)])

/**
 * Finds the variants that are there already: by their ids first, since a name may have passed from one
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

/**
 * The stock of a form that is published again, because its answer was lost: each count beside the one that was
 * typed first, so that nothing is put back that was sold since.
 */
export async function countedAgain(db: Db, productId: string, form: StockForm) {
  const isTyped = and(eq(stockMove.skuId, sku.id), eq(stockMove.orderId, ''))
  const rows = await db
    .select({
      color: sku.color,
      size: sku.size,
      sizeType: sku.sizeType,
      typed: sql<number>`coalesce(sum(${stockMove.delta}), 0)::int`,
    })
    .from(sku)
    .leftJoin(stockMove, isTyped)
    .where(eq(sku.productId, productId))
    .groupBy(sku.id)
  const typed = new Map(rows.map((row) => [keyOf(row), row.typed]))
  const typedFor = ({ sizeType = '1', ...row }: NonNullable<StockForm['skuStockList']>[number]) =>
    typed.get(keyOf({ ...row, sizeType }))
  return form.skuStockList?.map((row) => ({ ...row, loadedStock: typedFor(row) }))
}

/** With more of them a statement would have more values than the database takes. */
const atOnce = 2000

/** Writes sizes, new ones and known ones; the stock of these stays. */
export async function writeSizes(db: Db, rows: (typeof sku.$inferInsert)[]) {
  for (let at = 0; at < rows.length; at += atOnce)
    await db
      .insert(sku)
      .values(rows.slice(at, at + atOnce))
      .onConflictDoUpdate({
        target: sku.id,
        set: {
          color: brought(sku.color),
          size: brought(sku.size),
          sizeType: brought(sku.sizeType),
          sizeTotal: brought(sku.sizeTotal),
          colorPlace: brought(sku.colorPlace),
          sizePlace: brought(sku.sizePlace),
          tagPrice: brought(sku.tagPrice),
          marketPrice: brought(sku.marketPrice),
          price: brought(sku.price),
          partnerPrice: brought(sku.partnerPrice),
          prices: brought(sku.prices),
        },
      })
}

/** Makes these the variants of a product or a post. */
export async function saveVariants(
  db: Db,
  productId: string,
  variants: Variant[],
  pricesOf: (variant: Variant) => MallPrices & { prices?: number[] },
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
    ...pricesOf(variant),
  }))

  const kept = new Set(idsOf(rows))
  const gone = idsOf(before).filter((id) => !kept.has(id))
  if (gone.length) await db.delete(sku).where(inArray(sku.id, gone))
  // Two sizes may have changed names with each other.
  const renamed = [...known]
    .filter(([now, old]) => keyOf(now) !== keyOf(old))
    .map(([, old]) => old.id)
  if (renamed.length) await db.update(sku).set({ size: sku.id }).where(inArray(sku.id, renamed))
  if (!rows.length) return
  await writeSizes(db, rows)
  await joinPieces(db, idsOf(rows))
  const saved = await skusOf(db, productId)
  const idOf = new Map(saved.map((row) => [keyOf(row), row.id]))
  const counts = variants.flatMap((variant) => {
    const count = { id: idOf.get(keyOf(variant))!, skuStock: variant.count }
    if (known.has(variant)) return { ...count, loadedStock: variant.loaded }
    // The other side of the shop may have pieces of a new size already; a copy lacks none that its source has sold.
    return variant.count > 0 ? count : []
  })
  await setCounts(db, counts, async (changed) => {
    const ids = new Set(changed)
    return saved.filter(({ id }) => ids.has(id))
  })
}
