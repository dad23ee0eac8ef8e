import { describe, expect, test } from 'vitest'
import { mallSteps, type MallStep } from '@contract/rules/mallOrder'
import { buttonsOf, mayStep, orderButtons, type OrderScreen } from './orderScreens'

const texts = (screen: OrderScreen, status: string, paymentMethod = '', kind = '1') =>
  buttonsOf(screen, { status, paymentMethod, kind }).map(({ text }) => text)

test.each<[OrderScreen, string, string[]]>([
  ['buyerList', '1', ['整单转发', '取消订单', '去支付']],
  ['buyerList', '2', ['整单转发', '修改地址', '查看订单']],
  ['buyerList', '3', ['整单转发', '查看物流', '查看订单']],
  ['buyerList', '5', ['删除订单', '整单转发']],
  ['buyerList', '6', ['删除订单', '整单转发']],
  ['buyerDetail', '1', ['联系卖家', '整单转发', '去支付']],
  ['buyerDetail', '2', ['联系卖家', '整单转发', '修改地址']],
  ['buyerDetail', '3', ['联系卖家', '整单转发', '确认收货']],
  ['buyerDetail', '5', ['联系卖家', '整单转发']],
  ['buyerDetail', '7', ['删除订单', '联系卖家', '整单转发']],
  ['sellerList', '1', ['整单转发', '关闭订单', '整单改价']],
  ['sellerList', '2', ['整单转发', '关闭订单', '查看订单']],
  ['sellerList', '3', ['整单转发', '查看订单']],
  ['sellerList', '6', ['整单转发', '删除订单', '查看订单']],
  ['sellerDetail', '1', ['联系买家', '整单改价', '整单转发']],
  ['sellerDetail', '2', ['关闭订单', '整单转发', '确认发货']],
  ['sellerDetail', '3', ['整单转发', '查看物流']],
  ['sellerDetail', '5', ['删除订单', '整单转发', '查看物流']],
  ['sellerDetail', '6', ['整单转发']],
  ['sellerDetail', '7', ['删除订单', '整单转发']],
])('%s in state %s offers %j', (screen, status, expected) => {
  expect(texts(screen, status)).toEqual(expected)
})

test('an offline order is collected by its seller, a distribution order keeps its address', () => {
  expect(texts('sellerList', '1', '5')).toEqual(['整单转发', '关闭订单', '整单改价', '已线下收款'])
  expect(texts('sellerList', '5', '5')).toContain('已线下收款')
  expect(texts('sellerList', '5', '1')).not.toContain('已线下收款')
  expect(texts('buyerList', '2', '1', '2')).toContain('修改地址')
  expect(texts('buyerDetail', '2', '1', '2')).not.toContain('修改地址')
})

describe('steps', () => {
  test.each<[MallStep, Parameters<typeof mayStep>[1], string, string, boolean]>([
    ['pay', 'buyer', '1', '', true],
    ['pay', 'buyer', '1', '5', false],
    ['pay', 'seller', '1', '', false],
    ['pay', 'buyer', '2', '1', false],
    ['cancel', 'buyer', '2', '1', false],
    ['close', 'seller', '2', '1', true],
    ['close', 'seller', '3', '1', false],
    ['askAddress', 'buyer', '2', '1', true],
    ['ship', 'seller', '1', '', false],
    ['receive', 'buyer', '2', '1', false],
    ['hide', 'seller', '3', '1', false],
  ])('%s by %s in state %s, method "%s": %s', (step, by, status, paymentMethod, may) => {
    expect(mayStep(step, by, { status, paymentMethod })).toBe(may)
  })

  test('a screen offers no step where it is never legal', () => {
    for (const rows of Object.values(orderButtons))
      for (const { step, states } of rows)
        if (step) expect(mallSteps[step].from).toEqual(expect.arrayContaining([...(states ?? [])]))
  })
})
