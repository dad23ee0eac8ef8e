import { expect, test } from 'vitest'
import { singleSize } from './draft'
import {
  fillPriceColumn,
  hasNeededPrices,
  openPriceRows,
  pricesOnCard,
  sizePrices,
} from './mallPriceTable'

const sizes = ['S', 'M', 'XL'].map(singleSize)

test('a table opens with the saved rows, without dropped sizes, new ones last', () => {
  const saved = [
    { size: 'M', list: ['209', '159', '99'] },
    { size: 'L', list: ['1', '1', '1'] },
    { size: 'S', list: [] },
  ]
  expect(openPriceRows(saved, sizes, 1)).toEqual([
    saved[0],
    { size: 'S', list: ['0', '0', '0'] },
    { size: 'XL', list: ['0', '0', '0'] },
  ])
})

test.each([
  [1, ['199', '0', '0'], true],
  [1, ['0', '159', '0'], false],
  [1, ['', '159', '0'], false],
  [2, ['199', '0', '99', '0'], false],
  [2, ['199', '159', '0', '0'], true],
] as const)('type %d with %j may be saved: %j', (type, list, may) =>
  expect(hasNeededPrices([{ size: 'S', list: [...list] }], type)).toBe(may),
)

test('an offer is saved by size; a size added later takes the prices of the product', () => {
  const rows = fillPriceColumn(openPriceRows([], [singleSize('S')], 2), 2, '99')
  const own = { tagPrice: '199', marketPrice: '159', price: '89', partnerPrice: '' }
  expect(sizePrices([...rows, { size: 'L', list: [] }], 2, own)).toEqual([
    { size: 'S', tagPrice: '0', marketPrice: '0', price: '99', partnerPrice: '0' },
    { size: 'L', ...own },
  ])
})

const typed = (tagPrice: string, marketPrice = '', price = '') => ({
  tagPrice,
  marketPrice,
  price,
  partnerPrice: '',
})
test.each([
  ['one size is sold at it', 1, typed('199', '159'), ['159', '169'], typed('199', '159')],
  ['every size got another', 1, typed('199', '159'), ['179', '169'], typed('199', '169')],
  ['only the sizes have prices', 1, typed(''), ['0', '0'], typed('199')],
] as const)('a card when %s', (_, type, own, discounts, card) => {
  const rows = discounts.map((price, at) => ({ size: `${at}`, list: ['199', price, '0'] }))
  expect(pricesOnCard(rows, type, own)).toEqual(card)
})
