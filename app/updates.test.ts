/*
 * Checks which kind of update, if any, a pair of versions leads to.
 */
import { expect, it } from 'vitest'
import { updateOf } from './updates'

// Parts compare as numbers, so 1.10.0 is newer than 1.9.0; "next" becomes NaN, which is never
// greater.
it.each([
  ['1.2.3', '1.3.0', 'full'],
  ['1.9.0', '1.10.0', 'full'],
  ['1.9.9', '2.0.0', 'full'],
  ['1.2.3', '1.2.4', 'resource'],
  ['1.2.9', '1.2.10', 'resource'],
  ['1.3.0', '1.2.5', undefined],
  ['2.0.0', '1.1.0', undefined],
  ['1.2.3', '1.2.3', undefined],
  ['1.2.3', 'next', undefined],
])('installed %s, offered %s: %s', (installed, offered, kind) => {
  expect(updateOf(installed, offered)).toBe(kind)
})
