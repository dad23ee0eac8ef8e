import { and, eq, gte, sql } from 'drizzle-orm'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { sku, stockMove } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'

export interface StockLine {
  skuId: string
  sourceProductId: string
  name: string
  color: string
  size: string
  num: number
}

// In one order everywhere, so that two orders of the same goods don't wait for each other.
const sorted = (lines: StockLine[]) => lines.toSorted((a, b) => a.skuId.localeCompare(b.skuId))

const recordMoves = (db: Db, lines: StockLine[], orderId: string, reason: 'order' | 'return') =>
  db.insert(stockMove).values(
    lines.map(({ skuId, sourceProductId, num }) => ({
      id: newId(),
      skuId,
      productId: sourceProductId,
      delta: reason === 'order' ? -num : num,
      reason,
      orderId,
      time: now(),
    })),
  )

/** All lines or a refusal that names what is sold out. */
export async function takeStock(db: Db, lines: StockLine[], orderId: string) {
  for (const { skuId, num, name, color, size } of sorted(lines)) {
    const taken = await db
      .update(sku)
      .set({ stock: sql`${sku.stock} - ${num}` })
      .where(and(eq(sku.id, skuId), gte(sku.stock, num)))
      .returning({ id: sku.id })
    if (taken.length) continue
    const [left] = await db.select({ stock: sku.stock }).from(sku).where(eq(sku.id, skuId))
    refuse(`${name} ${color} ${size} 库存不足，仅剩${left?.stock ?? 0}件`)
  }
  await recordMoves(db, lines, orderId, 'order')
}

export async function returnStock(db: Db, lines: StockLine[], orderId: string) {
  if (!lines.length) return
  for (const { skuId, num } of sorted(lines))
    await db
      .update(sku)
      .set({ stock: sql`${sku.stock} + ${num}` })
      .where(eq(sku.id, skuId))
  await recordMoves(db, lines, orderId, 'return')
}
