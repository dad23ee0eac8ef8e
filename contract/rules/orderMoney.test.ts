/*
 * Checks the money rules of a parcel in whole cents: freight, total, the division of a sum over
 * lines, and payment from two sources. The tables state inputs and expected cents, while the
 * division is also run on many generated cases, since rounding errors show only with some numbers.
 */
import { expect, test } from 'vitest'
import { allocate, freightFor, paidForLines, parcelTotal, splitGoodsPayment } from './orderMoney'
import { sum } from './sum'

/**
 * Amounts are in hundredths: the first kilogram costs 1000 and each begun half kilogram after it
 * 250, so 2.5 kg is 1000 + 3 * 250 = 1750.
 */
const byWeight = {
  type: '2',
  firstNum: 100,
  firstFreight: 1000,
  continuousNum: 50,
  continuousFreight: 250,
}
const byPieces = {
  type: '1',
  firstNum: 300,
  firstFreight: 600,
  continuousNum: 200,
  continuousFreight: 100,
}

// A step of 0 must add nothing, as dividing by it would make the freight infinite.
test.each([
  ['the first kilogram', byWeight, 1, 0.4, 1000],
  ['exactly one kilogram', byWeight, 9, 1, 1000],
  ['a begun further step', byWeight, 1, 1.01, 1250],
  ['three further steps', byWeight, 1, 2.5, 1750],
  ['no weight known', byWeight, 5, 0, 1000],
  ['the first pieces', byPieces, 3, 9, 600],
  ['one piece more', byPieces, 4, 0, 700],
  ['four pieces more', byPieces, 7, 0, 800],
  ['steps of nothing', { ...byPieces, continuousNum: 0 }, 50, 0, 600],
  ['no rule for the province', undefined, 3, 1, 0],
])('freight: %s', (_, rule, pieces, kilograms, cents) => {
  expect(freightFor(rule, pieces, kilograms)).toBe(cents)
})

// The coupon is taken from the goods alone and stops at 0: 500 less 1000 leaves 0, plus 500
// freight.
test.each([
  ['as listed', { goods: 31800, newPrice: null, coupon: 0, freight: 800 }, 32600],
  ['with a coupon', { goods: 31800, newPrice: null, coupon: 1800, freight: 0 }, 30000],
  [
    're-priced, then a coupon',
    { goods: 31800, newPrice: 20000, coupon: 1000, freight: 500 },
    19500,
  ],
  [
    'a coupon above the new price leaves the freight',
    { goods: 31800, newPrice: 500, coupon: 1000, freight: 500 },
    500,
  ],
  ['given away', { goods: 31800, newPrice: 0, coupon: 0, freight: 0 }, 0],
])('total: %s', (_, parcel, cents) => {
  expect(parcelTotal(parcel)).toBe(cents)
})

test('a total is divided to the cent, no part above its weight', () => {
  expect(allocate(10001, [5000, 5000, 5000])).toEqual([3334, 3333, 3334])
  // Without any weight the parts are equal, so the total isn't lost.
  expect(allocate(500, [0, 0])).toEqual([250, 250])
  let seed = 11
  // A fixed seed repeats the same cases on each run; the product stays below 2^53 and thus exact.
  const random = (most: number) => (seed = (seed * 48271) % 2147483647) % most
  const wrong = Array.from({ length: 20_000 }, (_, n) => {
    // Odd runs take weights of 0 to 8, where zeros and ties are frequent; even ones take weights
    // up to two billion, where total times weight would no longer be exact.
    const weights = Array.from({ length: 1 + random(5) }, () => random(n % 2 ? 9 : 2e9))
    const all = sum(weights)
    const total = all && random(all + 1)
    const parts = allocate(total, weights)
    const whole = sum(parts) === total
    const fits = parts.every((part, at) => part >= 0 && part <= weights[at]!)
    // A failure keeps its inputs, so that the assertion below prints them.
    return whole && fits ? [] : [{ total, weights, parts }]
  })
  expect(wrong.flat()).toEqual([])
})

// The partner's part shrinks with the price: 3000 * 3400 / 18900 is 539.7, rounded to 540.
test.each([
  ['a lowered price', 18900, 3400, { newPrice: 3000, coupon: 0 }, [3000, 540]],
  ['a coupon', 15900, 3900, { newPrice: null, coupon: 2000 }, [13900, 3409]],
  ['a gift', 15900, 3900, { newPrice: 0, coupon: 0 }, [0, 0]],
])('%s is borne by supplier and partner in proportion', (_, price, rebate, change, expected) => {
  const line = { price, num: 1, pieces: 1, rebate }
  const [money] = paidForLines({ goods: price, freight: 500, ...change }, [line])
  expect([money!.paid, money!.commission]).toEqual(expected)
})

// When both sources together fall short, the whole gap beyond the goods money is to be topped up:
// 2 cents, though the wallet holds 1.
test.each([
  [10000, 10000, 0, { kind: 'enough', fromGoodsMoney: 10000, fromWallet: 0 }],
  [10001, 10000, 1, { kind: 'mixed', fromGoodsMoney: 10000, fromWallet: 1 }],
  [10002, 10000, 1, { kind: 'short', toTopUp: 2 }],
  [10000, 0, 10000, { kind: 'mixed', fromGoodsMoney: 0, fromWallet: 10000 }],
])('%i cents from %i goods money and %i in the wallet', (total, goodsMoney, wallet, split) => {
  expect(splitGoodsPayment(total, goodsMoney, wallet)).toEqual(split)
})
