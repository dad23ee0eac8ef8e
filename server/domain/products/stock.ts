import { sql } from 'drizzle-orm'
import { now } from '../../clock'
import { bare, bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import {
  pieces,
  sku,
  skuPieces,
  stockMove,
  stockMoved,
  warehouseStock,
  type StockReason,
} from '../../db/schema'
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

// Sizes are locked in one order everywhere, so that two orders of the same goods don't wait for each other, and
// the pieces after them. All sizes that sell the pieces follow by a trigger. Where a side has two names for the
// same ones, somebody who counts them writes their number twice.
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
  ), sold as (
    select wanted.*, ${skuPieces.productId} as product_id, ${skuPieces.piecesId} as pieces_id
    from wanted join ${skuPieces} on ${skuPieces.skuId} = wanted.id
  ), total as (
    select pieces_id, (case when ${given('reason')}::text in ('edit', 'import') then min(delta) else sum(delta) end)::int as delta,
      min(move_id) as move_id
    from sold group by pieces_id
  ), held as materialized (
    select ${sku.id} as id, ${sku.productId} as product_id, total.*
    from total join ${skuPieces} on ${skuPieces.piecesId} = total.pieces_id
      join ${sku} on ${sku.id} = ${skuPieces.skuId}
    order by ${sku.id} for update of ${sku}
  ), whole as materialized (
    select ${pieces.id} as id, ${pieces.stock} as stock, total.delta
    from ${pieces} join total on total.pieces_id = ${pieces.id}
    where (select count(*) from held) >= 0
    order by ${pieces.id} for update of ${pieces}
  ), changed as (
    update ${pieces} set ${bare(pieces.stock)} = whole.stock + whole.delta from whole
    where ${pieces.id} = whole.id and (${given('belowZero')}::boolean or not exists (
      select from whole where delta < 0 and stock + delta < 0))
    returning ${pieces.id} as id
  ), side as (
    select id, product_id, pieces_id, delta, move_id, false as twin from sold
    union all
    select id, product_id, pieces_id, delta, move_id || id, true from held
    where id not in (select id from sold)
  ), moved as (
    select * from side where pieces_id in (select id from changed)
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
  select side.id, whole.stock, whole.delta, twin, side.id in (select id from held) and exists (
    select from ${warehouseStock} where ${warehouseStock.skuId} = side.id) as placed
  from side join whole on whole.id = pieces_id`)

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
    // A size that nobody has ever heard of.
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
