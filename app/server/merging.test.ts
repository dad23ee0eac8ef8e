import { expect, test } from 'vitest'
import { changesOf, merged } from './merging'

const line = (id: string, ...sizes: [name: string, num: number][]) => ({
  id,
  price: '50',
  sizes: sizes.map(([name, num]) => ({ id: name, num })),
})
const bill = (remark: string, ...lines: ReturnType<typeof line>[]) => ({ remark, lines })
const before = bill('', line('A', ['S', 2], ['M', 0]), line('B', ['S', 1]))

test.each([
  [
    'goods that both have added',
    bill('', ...before.lines, line('C', ['S', 3])),
    bill('', ...before.lines, line('D', ['S', 4])),
    bill('', ...before.lines, line('D', ['S', 4]), line('C', ['S', 3])),
  ],
  [
    'sizes of the same colour',
    bill('', line('A', ['S', 2], ['M', 5]), line('B', ['S', 1])),
    bill('急', line('A', ['S', 7], ['M', 0]), line('B', ['S', 1])),
    bill('急', line('A', ['S', 7], ['M', 5]), line('B', ['S', 1])),
  ],
  [
    'the same thing changed by both, and a product taken off',
    bill('我的', line('A', ['S', 2], ['M', 0])),
    bill('他的', line('A', ['S', 3], ['M', 0]), line('B', ['S', 1])),
    bill('我的', line('A', ['S', 3], ['M', 0])),
  ],
  [
    'the same new product, each with another size',
    bill('', ...before.lines, line('C', ['S', 3], ['M', 0])),
    bill('', ...before.lines, line('C', ['S', 0], ['M', 4])),
    bill('', ...before.lines, line('C', ['S', 3], ['M', 4])),
  ],
])('what others have saved joins what is typed: %s', (_, mine, theirs, both) => {
  expect(merged(before, mine, theirs, ({ id }) => id)).toEqual(both)
})

test('records of different names are never mixed', () => {
  const buyers = [
    { id: '1', name: '阿芳', level: '' },
    { id: '2', name: '老陈', level: '' },
    { id: '3', name: '孙佳', level: '批发' },
  ] as const
  expect(merged<(typeof buyers)[number]>(...buyers, ({ id }) => id)).toEqual(buyers[1])
})

test('changes are told in words, pictures without their addresses', () => {
  const facts = { 备注: '', 图片: '/media/a.jpg', 运费: '8' }
  expect(
    changesOf(facts, { 备注: '急', 图片: '/media/b.jpg', 运费: '8', 'A 红 S': '2件' }),
  ).toEqual(['备注：无 → 急', '图片已更换', 'A 红 S：无 → 2件'])
})

test('an emptied field was typed, where one that nobody has typed is null', () => {
  const [nothing, emptied] = [{ freight: null }, { freight: '' }] as { freight: string | null }[]
  expect(merged(nothing!, emptied!, nothing!)).toEqual(emptied)
  expect(merged(nothing!, nothing!, { freight: '12' })).toEqual({ freight: '12' })
})
