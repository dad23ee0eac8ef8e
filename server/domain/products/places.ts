import { and, asc, eq, inArray, lt, sql } from 'drizzle-orm'
import { sum } from '@contract/rules/sum'
import { brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { sku, warehouseStock, warehouseTaken } from '../../db/schema'
import type { StockChange } from './stock'

/**
 * Where the stock of a company lies. The places of a size hold some of its pieces, and what is in none
 * of them lies in the company's own rooms, whose id is "". A place never holds more than there is.
 */
const rooms = ''

interface Place {
  id: string
  stock: number
}
/** Pieces by place. */
type Pieces = Map<string, number>

const inAll = (places: Place[]) => sum(places, ({ stock }) => stock)

/**
 * Who gives pieces that leave: the place that was chosen, then the own rooms, then the others in the
 * order in which they came to be. What isn't there at all is owed by the own rooms.
 */
export function givers(places: Place[], before: number, num: number, chosen = rooms): Pieces {
  const given: Pieces = new Map()
  let left = num
  const give = (id: string, most: number) => {
    const part = Math.min(left, Math.max(0, most))
    if (part) given.set(id, (given.get(id) ?? 0) + part)
    left -= part
  }
  const first = places.filter(({ id }) => id === chosen)
  const own = { id: rooms, stock: before - inAll(places) }
  for (const { id, stock } of [...first, own, ...places.filter((place) => !first.includes(place))])
    give(id, stock)
  give(rooms, left)
  return given
}

/**
 * Who gets pieces that come back: the places that gave them, the last one first. Those of which nobody
 * has noted it go to the chosen place.
 */
export function takers(
  places: Place[],
  after: number,
  num: number,
  taken: Pieces,
  chosen = rooms,
): Pieces {
  const back: Pieces = new Map()
  let left = num
  // Where more was sold than there was, the rooms get first what they owe.
  let free = Math.max(0, after - inAll(places))
  const take = (id: string, most: number) => {
    const part = Math.min(left, most, id === rooms ? left : free)
    if (part) back.set(id, (back.get(id) ?? 0) + part)
    left -= part
    if (id !== rooms) free -= part
  }
  const others = places.map(({ id }) => id).filter((id) => id !== chosen)
  for (const id of [...others.toReversed(), rooms, ...(chosen ? [chosen] : [])])
    take(id, taken.get(id) ?? 0)
  take(chosen, left)
  take(rooms, left)
  return back
}

interface Wish {
  orderId: string
  /** The place that was chosen for all of it. */
  place?: string
}

/** These sizes with their places, the oldest first; locked, as whatever moves their stock does. */
async function placesOf(db: Db, skuIds: string[]) {
  const sizes = await db
    .select({ id: sku.id, whole: sku.stock })
    .from(sku)
    .where(inArray(sku.id, skuIds))
    .orderBy(asc(sku.id))
    .for('update')
  const rows = await db
    .select()
    .from(warehouseStock)
    .where(inArray(warehouseStock.skuId, skuIds))
    .orderBy(asc(warehouseStock.warehouseId))
  return new Map(
    sizes.map(({ id, whole }) => {
      const here = rows.filter(({ skuId }) => skuId === id)
      return [id, { whole, places: here.map((row) => ({ id: row.warehouseId, stock: row.stock })) }]
    }),
  )
}

/** Moves the pieces in the places along with the stock, which has changed already. */
export async function followStock(db: Db, changes: StockChange[], { orderId, place }: Wish) {
  const ids = changes.map(({ skuId }) => skuId)
  const sizes = await placesOf(db, ids)
  const noted = orderId
    ? await db
        .select()
        .from(warehouseTaken)
        .where(and(eq(warehouseTaken.orderId, orderId), inArray(warehouseTaken.skuId, ids)))
    : []
  const moves = changes.flatMap(({ skuId, delta }) => {
    const { whole, places } = sizes.get(skuId)!
    const taken = noted.filter((row) => row.skuId === skuId)
    const pieces =
      delta < 0
        ? givers(places, whole - delta, -delta, place)
        : takers(
            places,
            whole,
            delta,
            new Map(taken.map((row) => [row.warehouseId, row.pieces])),
            place,
          )
    return [...pieces].map(([warehouseId, num]) => {
      return { skuId, warehouseId, num: delta < 0 ? -num : num }
    })
  })
  await putInPlaces(
    db,
    moves.filter(({ warehouseId }) => warehouseId !== rooms),
  )
  if (!orderId || !moves.length) return
  await db
    .insert(warehouseTaken)
    .values(moves.map(({ num, ...move }) => ({ ...move, orderId, pieces: -num })))
    .onConflictDoUpdate({
      target: [warehouseTaken.orderId, warehouseTaken.skuId, warehouseTaken.warehouseId],
      set: { pieces: sql`${warehouseTaken.pieces} + ${brought(warehouseTaken.pieces)}` },
    })
}

/** Pieces come to places or leave them, while the whole stays. */
export async function putInPlaces(
  db: Db,
  moves: { skuId: string; warehouseId: string; num: number }[],
) {
  if (!moves.length) return
  await db
    .insert(warehouseStock)
    .values(moves.map(({ num: stock, ...move }) => ({ ...move, stock })))
    .onConflictDoUpdate({
      target: [warehouseStock.warehouseId, warehouseStock.skuId],
      set: { stock: sql`${warehouseStock.stock} + ${brought(warehouseStock.stock)}` },
    })
}

const leaving = (skuId: string, given: Pieces) =>
  [...given].map(([warehouseId, num]) => ({ skuId, warehouseId, num: -num }))

/** So many were counted in a place. What is there can't lie elsewhere, and no place holds more than there is. */
export async function countInPlace(db: Db, warehouseId: string, skuId: string, count: number) {
  const { places, ...size } = (await placesOf(db, [skuId])).get(skuId)!
  // Where more was sold than there was, nothing lies anywhere.
  const whole = Math.max(0, size.whole)
  if (count > whole) return false
  const others = places.filter(({ id }) => id !== warehouseId)
  const tooMany = Math.max(0, inAll(others) + count - whole)
  const before = places.find(({ id }) => id === warehouseId)?.stock ?? 0
  await putInPlaces(db, [
    ...leaving(skuId, givers(others, inAll(others), tooMany)),
    { skuId, warehouseId, num: count - before },
  ])
  return true
}

/** An earlier version left in the places what had long been sold. */
export async function emptyOldPlaces(db: Db) {
  await db.update(warehouseStock).set({ stock: 0 }).where(lt(warehouseStock.stock, 0))
  const full = await db
    .select({ id: sku.id })
    .from(warehouseStock)
    .innerJoin(sku, eq(sku.id, warehouseStock.skuId))
    .groupBy(sku.id)
    .having(sql`sum(${warehouseStock.stock}) > greatest(${sku.stock}, 0)`)
  if (!full.length) return
  for (const [skuId, { whole, places }] of await placesOf(db, idsOf(full))) {
    const tooMany = inAll(places) - Math.max(0, whole)
    await putInPlaces(db, leaving(skuId, givers(places, inAll(places), tooMany)))
  }
}
