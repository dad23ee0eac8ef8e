import { and, desc, eq, gt } from 'drizzle-orm'
import { secondsToPay } from '@contract/rules/mallOrder'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { orderItem, shopOrder } from '../../db/schema'
import { refuse } from '../../refusal'
import { moveStock } from '../products/stock'

export interface StockLine {
  skuId: string
  name: string
  color: string
  size: string
  num: number
}

/** Orders of a buyer that still hold their goods unpaid. */
export const unpaidOf = (buyerId: string) =>
  and(
    eq(shopOrder.buyerId, buyerId),
    eq(shopOrder.status, 'unpaid'),
    eq(shopOrder.side, 'mall'),
    gt(shopOrder.createTime, new Date(+now() - secondsToPay * 1000)),
  )

/** Too few are left; where the buyer's own unpaid order holds some, the refusal leads there. */
export async function refuseShort(db: Db, buyerId: string, skuId: string, message: string) {
  const [held] = await db
    .select({ id: shopOrder.id, num: orderItem.num })
    .from(orderItem)
    .innerJoin(shopOrder, eq(shopOrder.id, orderItem.orderId))
    .where(and(unpaidOf(buyerId), eq(orderItem.skuId, skuId)))
    .orderBy(desc(shopOrder.createTime))
    .limit(1)
  if (!held) return refuse(message)
  return refuse(`${message}。您的待付款订单${held.id}中还有${held.num}件`, {
    unpaidOrderId: held.id,
  })
}

/** All lines or a refusal that names what is sold out. */
export const takeStock = (
  db: Db,
  lines: StockLine[],
  orderId: string,
  buyerId: string,
  belowZero = false,
) =>
  moveStock(
    db,
    lines.map(({ skuId, num }) => ({ skuId, delta: -num })),
    {
      reason: 'order',
      orderId,
      belowZero,
      short(skuId, left) {
        const { name, color, size } = lines.find((line) => line.skuId === skuId)!
        const message = `${name} ${color} ${size} 库存不足，仅剩${left}件`
        return refuseShort(db, buyerId, skuId, message)
      },
    },
  )

export const returnStock = (db: Db, lines: Pick<StockLine, 'skuId' | 'num'>[], orderId: string) =>
  moveStock(
    db,
    lines.map(({ skuId, num }) => ({ skuId, delta: num })),
    { reason: 'return', orderId },
  )
