/*
 * Checks how prices follow from discounts, and what a buyer pays, a partner earns, a level saves
 * and a card shows. Most cases rest on the order in which a selling price is looked for: the offer
 * for special offers, then the market price, then the tag price, where 0 counts as missing.
 */
import { describe, expect, test } from 'vitest'
import {
  commission,
  commissionRate,
  discounted,
  levelPrice,
  lowerPrice,
  pricesOnCard,
  sellingPrice,
} from './price'

test('percentages and rounding', () => {
  expect(discounted('199', '80')).toBe('159.2')
  expect(discounted('', '80')).toBe('0')
  // A level's price is rounded to whole yuan: 199 at 8.5 tenths is 169.15, so 169.
  expect(levelPrice('199', '8.5')).toBe('169')
})

// The rate is (80 - 60) / 80 = 25 %. Without a discount for buyers it is 0, which also avoids a
// division by zero.
test.each([
  ['80', '60', '25.00'],
  ['80', '', '100.00'],
  ['', '60', '0'],
  ['0', '60', '0'],
])('discount %j with partner discount %j leaves %j %%', (discount, partner, rate) =>
  expect(commissionRate(discount, partner)).toBe(rate),
)

// A partner price above what is paid gives way to the rate: 12000 is over 9900, so 10 % of 9900 is
// earned. One equal to it still holds and leaves 0.
describe('what a buyer pays', () => {
  const all = { tagPrice: 19900, marketPrice: 15900, price: 9900, partnerPrice: 8000 }
  const untyped = { ...all, partnerPrice: null }
  const rates = { regular: '20.00', offer: '10' }
  test.each([
    [all, 'regular', 15900, 7900],
    [all, 'offer', 9900, 1900],
    [{ ...all, price: 0 }, 'offer', 15900, 7900],
    [{ tagPrice: 19900, marketPrice: 0, partnerPrice: 19900 }, 'regular', 19900, 0],
    [{ ...all, partnerPrice: 12000 }, 'offer', 9900, 990],
    [untyped, 'regular', 15900, 3180],
    [untyped, 'offer', 9900, 990],
    [{ tagPrice: 0, marketPrice: null }, 'regular', undefined, 0],
  ] as const)('%j of type %s: %j, of which %j for the partner', (prices, type, paid, earned) => {
    expect(sellingPrice(prices, type)).toBe(paid)
    expect(commission(prices, type, rates)).toBe(earned)
  })
})

// At 7 tenths 199 yuan becomes 139, below the 159 that others pay. At 8.5 it is 169, which is no
// gain, so there is no level price.
test.each([
  [{ tagPrice: 19900, marketPrice: 15900 }, 'regular', '7', 13900],
  [{ tagPrice: 19900, marketPrice: 15900 }, 'regular', '8.5', undefined],
  [{ tagPrice: 19900, marketPrice: 15900 }, 'regular', '', undefined],
  [{ tagPrice: 19900, marketPrice: 15900 }, 'regular', '0', undefined],
  [{ tagPrice: 19900, marketPrice: 15900, price: 15000 }, 'offer', '7', undefined],
  [{ marketPrice: 15900 }, 'regular', '7', undefined],
] as const)('%j of type %s at level %j: %j', (prices, type, tenths, paid) =>
  expect(lowerPrice(prices, type, tenths)).toBe(paid),
)

describe('a card', () => {
  const prices = (tagPrice: number, marketPrice?: number) => ({ tagPrice, marketPrice })
  // When no size costs the 159 typed for all, the card takes the prices of the cheapest size, here
  // 139.
  test.each([
    ['some size is sold at it', prices(199, 159), [159, 169], prices(199, 159)],
    ['nobody pays it', prices(199, 159), [149, 139], prices(199, 139)],
    ['only the sizes have prices', prices(0), [179, 169], prices(199, 169)],
  ])('tells the price for all sizes only where %s', (_, forAll, discounts, card) =>
    expect(
      pricesOnCard(
        forAll,
        discounts.map((price) => prices(199, price)),
        'regular',
      ),
    ).toEqual(card),
  )
})
