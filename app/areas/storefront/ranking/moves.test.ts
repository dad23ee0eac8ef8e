import { expect, test } from 'vitest'
import { moveAll, moveTo, placeAt } from './moves'

const order = [...'abcdefghij']

test.each([
  [true, 'g', 3, 'abgcdefhij'],
  [false, 'c', 3, 'abdefghcij'],
  [true, 'a', 99, 'bcdefghija'],
  [false, 'a', 99, 'abcdefghij'],
])('ascending %s: %s lands on %i', (ascending, id, place, result) => {
  const moved = moveTo({ order, ascending }, id, place)
  expect(moved.join('')).toBe(result)
  if (place <= 10) expect(placeAt(moved.indexOf(id), 10, ascending)).toBe(place)
})

test('all typed places are taken, each once', () => {
  const typed = { j: 1, a: 10, e: 2 }
  expect(moveAll({ order, ascending: true }, typed).join('')).toBe('jebcdfghia')
  expect(moveAll({ order, ascending: true }, {})).toEqual(order)
})
