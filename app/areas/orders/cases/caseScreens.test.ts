import { expect, test } from 'vitest'
import {
  afterSaleSteps,
  secondsLeftInCase,
  type AfterSaleKind,
  type AfterSaleState,
  type CaseFacts,
} from '@contract/rules/afterSale'
import { keysOf, type Step } from '@contract/rules/steps'
import { buttonsOfCase, caseSteps, deadlineWords, type CaseRole } from './caseScreens'

const times = { createTimestamp: 1, examineTimestamp: 1 }
/** A return in some state, with all that the state comes with. */
const caseIn = (state: AfterSaleState, more: Partial<CaseFacts> = {}) => ({
  ...times,
  kind: 'return' as const,
  state,
  allAddress: state === 'applied' ? '' : '沈阳',
  deliveryTimestamp: state === 'posted' ? 1 : 0,
  offline: false,
  silence: 'holds' as const,
  ...more,
})

test.each<['list' | 'detail', CaseRole, AfterSaleKind, AfterSaleState, string]>([
  ['list', 'supplier', 'refund', 'applied', '整单转发 驳回 审核通过'],
  ['list', 'supplier', 'return', 'applied', '整单转发 驳回 同意退货'],
  ['list', 'supplier', 'return', 'posted', '整单转发 申请客服介入 确认收货并退款'],
  ['list', 'supplier', 'return', 'withdrawn', '整单转发 删除订单'],
  ['detail', 'supplier', 'refund', 'applied', '驳回申请 整单转发 同意退款'],
  ['detail', 'supplier', 'return', 'withdrawn', '驳回申请 整单转发 审核通过'],
  ['detail', 'buyer', 'return', 'approved', '撤销售后申请 整单转发 确认提交'],
  ['detail', 'buyer', 'refund', 'rejected', '整单转发 申请客服介入'],
  ['detail', 'distributor', 'refund', 'applied', '整单转发'],
])('%s of a %s, kind %s in state %s: %5$s', (place, role, kind, state, texts) => {
  const buttons = buttonsOfCase(place, role, { ...caseIn(state), kind })
  expect(buttons.map(({ text }) => text).join(' ')).toBe(texts)
})

test.each<[string, 'buyer' | 'supplier', ReturnType<typeof caseIn>, string]>([
  ['owed, goods kept', 'buyer', caseIn('owed'), '撤销售后申请 整单转发'],
  ['owed, goods sent back', 'buyer', caseIn('owed', { deliveryTimestamp: 1 }), '整单转发'],
  ['no address yet', 'buyer', caseIn('approved', { allAddress: '' }), '撤销售后申请 整单转发'],
  [
    'owed outside the app',
    'buyer',
    caseIn('owed', { deliveryTimestamp: 1, offline: true }),
    '整单转发 已收到退款',
  ],
  [
    'posted, and no courier knows it',
    'supplier',
    caseIn('approved', { deliveryTimestamp: 1 }),
    '申请客服介入 整单转发 确认收货并退款',
  ],
  ['no address yet', 'supplier', caseIn('approved', { allAddress: '' }), '整单转发 确认退货地址'],
])('%s: the %s reads %4$s', (_, role, one, texts) => {
  const buttons = buttonsOfCase('detail', role, one)
  expect(buttons.map(({ text }) => text).join(' ')).toBe(texts)
})

test('each step that buyer or seller may take has a button in each of its states', () => {
  const lacking = keysOf(afterSaleSteps).flatMap((step) => {
    const { by, from }: Step<AfterSaleState> = afterSaleSteps[step]
    const roles = (['buyer', 'supplier'] as const).filter((role) =>
      by.includes(role === 'buyer' ? role : 'seller'),
    )
    const hasButton = (role: CaseRole, state: AfterSaleState) =>
      (['list', 'detail'] as const)
        .flatMap((place) =>
          ['', '沈阳'].flatMap((allAddress) =>
            [
              { deliveryTimestamp: 0 },
              { deliveryTimestamp: 1 },
              { deliveryTimestamp: 1, offline: true },
            ].flatMap((more) => buttonsOfCase(place, role, caseIn(state, { allAddress, ...more }))),
          ),
        )
        .some((button) => button.step === step)
    return roles.flatMap((role) =>
      from.flatMap((state) => (hasButton(role, state) ? [] : [`${role}: ${step} when ${state}`])),
    )
  })
  expect(lacking).toEqual([])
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
  const since = { createTimestamp: 0, examineTimestamp: day, deliveryTimestamp: 2 * day }
  const left = (state: AfterSaleState, allAddress = '沈阳') =>
    secondsLeftInCase({ ...caseIn(state), ...since, allAddress }, 2 * day)
  const states = ['applied', 'approved', 'posted', 'owed', 'refunded'] as const
  expect(states.map((state) => left(state))).toEqual([
    0,
    2 * 86400,
    10 * 86400,
    undefined,
    undefined,
  ])
  expect(left('approved', '')).toBe(86400)
})

test('nobody waits for a seller whose silence says no', () => {
  const words = (one: Partial<CaseFacts>) => deadlineWords('list', 'buyer', caseIn('applied', one))
  expect(words({})).toEqual(['商家将在', '内处理'])
  expect(words({ silence: 'refuses' })).toEqual(['商家未处理将在', '后自动驳回'])
  expect(words({ silence: 'refuses', offline: true })).toBeUndefined()
})
