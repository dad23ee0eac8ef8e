import { expect, test } from 'vitest'
import { specLines } from './specLines'

const colour = (color: string, stocks: Record<string, string>) => ({
  color,
  sizeList: Object.entries(stocks).map(([size, skuStock]) => ({ size, skuStock })),
})
const list = [
  colour('红', { S: '1', M: '0', L: '2' }),
  colour('白', { S: '0', M: '3', L: '0' }),
  colour('黑', { S: '0', M: '0', L: '0' }),
]

test('a card tells the sizes in their order, also those that only a later colour has', () => {
  const product = { productCode: 'A1', specsOne: '花色', specsTwo: '', list }
  expect(specLines(product, { inStock: true })).toEqual([
    ['货号：', 'A1'],
    ['花色：', '红,白'],
    ['尺码：', 'S,M,L'],
  ])
  expect(specLines(product)[1]).toEqual(['花色：', '红,白,黑'])
  expect(specLines({ productCode: 'A1', list: [list[2]!] }, { inStock: true })).toHaveLength(1)
})
