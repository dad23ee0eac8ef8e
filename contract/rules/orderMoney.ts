import { sum } from './sum'
/** The amounts of a parcel, in whole cents. */

interface FreightRule {
  /** "1" by pieces, "2" by weight. */
  type: string
  /** Pieces or kilograms, in hundredths. */
  firstNum: number
  firstFreight: number
  continuousNum: number
  continuousFreight: number
}

/** A begun step counts whole. Goods whose weight nobody has typed cost the first freight. */
export function freightFor(rule: FreightRule | undefined, pieces: number, kilograms: number) {
  if (!rule || !pieces) return 0
  const amount = Math.round((rule.type === '2' ? kilograms : pieces) * 100)
  const beyond = Math.max(0, amount - rule.firstNum)
  const steps = rule.continuousNum > 0 ? Math.ceil(beyond / rule.continuousNum) : 0
  return rule.firstFreight + steps * rule.continuousFreight
}

export interface ParcelMoney {
  goods: number
  /** The seller's new price of the goods, before the coupon. */
  newPrice: number | null
  /** What the goods for which it was agreed had cost; missing where it is for these. */
  priced?: number | null
  coupon: number
  freight: number
}

/** The price of the goods before the coupon. What was agreed holds for each piece, once there are more or fewer. */
export function goodsCharged({ newPrice, priced, goods }: ParcelMoney) {
  if (newPrice === null) return goods
  return priced ? Math.round(newPrice * (goods / priced)) : newPrice
}

const goodsAfterDiscount = (parcel: ParcelMoney) =>
  Math.max(0, goodsCharged(parcel) - parcel.coupon)

export const parcelTotal = (parcel: ParcelMoney) => goodsAfterDiscount(parcel) + parcel.freight

/**
 * Divides a total by weights, to the cent: each part ends where the sum up to it ends. No part is
 * above its weight unless the total is above their sum; without any weight all parts are equal.
 */
export function allocate(total: number, weights: number[]): number[] {
  const all = sum(weights)
  if (!all)
    return weights.length && total
      ? allocate(
          total,
          weights.map(() => 1),
        )
      : weights
  let upTo = 0
  let given = 0
  return weights.map((weight) => {
    upTo += weight
    // The quotient first, or the product leaves the numbers that are exact.
    const part = Math.round(total * (upTo / all)) - given
    given += part
    return part
  })
}

interface LineMoney {
  price: number
  num: number
  /** Of a pack; 1 for a single size. */
  pieces: number
  /** The partner's part of the whole line at its listed price. */
  rebate: number
}

const listedPrice = ({ price, num, pieces }: LineMoney) => price * num * pieces

/**
 * The sum that is really paid for each line of a parcel after a new price and a coupon, and the partner's
 * part of that: a lowered price and a coupon are borne by both in proportion.
 */
export function paidForLines(parcel: ParcelMoney, lines: LineMoney[]) {
  const listed = lines.map(listedPrice)
  return allocate(goodsAfterDiscount(parcel), listed).map((paid, n) => ({
    paid,
    commission: listed[n] ? Math.round(paid * (lines[n]!.rebate / listed[n]!)) : 0,
  }))
}

type GoodsPaymentSplit =
  | { kind: 'enough'; fromGoodsMoney: number; fromWallet: 0 }
  | { kind: 'mixed'; fromGoodsMoney: number; fromWallet: number }
  | { kind: 'short'; toTopUp: number }

/** Divides a payment between money that was paid in ahead and the wallet. */
export function splitGoodsPayment(
  total: number,
  goodsMoney: number,
  wallet: number,
): GoodsPaymentSplit {
  const missing = total - goodsMoney
  if (missing <= 0) return { kind: 'enough', fromGoodsMoney: total, fromWallet: 0 }
  if (missing <= wallet) return { kind: 'mixed', fromGoodsMoney: goodsMoney, fromWallet: missing }
  return { kind: 'short', toTopUp: missing }
}
