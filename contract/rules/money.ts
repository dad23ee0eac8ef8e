/**
 * Money is whole cents inside and text in yuan outside. `toCents` reads what people and records
 * hold, `yuan` writes it.
 */

const amountPattern = /^([+-]?)(\d*)(?:\.(\d*))?$/

/**
 * '12.5' is 1250; a third decimal rounds half up. What isn't an amount ('', null, 'abc') is
 * `otherwise`, by default undefined: an empty price is not a price of 0.
 */
export function toCents(value: string | number | null | undefined): number | undefined
export function toCents<T>(value: string | number | null | undefined, otherwise: T): number | T
export function toCents(value: string | number | null | undefined, otherwise?: unknown) {
  const [, sign, whole = '', decimals = ''] = amountPattern.exec(String(value ?? '').trim()) ?? []
  if (!whole && !decimals) return otherwise
  const cents =
    Number(whole) * 100 +
    Number(decimals.slice(0, 2).padEnd(2, '0')) +
    (decimals[2]! >= '5' ? 1 : 0)
  if (!Number.isSafeInteger(cents)) return otherwise
  return sign === '-' && cents ? -cents : cents
}

/** 1250 is '12.5', 1200 is '12', 0 is '0'; a missing amount is ''. */
export function yuan(cents: number | null | undefined): string {
  return yuanFixed(cents).replace(/\.?0+$/, '')
}

/** The same with two decimals always: 1250 is '12.50'. */
export function yuanFixed(cents: number | null | undefined): string {
  if (cents == null || !Number.isFinite(cents)) return ''
  const whole = Math.abs(Math.round(cents))
  return `${cents < 0 && whole ? '-' : ''}${Math.floor(whole / 100)}.${String(whole % 100).padStart(2, '0')}`
}

/** A part of an amount in whole cents, rounded half up: percentOf(19900, '80') is 15920. */
export function percentOf(cents: number, percent: string | number): number {
  return Math.round((cents * toCents(percent, 0)) / 10_000)
}
