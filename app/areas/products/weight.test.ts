/*
 * Runs typed samples through `cleanWeight`; `a1..2.345` joins the digits after its first point.
 */
import { expect, test } from 'vitest'
import { cleanWeight } from './weight'

test.each([
  ['a1..2.345', '1.23'],
  ['.5', '0.5'],
  ['12', '12'],
  ['0.35kg', '0.35'],
])('%s is left as %s', (typed, left) => expect(cleanWeight(typed)).toBe(left))
