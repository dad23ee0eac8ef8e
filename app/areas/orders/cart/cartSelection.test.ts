import { expect, test } from 'vitest'
import {
  allSelected,
  groupsOf,
  selectItem,
  orderRows,
  refusalOf,
  select,
  selectedTotals,
  type CartItem,
} from './cartSelection'

const size = (skuId: string, num: number, price: string, skuStock = '9') => ({
  skuId,
  size: skuId,
  num,
  price,
  skuStock,
})
const item = (productId: string, ...list: ReturnType<typeof size>[]) => ({
  shopProId: productId,
  productId,
  color: '红',
  productName: '',
  productCode: '',
  mainImage: '',
  price: '',
  gone: false,
  total: 0,
  num: 0,
  list,
})
const seller = (sellerUserId: string, staffId: string, ...list: ReturnType<typeof item>[]) => ({
  sellerUserId,
  staffId,
  sellerUserName: '',
  sellerUserHead: '',
  grey: false,
  list,
})
const cart = () =>
  groupsOf([
    seller(
      'A',
      'staff',
      item('1', size('1S', 1, '19.5'), size('1M', 0, '99')),
      item('2', size('2S', 1, '10')),
    ),
    seller('B', '', item('3', size('3S', 3, '0.1'))),
  ])

test('a selection counts pieces and money, whichever way it was made', () => {
  const groups = cart()
  selectItem(groups[0]!, groups[0]!.list[0]!, true)
  expect([groups[0]!.selected, selectedTotals(groups)]).toEqual([false, { pieces: 1, cents: 1950 }])
  select([groups[0]!], true)
  expect([groups[0]!.selected, allSelected(groups), selectedTotals(groups)]).toEqual([
    true,
    false,
    { pieces: 2, cents: 2950 },
  ])
  select(groups, true)
  expect([allSelected(groups), selectedTotals(groups)]).toEqual([true, { pieces: 5, cents: 2980 }])
  expect(allSelected([])).toBe(false)
})

test('what is gone is selected only to be taken out, and keeps its seller from being whole', () => {
  const groups = cart()
  const [first, second] = groups[0]!.list as [CartItem, CartItem]
  second.gone = true
  selectItem(groups[0]!, first, true)
  expect(groups[0]!.selected).toBe(false)
  select(groups, true)
  expect([first.selected, second.selected, allSelected(groups)]).toEqual([true, false, true])
  select(groups, true, true)
  expect(second.selected).toBe(true)
})

test('a pack costs its pieces', () => {
  const groups = cart()
  groups[1]!.list[0]!.list[0]!.sizeTotal = 4
  select([groups[1]!], true)
  expect(selectedTotals(groups)).toEqual({ pieces: 3, cents: 120 })
})

test('an order names the selected sizes that have pieces', () => {
  const groups = cart()
  select([groups[0]!], true)
  expect(orderRows(groups).map(({ skuId, staffId }) => [skuId, staffId])).toEqual([
    ['1S', 'staff'],
    ['2S', 'staff'],
  ])
})

test.each([
  ['more than there are', size('S', 2, '1', '2'), 3, false, '该商品不支持负库存销售'],
  ['more, where the seller allows it', size('S', 2, '1', '2'), 3, true, ''],
  ['fewer, though still too many', size('S', 5, '1', '2'), 4, false, ''],
  ['no size chosen', undefined, 1, true, '请选择尺码'],
])('pieces: %s', (_, chosen, wanted, beyondStock, refusal) => {
  expect(refusalOf(chosen, wanted, beyondStock)).toBe(refusal)
})
