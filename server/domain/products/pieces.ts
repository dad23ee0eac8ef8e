import { and, asc, eq, inArray, isNull, sql } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { bare, bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { pieces, post, product, sku, skuPieces } from '../../db/schema'
import { onErase } from '../accounts/leaving'

const join = preparedSql(sql`select join_pieces(${given('skuIds')}, false)`)

/**
 * Says which pieces new sizes sell: those that album or mall sell by the same name, or sold before it was taken
 * off, else new ones. One that its side had before bears its former id again. Whoever writes sizes or their names
 * calls this before their stock is moved.
 */
export const joinPieces = async (db: Db, skuIds: string[]) => void (await join(db, { skuIds }))

const other = alias(skuPieces, 'other')

/** By which of its sizes a product sells the pieces of these sizes. */
export async function samePieces(db: Db, productId: string, skuIds: string[]) {
  const rows = await db
    .select({ of: other.skuId, id: sku.id })
    .from(other)
    .innerJoin(skuPieces, eq(skuPieces.piecesId, other.piecesId))
    .innerJoin(sku, eq(sku.id, skuPieces.skuId))
    .where(and(inArray(other.skuId, skuIds), eq(sku.productId, productId)))
  return new Map(rows.map(({ of, id }) => [of, id]))
}

/** A product that was made of a post sells what another post sells from now on. */
export async function joinAnew(db: Db, productId: string) {
  const sizes = await db
    .select({ id: sku.id })
    .from(sku)
    .where(eq(sku.productId, productId))
    .orderBy(asc(sku.id))
    .for('update')
  await db.delete(skuPieces).where(inArray(skuPieces.skuId, idsOf(sizes)))
  await joinPieces(db, idsOf(sizes))
}

const part = preparedSql(sql`
  with shared as materialized (
    select distinct ${skuPieces.piecesId} as id from ${skuPieces}
    where ${skuPieces.productId} = any(${given('productIds')})
  ), own as materialized (
    select shared.id as former, nextval(pg_get_serial_sequence('pieces', 'id')) as id, stock
    from shared join ${pieces} on ${pieces.id} = shared.id
  ), made as (
    insert into ${pieces} (${bareList(pieces.id, pieces.stock)}) overriding system value
    select id, stock from own
  )
  update ${skuPieces} set ${bare(skuPieces.piecesId)} = own.id from own
  where ${skuPieces.piecesId} = own.former and ${skuPieces.productId} = any(${given('productIds')})`)

/**
 * What a company sells of somebody's posts counts for itself from now on, beginning with what there is. Orders that
 * are under way give their pieces back to it.
 */
async function partFromPosts(db: Db, ownerId: string, companyId: string) {
  const posts = db.select({ id: post.id }).from(post).where(eq(post.ownerId, ownerId))
  const products = await db
    .update(product)
    .set({ copiedProductId: '' })
    .where(and(eq(product.ownerId, companyId), inArray(product.copiedProductId, posts)))
    .returning({ id: product.id })
  const productIds = idsOf(products)
  // Whoever buys them at this moment comes first.
  await db
    .select({ id: sku.id })
    .from(sku)
    .where(inArray(sku.productId, productIds))
    .orderBy(asc(sku.id))
    .for('update')
  await part(db, { productIds })
}

onErase('pieces', { ends: { job: partFromPosts } })

const name = sql`(${skuPieces.names}[cardinality(${skuPieces.names})]::json)`
const variant = sql<string>`concat_ws(' ', ${name} ->> 0, ${name} ->> 1)`

/** Sizes that their seller took off, by their ids; a cart still tells of them, by colour and size in one. */
export async function goneSizes(db: Db, skuIds: string[]) {
  if (!skuIds.length) return new Map<string, { color: string; size: string }>()
  const rows = await db
    .select({ id: skuPieces.skuId, color: variant, size: sql<string>`${name} ->> 1` })
    .from(skuPieces)
    .leftJoin(sku, eq(sku.id, skuPieces.skuId))
    .where(and(inArray(skuPieces.skuId, skuIds), isNull(sku.id)))
  return new Map(rows.map((row) => [row.id, row]))
}

/**
 * As what a cart tells of a size: by its colour, or by both names once it is gone. It is looked up for each line,
 * because by an "or" all sizes of this colour would be read.
 */
export const toldAs = (skuId: AnyPgColumn) =>
  sql`coalesce((select ${sku.color} from ${sku} where ${sku.id} = ${skuId}),
    (select ${variant} from ${skuPieces} where ${skuPieces.skuId} = ${skuId}))`
