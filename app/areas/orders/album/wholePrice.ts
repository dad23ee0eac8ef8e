import { percentOf, toCents, yuan } from '@contract/rules/money'

/** Ways to lower the price of a whole order. */
export const priceModes = [
  { label: '优惠', hint: '输入优惠金额', unit: '元' },
  { label: '折扣', hint: '输入折扣', unit: '%' },
  { label: '一口价', hint: '输入一口价', unit: '元' },
] as const

/** The discount on a price and the rest: by an amount, per cent, or to a fixed price. */
export function lowered(price: string, mode: number, typed: string) {
  const [whole, value] = [toCents(price, 0), toCents(typed)]
  if (value === undefined) return { off: '0', left: '0' }
  const off = [value, percentOf(whole, typed), whole - value][mode]!
  return { off: yuan(off), left: yuan(whole - off) }
}
