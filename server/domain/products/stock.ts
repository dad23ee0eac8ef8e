import { sql } from 'drizzle-orm'
import { now } from '../../clock'
import { bare, bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { sku, stockMove, stockMoved, warehouseStock, type StockReason } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { followStock } from './places'

export interface StockChange {
  skuId: string
  /** Above 0 comes in, below 0 goes out. */
  delta: number
}

interface About {
  reason: StockReason
  orderId?: string
  /** The seller sells what isn't there yet, or bills what has long gone. */
  belowZero?: boolean
  /** The place of a company that was chosen to give these pieces, or to get them. */
  place?: string
  /** Says in better words that too few are left; it must refuse. */
  short?: (skuId: string, left: number) => Promise<never> | never
}

// Locked in one order everywhere, so that two orders of the same goods don't wait for each other.
// Goods in the album and on the mall front have one stock: the other side gets what this one has.
const move = preparedSql<{
  id: string
  stock: number
  delta: number
  twin: boolean
  placed: boolean
}>(sql`
  with wanted as (
    select id, sum(delta)::int as delta, min("moveId") as move_id
    from json_to_recordset(${given('changes')}::json) as change (id text, delta int, "moveId" text)
    group by id
  ), sides as (
    select id, sum(delta)::int as delta, min(move_id) as move_id, bool_and(twin) as twin from (
      select id, delta, move_id, false as twin from wanted
      union all select ${sku.twinId}, wanted.delta, wanted.move_id || '2', true
      from wanted join ${sku} on ${sku.id} = wanted.id where ${sku.twinId} is not null
    ) side group by id
  ), held as materialized (
    select ${sku.id} as id, ${sku.productId} as product_id, ${sku.stock} as stock,
      ${sku.twinId} as twin_id, sides.delta, sides.move_id, sides.twin
    from ${sku} join sides on sides.id = ${sku.id}
    order by ${sku.id} for update of ${sku}
  ), moved as (
    update ${sku} set ${bare(sku.stock)} = coalesce(other.stock, held.stock) + held.delta
    from held left join held other on held.twin and other.id = held.twin_id
    where ${sku.id} = held.id and (${given('belowZero')}::boolean or not exists (
      select from held where not twin and held.delta < 0 and held.stock + held.delta < 0))
    returning held.move_id, held.id, held.product_id, held.delta, held.twin
  ), unsummed as (
    insert into ${stockMoved} (${bare(stockMoved.productId)}) select distinct product_id from moved
  ), noted as (
    insert into ${stockMove} (${bareList(
      stockMove.id,
      stockMove.skuId,
      stockMove.productId,
      stockMove.delta,
      stockMove.reason,
      stockMove.orderId,
      stockMove.time,
    )})
    select move_id, id, product_id, delta, case when twin then 'twin' else ${given('reason')}::text end,
      ${given('orderId')}::text, ${given('time')}::timestamptz from moved
  )
  select id, stock, delta, twin, exists (
    select from ${warehouseStock} where ${warehouseStock.skuId} = held.id) as placed
  from held`)

/**
 * The one way in which stock changes: all variants together, each change with its reason, or a
 * refusal where one has too few.
 */
export async function moveStock(
  db: Db,
  changes: StockChange[],
  { reason, orderId = '', belowZero = false, place, short = () => refuse('库存不足') }: About,
) {
  const wanted = changes.filter(({ delta }) => delta)
  if (!wanted.length) return
  const held = await move(db, {
    changes: JSON.stringify(
      wanted.map(({ skuId, delta }) => ({ id: skuId, delta, moveId: newId() })),
    ),
    belowZero,
    reason,
    orderId,
    time: now().toISOString(),
  })
  const left = new Map(held.filter(({ twin }) => !twin).map((row) => [row.id, row]))
  for (const { skuId, delta } of belowZero ? [] : wanted) {
    // A variant that is gone by now has no stock to come back to.
    const { stock, delta: all } = left.get(skuId) ?? { stock: 0, delta }
    if (all < 0 && stock + all < 0) await short(skuId, Math.max(0, stock))
  }
  const placed = held.filter((row) => row.placed && row.delta)
  if (placed.length)
    await followStock(
      db,
      placed.map(({ id: skuId, delta }) => ({ skuId, delta })),
      { orderId, place },
    )
}
