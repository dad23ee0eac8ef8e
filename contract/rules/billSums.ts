import { hasNoFreight } from './bill'
import type { FreightCode } from './freight'
import { toCents, yuan } from './money'
import { freightFor } from './orderMoney'
import { sum } from './sum'

/**
 * A bill keeps what people said: the customer, the way of the goods, pieces by size, and what was typed.
 * Here stands what follows from that, for the phone and for the server.
 */

/** What was typed, "" for an emptied field. Null: the shop's rules say it. */
export type Typed = string | null

/** The prices of a product at the four levels. */
export interface LevelPrices {
  priceOne: string
  priceTwo: string
  priceThree: string
  priceFour: string
}

/** A shop's rule for a province: pieces or kilograms, and amounts in yuan. */
export interface FreightTerms {
  type: FreightCode
  firstNum: string
  firstFreight: string
  continuousNum: string
  continuousFreight: string
}

/** Which of a shop's rules holds at an address. */
export interface RuleThere {
  /** Null where there is none. */
  rule: FreightTerms | null
  /** The shop has rules, but nobody can tell from the address in which province it lies. */
  needsProvince: boolean
}

/** How somebody buys. It comes with a customer, or with an address that was typed. */
export interface BuyingTerms {
  /** The customer's id, or the address. */
  of: string
  /** "1" to "3" for a level of prices; everybody else pays what all do. */
  priceKey: string
  rule: FreightTerms | null
}

interface Sent {
  num: number
  /** Of one piece, in kilograms. */
  weight?: string
  /** Of a pack; a single size is 1. */
  pieces?: number
}

/** The price at which a colour of a product is billed. */
export interface PricedColour {
  /** The ids of its sizes, by which it is known whatever it is called by now. */
  sizes: string[]
  price: Typed
  prices: LevelPrices
}
export interface BilledPieces extends PricedColour, Sent {
  skuId: string
}

/** What a saved bill was reckoned with. It holds on, whatever the shop has changed since. */
export interface Agreed {
  terms: BuyingTerms
  /** By size, `num` of it; without a price where somebody typed it. */
  sizes: Record<string, { num: number; price: Typed; weight: string; pieces: number }>
}

export interface Buying {
  /** A company's customers buy at the prices of their level. */
  byLevel: boolean
  terms: BuyingTerms
  agreed?: Agreed | null
}

/** The terms of a saved bill are those of its customer; whoever else is chosen brings their own. */
export const heldTerms = ({ terms, agreed }: Pick<Buying, 'terms' | 'agreed'>) =>
  agreed?.terms.of === terms.of ? agreed.terms : terms

const fields = { '1': 'priceOne', '2': 'priceTwo', '3': 'priceThree' } as const
const fieldOf = (priceKey: string) => fields[priceKey as keyof typeof fields] ?? 'priceFour'

/** A level's prices lose their decimals; what costs less than ￥1 keeps them, or it would be given away. */
function withoutDecimals(price: string) {
  const cents = toCents(price, 0)
  return yuan(cents < 100 ? cents : Math.floor(cents / 100) * 100)
}

/** What a colour costs of which nobody has typed the price. */
export function offeredPrice({ byLevel, ...buying }: Buying, { sizes, prices }: PricedColour) {
  const level = fieldOf(heldTerms(buying).priceKey)
  const kept = sizes.map((id) => buying.agreed?.sizes[id]?.price).find((price) => price != null)
  if (kept && (!byLevel || level === fieldOf(buying.agreed!.terms.priceKey))) return kept
  if (!byLevel) return prices.priceFour
  return withoutDecimals(prices[level])
}

/** Goods are given away for a typed 0; an emptied price is none that somebody has said. */
export const priceOf = (buying: Buying, row: PricedColour) => row.price || offeredPrice(buying, row)

export function freightByTerms(rule: FreightTerms | null | undefined, goods: Sent[]) {
  const inPieces = ({ num, pieces = 1 }: Sent) => num * pieces
  return freightFor(
    rule
      ? {
          type: rule.type,
          firstNum: toCents(rule.firstNum, 0),
          firstFreight: toCents(rule.firstFreight, 0),
          continuousNum: toCents(rule.continuousNum, 0),
          continuousFreight: toCents(rule.continuousFreight, 0),
        }
      : undefined,
    sum(goods, inPieces),
    sum(goods, (one) => inPieces(one) * (Number(one.weight) || 0)),
  )
}

interface Charged {
  typed: Typed
  /** Nobody sends these goods, or the buyer pays for it on arrival. */
  isFree: boolean
  rule: FreightTerms | null | undefined
  goods: Sent[]
}

/** What a seller charges for the way of goods, in cents: what was typed, else what the rule says. */
export function freightCharged({ typed, isFree, rule, goods }: Charged) {
  if (typed !== null) return toCents(typed, 0)
  return isFree ? 0 : freightByTerms(rule, goods)
}

export interface SaidBill extends Buying {
  freightMethod: string
  freight: Typed
  goods: BilledPieces[]
}

/** All sums of a bill, in cents. */
export function billSums({ freightMethod, freight, goods, ...buying }: SaidBill) {
  const amount = sum(goods, (row) => row.num * toCents(priceOf(buying, row), 0))
  const sent = freightCharged({
    typed: freight,
    isFree: hasNoFreight(freightMethod),
    rule: heldTerms(buying).rule,
    goods: goods.map(({ skuId, ...row }) => {
      const { weight, pieces } = buying.agreed?.sizes[skuId] ?? row
      return { num: row.num, weight, pieces }
    }),
  })
  return {
    pieces: sum(goods, ({ num }) => num),
    goods: amount,
    freight: sent,
    total: amount + sent,
  }
}
