/*
 * Follows typed text through both steps: what may stay in the field, and what that kept text
 * becomes once the field is left.
 */
import { expect, test } from 'vitest'
import { cleanAmount, finishedAmount } from './amountText'

test.each([
  ['12', '12', '12.00'],
  ['12.', '12.', '12.00'],
  ['1.2.3', '1.23', '1.23'],
  ['1..2', '1.2', '1.20'],
  ['12.345', '12.34', '12.34'],
  ['a1b2', '12', '12.00'],
  ['62.36', '62.35', '62.35'],
  ['99999', '62.35', '62.35'],
  ['', '', ''],
  ['.', '.', ''],
])('"%s" typed with a balance of 62.35', (typed, kept, left) => {
  // 62.36 is 6236 cents against a balance of 6235, so the balance takes its place.
  expect(cleanAmount(typed, '62.35')).toBe(kept)
  expect(finishedAmount(kept)).toBe(left)
})

test('an amount stays while the balance is not known', () => {
  expect(cleanAmount('100', undefined)).toBe('100')
})
