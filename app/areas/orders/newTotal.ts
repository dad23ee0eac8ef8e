import { toCents } from '@contract/rules/money'

export interface NewAmounts {
  goodsPrice: string
  freight: string
}

/** What the buyer will pay, in cents: an amount that the seller leaves empty stays as it is. */
export function newTotal(now: { orderPrice: string; freight: string }, typed: NewAmounts) {
  const [total, freight] = [toCents(now.orderPrice, 0), toCents(now.freight, 0)]
  const goods = typed.goodsPrice ? toCents(typed.goodsPrice) : total - freight
  const carriage = typed.freight ? toCents(typed.freight) : freight
  return goods === undefined || carriage === undefined ? 0 : goods + carriage
}
