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

/** Sizes of which nothing is known yet. */
const newSizes = preparedSql<Size>(sql`
  select ${sku.id} as id, ${sku.productId} as "productId", called(sku) as name, ${sku.stock} as stock,
    coalesce(${post.id}, ${sku.productId}) as home
  from unnest(${given('skuIds')}::text[]) one join ${sku} on ${sku.id} = one
    left join ${product} on ${product.id} = ${sku.productId}
    left join ${post} on ${post.id} = ${product.copiedProductId} and ${product.copiedProductId} <> ''
  where not exists (select from ${skuPieces} where ${skuPieces.skuId} = one) order by id`)

/** Those of the post before all others, which may have given their names to other pieces; then the latest first. */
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
  order by ${skuPieces.productId} = home desc, 1 desc`)

/** Which of the known pieces each new size sells; the others sell pieces of their own. */
function choosePieces(fresh: Size[], known: Known[]) {
  const chosen = new Map<Size, number>()
  const sold = new Set<string>()
  const formerNames = new Set<string>()
  const called = new Map<string, Known[]>()
  for (const one of known) {
    const here = `${one.productId} ${one.piecesId}`
    if (one.lives) sold.add(here)
    for (const name of one.names) formerNames.add(`${here} ${name}`)
    const name = `${one.home} ${one.name}`
    called.set(name, [...(called.get(name) ?? []), one])
  }
  const sells = ({ productId }: Size, { piecesId }: Known) => sold.has(`${productId} ${piecesId}`)
  const hasCalledSo = ({ productId, name }: Size, { piecesId }: Known) =>
    formerNames.has(`${productId} ${piecesId} ${name}`)
  /** The first suits all sizes before the next one is asked, so that none takes what another one surely is. */
  const rules: ((size: Size, one: Known) => boolean)[] = [
    // What the other side calls so now,
    (size, one) => one.lives && !sells(size, one),
    // else what this side last called so,
    (size, one) => one.productId === size.productId && !sells(size, one),
    // else what the other side last called so,
    (size, one) => !sells(size, one),
    // else what the other side calls so, and this one sells by another name; one that it has given up is for new pieces.
    (size, one) => one.lives && !hasCalledSo(size, one),
  ]
  for (const suits of rules)
    for (const size of fresh) {
      const same = chosen.has(size) ? [] : (called.get(`${size.home} ${size.name}`) ?? [])
      const found = same.find((one) => suits(size, one))
      if (!found) continue
      chosen.set(size, found.piecesId)
      sold.add(`${size.productId} ${found.piecesId}`)
    }
  return chosen
}

async function makePieces(db: Db, sizes: Size[]) {
  if (!sizes.length) return []
  const stocks = sizes.map(({ stock }) => ({ stock }))
  const made = await db.insert(pieces).values(stocks).returning({ id: pieces.id })
  return made.map(({ id }, n) => [sizes[n]!, id] as const)
}

/** Where the places of a size that is back hold more than there is, nobody has noted which of them sold it. */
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
 * Says which pieces new sizes sell. One that is put back bears its former id again, by which carts know it. Whoever
 * writes sizes or their names calls this before their stock is moved.
 */
export async function joinPieces(db: Db, skuIds: string[]) {
  await noteNames(db, { skuIds })
  const fresh = await newSizes(db, { skuIds })
  if (!fresh.length) return
  const homes = [...new Set(fresh.map(({ home }) => home))]
  // Album and mall may get the same size at the same moment.
  await db
    .select({ id: post.id })
    .from(post)
    .where(inArray(post.id, homes))
    .orderBy(asc(post.id))
    .for('no key update')
  const known = await knownSizes(db, { homes })
  const chosen = choosePieces(fresh, known)
  const rest = fresh.filter((size) => !chosen.has(size))
  const joined = [...chosen, ...(await makePieces(db, rest))].map(([size, piecesId]) => {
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
