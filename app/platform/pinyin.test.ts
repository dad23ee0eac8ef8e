import { expect, test } from 'vitest'
import { byInitial } from './pinyin'

test('a directory runs from A to Z with the rest at its end', () => {
  const groups = byInitial(['周', '8号', 'bob', '白', '安'], (name) => name)
  expect(groups.map(({ letter }) => letter).join('')).toBe('ABZ#')
  expect(groups[1]!.list).toHaveLength(2)
})
