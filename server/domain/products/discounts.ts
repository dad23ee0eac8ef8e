import { and, asc, eq, gt, inArray, isNull, sql, type SQLWrapper } from 'drizzle-orm'
import { priceTypes, type PriceType } from '@contract/rules/priceTypes'
import { readRows, type Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { product, sku } from '../../db/schema'
import { priceCards } from './editing'
import { refreshListings } from './listings'

/** Buyers pay a part of the tag price. */
export interface PriceRule {
  /** Hundredths of a per cent, from now on and until now. */
  part: number
  former: number
  /** Prices that are there are replaced, too; else only missing ones are filled in. */
  changed: boolean
  /** Goods stay at a price of their own: one that isn't the `former` part of the tag price. */
  keepsOwn: boolean
}

/** `most`: what buyers paid before an offer was made of it, which is never dearer. */
type Amounts = Record<'tag' | 'paid' | 'most', SQLWrapper>

/** Nothing is priced at 0, and nothing without a tag price. */
const partOf = (whole: SQLWrapper, part: number, most: SQLWrapper) =>
  sql`case when ${whole} > 0 then
    least(greatest(round(${whole} * ${part}::numeric / 10000), 1), nullif(${most}, 0))::bigint end`

const priced = ({ tag, paid, most }: Amounts, { part, changed }: PriceRule) =>
  sql`case when ${tag} > 0 and (coalesce(${paid}, 0) = 0 or ${changed})
    then ${partOf(tag, part, most)} else ${paid} end`

const noLimit = sql`null::bigint`
const paidColumn = (type: PriceType) => (type === 'offer' ? 'price' : 'marketPrice')
const ofSku = (type: PriceType): Amounts => ({
  tag: sku.tagPrice,
  paid: sku[paidColumn(type)],
  most: type === 'offer' ? sku.marketPrice : noLimit,
})

/** The prices that were typed for all sizes. */
function ofProduct(type: PriceType): Amounts {
  const typed = (kind: 'tagPrice' | 'marketPrice' | 'price') =>
    sql`case when ${product.typedPrices} ? ${kind}::text
      then (${product.typedPrices} ->> ${kind}::text)::numeric::bigint else ${product[kind]} end`
  return {
    tag: typed('tagPrice'),
    paid: typed(paidColumn(type)),
    most: type === 'offer' ? typed('marketPrice') : noLimit,
  }
}

const hasOwnPrice = (type: PriceType, former: number) => {
  const { tag, paid, most } = ofSku(type)
  return sql<boolean>`(coalesce(${paid}, 0) > 0 and ${paid} is distinct from ${partOf(tag, former, most)})`
}

const goodsOf = (shopId: string, type: PriceType) =>
  and(
    eq(product.ownerId, shopId),
    eq(product.sourceProductId, ''),
    eq(product.priceType, priceTypes[type]),
    isNull(product.deletedTime),
  )

export interface PriceChange {
  /** So many goods would cost buyers something else; `plain` ones have no price of their own. */
  goods: number
  plain: number
  /** The one that is worth a look before all the others, in cents. */
  example?: { name: string; before: number; after: number }
}

/** What a rule would do to the prices that buyers see. */
export async function priceChange(
  db: Db,
  shopId: string,
  type: PriceType,
  rule: PriceRule | undefined,
): Promise<PriceChange> {
  if (!rule) return { goods: 0, plain: 0 }
  const now = ofSku(type)
  const shown = (paid: SQLWrapper) =>
    sql`coalesce(nullif(${paid}, 0), ${type === 'offer' ? sql`nullif(${now.most}, 0),` : sql``} ${now.tag})`
  const [row] = await readRows<Record<'name' | 'before' | 'after' | 'goods' | 'plain', string>>(
    db,
    sql`with size as (
        select ${product.id}, ${product.name}, ${hasOwnPrice(type, rule.former)} as own,
          ${shown(now.paid)} as before, ${shown(priced(now, rule))} as after
        from ${product} join ${sku} on ${sku.productId} = ${product.id} where ${goodsOf(shopId, type)}
      ), changed as (
        select name, bool_or(own) as own, (array_agg(before order by after - before desc))[1] as before,
          (array_agg(after order by after - before desc))[1] as after
        from size group by id, name having bool_or(after <> before)
          and not (${rule.keepsOwn} and bool_or(own))
      )
      select name, before, after, count(*) over () as goods,
        count(*) filter (where not own) over () as plain
      from changed order by own desc, after - before desc, name limit 1`,
  )
  if (!row) return { goods: 0, plain: 0 }
  const { name, before, after, goods, plain } = row
  const example = { name, before: Number(before), after: Number(after) }
  return { goods: Number(goods), plain: Number(plain), example }
}

const atOnce = 500

/** Prices a shop's regular products, or its special offers, by the same rule. */
export async function discountProducts(
  db: Db,
  shopId: string,
  type: PriceType,
  rule: PriceRule | undefined,
) {
  if (!rule) return
  for (let last = ''; ;) {
    const products = await db
      .select({ id: product.id })
      .from(product)
      .where(and(goodsOf(shopId, type), gt(product.id, last)))
      .orderBy(asc(product.id))
      .limit(atOnce)
      .for('update')
    const ids = idsOf(products)
    if (!ids.length) return
    const own = rule.keepsOwn ? await withOwnPrice(db, type, ids, rule.former) : new Set()
    const others = ids.filter((id) => !own.has(id))
    await write(db, type, others, rule)
    await priceCards(db, others)
    await refreshListings(
      db,
      others.map((id) => ({ id })),
    )
    last = ids.at(-1)!
  }
}

async function withOwnPrice(db: Db, type: PriceType, ids: string[], former: number) {
  const rows = await db
    .selectDistinct({ id: sku.productId })
    .from(sku)
    .where(and(inArray(sku.productId, ids), hasOwnPrice(type, former)))
  return new Set(idsOf(rows))
}

async function write(db: Db, type: PriceType, ids: string[], rule: PriceRule) {
  if (!ids.length) return
  const column = paidColumn(type)
  await db
    .update(sku)
    .set({ [column]: priced(ofSku(type), rule) })
    .where(inArray(sku.productId, ids))
  await db
    .update(product)
    .set({
      typedPrices: sql`${product.typedPrices} || jsonb_build_object(
        ${column}::text, ${priced(ofProduct(type), rule)})`,
    })
    .where(inArray(product.id, ids))
}
