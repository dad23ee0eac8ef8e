/*
 * Checks that putAt moves products to their places in both directions, and that placeAt reads the
 * same places back.
 */
import { expect, test } from 'vitest'
import { placeAt, putAt } from './moves'

const order = [...'abcdefghij']

test.each([
  [true, { g: 3 }, 'abgcdefhij'],
  [false, { c: 3 }, 'abdefghcij'],
  [true, { a: 99 }, 'bcdefghija'],
  [false, { j: 99 }, 'jabcdefghi'],
  [true, { j: 1, a: 10, e: 2 }, 'jebcdfghia'],
  [true, {}, 'abcdefghij'],
])('ascending %s: %o', (ascending, places, result) => {
  // Descending, place 3 of 10 is position 7, where c lands.
  const moved = putAt({ order, ascending }, places)
  expect(moved.join('')).toBe(result)
  for (const [id, place] of Object.entries(places))
    if (place <= 10) expect(placeAt(moved.indexOf(id), 10, ascending)).toBe(place)
})
