import { toCents } from '@contract/rules/money'

/** In tenths of the price; 0 leaves it as it is. */
export type MarkUpStep = 0 | 1 | 2 | 3
export const markUpSteps: { value: MarkUpStep; label: string }[] = [
  { value: 1, label: '10%' },
  { value: 2, label: '20%' },
  { value: 3, label: '30%' },
  { value: 0, label: '不加价' },
]

/** Whole yuan on top of a price, and what it comes to: 10% of 99.5 are 9, and 108 together. */
export function markUp(price: string, step: MarkUpStep) {
  const cents = toCents(price, 0)
  const whole = Math.floor(cents / 100)
  const more = (cents * step) / 1000
  return { raise: Math.floor(more), total: Math.floor(whole + more) }
}

export const typedMarkUp = (price: string, typed: string) => {
  const raise = Math.floor(toCents(typed, 0) / 100)
  return { raise, total: typed ? raise + Math.floor(toCents(price, 0) / 100) : 0 }
}
