/*
 * Checks under which letter a directory lists a name, and that its groups come in order, with "#"
 * last.
 */
import { expect, test } from 'vitest'
import { byInitial, initialOf } from './pinyin'

// Leading blanks don't count, and an emoji, a digit or an empty name falls under "#".
test.each([
  ['安娜', 'A'],
  ['白雪', 'B'],
  ['陈默', 'C'],
  ['丁一', 'D'],
  ['鄂尔多斯', 'E'],
  ['冯', 'F'],
  ['高', 'G'],
  ['黄', 'H'],
  ['金', 'J'],
  ['孔', 'K'],
  ['林小满', 'L'],
  ['马', 'M'],
  ['倪', 'N'],
  ['欧阳', 'O'],
  ['潘', 'P'],
  ['钱', 'Q'],
  ['任', 'R'],
  ['孙', 'S'],
  ['唐', 'T'],
  ['王', 'W'],
  ['徐', 'X'],
  ['杨', 'Y'],
  ['周', 'Z'],
  [' velvora', 'V'],
  ['8号仓', '#'],
  ['😀店', '#'],
  ['', '#'],
])('%s stands under %s', (name, letter) => expect(initialOf(name)).toBe(letter))

test('a directory runs from A to Z with the rest at its end', () => {
  const groups = byInitial(['周', '8号', 'bob', '白', '安'], (name) => name)
  expect(groups.map(({ letter }) => letter).join('')).toBe('ABZ#')
  // Latin "bob" and Chinese "白" share the group of B.
  expect(groups[1]!.list).toHaveLength(2)
})
