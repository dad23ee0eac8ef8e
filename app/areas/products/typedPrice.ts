import { toCents, yuanFixed } from '@contract/rules/money'

/** A size with its new price as it is typed. */
export interface PricedSize {
  size: string
  tagPrice: string
  price: string
}

const settled = /^(0\.\d{1,2}|[1-9]\d*(\.\d{1,2})?)$/

/**
 * A typed price as it stands once its field is left: '12.5' stays, '12.' is '12.00'. Never use it
 * while somebody types, or 12.5 can't be entered.
 */
export function settlePrice(typed: string): string {
  const text = typed.trim()
  return text === '' || settled.test(text) ? text : yuanFixed(toCents(text.replace(/^-/, '')))
}

/** To whole yuan, halves up: '159.5' is '160'. */
export const roundToYuan = (price: string) => String(Math.round(toCents(price, 0) / 100))
