import { toCents, yuan } from '@contract/rules/money'
import { pricesOnCard, raisedPrice, type MallPrices } from '@contract/rules/price'
import type { PriceType } from '@contract/rules/priceTypes'
import { priceRows, type PriceColumn, type Prices, type ProductDraft } from './draft'

export const mallColumns = (type: PriceType): PriceColumn[] => [
  { kind: 'tag', label: '吊牌价', needed: true },
  {
    kind: 'discounted',
    label: type === 'offer' ? '原折后价' : '折后价',
    needed: type === 'offer',
  },
  ...(type === 'offer' ? [{ kind: 'offer' as const, label: '优惠价' }] : []),
  { kind: 'partner', label: '合伙人价' },
]

/** An offer has one price more. */
export const priceTypeOf = ({ columns }: Pick<ProductDraft, 'columns'>): PriceType =>
  columns.some(({ kind }) => kind === 'offer') ? 'offer' : 'regular'

/** The prices of a product or of a size, in cents, as the records of the mall name them. */
const inCents = ({ tag, discounted, offer, partner }: Prices) => ({
  tagPrice: toCents(tag),
  marketPrice: toCents(discounted),
  price: toCents(offer),
  partnerPrice: toCents(partner),
})
/** As they are sent and shown; 0 is no price. */
const inYuan = ({ tagPrice, marketPrice, price, partnerPrice }: MallPrices) => ({
  tagPrice: yuan(tagPrice || undefined),
  marketPrice: yuan(marketPrice || undefined),
  price: yuan(price || undefined),
  partnerPrice: yuan(partnerPrice || undefined),
})
export const readPrices = (record: ReturnType<typeof inYuan>): Prices => ({
  tag: record.tagPrice,
  discounted: record.marketPrice,
  offer: record.price,
  partner: record.partnerPrice,
})

export const sentPrices = (typed: Prices) => inYuan(inCents(typed))

/** The words about the first size with a reduced price above the full one. */
export function raisedIn(product: Parameters<typeof priceRows>[0]) {
  const faults = priceRows(product).map(({ size, prices }) => {
    const fault = raisedPrice(inCents(prices), priceTypeOf(product))
    return fault && `${size}的${fault}`
  })
  return faults.find(Boolean)
}

/** The prices that buyers will see on the card. */
export const cardPrices = (product: ProductDraft) =>
  inYuan(
    pricesOnCard(
      inCents(product.prices),
      priceRows(product).map(({ prices }) => inCents(prices)),
      priceTypeOf(product),
    ),
  )
