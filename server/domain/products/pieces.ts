import { and, asc, eq, inArray, isNull, sql } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { bare, bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { pieces, post, product, sku, skuPieces, warehouseStock } from '../../db/schema'
import { onErase } from '../accounts/leaving'

interface Size {
  id: string
  productId: string
  /** The post of which the product was made, or the product itself. */
  home: string
  name: string
  stock: number
}
interface Known extends Omit<Size, 'stock'> {
  /** What its side has called it, the last name last. */
  names: string[]
  piecesId: number
  /** Its side sells it now; others are remembered. */
  lives: boolean
}

const noteNames = preparedSql(sql`
  update ${skuPieces} set ${bare(skuPieces.names)} = array_remove(names, called(sku)) || called(sku)
  from unnest(${given('skuIds')}::text[]) one join ${sku} on ${sku.id} = one
  where ${skuPieces.skuId} = one and called(sku) <> names[cardinality(names)]`)

/** Sizes of which nothing is known yet. Album and mall may get the same one at the same moment. */
const newSizes = preparedSql<Size>(sql`
  with fresh as (
    select ${sku.id} as id, ${sku.productId} as "productId", called(sku) as name, ${sku.stock} as stock, coalesce(${post.id}, ${sku.productId}) as home
    from unnest(${given('skuIds')}::text[]) one join ${sku} on ${sku.id} = one
      left join ${product} on ${product.id} = ${sku.productId}
      left join ${post} on ${post.id} = ${product.copiedProductId} and ${product.copiedProductId} <> ''
    where not exists (select from ${skuPieces} where ${skuPieces.skuId} = one)
  ), held as materialized (
    select ${post.id} from ${post} where ${post.id} in (select home from fresh) order by 1 for no key update
  )
  select * from fresh where (select count(*) from held) >= 0 order by id`)

const knownSizes = preparedSql<Known>(sql`
  with side as (
    select home, home as id from unnest(${given('homes')}::text[]) home union
    select ${post.id}, ${product.id} from ${product} join ${post} on ${post.id} = ${product.copiedProductId}
    where ${product.copiedProductId} = any(${given('homes')}) and ${product.copiedProductId} <> ''
      and ${product.deletedTime} is null
  )
  select ${skuPieces.skuId} as id, ${skuPieces.productId} as "productId", home, names, names[cardinality(names)] as name,
    ${skuPieces.piecesId} as "piecesId", ${sku.id} is not null as lives
  from side join ${skuPieces} on ${skuPieces.productId} = side.id left join ${sku} on ${sku.id} = ${skuPieces.skuId}
  order by 1 desc`)

const join = preparedSql(sql`
  with joined as (
    select * from json_to_recordset(${given('joined')}::json) as one (id text, back text, "piecesId" bigint)
  ), noted as (
    insert into ${skuPieces} (${bareList(skuPieces.skuId, skuPieces.productId, skuPieces.piecesId, skuPieces.names)})
    select id, ${sku.productId}, "piecesId", array[called(sku)] from joined join ${sku} using (id) where back = id
  ), emptied as (
    delete from ${warehouseStock} using joined, ${pieces} where ${warehouseStock.skuId} = back and back <> joined.id
      and ${pieces.id} = "piecesId" and ${pieces.stock} < (
        select sum(placed.stock) from ${warehouseStock} placed where placed.sku_id = back)
  )
  update ${sku} set ${bare(sku.id)} = back, ${bare(sku.stock)} = ${pieces.stock}
  from joined join ${pieces} on ${pieces.id} = "piecesId" where ${sku.id} = joined.id`)

/**
 * Says which pieces new sizes sell: what the other side calls so now, else what this side, or the other one, last
 * called so; but never those that this side sells already. A size that is put back bears its former id again, by
 * which carts know it. Whoever writes sizes or their names calls this before their stock is moved.
 */
export async function joinPieces(db: Db, skuIds: string[]) {
  await noteNames(db, { skuIds })
  const fresh = await newSizes(db, { skuIds })
  if (!fresh.length) return
  const known = await knownSizes(db, { homes: [...new Set(fresh.map(({ home }) => home))] })
  const sold = new Set(
    known.filter(({ lives }) => lives).map((one) => `${one.productId} ${one.piecesId}`),
  )
  /** A name that a side has given up, while it goes on selling the pieces, stands for new ones. */
  const calledSo = new Set(
    known.flatMap((one) => one.names.map((name) => `${one.productId} ${one.piecesId} ${name}`)),
  )
  const named = new Map<string, Known[]>()
  for (const one of known) {
    const key = `${one.home} ${one.name}`
    named.set(key, [...(named.get(key) ?? []), one])
  }
  const chosen = new Map<Size, number>()
  const choose = (suits: (one: Known, here: string, size: Size) => boolean) => {
    for (const size of fresh) {
      const hereOf = ({ piecesId }: Known) => `${size.productId} ${piecesId}`
      const same = named.get(`${size.home} ${size.name}`) ?? []
      const one = chosen.has(size) ? undefined : same.find((row) => suits(row, hereOf(row), size))
      if (!one) continue
      chosen.set(size, one.piecesId)
      sold.add(hereOf(one))
    }
  }
  choose(({ lives }, here) => lives && !sold.has(here))
  choose(({ productId }, here, size) => productId === size.productId && !sold.has(here))
  choose((_, here) => !sold.has(here))
  choose(({ lives }, here, { name }) => lives && !calledSo.has(`${here} ${name}`))
  const rest = fresh.filter((size) => !chosen.has(size))
  const made = rest.length
    ? await db
        .insert(pieces)
        .values(rest.map(({ stock }) => ({ stock })))
        .returning({ id: pieces.id })
    : []
  made.forEach(({ id }, n) => chosen.set(rest[n]!, id))
  const joined = fresh.map((size) => {
    const piecesId = chosen.get(size)!
    const gone = known.find(
      (one) => !one.lives && one.piecesId === piecesId && one.productId === size.productId,
    )
    return { id: size.id, back: gone?.id ?? size.id, piecesId }
  })
  await join(db, { joined: JSON.stringify(joined) })
  await noteNames(db, { skuIds: joined.map(({ back }) => back) })
}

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
