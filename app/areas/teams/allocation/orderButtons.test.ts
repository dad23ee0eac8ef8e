import { expect, test } from 'vitest'
import { orderButtons } from './orderButtons'

const base = { publisherId: 'p', receiverId: 't', receivingId: 'a', logisticsCode: '' }
const demand = { ...base, type: '1' } as const
const supply = { ...base, type: '2' } as const

test.each([
  [{ ...demand, state: '1' }, 'p', '取消'],
  [{ ...demand, state: '2' }, 'p', '取消交易'],
  [{ ...demand, state: '2' }, 't', '取消交易 联系求货人 确认发货'],
  [{ ...demand, state: '2', logisticsCode: 'sf' }, 'p', '确认收货'],
  [{ ...demand, state: '2', logisticsCode: 'sf' }, 't', '联系求货人'],
  [{ ...demand, state: '3' }, 'p', '删除订单 再次发布'],
  [{ ...demand, state: '4' }, 'p', '再次发布'],
  [{ ...demand, state: '3' }, 't', '删除订单 联系求货人'],
  [{ ...supply, state: '1', receivingId: '' }, 'p', '取消 编辑'],
  [{ ...supply, state: '2', receivingId: '' }, 't', '取消交易 提交地址'],
  [{ ...supply, state: '2' }, 't', '取消交易 确认收货'],
  [{ ...supply, state: '2' }, 'p', '取消交易 确认发货'],
  [{ ...supply, state: '2', logisticsCode: 'sf' }, 'p', ''],
  [{ ...supply, state: '4' }, 'p', '删除订单 再次发布'],
] as const)('%j shows %s: %s', (order, who, texts) => {
  expect(
    orderButtons(order, [who])
      .map(({ text }) => text)
      .join(' '),
  ).toBe(texts)
})
