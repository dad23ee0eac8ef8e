import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { StockColour } from '@contract/families/billRecords'
import { everywhere } from '@contract/rules/bill'
import { brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { product, sku, warehouse, warehouseStock } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import type { StockChange } from '../products/stock'

export const isOnePlace = (id: string | undefined): id is string => Boolean(id) && id !== everywhere

export async function warehousesOf(db: Db, companyId: string) {
  const rows = await db
    .select()
    .from(warehouse)
    .where(eq(warehouse.companyId, companyId))
    .orderBy(asc(warehouse.id))
  return rows.map(({ id: ckId, name: warehouseName }) => ({ ckId, warehouseName }))
}

/** One of the company's places; "" where none in particular was chosen. */
export async function warehouseOf(db: Db, companyId: string, id: string | undefined) {
  if (!isOnePlace(id)) return ''
  const [row] = await db
    .select({ id: warehouse.id })
    .from(warehouse)
    .where(and(eq(warehouse.id, id), eq(warehouse.companyId, companyId)))
  return found(row, '仓库不存在').id
}

/** Goods come to a place or leave it, each size once. The whole stock moves by `moveStock`. */
export async function moveIn(db: Db, warehouseId: string, changes: StockChange[]) {
  if (!warehouseId || !changes.length) return
  await db
    .insert(warehouseStock)
    // In one order everywhere, so that two bills of the same goods don't wait for each other.
    .values(
      changes
        .toSorted((a, b) => a.skuId.localeCompare(b.skuId))
        .map(({ skuId, delta }) => ({ warehouseId, skuId, stock: delta })),
    )
    .onConflictDoUpdate({
      target: [warehouseStock.warehouseId, warehouseStock.skuId],
      set: { stock: sql`${warehouseStock.stock} + ${brought(warehouseStock.stock)}` },
    })
}

/** The stock of a product in each place, in the colours and sizes of the whole. */
export async function stockByPlace(db: Db, companyId: string, colours: StockColour[]) {
  const places = await warehousesOf(db, companyId)
  const ids = colours.flatMap(({ sizeList }) => sizeList.map(({ skuId }) => skuId))
  if (!places.length || !ids.length) return []
  const rows = await db.select().from(warehouseStock).where(inArray(warehouseStock.skuId, ids))
  const stock = new Map(rows.map((row) => [`${row.warehouseId} ${row.skuId}`, row.stock]))
  return places.map(({ ckId, warehouseName }) => ({
    warehouseName,
    colorList: colours.map(({ colorName, sizeList }) => ({
      colorName,
      sizeList: sizeList.map((size) => {
        return { ...size, stock: stock.get(`${ckId} ${size.skuId}`) ?? 0 }
      }),
    })),
  }))
}

export async function addWarehouse(db: Db, companyId: string, name: string) {
  if (!name.trim()) refuse('请填写仓库名称')
  const id = newId()
  const [row] = await db
    .insert(warehouse)
    .values({ id, companyId, name: name.trim() })
    .onConflictDoNothing()
    .returning()
  return found(row, '该仓库已存在').id
}

/** Says how many pieces of an article lie in a place, a line each: "货号 颜色 尺码 数量". */
export async function countWarehouse(db: Db, id: string, text: string) {
  const [place] = await db.select().from(warehouse).where(eq(warehouse.id, id))
  const { companyId, name } = found(place, '仓库不存在')
  for (const line of text.split('\n').filter((one) => one.trim())) {
    const [code = '', color = '', size = '', count = ''] = line.trim().split(/\s+/)
    if (!/^\d{1,6}$/.test(count)) refuse(`"${line.trim()}"：应为货号、颜色、尺码和数量`)
    const [goods] = await db
      .select({ id: sku.id })
      .from(sku)
      .innerJoin(product, eq(product.id, sku.productId))
      .where(
        and(
          eq(product.ownerId, companyId),
          eq(product.code, code),
          eq(sku.color, color),
          eq(sku.size, size),
        ),
      )
    const { id: skuId } = found(goods, `没有找到"${line.trim()}"`)
    await db
      .insert(warehouseStock)
      .values({ warehouseId: id, skuId, stock: Number(count) })
      .onConflictDoUpdate({
        target: [warehouseStock.warehouseId, warehouseStock.skuId],
        set: { stock: Number(count) },
      })
  }
  return name
}
