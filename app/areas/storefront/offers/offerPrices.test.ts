/*
 * Checks the arithmetic of special-offer prices on three tag prices, by discount, by one flat
 * price and by typed prices, each with or without rounding. Steps are chained as a user would take
 * them, since a later step depends on what the earlier one left in the pricing.
 */
import { expect, test } from 'vitest'
import {
  byDiscount,
  byFlatPrice,
  byLast,
  offerRows,
  rounded,
  type OfferPricing,
} from './offerPrices'

const sizes = ['199', '259', '129']
const pricing = (wish: Partial<OfferPricing>): OfferPricing => ({
  rows: sizes.map((tagPrice) => ({ size: tagPrice, tagPrice, price: '50.5' })),
  discount: '',
  flat: '',
  byFlat: false,
  ...wish,
})

// A discount is first rounded to whole per cent: 8.5 counts as 9, and 9 % of 199 is 17.91.
// Rounding a flat price of 99 with a discount of 80 goes back to the discount: 159.2 becomes 159.
test.each([
  ['85 %', byDiscount(pricing({ discount: '85' })), '169.15 220.15 109.65'],
  ['85 %, rounded', rounded(byDiscount(pricing({ discount: '85' }))), '169 220 110'],
  ['8.5 %', byDiscount(pricing({ discount: '8.5' })), '17.91 23.31 11.61'],
  ['no discount any more', byDiscount(pricing({ discount: '' })), '0 0 0'],
  ['one price', byFlatPrice(pricing({ flat: '99.999' })), '100 100 100'],
  ['one price, rounded', rounded(byFlatPrice(pricing({ flat: '99.5' }))), '99.5 99.5 99.5'],
  [
    'one price after a discount, rounded',
    rounded(byFlatPrice(pricing({ flat: '99', discount: '80' }))),
    '159 207 103',
  ],
  [
    '50 % after one price, for the next product',
    byLast(byDiscount(byFlatPrice(pricing({ flat: '99', discount: '50' })))),
    '99.5 129.5 64.5',
  ],
  ['one price, for the next product', byLast(byFlatPrice(pricing({ flat: '99' }))), '99 99 99'],
  ['typed prices, rounded', rounded(pricing({})), '51 51 51'],
])('%s', (_, { rows }, prices) => {
  expect(rows.map(({ price }) => price).join(' ')).toBe(prices)
})

test('a size that only one colour has gets a price too', () => {
  const rowOf = (size: string) => ({ size, tagPrice: '9', price: '', skuStock: '', skuId: '' })
  const colour = (color: string, ...names: string[]) => ({
    color,
    sizeList: names.map((name) => ({ ...rowOf(name), shopSkuId: '' })),
  })
  // M occurs in both colours but gives one row, at the place where it came first.
  const rows = offerRows({ list: [colour('红', 'S', 'M'), colour('黑', 'M', 'L')] })
  expect(rows.map((row) => row.size)).toEqual(['S', 'M', 'L'])
})
