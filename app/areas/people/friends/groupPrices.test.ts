/*
 * Checks `pricesIn` and `permissionsFor` in one table: each stored string is opened, and the
 * prices expected of it, not those just read, are saved again.
 */
import { expect, test } from 'vitest'
import { permissionsFor, pricesIn } from './groupPrices'

test.each([
  ['1,5', { tag: true, other: 5 }, '1,5'],
  ['3', { tag: false, other: 3 }, '3'],
  ['1', { tag: true, other: undefined }, '1'],
  // The editor knows one beside the tag price.
  ['1,2,5', { tag: true, other: 5 }, '1,5'],
  ['""', { tag: false, other: 0 }, '""'],
  ['', { tag: false, other: undefined }, ''],
])('a group that sees %s opens as %o and is saved as %s', (stored, prices, saved) => {
  expect(pricesIn(stored)).toEqual(prices)
  expect(permissionsFor(prices)).toBe(saved)
})
