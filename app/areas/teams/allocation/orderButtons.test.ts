/*
 * Checks which buttons an order shows, and in which sequence, for its publisher and its taker in
 * various states.
 */
import { expect, test } from 'vitest'
import { allocationButtons } from './orderButtons'

/**
 * 'p' publishes and 't' takes. The address id 'a' counts as an address given, so rows about a
 * missing address set it to ''.
 */
const base = { publisherId: 'p', receiverId: 't', receivingId: 'a', inTeam: true }
const demand = { ...base, type: 'demand' } as const
const supply = { ...base, type: 'supply' } as const

test.each([
  [{ ...demand, state: 'open' }, 'p', '取消'],
  [{ ...demand, state: 'taken' }, 'p', '取消交易'],
  [{ ...demand, state: 'taken' }, 't', '取消交易 联系求货人 确认发货'],
  [{ ...demand, state: 'shipped' }, 'p', '确认收货'],
  [{ ...demand, state: 'shipped' }, 't', '联系求货人'],
  [{ ...demand, state: 'done' }, 'p', '删除订单 再次发布'],
  [{ ...demand, state: 'cancelled' }, 'p', '再次发布'],
  [{ ...demand, state: 'done', inTeam: false }, 'p', '删除订单'],
  [{ ...demand, state: 'done' }, 't', '删除订单 联系求货人'],
  [{ ...supply, state: 'open', receivingId: '' }, 'p', '取消 编辑'],
  [{ ...supply, state: 'taken', receivingId: '' }, 't', '取消交易 提交地址'],
  [{ ...supply, state: 'taken' }, 't', '取消交易 确认收货'],
  [{ ...supply, state: 'taken' }, 'p', '取消交易 确认发货'],
  [{ ...supply, state: 'shipped' }, 'p', ''],
  [{ ...supply, state: 'cancelled' }, 'p', '删除订单 再次发布'],
] as const)('%j shows %s: %s', (order, who, texts) => {
  // Joining the texts with blanks tests their sequence too; '' means that no button is shown.
  expect(
    allocationButtons(order, [who])
      .map(({ text }) => text)
      .join(' '),
  ).toBe(texts)
})
