import { expect, test } from 'vitest'
import { reachedAmounts } from './reached'

test.each([
  ['10', ['5', '6', '8', '10']],
  ['6.6', ['3', '4', '5', '6.6']],
  ['0.3', ['0', '0', '0', '0.3']],
])('of %s yuan', (reward, amounts) => expect(reachedAmounts(reward)).toEqual(amounts))
