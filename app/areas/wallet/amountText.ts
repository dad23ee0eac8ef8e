import { toCents, yuan, yuanFixed } from '@contract/rules/money'

/**
 * An amount as it may stand in its field while somebody types: digits, one point, two decimals, and no
 * more than the balance, as far as that is known.
 */
export function cleanAmount(typed: string, balance?: string) {
  const [whole, ...decimals] = typed.replace(/[^\d.]/g, '').split(/\.+/)
  const text = decimals.length ? `${whole}.${decimals.join('').slice(0, 2)}` : whole!
  const most = toCents(balance, Infinity)
  return toCents(text, 0) > most ? yuan(most) : text
}

/** As it stands once the field is left. */
export const finishedAmount = (text: string) => yuanFixed(toCents(text))
