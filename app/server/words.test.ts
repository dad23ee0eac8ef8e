/*
 * Checks that a state code becomes its word whether it comes as text or as a number, and that a
 * missing one stays undefined.
 */
import { expect, test } from 'vitest'
import { inWords } from './words'

const states = { unpaid: '1', paid: '2' } as const

test.each([
  ['text', '2', 'paid'],
  ['a number', 2, 'paid'],
  ['nothing', undefined, undefined],
])('a code that comes as %s is read as its word', (_, state, word) => {
  const order: { id: string; state?: string | number } = { id: '7', state }
  expect(inWords(order, { state: states })).toEqual({ id: '7', state: word })
})
