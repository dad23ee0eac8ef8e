import { expect, test } from 'vitest'
import { allocationLabel, factsOf, moveFor, type AllocationMove } from './allocation'

const base = { publisherId: 'p', receiverId: 't', receivingId: 'a', logisticsCode: '' }
const demand = { ...base, type: '1' } as const
const supply = { ...base, type: '2' } as const
const names = ['edit', 'repeat', 'assign', 'close', 'cancel'] as AllocationMove[]
const all = [...names, 'giveAddress', 'ship', 'receive', 'remove'] as AllocationMove[]

test.each([
  [{ ...demand, state: '1', receiverId: '' }, 'p', '待接单', 'edit assign close remove'],
  [{ ...demand, state: '1', receiverId: '' }, 'x', '待接单', ''],
  [{ ...demand, state: '2' }, 'p', '等待对方发货', 'cancel'],
  [{ ...demand, state: '2' }, 't', '待发货', 'cancel ship'],
  [{ ...demand, state: '2', logisticsCode: 'sf' }, 'p', '待收货', 'receive'],
  [{ ...demand, state: '2', logisticsCode: 'sf' }, 't', '等待对方收货', ''],
  [{ ...supply, state: '2', receivingId: '' }, 't', '等待对方发货', 'cancel giveAddress'],
  [{ ...supply, state: '2' }, 't', '等待对方发货', 'cancel giveAddress receive'],
  [{ ...supply, state: '2' }, 'p', '待发货', 'cancel ship'],
  [{ ...supply, state: '2', logisticsCode: 'sf' }, 't', '待收货', 'receive'],
  [{ ...supply, state: '2', logisticsCode: 'sf', receivingId: '' }, 't', '待收货', 'giveAddress'],
  [{ ...demand, state: '3' }, 'p', '已完成', 'repeat remove'],
  [{ ...demand, state: '4' }, 'p', '已取消', 'edit remove'],
  [{ ...demand, state: '4' }, 't', '已取消', 'remove'],
] as const)('%j for %s: %s, %s', (sent, who, label, open) => {
  const facts = factsOf(sent)
  expect(allocationLabel(facts, [who])).toBe(label)
  expect(all.filter((name) => moveFor(facts, [who], name)).join(' ')).toBe(open)
})
