/*
 * Checks the two halves of using a coupon: couponState, which names the first reason against it,
 * and couponEffect, whose discount of zero makes a coupon needless.
 */
import { expect, test } from 'vitest'
import { couponEffect, couponState, type CouponTerms } from './coupon'

const coupon: CouponTerms = {
  type: 'amount',
  amount: 1000,
  minCondition: 10000,
  maxAmount: 0,
  state: 'held',
  startTime: 500,
  endTime: 900,
}

// The start belongs to the time of use and the end doesn't: with 500 to 900, 500 is usable and 900
// is over. A state other than held outranks both.
test.each([
  ['on its first moment', {}, 10000, 500, 'usable'],
  ['before', {}, 10000, 499, 'early'],
  ['at its end', {}, 10000, 900, 'over'],
  ['below its threshold', {}, 9999, 600, 'short'],
  ['given to a friend', { state: 'given' as const }, 10000, 600, 'used'],
  ['for products that cost nothing', { minCondition: 0 }, 0, 600, 'needless'],
])('a coupon %s', (_, changed, products, now, state) => {
  expect(couponState({ ...coupon, ...changed }, products, now)).toBe(state)
})

test.each([
  ['an amount', { type: 'amount', amount: 1000, maxAmount: 0 }, 12000, 1000],
  ['never more than the products', { type: 'amount', amount: 1000, maxAmount: 0 }, 700, 700],
  ['a free order', { type: 'free', amount: 0, maxAmount: 5000 }, 4200, 4200],
  ['a free order up to its ceiling', { type: 'free', amount: 0, maxAmount: 5000 }, 8000, 5000],
] as const)('takes off %s', (_, terms, products, cents) => {
  expect(couponEffect(terms, products)).toBe(cents)
})
