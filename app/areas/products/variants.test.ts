/*
 * Checks how `useVariants` picks and keeps a colour and a size, with sizes in stock as those that
 * can be taken. Small colours stand in for a product, and each row has a price of its own, so that
 * a price tells which row was picked. `variants` makes a choice and begins it; `shown` flattens it
 * to colour, chosen price and told price for comparing.
 */
import { expect, test } from 'vitest'
import type { SizeKind } from '@contract/rules/sizeKinds'
import { useVariants } from './variants'

const one = (size: string, price: number, stock = 5, sizeType: SizeKind = 'single') => ({
  size,
  sizeType,
  price,
  stock,
})
const white = { color: '白', sizes: [one('S', 10, 0)] }
const red = { color: '红', sizes: [one('S', 20), one('M', 21, 0), one('S', 80, 5, 'pack')] }
const black = { color: '黑', sizes: [one('S', 30, 0), one('M', 31), one('S', 90, 5, 'pack')] }
const blue = { color: '蓝', sizes: [one('L', 40), one('S', 41)] }
const variants = (colours: (typeof red)[], withSize = true) => {
  const choice = useVariants(
    () => colours,
    ({ stock }) => stock > 0,
  )
  choice.begin({ withSize })
  return choice
}
const shown = ({ color, size, told }: ReturnType<typeof variants>) => [
  color.value,
  size.value?.price,
  told.value?.price,
]

// Expected are colour, chosen price and told price. Black can be taken for its M, yet its first
// size S has no stock, so nothing is chosen while 30 is still told.
test.each([
  ['with the first that is in stock', [white, red], true, ['红', 20, 20]],
  ['without a size whose first is sold out', [black, red], true, ['黑', undefined, 30]],
  ['without a size where several are counted', [red], false, ['红', undefined, 20]],
  ['with nothing where all is sold out', [white], true, ['白', undefined, 10]],
  ['with nothing where nothing is', [], true, ['', undefined, undefined]],
])('a choice begins %s', (_, colours, withSize, expected) => {
  expect(shown(variants(colours, withSize))).toEqual(expected)
})

test('a size stays in every colour that has it to give, a pack apart from its namesake', () => {
  const choice = variants([red, black, blue])
  choice.color.value = '蓝'
  expect(shown(choice)).toEqual(['蓝', 41, 41])
  choice.color.value = '黑'
  // Black's single S has no stock and its pack is of another `sizeType`, so no size fits; the told
  // price falls back to the wanted red S at 20.
  expect(shown(choice)).toEqual(['黑', undefined, 20])
  choice.color.value = '红'
  expect(shown(choice)).toEqual(['红', 20, 20])
  // Wanting red's pack at 80 finds black's pack at 90, not its sold out single S at 30.
  choice.wanted.value = red.sizes[2]
  choice.color.value = '黑'
  expect(shown(choice)).toEqual(['黑', 90, 90])
})
