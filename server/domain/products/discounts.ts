import { and, asc, eq, gt, inArray, isNull, sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { toCents } from '@contract/rules/money'
import { priceTypes, readPriceType, type PriceType } from '@contract/rules/priceTypes'
import { readRows, type Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { partnerTerms, product, sku } from '../../db/schema'
import { newId } from '../../ids'
import { priceCards } from './editing'
import { refreshListings } from './listings'

/** A price as a part of another one. */
interface PriceRule {
  /** Hundredths of a per cent. */
  part: number
  /** Prices that are there are replaced, too; else only missing ones are filled in. */
  changed: boolean
}
/** Partners pay a part of the tag price, or of what buyers pay; a price that was typed for them stays. */
type PartnerRule = PriceRule & { of: PartOf }
type PartOf = 'tag' | 'paid'

export interface PriceRules {
  /** Buyers pay this part of the tag price. */
  paid?: PriceRule
  partner?: PartnerRule
  /** The parts of either that partners have paid until now. */
  given?: Record<PartOf, number>
  /**
   * Goods stay at a price of their own: one that isn't the `former` part of the tag price. Partners pay a
   * part of that.
   */
  keeps?: { former: number; partner?: PartnerRule }
}

/** `most`: what buyers paid before an offer was made of it, which is never dearer. */
type Amounts = Record<'tag' | 'paid' | 'partner' | 'most', SQLWrapper>

/** Nothing is priced at 0, and nothing without a tag price. */
const partOf = (whole: SQLWrapper, part: number, most: SQLWrapper) =>
  sql`case when ${whole} > 0 then
    least(greatest(round(${whole} * ${part}::numeric / 10000), 1), nullif(${most}, 0))::bigint end`

const priced = (
  now: SQLWrapper,
  whole: SQLWrapper,
  { part, changed }: PriceRule,
  most: SQLWrapper,
  typed = sql`false`,
) =>
  sql`case when ${whole} > 0 and (coalesce(${now}, 0) = 0 or ${changed} and not ${typed})
    then ${partOf(whole, part, most)} else ${now} end`

const noLimit = sql`null::bigint`

/** What partners pay is none of the parts that were given. */
function isTyped(now: Amounts, { tag, paid }: Record<PartOf, number>) {
  const parts = [partOf(now.tag, tag, noLimit), partOf(paidOf(now), paid, noLimit)]
  return sql`(${now.partner} > 0 and ${and(...parts.map((part) => sql`${now.partner} is distinct from ${part}`))})`
}
const paidOf = ({ paid, tag }: Amounts) => sql`coalesce(${paid}, ${tag})`

function pricesBy({ paid, partner, given }: PriceRules, now: Amounts) {
  const sold: SQL = paid ? priced(now.paid, now.tag, paid, now.most) : sql`${now.paid}`
  const whole = partner?.of === 'paid' ? paidOf({ ...now, paid: sold }) : now.tag
  const typed = given && isTyped(now, given)
  const forPartners = partner
    ? priced(now.partner, whole, partner, noLimit, typed)
    : sql`${now.partner}`
  return { sold, forPartners }
}

const paidColumn = (type: PriceType) => (type === 'offer' ? 'price' : 'marketPrice')
const ofSku = (type: PriceType): Amounts => ({
  tag: sku.tagPrice,
  paid: sku[paidColumn(type)],
  partner: sku.partnerPrice,
  most: type === 'offer' ? sku.marketPrice : noLimit,
})

/** The prices that were typed for all sizes. */
function ofProduct(type: PriceType): Amounts {
  const typed = (kind: 'tagPrice' | 'marketPrice' | 'price' | 'partnerPrice') =>
    sql`coalesce((${product.typedPrices} ->> ${kind}::text)::numeric::bigint, ${product[kind]})`
  return {
    tag: typed('tagPrice'),
    paid: typed(paidColumn(type)),
    partner: typed('partnerPrice'),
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

/** What rules would do to the prices that buyers see. */
export async function priceChange(
  db: Db,
  shopId: string,
  type: PriceType,
  rules: PriceRules,
  former: number,
): Promise<PriceChange> {
  if (!rules.paid) return { goods: 0, plain: 0 }
  const { keeps } = rules
  const now = ofSku(type)
  const { sold } = pricesBy(rules, now)
  const shown = (paid: SQLWrapper) =>
    sql`coalesce(nullif(${paid}, 0), ${type === 'offer' ? sql`nullif(${now.most}, 0),` : sql``} ${now.tag})`
  const [row] = await readRows<Record<'name' | 'before' | 'after' | 'goods' | 'plain', string>>(
    db,
    sql`with size as (
        select ${product.id}, ${product.name}, ${hasOwnPrice(type, former)} as own,
          ${shown(now.paid)} as before, ${shown(sold)} as after
        from ${product} join ${sku} on ${sku.productId} = ${product.id} where ${goodsOf(shopId, type)}
      ), changed as (
        select name, bool_or(own) as own, (array_agg(before order by after - before desc))[1] as before,
          (array_agg(after order by after - before desc))[1] as after
        from size group by id, name having bool_or(after <> before)
          and not (${Boolean(keeps)} and bool_or(own))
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

/** Prices a shop's regular products or its special offers by the same rules: all, or `only` one. */
export async function discountProducts(
  db: Db,
  shopId: string,
  type: PriceType,
  rules: PriceRules,
  only?: string,
) {
  const { keeps } = rules
  if (!rules.paid && !rules.partner && !keeps?.partner) return
  for (let last = ''; ;) {
    const products = await db
      .select({ id: product.id })
      .from(product)
      .where(
        and(goodsOf(shopId, type), only ? eq(product.id, only) : undefined, gt(product.id, last)),
      )
      .orderBy(asc(product.id))
      .limit(atOnce)
      .for('update')
    const ids = idsOf(products)
    if (!ids.length) return
    const own = keeps ? await withOwnPrice(db, type, ids, keeps.former) : new Set()
    const others = ids.filter((id) => !own.has(id))
    const kept = ids.filter((id) => own.has(id))
    await write(db, type, others, rules)
    await write(db, type, kept, { partner: keeps?.partner, given: rules.given })
    await priceCards(db, ids)
    await refreshListings(db, products)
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

async function write(db: Db, type: PriceType, ids: string[], rules: PriceRules) {
  if (!ids.length) return
  const column = paidColumn(type)
  const bySize = pricesBy(rules, ofSku(type))
  const forAll = pricesBy(rules, ofProduct(type))
  await db
    .update(sku)
    .set({ [column]: bySize.sold, partnerPrice: bySize.forPartners })
    .where(inArray(sku.productId, ids))
  await db
    .update(product)
    .set({
      savedDraftId: newId(),
      typedPrices: sql`${product.typedPrices} || jsonb_build_object(
        ${column}::text, ${forAll.sold}, 'partnerPrice', ${forAll.forPartners})`,
    })
    .where(inArray(product.id, ids))
}

/** What partners pay by a discount, and by a rate. */
export const givenParts = (partnerDiscount: string, rate: string) => ({
  tag: toCents(partnerDiscount, 0) * 10,
  paid: rate ? 10_000 - toCents(rate, 0) : 0,
})

/** What was typed for partners, for all sizes of a product and for each by its id; not what a rate gave. */
export async function typedForPartners(
  db: Db,
  { id, ownerId, priceType }: Pick<typeof product.$inferSelect, 'id' | 'ownerId' | 'priceType'>,
) {
  const type = readPriceType(priceType)
  const [terms] = await db.select().from(partnerTerms).where(eq(partnerTerms.shopId, ownerId))
  const { oneDiscountB = '', commissionRateOne = '' } = terms ?? {}
  const { twoDiscountB = '', commissionRateTwo = '' } = terms ?? {}
  const given =
    type === 'offer'
      ? givenParts(twoDiscountB, commissionRateTwo)
      : givenParts(oneDiscountB, commissionRateOne)
  const typed = (now: Amounts) =>
    sql<number | null>`case when ${isTyped(now, given)} then ${now.partner} end`
  const [forAll] = await db
    .select({ price: typed(ofProduct(type)) })
    .from(product)
    .where(eq(product.id, id))
  const sizes = await db
    .select({ id: sku.id, price: typed(ofSku(type)) })
    .from(sku)
    .where(eq(sku.productId, id))
  return { forAll: forAll!.price, sizes: new Map(sizes.map((size) => [size.id, size.price])) }
}
