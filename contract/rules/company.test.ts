/*
 * Checks the forms and sums of a company: the first fault of a new staff form, the first fault
 * among store levels, and how staff pay is spread over the lines of an order.
 */
import { expect, test } from 'vitest'
import { levelsFault, staffEarnings, staffFault, type StaffForm } from './company'

/**
 * Faultless as it stands, so each case below shows the effect of its own change. Lacking fields
 * are reported first, ahead of the range and phone checks.
 */
const form: StaffForm = {
  staffName: '小雅',
  phone: '13900000011',
  password: '1',
  code: '',
  commissionType: '1',
  proportion: '5',
  rebate: '',
  department: '销售',
  dateEntry: '2027-01-01',
}
test.each<[Partial<StaffForm>, string]>([
  [{}, ''],
  [{ staffName: ' ', phone: '' }, '请先添加员工名称'],
  [{ proportion: '' }, '请先添加提成'],
  [{ proportion: '', rebate: '2' }, '请先添加提成的百分比'],
  [{ commissionType: '2' }, '请先添加每件的提成价'],
  [{ proportion: '100' }, ''],
  [{ proportion: '101' }, '比列输入异常'],
  [{ commissionType: '2', rebate: '2', proportion: '150' }, '比列输入异常'],
  [{ phone: '123', dateEntry: '' }, '请先添加入职时间'],
  [{ phone: '123' }, '手机号格式不正确'],
])('new staff with %o: "%s"', (change, fault) => {
  expect(staffFault({ ...form, ...change })).toBe(fault)
})

test('staff earn their part of the whole order, divided among its lines', () => {
  const rule = { pay: 'percent' as const, percent: '5', perPiece: 300 }
  // 5% of 999 is rounded once to 50 and then divided; three lines at 16.65 would each round to 17
  // and make 51.
  const lines = [333, 333, 333, 0].map((paid) => ({ paid, pieces: 2 }))
  // 49.95, where each line by itself would be 17.
  expect(staffEarnings(rule, lines)).toEqual([17, 16, 17, 0])
  expect(staffEarnings({ ...rule, pay: 'piece' }, lines)).toEqual([600, 600, 600, 600])
})

test.each<[[string, string][], string]>([
  [
    [
      ['', ''],
      ['老客户', '0'],
      ['批发', '10'],
    ],
    '',
  ],
  [
    [
      ['甲', '5'],
      ['乙', ''],
    ],
    '请输入二级店铺的折扣',
  ],
  [
    [
      ['', '5'],
      ['乙', ''],
    ],
    '请输入一级店铺的名称',
  ],
  [
    [
      ['甲', '5'],
      ['', ''],
      ['丙', '10.5'],
    ],
    '三级店铺的折扣有误',
  ],
])('levels %o: "%s"', (rows, fault) => {
  // An empty row is skipped but keeps its place, so the fault after it names 三级.
  expect(levelsFault(rows.map(([name, discount]) => ({ name, discount })))).toBe(fault)
})
