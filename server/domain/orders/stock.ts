import { and, desc, eq, gt, or, sql } from 'drizzle-orm'
import { mallStates, secondsToPay } from '@contract/rules/mallOrder'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import { ago, day, minute } from '../../clock'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { isOneOf } from '../../db/lists'
import { orderItem, orderParcel, shopOrder, stockMove } from '../../db/schema'
import { refuse } from '../../refusal'
import { moveStock } from '../products/stock'

interface StockLine {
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
    isOneOf(shopOrder.status, statesIn(mallStates, 'unpaid')),
    eq(shopOrder.side, 'mall'),
    or(shopOrder.offline, gt(shopOrder.createTime, ago(secondsToPay * 1000))),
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

/** Every order of the mall; of an album's, those that aren't a bill of its seller. */
export const madeByBuyer = sql`(${shopOrder.side} = 'mall' or ${shopOrder.byBuyer})`

/** Pieces in somebody's orders that were never paid, ended ones too; `held` are still taken. */
const unpaidPieces = preparedSql<{ id: string; orders: number; pieces: number; held: number }>(sql`
  select ${orderItem.skuId} as id, count(distinct ${orderItem.orderId})::int as orders,
    sum(${orderItem.num})::int as pieces,
    coalesce(sum(${orderItem.num}) filter (where ${isOneOf(orderParcel.state, statesIn(orderStages, 'unpaid'))}), 0)::int as held
  from ${shopOrder} join ${orderParcel} on ${orderParcel.orderId} = ${shopOrder.id}
    join ${orderItem} on ${orderItem.orderId} = ${orderParcel.orderId}
      and ${orderItem.parcelId} = ${orderParcel.id}
  where ${shopOrder.buyerId} = ${given('buyerId')} and ${madeByBuyer}
    and ${shopOrder.createTime} between ${given('from')}::timestamptz and ${given('to')}::timestamptz
    and ${orderParcel.payTime} is null
    and ${orderItem.skuId} = any(${given('skuIds')})
  group by 1`)

/**
 * An unpaid order holds its goods for an hour or a week. Who has had all that there were three times in a day
 * without paying leaves them to others until tomorrow.
 */
export async function refuseHoarding(
  db: Db,
  buyerId: string,
  variants: { id: string; stock: number }[],
) {
  const since = (to: Date, skuIds: string[]) =>
    unpaidPieces(db, { buyerId, from: ago(day).toISOString(), to: to.toISOString(), skuIds })
  const stockOf = (id: string) => variants.find((variant) => variant.id === id)!.stock
  // An order of a moment ago may be on its way to the cashier: it counts only where older ones are too many.
  const before = await since(
    ago(10 * minute),
    variants.map(({ id }) => id),
  )
  // Whoever cancels once to correct something hoards nothing, however few are left since.
  const many = before.filter(({ id, orders, pieces }) => orders >= 3 && pieces >= 3 * stockOf(id))
  if (!many.length) return
  const all = await since(
    ago(0),
    many.map(({ id }) => id),
  )
  if (all.some(({ id, pieces, held }) => pieces >= 3 * (stockOf(id) + held)))
    refuse('您多次下单未付款，请明天再购买或联系卖家')
}

/** Takes all lines, or refuses and names the size that is sold out. */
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

/** Pieces of an item that left the stock for its order and haven't come back. */
export async function piecesOut(db: Db, item: typeof orderItem.$inferSelect) {
  const moved = and(
    eq(stockMove.productId, item.productId),
    eq(stockMove.skuId, item.skuId),
    eq(stockMove.orderId, item.orderId),
  )
  const out = sql<number>`coalesce(-sum(${stockMove.delta}), 0)::int`
  return (await db.select({ out }).from(stockMove).where(moved))[0]!.out
}
