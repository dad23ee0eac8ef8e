import { and, asc, eq, gt, inArray, isNull, sql, type SQL, type SQLWrapper } from 'drizzle-orm'
import { priceTypes, type PriceType } from '@contract/rules/priceTypes'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { product, sku } from '../../db/schema'
import { priceCards } from './editing'
import { refreshListings } from './listings'

/** A price as a part of another one. */
interface PriceRule {
  /** Hundredths of a per cent. */
  part: number
  /** Prices that are there are replaced, too; else only missing ones are filled in. */
  changed: boolean
}

export interface PriceRules {
  /** Buyers pay this part of the tag price. */
  paid?: PriceRule
  /** Partners pay this part of the tag price, or of what buyers pay. */
  partner?: PriceRule & { of: 'tag' | 'paid' }
}

type Amounts = Record<'tag' | 'paid' | 'partner', SQLWrapper>

/** Nothing is priced at 0, and nothing without a tag price. */
const priced = (now: SQLWrapper, whole: SQLWrapper, { part, changed }: PriceRule) =>
  sql`case when ${whole} > 0 and ${changed || sql`coalesce(${now}, 0) = 0`}
    then greatest(round(${whole} * ${part}::numeric / 10000), 1)::bigint else ${now} end`

function pricesBy({ paid, partner }: PriceRules, now: Amounts) {
  const sold: SQL = paid ? priced(now.paid, now.tag, paid) : sql`${now.paid}`
  const whole = partner?.of === 'paid' ? sql`coalesce(${sold}, ${now.tag})` : now.tag
  return { sold, forPartners: partner ? priced(now.partner, whole, partner) : sql`${now.partner}` }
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
  if (!rules.paid && !rules.partner) return
  const column = type === 'offer' ? 'price' : 'marketPrice'
  const typed = (kind: 'tagPrice' | 'partnerPrice' | typeof column) =>
    sql`coalesce((${product.typedPrices} ->> ${kind}::text)::numeric::bigint, ${product[kind]})`
  const ofSku = pricesBy(rules, { tag: sku.tagPrice, paid: sku[column], partner: sku.partnerPrice })
  const ofAll = pricesBy(rules, {
    tag: typed('tagPrice'),
    paid: typed(column),
    partner: typed('partnerPrice'),
  })
  for (let last = ''; ;) {
    const products = await db
      .select({ id: product.id })
      .from(product)
      .where(
        and(
          eq(product.ownerId, shopId),
          eq(product.sourceProductId, ''),
          eq(product.priceType, priceTypes[type]),
          isNull(product.deletedTime),
          only ? eq(product.id, only) : undefined,
          gt(product.id, last),
        ),
      )
      .orderBy(asc(product.id))
      .limit(atOnce)
      .for('update')
    const ids = idsOf(products)
    if (!ids.length) return
    await db
      .update(sku)
      .set({ [column]: ofSku.sold, partnerPrice: ofSku.forPartners })
      .where(inArray(sku.productId, ids))
    await db
      .update(product)
      .set({
        typedPrices: sql`${product.typedPrices} || jsonb_build_object(
          ${column}::text, ${ofAll.sold}, 'partnerPrice', ${ofAll.forPartners})`,
      })
      .where(inArray(product.id, ids))
    await priceCards(db, ids)
    await refreshListings(db, products)
    last = ids.at(-1)!
  }
}
