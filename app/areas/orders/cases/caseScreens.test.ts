import { expect, test } from 'vitest'
import { secondsLeftInCase } from '@contract/rules/afterSale'
import { buttonsOfCase, caseSteps } from './caseScreens'

const buttons = (...[place, role, isReturnGoods, state]: string[]) =>
  buttonsOfCase(place as 'list', role as 'buyer', { isReturnGoods: isReturnGoods!, state: state! })
    .map(({ text }) => text)
    .join(' ')

test.each([
  ['list', 'supplier', '1', '1', '整单转发 驳回 审核通过'],
  // Where goods come back the decision needs an address.
  ['list', 'supplier', '2', '1', '整单转发'],
  ['list', 'supplier', '2', '7', '整单转发 申请客服介入 确认收货并退款'],
  ['list', 'supplier', '2', '6', '整单转发 删除订单'],
  ['detail', 'supplier', '1', '1', '驳回申请 整单转发 同意退款'],
  ['detail', 'supplier', '2', '6', '驳回申请 整单转发 审核通过'],
  ['detail', 'buyer', '2', '3', '撤销售后申请 整单转发 确认提交'],
  ['detail', 'buyer', '1', '2', '整单转发 申请客服介入'],
  ['detail', 'distributor', '1', '1', '整单转发'],
])('%s of a %s, kind %s in state %s: %5$s', (...[place, role, kind, state, texts]) => {
  expect(buttons(place, role, kind, state)).toBe(texts)
})

test('a way ends where its case does', () => {
  const step = (...asked: Parameters<typeof caseSteps>) => {
    const { titles, reached } = caseSteps(...asked)
    return titles[reached]
  }
  expect(step('buyer', 'return')).toBe('提交申请')
  expect(step('buyer', 'return', 'posted')).toBe('商家退款')
  expect(step('supplier', 'return', 'posted')).toBe('供货商退款')
  expect(step('buyer', 'refund', 'refunded')).toBe('退款成功')
  expect(step('distributor', 'return', 'rejected')).toBe('驳回')
  expect(step('buyer', 'return', 'withdrawn')).toBeUndefined()
})

test('each deadline runs from its own step', () => {
  const day = 24 * 3600_000
  const times = { createTimestamp: 0, examineTimestamp: day, deliveryTimestamp: 2 * day }
  const left = (state: string) => secondsLeftInCase(state, times, 2 * day)
  expect(['1', '3', '7', '4', '5'].map(left)).toEqual([
    0,
    2 * 86400,
    10 * 86400,
    undefined,
    undefined,
  ])
})
