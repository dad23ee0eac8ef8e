import { expect, test } from 'vitest'
import { boxesToSend, newBox, raffleFault } from './raffle'

const row = { ...newBox(), num: '2', minCondition: '100', coupAmount: '10' }
const form = { conditionList: [row], unconditionalList: [newBox()], emptyBox: '4' }

test.each([
  [{}, ''],
  [{ emptyBox: '3' }, '盲盒数需要为6'],
  [{ emptyBox: '5' }, '盲盒数需要为6'],
  [{ conditionList: [], emptyBox: '6' }, ''],
  [{ unconditionalList: [{ ...newBox(), coupAmount: '-1' }] }, '输入的值不能为负数'],
])('%o: %s', (changed, said) => {
  expect(raffleFault({ ...form, ...changed })).toBe(said)
})

test('rows without a count stay here', () => {
  expect(boxesToSend(form).map(({ type, num }) => [type, num])).toEqual([
    ['2', '2'],
    ['3', '4'],
  ])
})
