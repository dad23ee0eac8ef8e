/*
 * Checks how ticks in a cart turn into totals, order rows and refusals. Prices go in as text and
 * sums come out in whole cents. Ticking changes the groups in place, so each test that needs a
 * cart builds its own.
 */
import { expect, test } from 'vitest'
import {
  allSelected,
  groupsOf,
  orderRows,
  refusalOf,
  select,
  selectedItems,
  selectedTotals,
  type CartGroup,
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
/**
 * With everything ticked, 19.5 + 10 + 3 × 0.1 makes 2980 cents for 5 pieces; 1M has no pieces, so
 * its price of 99 adds nothing.
 */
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
  const [first] = groups as [CartGroup]
  const marks = () => [allSelected([first]), allSelected(groups), selectedTotals(groups)]
  first.list[0]!.ticked = true
  expect(marks()).toEqual([false, false, { pieces: 1, cents: 1950 }])
  select([first], true)
  expect(marks()).toEqual([true, false, { pieces: 2, cents: 2950 }])
  select(groups, true)
  expect([allSelected(groups), selectedTotals(groups)]).toEqual([true, { pieces: 5, cents: 2980 }])
  // Nothing to select doesn't count as all selected, unlike `every` on an empty array.
  expect(allSelected([])).toBe(false)
})

test('what goes while it is ticked isn’t ordered; it counts where it is taken out', () => {
  const before = cart()
  select(before, true)
  const read = cart()
  read[0]!.list[1]!.gone = true
  // The cart read anew has no ticks; they are carried over from the one before, even to the item
  // that is now gone.
  const groups = groupsOf(read, before)
  const chosen = (toRemove: boolean) => selectedItems(groups, toRemove).map((one) => one.productId)
  expect([chosen(false), chosen(true)]).toEqual([
    ['1', '3'],
    ['1', '2', '3'],
  ])
  expect(orderRows(groups).map(({ skuId }) => skuId)).toEqual(['1S', '3S'])
  expect(allSelected([groups[0]!])).toBe(true)
  // Ticking all again passes over the item that is gone: everything that can be ordered is
  // selected, but not everything that can be removed.
  select(groups, false)
  select(groups, true)
  expect([allSelected(groups), allSelected(groups, true)]).toEqual([true, false])
})

test('a pack costs its pieces', () => {
  const groups = cart()
  // Three packs of 4 pieces at 0.1 cost 120 cents, yet count as 3.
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

// The stock is 2. Going from 2 to 3 needs the seller's leave; going from 5 to 4 doesn't, as it is
// a step down. A missing size is refused even with that leave.
test.each([
  ['more than there are', size('S', 2, '1', '2'), 3, false, '该商品不支持负库存销售'],
  ['more, where the seller allows it', size('S', 2, '1', '2'), 3, true, ''],
  ['fewer, though still too many', size('S', 5, '1', '2'), 4, false, ''],
  ['no size chosen', undefined, 1, true, '请选择尺码'],
])('pieces: %s', (_, chosen, wanted, beyondStock, refusal) => {
  expect(refusalOf(chosen, wanted, beyondStock)).toBe(refusal)
})
