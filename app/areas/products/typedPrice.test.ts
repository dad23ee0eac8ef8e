/*
 * Checks how a typed price is settled and how a price becomes whole yuan.
 */
import { expect, test } from 'vitest'
import { roundToYuan, settlePrice } from './typedPrice'

test.each([
  ['', ''],
  ['250', '250'],
  ['12.5', '12.5'],
  ['0.05', '0.05'],
  ['12.', '12.00'],
  ['012', '12.00'],
  ['1.234', '1.23'],
  ['0', '0.00'],
  ['.5', '0.50'],
  ['abc', ''],
])('a typed %j is left as %j', (typed, left) => expect(settlePrice(typed)).toBe(left))

// '159.5' is 15950 cents, and 159.5 rounds up to 160.
test('halves are rounded up', () => {
  expect(['159.2', '159.5'].map(roundToYuan)).toEqual(['159', '160'])
})
