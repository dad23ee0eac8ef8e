import { expect, test } from 'vitest'
import { batchFault, templateFault } from './templateFault'

const typed = { coupAmount: '10', minCondition: '100', startTime: '2027-05-01 00:00:00' }
test.each([
  ['2', {}, ''],
  ['1', { minCondition: '' }, ''],
  ['2', { minCondition: '' }, '请添加满减金额'],
  ['1', { coupAmount: '', startTime: '' }, '请添加优惠券金额'],
  ['1', { startTime: '' }, '请添加活动日期'],
] as const)('a template of kind %s with %o: %s', (kind, changed, said) => {
  expect(templateFault(kind, { ...typed, ...changed })).toBe(said)
})

const row = { ...typed, num: '5', endTime: '2027-05-31 23:59:59' }
test.each([
  ['2', {}, ''],
  ['1', { minCondition: '' }, ''],
  ['2', { num: '0' }, '请补全发放数量'],
  ['2', { minCondition: '10' }, '优惠券金额不能大于满足条件的金额'],
  ['2', { minCondition: '10.01' }, ''],
] as const)('a batch of kind %s with %o: %s', (kind, changed, said) => {
  expect(batchFault(kind, [row, { ...row, ...changed }])).toBe(said)
})
