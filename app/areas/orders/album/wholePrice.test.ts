/*
 * Pins how a typed discount splits a price into what comes off and what is left, in each mode.
 */
import { expect, test } from 'vitest'
import { lowered } from './wholePrice'

// 12.5% of 19.99 is 2.49875, rounded to 2.5 before the rest is taken: 17.49.
test.each([
  ['an amount', '200', 0, '250', { off: '250', left: '-50' }],
  ['per cent', '200', 1, '15', { off: '30', left: '170' }],
  ['a part of a cent', '19.99', 1, '12.5', { off: '2.5', left: '17.49' }],
  ['a fixed price', '200', 2, '150', { off: '50', left: '150' }],
  ['nothing yet', '200', 2, '', { off: '0', left: '0' }],
])('a whole order is lowered by %s', (_, price, mode, typed, expected) => {
  expect(lowered(price, mode, typed)).toEqual(expected)
})
