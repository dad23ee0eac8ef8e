/*
 * Pins down what the order screens offer and say: the buttons for a screen and state, the steps
 * open to buyer and seller, the urgency order and the text for late payment. The button tests
 * compare texts through one helper, so both the choice and the left-to-right order count. One test
 * instead checks the button table against the step rules.
 */
import { describe, expect, test } from 'vitest'
import {
  mallSteps,
  type MallState,
  type MallStep,
  type OrderKind,
  type OrderRole,
  type PaymentMethod,
} from '@contract/rules/mallOrder'
import {
  buttonsOf,
  byDuty,
  lateText,
  mayStep,
  orderButtons,
  type OrderScreen,
} from './orderScreens'

/**
 * Without a payment method an order counts as not offline, so rows marked `offline: true` stay
 * hidden unless a test passes 'parties'.
 */
const texts = (
  screen: OrderScreen,
  state: MallState,
  paymentMethod?: PaymentMethod,
  kind: OrderKind = 'own',
) => buttonsOf(screen, { state, paymentMethod, kind }).map(({ text }) => text)

test('what is to be answered or sent stands before what was paid back', () => {
  // Starts in the wrong order on purpose: byDuty ranks them 3, 2 and 1, so sorting has to turn
  // them round.
  const states = ['refunded', 'none', 'open'] as const
  const sorted = states.map((state) => ({ state })).toSorted(byDuty)
  expect(sorted.map(({ state }) => state)).toEqual(['open', 'none', 'refunded'])
})

test.each<[OrderScreen, MallState, string[]]>([
  ['buyerList', 'unpaid', ['整单转发', '取消订单', '去支付']],
  ['buyerList', 'paid', ['整单转发', '修改地址', '查看订单']],
  ['buyerList', 'shipped', ['整单转发', '查看物流', '查看订单']],
  ['buyerList', 'done', ['删除订单', '整单转发']],
  ['buyerList', 'cancelled', ['删除订单', '整单转发']],
  ['buyerDetail', 'unpaid', ['联系卖家', '整单转发', '去支付']],
  ['buyerDetail', 'paid', ['联系卖家', '整单转发', '修改地址']],
  ['buyerDetail', 'shipped', ['联系卖家', '整单转发', '确认收货']],
  ['buyerDetail', 'done', ['联系卖家', '整单转发']],
  ['buyerDetail', 'closed', ['删除订单', '联系卖家', '整单转发']],
  ['sellerList', 'unpaid', ['整单转发', '关闭订单', '整单改价']],
  ['sellerList', 'paid', ['整单转发', '关闭订单', '查看订单']],
  ['sellerList', 'shipped', ['整单转发', '查看订单']],
  ['sellerList', 'cancelled', ['整单转发', '删除订单', '查看订单']],
  ['sellerDetail', 'unpaid', ['联系买家', '整单改价', '整单转发']],
  ['sellerDetail', 'paid', ['关闭订单', '整单转发', '确认发货']],
  ['sellerDetail', 'shipped', ['整单转发', '查看物流']],
  ['sellerDetail', 'done', ['删除订单', '整单转发', '查看物流']],
  ['sellerDetail', 'cancelled', ['整单转发']],
  ['sellerDetail', 'closed', ['删除订单', '整单转发']],
])('%s in state %s offers %j', (screen, state, expected) => {
  expect(texts(screen, state)).toEqual(expected)
})

test('an offline order is collected by its seller, a distribution order keeps its address', () => {
  expect(texts('sellerList', 'unpaid', 'parties')).toEqual([
    '整单转发',
    '关闭订单',
    '整单改价',
    '已线下收款',
  ])
  // This text comes from the 'collected' row, which needs a received state and an offline order;
  // 'alipay' therefore removes it.
  expect(texts('sellerList', 'done', 'parties')).toContain('已线下收款')
  expect(texts('sellerList', 'done', 'alipay')).not.toContain('已线下收款')
  expect(texts('buyerList', 'paid', 'parties')).toContain('取消订单')
  // The list's address button is bound to states only, so it shows for distributed orders as well.
  // The detail's button asks for the step askAddress, which mayStep denies to them.
  expect(texts('buyerList', 'paid', 'alipay', 'distributed')).toContain('修改地址')
  expect(texts('buyerDetail', 'paid', 'alipay', 'distributed')).not.toContain('修改地址')
})

describe('steps', () => {
  // The first two rows differ only in 'parties': paying is open to the buyer until the order is
  // offline.
  test.each<[MallStep, OrderRole, MallState, PaymentMethod | undefined, boolean]>([
    ['pay', 'buyer', 'unpaid', undefined, true],
    ['pay', 'buyer', 'unpaid', 'parties', false],
    ['pay', 'seller', 'unpaid', undefined, false],
    ['pay', 'buyer', 'paid', 'alipay', false],
    ['cancel', 'buyer', 'paid', 'alipay', false],
    ['close', 'seller', 'paid', 'alipay', true],
    ['close', 'seller', 'shipped', 'alipay', false],
    ['askAddress', 'buyer', 'paid', 'alipay', true],
    ['ship', 'seller', 'unpaid', undefined, false],
    ['receive', 'buyer', 'paid', 'alipay', false],
    ['hide', 'seller', 'shipped', 'alipay', false],
  ])('%s by %s in state %s, paid by %s: %s', (step, by, state, paymentMethod, may) => {
    expect(mayStep(step, by, { state, paymentMethod })).toBe(may)
  })

  test('a screen offers no step where it is never legal', () => {
    // A row with a step but no states passes trivially, as nothing is expected of it. With states,
    // each one must be among those from which the step may start.
    for (const rows of Object.values(orderButtons))
      for (const { step, states } of rows)
        if (step) expect(mallSteps[step].from).toEqual(expect.arrayContaining([...(states ?? [])]))
  })
})

// The limit lies at -120 seconds: -60 is still above it and reads as closed, while -3600 is below
// it and waits for confirmation.
test.each([
  [5, '订单已关闭'],
  [-60, '订单已关闭'],
  [-3600, '支付结果确认中'],
])('an unpaid order that came with %i seconds left says at its end: %s', (left, text) => {
  expect(lateText(left)).toBe(text)
})
