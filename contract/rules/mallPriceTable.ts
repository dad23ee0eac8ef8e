import type { MallPriceRow, SizeEntry } from './draft'
import { toCents } from './money'
import { sellingPrice, type PriceType } from './price'

export type MallPriceKind = 'tagPrice' | 'marketPrice' | 'price' | 'partnerPrice'
/** The four prices as they are typed. */
export type MallPriceTexts = Record<MallPriceKind, string>

/** The price kinds of mall goods in the order of the cells of a `MallPriceRow`. */
export const priceColumns = (type: PriceType): { kind: MallPriceKind; label: string }[] => [
  { kind: 'tagPrice', label: '吊牌价' },
  { kind: 'marketPrice', label: type === 2 ? '原折后价' : '折后价' },
  ...(type === 2 ? [{ kind: 'price' as const, label: '优惠价' }] : []),
  { kind: 'partnerPrice', label: '合伙人价' },
]

/** One row a chosen size: saved rows in their order, then new ones of zeros. */
export function openPriceRows(saved: MallPriceRow[], sizes: SizeEntry[], type: PriceType) {
  const zeros = priceColumns(type).map(() => '0')
  const kept = saved.filter((row) => sizes.some(({ size }) => size === row.size))
  const added = sizes.filter(({ size }) => !saved.some((row) => row.size === size))
  return [
    ...kept.map(({ size, list }) => ({ size, list: zeros.map((zero, at) => list[at] ?? zero) })),
    ...added.map(({ size }) => ({ size, list: [...zeros] })),
  ]
}

export const fillPriceColumn = (rows: MallPriceRow[], column: number, price: string) =>
  rows.map(({ size, list }) => ({
    size,
    list: list.map((old, at) => (at === column ? price || '0' : old)),
  }))

/** Regular goods need a tag price for every size, offers the discounted price as well. */
export const hasNeededPrices = (rows: MallPriceRow[], type: PriceType) =>
  rows.every(({ list }) => list.slice(0, type).every((price) => toCents(price, 0) > 0))

/** The prices by size as they are saved; a row without cells takes the product's own. */
export const sizePrices = (rows: MallPriceRow[], type: PriceType, own: MallPriceTexts) =>
  rows.map(({ size, list }) => ({
    size,
    ...(Object.fromEntries(
      priceColumns(type).map(({ kind }, at) => [kind, list[at] ?? own[kind]]),
    ) as Partial<MallPriceTexts>),
  }))

/**
 * The prices of the product itself once its sizes have theirs. They stand on its card, which never
 * tells a price at which no size is sold; then they are those of the cheapest size.
 */
export function pricesOnCard(rows: MallPriceRow[], type: PriceType, own: MallPriceTexts) {
  const paid = (prices: Partial<MallPriceTexts>) => {
    const { tagPrice, marketPrice, price } = prices
    return sellingPrice(
      { tagPrice: toCents(tagPrice), marketPrice: toCents(marketPrice), price: toCents(price) },
      type,
    )
  }
  const sizes = sizePrices(rows, type, own)
  const [cheapest] = [...sizes].sort((a, b) => (paid(a) ?? 0) - (paid(b) ?? 0))
  if (!cheapest || sizes.some((prices) => paid(prices) === paid(own))) return own
  const set = (kind: MallPriceKind) => (toCents(cheapest[kind]) ? cheapest[kind]! : '')
  return {
    tagPrice: set('tagPrice'),
    marketPrice: set('marketPrice'),
    price: set('price'),
    partnerPrice: set('partnerPrice'),
  }
}
