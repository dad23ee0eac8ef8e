/*
 * Checks that raises and totals come out in whole yuan, rounded down.
 */
import { expect, test } from 'vitest'
import { markUp, typedMarkUp, type MarkUpStep } from './markUp'

// For 12345.60 and 3 tenths the raise is 3703.68, cut to 3703; 12345 + 3703.68 is cut to 16048.
test.each<[string, MarkUpStep, number, number]>([
  ['99.5', 1, 9, 108],
  ['50', 2, 10, 60],
  ['12345.60', 3, 3703, 16048],
  ['0', 3, 0, 0],
  ['99.5', 0, 0, 99],
])('%s with %i tenths on top: %i, together %i', (price, step, raise, total) => {
  expect(markUp(price, step)).toEqual({ raise, total })
})

test('a typed amount counts in whole yuan; an emptied field is none', () => {
  expect(typedMarkUp('50', '7.9')).toEqual({ raise: 7, total: 57 })
  expect(typedMarkUp('50', '')).toEqual({ raise: 0, total: 0 })
})
