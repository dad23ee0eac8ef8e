/*
 * Checks two ways out of a post's specs: into cart lines, and into the sizes and prices for the
 * mall. Both start from the same two colours, in which a pack shares the name "S" with a single
 * size.
 */
import { describe, expect, test } from 'vitest'
import { cartLines, countedGoods, countKey } from './goodsCount'
import { discounted, sizesToList } from './mallPrices'
import type { Size, Specs } from './reads'

/**
 * The tag price comes first and `price` last, which is the one `countedGoods` takes as the
 * viewer's price.
 */
const size = (name: string, price: string, more: Partial<Size> = {}): Size => ({
  size: name,
  sizeType: 'single',
  sizeTotal: 1,
  skuId: name,
  stock: 3,
  skuStock: 3,
  jc: 0,
  priceList: [
    {
      name: '吊牌价',
      price: '199',
    },
    {
      name: '批发价',
      price,
    },
  ],
  ...more,
})
const pack = size('S', '99', { sizeType: 'pack', sizeTotal: 8 })
const specs = {
  id: '7',
  colorList: [
    { color: '红', list: [size('S', '90'), pack, size('L', '95')] },
    { color: '黑', list: [size('M', '91'), size('L', '96'), pack] },
  ],
} as Specs
test('the cart gets a line for each size that was counted, a pack apart from its namesake', () => {
  const goods = countedGoods(specs)
  const [red, black] = goods.colours
  // Black is counted before red, yet the lines follow the order of the colours; the single S with
  // 0 gets no line.
  const counts = {
    [countKey('黑', black!.sizes[0]!)]: 1,
    [countKey('红', red!.sizes[1]!)]: 2,
    [countKey('红', red!.sizes[0]!)]: 0,
  }
  expect(cartLines(goods, counts)).toEqual([
    { productId: '7', color: '红', size: 'S', sizeType: '2', num: 2 },
    { productId: '7', color: '黑', size: 'M', sizeType: '1', num: 1 },
  ])
})

describe('on the way to the mall', () => {
  test('only single sizes go, and only when each has a tag price', () => {
    expect(sizesToList(specs)).toEqual([
      { size: 'S', tagPrice: '199', price: '' },
      { size: 'L', tagPrice: '199', price: '' },
    ])
    const untold = size('M', '9', { priceList: [{ name: '批发价', price: '9' }] })
    expect(sizesToList({ colorList: [{ color: '红', list: [size('S', '90'), untold] }] })).toEqual(
      [],
    )
    // With packs filtered out no size is left, and the result is empty.
    expect(sizesToList({ colorList: [{ color: '红', list: [pack] }] })).toEqual([])
  })
  // The percent is cut to two decimals of a fraction and loses its point: "5" becomes "005". 85.5
  // gives 0.855, which as a floating-point number lies just below the half and so becomes 0.85. An
  // empty field counts as 0.
  test.each([
    ['199', '85', '169.15'],
    ['199', '85.5', '169.15'],
    ['199', '085', '169.15'],
    ['12345.6', '100', '12345.6'],
    ['199', '', '0'],
    ['199', '5', '9.95'],
  ])('%s at %s%% is %s', (tagPrice, percent, price) => {
    expect(discounted(tagPrice, percent)).toBe(price)
  })
})
