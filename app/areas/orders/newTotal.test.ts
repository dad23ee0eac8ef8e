/*
 * Checks newTotal on an order of 293.88 including 6 freight: 28000 + 600 = 28600, 29388 - 600 + 0
 * = 28788, unreadable input gives 0.
 */
import { expect, test } from 'vitest'
import { newTotal } from './newTotal'

test.each([
  [{ goodsPrice: '280', freight: '' }, 28600],
  [{ goodsPrice: '', freight: '0' }, 28788],
  [{ goodsPrice: '250.5', freight: '0' }, 25050],
  [{ goodsPrice: '', freight: '' }, 29388],
  [{ goodsPrice: '28o', freight: '' }, 0],
])('a new price of %j', (typed, total) => {
  expect(newTotal({ orderPrice: '293.88', freight: '6' }, typed)).toBe(total)
})
