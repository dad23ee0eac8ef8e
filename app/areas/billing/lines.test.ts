import { expect, test } from 'vitest'
import { billSums } from '@contract/rules/billSums'
import type { BilledGoods } from '@contract/families/billRecords'
import {
  entryOf,
  billedPieces,
  linesOf,
  marked,
  sizesOf,
  totalsOf,
  withEntry,
  withoutColour,
  type BillLine,
} from './lines'

const prices = { priceOne: '60', priceTwo: '55.5', priceThree: '50', priceFour: '159' }
const product = { brand: '', type: '', mainImage: '', ...prices }
type Colours = Record<string, [price: string | null, sizes: Record<string, number>]>

/** A product with colours such as `{ 红: [price, { S: pieces }] }`. */
const line = (productId: string, colours: Colours): BillLine => ({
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
/** Pieces, and what they cost. */
function sumsOf(lines: BillLine[]) {
  const terms = { of: '', priceKey: '', rule: null }
  const bill = {
    byLevel: false,
    terms,
    freightMethod: '',
    freight: null,
    goods: billedPieces(lines),
  }
  const { pieces, goods } = billSums(bill)
  return [pieces, goods / 100]
}

const entries: [string, BillLine[], { colours: Colours; price: string | null }, number[]][] = [
  [
    'a second colour at a price of its own leaves the first at its',
    [line('A', { 红: ['50', { M: 9 }] })],
    { colours: { 红: [null, { M: 9 }], 黑: [null, { S: 1 }] }, price: '40' },
    [10, 490],
  ],
  [
    'a price that is typed again holds for the colour that it is typed for',
    [line('A', { 红: ['50', { M: 2 }], 黑: ['45', { S: 1 }] })],
    { colours: { 红: [null, { M: 2 }], 黑: [null, { S: 2 }] }, price: '50' },
    [4, 200],
  ],
  [
    'a price without other pieces is that of all colours',
    [line('A', { 红: ['50', { M: 2 }], 黑: ['45', { S: 1 }] })],
    { colours: { 红: [null, { M: 2 }], 黑: [null, { S: 1 }] }, price: '50.0' },
    [3, 150],
  ],
  [
    'without a typed price a colour keeps its own, and a new one costs what the shop says',
    [line('A', { 红: ['50', { M: 2 }] })],
    { colours: { 红: [null, { M: 3 }], 白: [null, { S: 1 }] }, price: null },
    [4, 150 + 159],
  ],
  [
    'billed pieces of a size that has left the shop stay',
    [line('A', { 红: [null, { S: 3, M: 2 }] })],
    { colours: { 红: [null, { M: 2, L: 1 }] }, price: null },
    [6, 954],
  ],
]
test.each(entries)('%s', (_, before, { colours, price }, sums) => {
  expect(sumsOf(withEntry(before, { line: line('A', colours), price }))).toEqual(sums)
})

test('a colour with another name by now has its pieces once', () => {
  const before = [line('A', { 红: ['50', { S: 2 }] })]
  const renamed = line('A', { 大红: [null, { S: 3, M: 1 }] })
  renamed.selectColorList[0]!.allsizeList[0]!.skuId = 'A红S'
  expect(sumsOf(withEntry(before, { line: renamed, price: null }))).toEqual([4, 200])
})

test('a billed size that is gone stands beside one that bears its name now', () => {
  const before = [line('A', { 红: ['50', { M: 2 }] })]
  const today = line('A', { 红: [null, { M: 1 }] })
  today.selectColorList[0]!.allsizeList[0]!.skuId = 'new'
  const [bill] = withEntry(before, { line: today, price: null })
  expect([sizesOf(bill!), totalsOf(bill!).sizes]).toEqual([
    ['M', 'M(已下架)'],
    [1, 2],
  ])
})

test('an entry that changes nothing leaves the bill as it is', () => {
  const before = [line('A', { 红: ['50', { S: 10 }] })]
  const same = { line: line('A', { 红: [null, { S: 10 }] }), price: null }
  expect(withEntry(before, same)).toBe(before)
  expect(withEntry(before, { line: line('B', { 红: [null, { S: 0 }] }), price: '40' })).toBe(before)
})

test('colours with different sizes add up by the name of the size', () => {
  const mixed = line('A', { 红: ['1', { S: 1, M: 2 }], 黑: ['1', { M: 4, L: 8 }] })
  expect(totalsOf(mixed).sizes).toEqual([1, 6, 8])
  const gaps = line('A', { 红: ['1', { S: 1, L: 1 }], 黑: ['1', { S: 1, M: 1, L: 1, XL: 1 }] })
  expect(sizesOf(gaps)).toEqual(['S', 'M', 'L', 'XL'])
})

test('the last colour takes its product off the bill', () => {
  const bill = [line('A', { 红: ['1', { S: 1 }], 黑: ['1', { S: 1 }] })]
  const one = withoutColour(bill, 'A', '红')
  expect(one[0]!.selectColorList.map((row) => row.colorName)).toEqual(['黑'])
  expect(withoutColour(one, 'A', '黑')).toEqual([])
})

test('what is entered above the stock is marked, beyond what a saved bill took of it', () => {
  const size = { sizeName: 'S', stock: 3, skuId: '', weight: '', pieces: 1 }
  const stock = [{ colorName: '红', sizeList: [size] }]
  const isMarked = (num: number, taken = 0) => {
    const entry = line('A', { 红: [null, { S: num }] })
    const sizes = { A红S: { num: taken, price: null, weight: '', pieces: 1 } }
    const agreed = { terms: { of: '', priceKey: '', rule: null }, sizes }
    return marked(entry, stock, agreed).selectColorList[0]!.allsizeList[0]!.outStock
  }
  expect([isMarked(3), isMarked(4)]).toEqual([false, true])
  expect([isMarked(5, 2), isMarked(6, 2)]).toEqual([false, true])
})

test('a saved bill opens with its pieces, and they stand there when its product is entered again', () => {
  const sizes = (num: number, name: string) => ({
    num,
    size: name,
    sizeName: name,
    price: '40.5',
    skuId: `s${name}`,
    weight: '0.5',
    pieces: 1,
  })
  const row = { ...product, productId: 'A', productCode: 'A', retailPrice: '99' }
  const goods: BilledGoods[] = [
    { ...row, color: '红', tagPrice: '99', typedPrice: '40.5', sizeList: [sizes(2, 'S')] },
    { ...row, color: '黑', tagPrice: '99', typedPrice: null, sizeList: [sizes(1, 'L')] },
  ]
  const lines = linesOf(goods)
  expect(lines).toHaveLength(1)
  expect(sumsOf(lines)).toEqual([3, 81 + 159])
  const found = { ...row, id: 'A', productName: '', tagPrice: '99', marketPrice: '', price: '' }
  const stock = [{ colorName: '红', sizeList: [{ ...sizes(0, 'S'), stock: 9 }] }]
  const [{ allsizeList }] = entryOf(found, stock, lines[0]).selectColorList as [
    BillLine['selectColorList'][0],
  ]
  expect(allsizeList).toMatchObject([{ num: 2 }])
})
