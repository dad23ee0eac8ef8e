/*
 * Checks levelPrices against one product and two levels: which rows appear, in which order, and
 * how the level prices are rounded.
 */
import { expect, test } from 'vitest'
import { levelPrices } from './levelPrices'

const levels = [
  { name: '老客', discount: '7.25', type: '2' as const, levelCode: '2.1' },
  { name: '门店', discount: '8.5', type: '1' as const, levelCode: '1.1' },
]
const shown = (row: Parameters<typeof levelPrices>[0]) =>
  levelPrices(row, levels).map(({ name, price }) => `${name}${price}`)

test('a product’s own prices come first, then those of the levels in whole yuan', () => {
  const row = { tagPrice: '100', marketPrice: '80', price: '60', priceType: 'offer' } as const
  // A discount of 7.25 on 100 gives 72.5, shown as 73; 8.5 gives exactly 85.
  expect(shown(row)).toEqual(['吊牌价100', '折后价80', '优惠价60', '老客73', '门店85'])
  expect(shown({ ...row, priceType: 'regular' })).not.toContain('优惠价60')
  expect(shown({ ...row, tagPrice: '' })).toEqual(['折后价80', '优惠价60'])
})
