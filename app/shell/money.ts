import { toCents, yuanFixed } from '@contract/rules/money'

/**
 * A sum that somebody counts or pays, "￥12,345.60", from the plain number that was sent. What isn't one
 * stands as it is: "--" where nobody knows it yet. A price on a card is a `PriceText`.
 */
export function money(amount: string | number | null | undefined) {
  const cents = toCents(amount)
  if (cents === undefined) return `￥${amount ?? ''}`
  const [whole, decimals] = yuanFixed(Math.abs(cents)).split('.')
  const grouped = whole!.replace(/\B(?=(\d{3})+$)/g, ',')
  return `${cents < 0 ? '-' : ''}￥${grouped}.${decimals}`
}
