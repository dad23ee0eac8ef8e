import { and, asc, eq, inArray, isNull, sql } from 'drizzle-orm'
import type { StockColour } from '@contract/families/billRecords'
import { everywhere } from '@contract/rules/bill'
import type { Db } from '../../db/connection'
import { product, sku, warehouse, warehouseStock } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { countInPlace } from '../products/places'
import { codeOf } from './goods'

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

/** A size as it is named at the desk; goods without an article number go by their name. */
const named = sql<string>`regexp_replace(trim(concat_ws(' ', ${codeOf}, ${sku.color}, ${sku.size})), '\\s+', ' ', 'g')`

/** Says how many pieces of an article lie in a place, a line each: "货号 颜色 尺码 数量". */
export async function countWarehouse(db: Db, id: string, text: string) {
  const [place] = await db.select().from(warehouse).where(eq(warehouse.id, id))
  const { companyId, name } = found(place, '仓库不存在')
  for (const line of text
    .split('\n')
    .map((one) => one.trim())
    .filter(Boolean)) {
    const [, size = '', count = ''] = /^(.+)\s(\d{1,6})$/.exec(line) ?? []
    if (!size) refuse(`"${line}"：应为货号、颜色、尺码和数量`)
    const [goods, other] = await db
      .select({ id: sku.id, stock: sku.stock })
      .from(sku)
      .innerJoin(product, eq(product.id, sku.productId))
      .where(
        and(
          eq(product.ownerId, companyId),
          isNull(product.deletedTime),
          eq(named, size.trim().replace(/\s+/g, ' ')),
        ),
      )
      .limit(2)
    if (other) refuse(`"${line}"：有多件商品符合，请先为它们填写不同的货号`)
    const { id: skuId, stock } = found(goods, `没有找到"${line}"`)
    if (!(await countInPlace(db, id, skuId, Number(count))))
      refuse(`"${line}"：总库存只有${Math.max(0, stock)}件，请先修改商品库存`)
  }
  return name
}
