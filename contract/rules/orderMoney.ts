/** How the amounts of an order follow from each other, in whole cents. */

export interface FreightRule {
  /** "1" by pieces, "2" by weight. */
  type: string
  /** Pieces or kilograms, in hundredths. */
  firstNum: number
  firstFreight: number
  continuousNum: number
  continuousFreight: number
}

/** A begun step counts whole. Goods without a weight can't be charged by weight. */
export function freightFor(rule: FreightRule | undefined, pieces: number, kilograms: number) {
  if (!rule) return 0
  const amount = Math.round((rule.type === '2' ? kilograms : pieces) * 100)
  if (amount <= 0) return 0
  const beyond = Math.max(0, amount - rule.firstNum)
  const steps = rule.continuousNum > 0 ? Math.ceil(beyond / rule.continuousNum) : 0
  return rule.firstFreight + steps * rule.continuousFreight
}

export interface PackageMoney {
  goods: number
  /** The seller's new price of the goods, before the coupon. */
  newPrice: number | null
  coupon: number
  freight: number
}

/** What the goods cost before the coupon. */
export const goodsCharged = (pack: PackageMoney) => pack.newPrice ?? pack.goods

const goodsAfterDiscount = (pack: PackageMoney) => Math.max(0, goodsCharged(pack) - pack.coupon)

export const packageTotal = (pack: PackageMoney) => goodsAfterDiscount(pack) + pack.freight

/** The partner's part of what was paid for goods; a lowered price lowers it once nothing else is left. */
export const rebateOf = (pack: PackageMoney & { rebate: number }) =>
  Math.min(pack.rebate, goodsAfterDiscount(pack))

export type GoodsPaymentSplit =
  | { kind: 'enough'; fromGoodsMoney: number; fromWallet: 0 }
  | { kind: 'mixed'; fromGoodsMoney: number; fromWallet: number }
  | { kind: 'short'; toTopUp: number }

/** How a partner pays an order from the goods money kept with the supplier, helped by the wallet. */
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
