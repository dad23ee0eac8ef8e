/*
 * Pins the fee's floor and rounding: 1313 cents give 10.504, rounded up to 11.
 */
import { expect, test } from 'vitest'
import { withdrawalFeeText } from './withdrawal'

test.each([
  [100, '0.1'],
  [1250, '0.1'],
  [1313, '0.11'],
  [6235, '0.50'],
  [10000, '0.80'],
  [1234567, '98.77'],
])('the fee of %i cents is %s', (cents, fee) => {
  expect(withdrawalFeeText(cents)).toBe(fee)
})
