/*
 * Tests that prices and stock live in cells apart from the lists of sizes and colours. Each test
 * starts from the draft built in `beforeEach`, changes it through the functions of `./draft` or by
 * setting its lists, and compares the rows worked out from it as short strings.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  changeSize,
  renameColour,
  emptyDraft,
  hasNeededPrices,
  priceRows,
  setCount,
  setPrice,
  setPriceForAll,
  stockRows,
  type PriceKind,
  type ProductDraft,
  type SizeEntry,
} from './draft'

const s: SizeEntry = { size: 'S', totle: 1, type: 1 }
const m: SizeEntry = { size: 'M', totle: 1, type: 1 }
/** A pack may be named like a single size. */
const pack: SizeEntry = { size: 'S', totle: 6, type: 2 }

/** As an album's editor has it: seven prices, packs too. */
let post: ProductDraft
const kinds: PriceKind[] = [
  'tag',
  'discounted',
  'agent',
  'wholesale',
  'packing',
  'dropShipping',
  'custom',
]
// The order counts: `setPriceForAll` with a real amount clears that kind's own prices, so those of
// the pack and of M have to be set after it.
beforeEach(() => {
  const columns = kinds.map((kind) => ({ kind, label: kind, needed: kind === 'tag' }))
  post = { ...emptyDraft(columns, true), colours: ['红', '黑'], sizes: [s, m, pack] }
  setPriceForAll(post, 'tag', '120')
  setPriceForAll(post, 'wholesale', '99')
  setPrice(post, pack, 'wholesale', '88')
  setPrice(post, m, 'wholesale', '')
  setCount(post.stock, s, '红', '5')
  setCount(post.stock, pack, '红', '2')
})

/**
 * An absent price becomes '', hence the space at the end of each row, where `agent` was never set.
 */
const prices = () =>
  priceRows(post).map(({ size, totle, prices: { tag, wholesale, agent } }) =>
    [`${size}×${totle}`, tag, wholesale, agent].join(' '),
  )
const stock = () =>
  stockRows(post).map(({ color, size, totle, count }) => `${color} ${size}×${totle} ${count}`)

test('what was typed for all is the price of each size without one of its own', () => {
  // M shows no wholesale price: its own '' counts as a price and hides the 99 for all.
  expect(prices()).toEqual(['S×1 120 99 ', 'M×1 120  ', 'S×6 120 88 '])
  // On the way to 0.5.
  setPriceForAll(post, 'wholesale', '0')
  // A 0 reaches S alone, which has no wholesale price of its own; the '' of M and the 88 of the
  // pack survive it.
  expect(prices()).toEqual(['S×1 120 0 ', 'M×1 120  ', 'S×6 120 88 '])
  setPriceForAll(post, 'wholesale', '90')
  expect(prices()).toEqual(['S×1 120 90 ', 'M×1 120 90 ', 'S×6 120 90 '])
  expect(hasNeededPrices(post)).toBe(true)
  // One size at 0 is enough to fail, though the tag price for all is still 120.
  setPrice(post, m, 'tag', '0')
  expect(hasNeededPrices(post)).toBe(false)
})

test('a size or colour that is put on again has its prices and stock back', () => {
  const before = [prices(), stock()]
  expect(before[1]).toEqual([
    '红 S×1 5',
    '红 M×1 0',
    '红 S×6 2',
    '黑 S×1 0',
    '黑 M×1 0',
    '黑 S×6 0',
  ])
  // The lists alone change here; the cells of S, the pack and 红 stay in the draft unseen.
  Object.assign(post, { colours: ['黑'], sizes: [m] })
  expect(stock()).toEqual(['黑 M×1 0'])
  Object.assign(post, { colours: ['红', '黑'], sizes: [s, m, pack] })
  expect([prices(), stock()]).toEqual(before)
})

test('a size with another name keeps its place, prices and stock', () => {
  post.sizes = [s, pack]
  changeSize(post, pack, { size: 'M', totle: 8, type: 2 })
  // M was taken off; who bears its name now isn't it.
  changeSize(post, s, { ...m })
  // The first M had an emptied wholesale price. Had its cell outlived the renaming, the new M×1
  // would show '' instead of the 99 for all.
  expect(prices()).toEqual(['M×1 120 99 ', 'M×8 120 88 '])
  expect(stock()).toEqual(['红 M×1 5', '红 M×8 2', '黑 M×1 0', '黑 M×8 0'])
})

test('a colour with another name keeps its place and stock', () => {
  post.colours = ['红', '黑']
  post.sizes = [s]
  renameColour(post, '红', '酒红')
  expect(stock()).toEqual(['酒红 S×1 5', '黑 S×1 0'])
  renameColour(post, '黑', '红')
  // The 5 went with 酒红, and 黑 had no cell to bring along, so the new 红 falls back to 0.
  expect(stock()).toEqual(['酒红 S×1 5', '红 S×1 0'])
})
