/** A typed weight in kg: digits, one point, two decimals. */
export function cleanWeight(typed: string): string {
  const [whole = '', ...decimals] = typed
    .replace(/[^\d.]/g, '')
    .replace(/^\./, '0.')
    .replace(/\.{2,}/g, '.')
    .split('.')
  return decimals.length ? `${whole}.${decimals.join('').slice(0, 2)}` : whole
}
