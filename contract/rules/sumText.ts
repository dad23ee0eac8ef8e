import { toCents, yuanFixed } from './money'

/** The digits of a sum as people check it, "12,345.60", to stand in a `PriceText`. */
export function counted(amount: string | number | null | undefined) {
  const cents = toCents(amount)
  if (cents === undefined) return String(amount ?? '')
  const [whole, decimals] = yuanFixed(cents).split('.')
  return `${whole!.replace(/\B(?=(\d{3})+$)/g, ',')}.${decimals}`
}

/**
 * A sum that somebody counts or pays, "￥12,345.60", from the plain number that was sent. What isn't one
 * stands as it is: "--" where nobody knows it yet. Prices on cards keep the form in which they come.
 */
export function sumText(amount: string | number | null | undefined) {
  const text = counted(amount)
  return /^-\d/.test(text) ? `-￥${text.slice(1)}` : `￥${text}`
}

/** The same of what was added or taken away, "+￥50.00", which is sent with its sign. */
export const changeText = (amount: string) => amount.replace(/[\d.]+/, (digits) => sumText(digits))
