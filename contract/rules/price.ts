import { percentOf, toCents, yuan, yuanFixed } from './money'
import type { PriceType } from './priceTypes'

/** 80 % of 199 is '159.2'. */
export const discounted = (price: string, percent: string) =>
  yuan(percentOf(toCents(price, 0), percent))

/** What is left for the partner of what a buyer pays, in per cent; both discounts are of the tag price. */
export function commissionRate(discount: string, partnerDiscount: string): string {
  const paid = toCents(discount, 0)
  if (paid <= 0) return '0'
  return yuanFixed(Math.round(((paid - toCents(partnerDiscount, 0)) / paid) * 10_000))
}

/** A company level's price; its discount is in tenths: 8.5 折 is 85 %. */
export const levelPrice = (tagPrice: string, tenths: string | number) =>
  String(Math.round((toCents(tagPrice, 0) * toCents(tenths, 0)) / 100_000))

/** Prices in cents; a missing one is null, undefined or 0. */
export interface MallPrices {
  tagPrice?: number | null
  marketPrice?: number | null
  price?: number | null
  /** Typed for partners. Without it they earn what the shop's rate says. */
  partnerPrice?: number | null
}

/** The part of a sale that partners earn, in per cent; "" for none. */
export type PartnerRates = Record<PriceType, string>

/** What a buyer pays. Undefined: these goods can't be sold, for nothing is ever sold at 0. */
export function sellingPrice(prices: MallPrices, priceType: PriceType): number | undefined {
  const offer = priceType === 'offer' ? prices.price : undefined
  return offer || prices.marketPrice || prices.tagPrice || undefined
}

/** Why prices can't stand beside each other: one that counts as reduced is never above one before it. */
export function raisedPrice({ tagPrice, marketPrice, price }: MallPrices, type: PriceType) {
  if (marketPrice && tagPrice && marketPrice > tagPrice) return '折后价不能高于吊牌价'
  const offer = (type === 'offer' && price) || 0
  if (marketPrice && offer > marketPrice) return '优惠价不能高于折后价'
  if (tagPrice && offer > tagPrice) return '优惠价不能高于吊牌价'
  return ''
}

/**
 * The prices that stand on the card of goods whose sizes have their own: those typed for all, unless
 * no size is sold at them. Then they are those of the cheapest size.
 */
export function pricesOnCard<P extends MallPrices>(forAll: P, sizes: P[], type: PriceType): P {
  const paid = (prices: P) => sellingPrice(prices, type) ?? 0
  const [cheapest] = [...sizes].sort((a, b) => paid(a) - paid(b))
  return !cheapest || sizes.some((prices) => paid(prices) === paid(forAll)) ? forAll : cheapest
}

/** The price of a viewer's own level; undefined where everybody else pays no more. */
export function lowerPrice(prices: MallPrices, priceType: PriceType, tenths: string) {
  if (priceType === 'offer' || !toCents(tenths) || !prices.tagPrice) return undefined
  const level = toCents(levelPrice(yuan(prices.tagPrice), tenths), 0)
  return level > 0 && level < (sellingPrice(prices, priceType) ?? 0) ? level : undefined
}

/**
 * What a partner shop earns on one piece: what its price leaves, or else the supplier's rate of today. A price that
 * is above what buyers pay by now was typed for another one.
 */
export function commission(prices: MallPrices, priceType: PriceType, rates: PartnerRates): number {
  const paid = sellingPrice(prices, priceType) ?? 0
  const { partnerPrice } = prices
  return partnerPrice && partnerPrice <= paid
    ? paid - partnerPrice
    : percentOf(paid, rates[priceType])
}

/** What an expert has of a sale, out of what is left to the shop that has the programme. */
export const expertReward = (paid: number, percent: string, left: number) =>
  Math.max(0, Math.min(percentOf(paid, percent), left))

/** For whom a company has levels of prices: its lower stores, and customers that it let in. */
export const levelSides = { stores: '1', customers: '2' } as const
export type LevelSide = keyof typeof levelSides
