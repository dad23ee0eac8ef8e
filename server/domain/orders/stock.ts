import { and, desc, eq, gt, gte, sql } from 'drizzle-orm'
import { secondsToPay } from '@contract/rules/mallOrder'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { mallItem, mallOrder, sku, stockMove } from '../../db/schema'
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

/** Orders of a buyer that still hold their goods unpaid. */
export const unpaidOf = (buyerId: string) =>
  and(
    eq(mallOrder.buyerId, buyerId),
    eq(mallOrder.status, '1'),
    gt(mallOrder.createTime, new Date(+now() - secondsToPay * 1000)),
  )

/** Too few are left; where the buyer's own unpaid order holds some, the refusal leads there. */
export async function refuseShort(db: Db, buyerId: string, skuId: string, message: string) {
  const [held] = await db
    .select({ id: mallOrder.id, num: mallItem.num })
    .from(mallItem)
    .innerJoin(mallOrder, eq(mallOrder.id, mallItem.orderId))
    .where(and(unpaidOf(buyerId), eq(mallItem.skuId, skuId)))
    .orderBy(desc(mallOrder.createTime))
    .limit(1)
  if (!held) refuse(message)
  refuse(`${message}。您的待付款订单${held.id}中还有${held.num}件`, { unpaidOrderId: held.id })
}

/** All lines or a refusal that names what is sold out. */
export async function takeStock(db: Db, lines: StockLine[], orderId: string, buyerId: string) {
  for (const { skuId, num, name, color, size } of sorted(lines)) {
    const taken = await db
      .update(sku)
      .set({ stock: sql`${sku.stock} - ${num}` })
      .where(and(eq(sku.id, skuId), gte(sku.stock, num)))
      .returning({ id: sku.id })
    if (taken.length) continue
    const [left] = await db.select({ stock: sku.stock }).from(sku).where(eq(sku.id, skuId))
    const message = `${name} ${color} ${size} 库存不足，仅剩${left?.stock ?? 0}件`
    await refuseShort(db, buyerId, skuId, message)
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
