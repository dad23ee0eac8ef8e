/*
 * Plays the steps of a product editor on a plain draft and checks that stock rows, grids and
 * prices still agree. Changed colours or sizes go through the follow functions, which keep the
 * counts of what is still chosen; opening the grids and reading rows back from them must then give
 * the same counts. The album and mall editors share most cases, but differ in when a new colour
 * gets its rows.
 */
import { describe, expect, test } from 'vitest'
import {
  followColours,
  followMallPrices,
  followPostPrices,
  followSizes,
  singleSize,
  type DraftStock,
  type SizeEntry,
} from './draft'
import { fillColour, gridTotals, isGridFilled, openStockGrids, stockRowsOf } from './stockGrid'

const pack = (size: string, totle: number): SizeEntry => ({ size, totle, type: 2 })
const empty: DraftStock = {
  colorList: [],
  sizeList: [],
  sizeListlm: [],
  eassyShopkucun: [],
  zuheKuCUn1: [],
  zuheKuCUn2: [],
}

/** A draft as an editor leaves it after each step. */
function edited(editor: 'album' | 'mall', ...steps: Partial<DraftStock>[]): DraftStock {
  // Each step is laid over the draft before the follow functions run, since they read the new
  // lists from it. Only the lists named in the step set them off.
  return steps.reduce<DraftStock>((draft, step) => {
    let next = { ...draft, ...step }
    if (step.colorList) next = { ...next, ...followColours(next, editor) }
    if (step.sizeList || step.sizeListlm) next = { ...next, ...followSizes(next) }
    return next
  }, empty)
}

/** The stock screen opened, every cell given a count of its own, saved. */
function counted(draft: DraftStock): DraftStock {
  // The number runs on through both grids, row by row, so no two cells share a count and a
  // mixed-up cell shows. Here S gets 1 for 红 and 2 for 黑, M gets 3 and 4.
  let next = 0
  const [zuheKuCUn1, zuheKuCUn2] = openStockGrids(draft).map((grid) =>
    grid.map((row) => ({ ...row, list: row.list.map((cell) => ({ ...cell, num: `${++next}` })) })),
  )
  return {
    ...draft,
    zuheKuCUn1: zuheKuCUn1!,
    zuheKuCUn2: zuheKuCUn2!,
    eassyShopkucun: stockRowsOf(zuheKuCUn1!, zuheKuCUn2!, draft.eassyShopkucun),
  }
}

const stockOf = (draft: DraftStock) =>
  draft.eassyShopkucun.map(
    (r) => `${r.color} ${r.size}${r.sizeType === 2 ? `×${r.sizeTotal}` : ''} ${r.skuStock}`,
  )

describe.each(['album', 'mall'] as const)('stock of a product in the %s editor', (editor) => {
  // Colours come before sizes, so the first step makes no rows in either editor; followSizes then
  // adds one for each colour and size.
  const chosen = edited(
    editor,
    { colorList: ['红', '黑'] },
    { sizeList: ['S', 'M'].map(singleSize) },
  )
  const saved = counted(chosen)
  const then = (step: Partial<DraftStock>) => {
    let next = { ...saved, ...step }
    if (step.colorList) next = { ...next, ...followColours(next, editor) }
    if (step.sizeList || step.sizeListlm) next = { ...next, ...followSizes(next) }
    return next
  }

  test('starts with 0 for every colour and size', () => {
    expect(stockOf(chosen).sort()).toEqual(['红 M 0', '红 S 0', '黑 M 0', '黑 S 0'])
  })

  test.each<[string, Partial<DraftStock>, string[]]>([
    [
      'a colour more',
      { colorList: ['白', '红', '黑'] },
      ['白 M 0', '白 S 0', '红 M 3', '红 S 1', '黑 M 4', '黑 S 2'],
    ],
    ['a colour less', { colorList: ['黑'] }, ['黑 M 4', '黑 S 2']],
    ['other order', { colorList: ['黑', '红'] }, ['红 M 3', '红 S 1', '黑 M 4', '黑 S 2']],
    [
      'a size more',
      { sizeList: ['S', 'M', 'L'].map(singleSize) },
      ['红 L 0', '红 M 3', '红 S 1', '黑 L 0', '黑 M 4', '黑 S 2'],
    ],
    ['a size less', { sizeList: [singleSize('M')] }, ['红 M 3', '黑 M 4']],
    [
      'a pack named like a size',
      { sizeListlm: [pack('S', 6)] },
      ['红 M 3', '红 S 1', '红 S×6 0', '黑 M 4', '黑 S 2', '黑 S×6 0'],
    ],
  ])('%s keeps the other counts', (_, step, rows) => {
    const next = then(step)
    // Sorted, because the follow functions put kept rows ahead of new ones and the two editors
    // order them differently.
    expect(stockOf(next).sort()).toEqual(rows)
    const [singles, packs] = openStockGrids(next)
    // Opening the grids and saving them untouched must change nothing, even for a size that joined
    // after the last save.
    expect(stockOf({ ...next, eassyShopkucun: stockRowsOf(singles, packs) }).sort()).toEqual(rows)
  })
})

// In the album editor a new colour takes its sizes from the saved grids. These are still empty
// here, so 黑 adds no row, while a mall product would get one at once.
test('a post gets no rows for a colour added before its stock grid was saved', () => {
  const draft = edited(
    'album',
    { colorList: ['红'] },
    { sizeList: [singleSize('S')] },
    { colorList: ['红', '黑'] },
  )
  expect(stockOf(draft)).toEqual(['红 S 0'])
})

test('the stock grid', () => {
  const draft = {
    ...empty,
    colorList: ['红', '黑'],
    sizeList: ['S', 'M'].map(singleSize),
    sizeListlm: [pack('S', 6)],
  }
  const [singles, packs] = openStockGrids(draft)
  expect(isGridFilled(singles)).toBe(false)
  const filled = fillColour(fillColour(singles, '红', '5'), '黑', '2')
  expect(isGridFilled(filled)).toBe(true)
  // Rows are sizes and columns are colours: 5 + 2 for each size, 5 + 5 for 红 and 2 + 2 for 黑.
  expect(gridTotals(filled, draft.colorList)).toEqual({ rows: [7, 7], columns: [10, 4], all: 14 })
  // A cell never typed in comes back as '' and not as '0', so an unset count stays apart from a
  // count of none.
  expect(stockRowsOf([], fillColour(packs, '黑', '1'))).toEqual([
    { color: '红', size: 'S', skuStock: '', sizeType: 2, sizeTotal: 6 },
    { color: '黑', size: 'S', skuStock: '1', sizeType: 2, sizeTotal: 6 },
  ])
})

test('counts loaded with a product stay known through the grid', () => {
  const row = { color: '红', size: 'S', skuStock: '5', sizeType: 1, sizeTotal: 1 } as const
  const draft = {
    ...empty,
    colorList: ['红'],
    sizeList: [singleSize('S')],
    eassyShopkucun: [{ ...row, loadedStock: '5' }],
  }
  const [singles, packs] = openStockGrids(draft)
  // The old rows are handed in as the third argument because grid cells carry only a colour and a
  // count, with no place for loadedStock.
  expect(stockRowsOf(fillColour(singles, '红', '7'), packs, draft.eassyShopkucun)).toEqual([
    { ...row, skuStock: '7', loadedStock: '5' },
  ])
})

test('price rows follow the sizes and keep what was typed', () => {
  const typed = followPostPrices([], [singleSize('S'), pack('S', 6)]).map((row) => ({
    ...row,
    marketPrice: `${row.total}00`,
  }))
  // Rows are matched by size and type together. The pack keeps its 600, the single S goes, and M
  // joins at the end with '0'.
  expect(
    followPostPrices(typed, [singleSize('M'), pack('S', 6)]).map((r) => [
      r.size,
      r.type,
      r.total,
      r.marketPrice,
    ]),
  ).toEqual([
    ['S', 2, 6, '600'],
    ['M', 1, 1, '0'],
  ])
  const mall = [
    { size: 'S', list: ['199', '159', '0'] },
    { size: 'M', list: ['209', '0', '0'] },
  ]
  expect(followMallPrices(mall, ['M', 'L'].map(singleSize))).toEqual([
    mall[1],
    { size: 'L', list: [] },
  ])
})
