import type { ProductDetail } from '@/areas/products/reads'
import { percentOf, toCents, yuan } from '@contract/rules/money'
import { roundToYuan, type PricedSize } from '@/areas/products/typedPrice'

/** One row a size, of whatever colour. */
export function offerRows({ list }: Pick<ProductDetail, 'list'>) {
  const sizes = new Map<string, PricedSize>()
  for (const { size, tagPrice } of list.flatMap(({ sizeList }) => sizeList))
    if (!sizes.has(size)) sizes.set(size, { size, tagPrice, price: '' })
  return [...sizes.values()]
}

export interface OfferPricing {
  rows: PricedSize[]
  /** In whole per cent of the tag price; 8.5 counts as 9. */
  discount: string
  flat: string
  /** All sizes have the price of `flat`. */
  byFlat: boolean
}

export const noPricing = (): OfferPricing => ({ rows: [], discount: '', flat: '', byFlat: false })

const priced = (pricing: OfferPricing, priceOf: (row: PricedSize) => string) =>
  pricing.rows.map((row) => ({ ...row, price: priceOf(row) }))

export function byDiscount(pricing: OfferPricing): OfferPricing {
  const percent = Math.round(toCents(pricing.discount, 0) / 100)
  const rows = priced(pricing, (row) => yuan(percentOf(toCents(row.tagPrice, 0), percent)))
  return { ...pricing, rows, flat: '', byFlat: false }
}

export function byFlatPrice(pricing: OfferPricing): OfferPricing {
  const price = yuan(toCents(pricing.flat, 0))
  return { ...pricing, rows: priced(pricing, () => price), byFlat: true }
}

/** What was typed last for all sizes of a product counts for those of the next one. */
export const byLast = (pricing: OfferPricing) =>
  pricing.byFlat ? byFlatPrice(pricing) : byDiscount(pricing)

/** To whole yuan; one price for all gives way to the discount, where there is one. */
export function rounded(pricing: OfferPricing): OfferPricing {
  if (pricing.byFlat && !pricing.discount) return pricing
  const from = pricing.byFlat ? byDiscount(pricing) : pricing
  return { ...from, rows: priced(from, (row) => roundToYuan(row.price)) }
}
