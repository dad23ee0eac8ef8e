import { expect, test } from 'vitest'
import { allocationLabel, allocationStateOf, moveFor, type AllocationMove } from './allocation'

const base = { publisherId: 'p', takerId: 't', addressed: true }
const demand = { ...base, kind: 'demand' } as const
const supply = { ...base, kind: 'supply' } as const
const names = ['edit', 'repeat', 'assign', 'close', 'cancel'] as AllocationMove[]
const all = [...names, 'giveAddress', 'ship', 'receive', 'remove'] as AllocationMove[]

test.each([
  [{ ...demand, state: 'open', takerId: '' }, 'p', '待接单', 'edit assign close remove'],
  [{ ...demand, state: 'open', takerId: '' }, 'x', '待接单', ''],
  [{ ...demand, state: 'taken' }, 'p', '等待对方发货', 'cancel'],
  [{ ...demand, state: 'taken' }, 't', '待发货', 'cancel ship'],
  [{ ...demand, state: 'shipped' }, 'p', '待收货', 'receive'],
  [{ ...demand, state: 'shipped' }, 't', '等待对方收货', ''],
  [{ ...supply, state: 'taken', addressed: false }, 't', '等待对方发货', 'cancel giveAddress'],
  [{ ...supply, state: 'taken' }, 't', '等待对方发货', 'cancel giveAddress receive'],
  [{ ...supply, state: 'taken' }, 'p', '待发货', 'cancel ship'],
  [{ ...supply, state: 'shipped' }, 't', '待收货', 'receive'],
  [{ ...supply, state: 'shipped', addressed: false }, 't', '待收货', 'giveAddress'],
  [{ ...demand, state: 'done' }, 'p', '已完成', 'repeat remove'],
  [{ ...demand, state: 'cancelled' }, 'p', '已取消', 'edit remove'],
  [{ ...demand, state: 'cancelled' }, 't', '已取消', 'remove'],
] as const)('%j for %s: %s, %s', (facts, who, label, open) => {
  expect(allocationLabel(facts, [who])).toBe(label)
  expect(all.filter((name) => moveFor(facts, [who], name)).join(' ')).toBe(open)
})

test.each([
  ['1', '', 'open'],
  ['2', '', 'taken'],
  ['2', 'sf', 'shipped'],
  ['3', 'sf', 'done'],
  ['4', '', 'cancelled'],
] as const)('a record with state %s and courier "%s" is %s', (state, logisticsCode, word) => {
  expect(allocationStateOf({ state, logisticsCode })).toBe(word)
})
