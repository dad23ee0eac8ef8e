import { expect, test } from 'vitest'
import type { BilledGoods } from '@contract/families/billRecords'
import {
  billTotals,
  entered,
  entryOf,
  goodsOf,
  levelPrice,
  linesOf,
  repriced,
  sizesOf,
  totalsOf,
  withEntry,
  withoutColour,
  type BillLine,
} from './lines'

const prices = { priceOne: '60', priceTwo: '55.5', priceThree: '50', priceFour: '12.8' }
const product = { brand: '', type: '', mainImage: '', ...prices }

/** A product with colours such as `{ 红: [price, { S: pieces }] }`. */
const line = (
  productId: string,
  colours: Record<string, [price: string, sizes: Record<string, number>]>,
): BillLine => ({
  ...product,
  productId,
  productCode: productId,
  selectColorList: Object.entries(colours).map(([colorName, [price, sizes]]) => ({
    colorName,
    price,
    retailPrice: '99',
    allsizeList: Object.entries(sizes).map(([sizeName, num]) => ({
      sizeName,
      num,
      skuId: `${productId}${colorName}${sizeName}`,
      outStock: false,
    })),
  })),
})

test('the amount is the sum of the rows, each at its own price', () => {
  const before = [line('A', { 红: ['50', { S: 10 }], 黑: ['50', { S: 2 }] })]
  const after = withEntry(before, line('A', { 黑: ['40', { S: 1 }], 白: ['0.1', { S: 3 }] }))
  expect(after).toHaveLength(1)
  expect(totalsOf(after[0]!)).toEqual({ sizes: [14], pieces: 14, amount: 54_030 })
  expect(billTotals([...after, line('B', { 红: ['19.99', { M: 3 }] })])).toEqual({
    pieces: 17,
    amount: 54030 + 5997,
  })
})

test('an entry without pieces changes nothing', () => {
  const before = [line('A', { 红: ['50', { S: 10 }] })]
  const entry = entered(line('A', { 红: ['', { S: 0 }] }), '40', [])
  expect(withEntry(before, entry)).toBe(before)
})

test('colours with different sizes add up by the name of the size', () => {
  const mixed = line('A', { 红: ['1', { S: 1, M: 2 }], 黑: ['1', { M: 4, L: 8 }] })
  expect(totalsOf(mixed).sizes).toEqual([1, 6, 8])
  const gaps = line('A', { 红: ['1', { S: 1, L: 1 }], 黑: ['1', { S: 1, M: 1, L: 1, XL: 1 }] })
  expect(sizesOf(gaps)).toEqual(['S', 'M', 'L', 'XL'])
})

test('one more size keeps the pieces that stand on the bill, and other colours their price', () => {
  const before = [line('A', { 红: ['50', { S: 2, M: 0 }], 黑: ['45', { S: 1, M: 0 }] })]
  const [billed] = before
  const colours = ['红', '黑'].map((colorName) => ({
    colorName,
    sizeList: ['S', 'M'].map((sizeName) => {
      const skuId = `A${colorName}${sizeName}`
      return { sizeName, skuId, spbmId: skuId, stock: 9 }
    }),
  }))
  const goods = { ...product, id: 'A', productId: 'A', spxxId: 'A', productCode: 'A' }
  const facts = { productName: 'A', tagPrice: '99', retailPrice: '99', marketPrice: '', price: '' }
  const entry = entryOf({ ...goods, ...facts }, colours, billed)
  expect(entered(entry, '50', colours, billed).selectColorList).toEqual([])
  entry.selectColorList[0]!.allsizeList[1]!.num = 1
  const after = withEntry(before, entered(entry, '50', colours, billed))
  expect(billTotals(after)).toEqual({ pieces: 4, amount: 3 * 5000 + 4500 })
  const cheaper = withEntry(before, entered(entry, '40', colours, billed))
  expect(billTotals(cheaper)).toEqual({ pieces: 4, amount: 4 * 4000 })
  entry.selectColorList[1]!.allsizeList[1]!.num = 2
  const [{ selectColorList }] = withEntry(before, entered(entry, '50', colours, billed)) as [
    BillLine,
  ]
  expect(selectColorList.map(({ price }) => price)).toEqual(['50', '45'])
})

test('the last colour takes its product off the bill', () => {
  const bill = [line('A', { 红: ['1', { S: 1 }], 黑: ['1', { S: 1 }] })]
  const one = withoutColour(bill, 'A', '红')
  expect(one[0]!.selectColorList.map((row) => row.colorName)).toEqual(['黑'])
  expect(withoutColour(one, 'A', '黑')).toEqual([])
})

test.each([
  ['1', '60'],
  ['2', '55'],
  ['3', '50'],
  ['4', '12'],
  ['', '12'],
])('level %s buys at %s', (key, price) => {
  expect(levelPrice(prices, key)).toBe(price)
  const [first] = repriced([line('A', { 红: ['99', { S: 2 }] })], key)
  expect(totalsOf(first!).amount).toBe(Number(price) * 200)
})

test('what is entered above the stock is marked, beyond what a saved bill took of it', () => {
  const stock = [
    { colorName: '红', sizeList: [{ sizeName: 'S', stock: 3, skuId: '', spbmId: '' }] },
  ]
  const isMarked = (num: number, taken?: number) => {
    const entry = line('A', { 红: ['', { S: num }] })
    entry.selectColorList[0]!.allsizeList[0]!.taken = taken
    return entered(entry, '9', stock).selectColorList[0]!.allsizeList[0]!.outStock
  }
  expect([isMarked(3), isMarked(4)]).toEqual([false, true])
  expect([isMarked(5, 2), isMarked(6, 2)]).toEqual([false, true])
})

test('a saved bill comes back as it was sent', () => {
  const sizes = (num: number, name: string) => ({
    num,
    size: name,
    sizeName: name,
    price: '40.5',
    skuId: `s${name}`,
    spbmId: `s${name}`,
  })
  const row = { ...product, productId: 'A', spxxId: 'A', productCode: 'A', retailPrice: '99' }
  const goods: BilledGoods[] = [
    { ...row, color: '红', tagPrice: '99', sizeList: [sizes(2, 'S'), sizes(3, 'M')] },
    { ...row, color: '黑', tagPrice: '99', sizeList: [sizes(1, 'L')] },
  ]
  const lines = linesOf(goods)
  expect(lines).toHaveLength(1)
  expect(lines[0]!.selectColorList[0]!.allsizeList[0]!.taken).toBe(2)
  expect(billTotals(lines)).toEqual({ pieces: 6, amount: 24_300 })
  expect(goodsOf(lines)).toEqual([
    { skuId: 'sS', num: 2, price: '40.5' },
    { skuId: 'sM', num: 3, price: '40.5' },
    { skuId: 'sL', num: 1, price: '40.5' },
  ])
})
