import { expect, test } from 'vitest'
import { isInUse, withoutRow } from './ladders'

const rowsOf = (names: string) => names.split('|').map((name) => ({ name, discount: name && '5' }))

test.each([
  // A place before one that is in use stays, so that the codes behind it do.
  ['甲|乙|丙', 1, true, '甲||丙'],
  ['甲||丙', 1, true, '甲||丙'],
  ['甲|乙||', 3, false, '甲|乙|'],
  ['甲|乙||', 2, false, '甲|乙|'],
  ['||', 0, true, '||'],
  ['||', 1, false, '|'],
])('"%s" without row %i', (rows, place, used, left) => {
  expect(isInUse(rowsOf(rows), place)).toBe(used)
  expect(withoutRow(rowsOf(rows), place)).toEqual(rowsOf(left))
})
