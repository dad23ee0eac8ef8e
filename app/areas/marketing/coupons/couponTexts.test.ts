import { expect, test } from 'vitest'
import type { Coupon } from '../reads'
import { couponTexts } from './couponTexts'

const coupon = (changed: Partial<Coupon>) =>
  ({
    couponType: 'amount',
    coupAmount: '20',
    minCondition: '100',
    maxAmount: '0',
    startTime: '2027-05-01 00:00:00',
    endTime: '2027-06-30 23:59:59',
    state: 'held',
    ...changed,
  }) as Coupon

test.each([
  [{}, ['20', '', '满100元使用']],
  [{ minCondition: '0' }, ['20', '', '无门槛']],
  [{ couponType: 'free' as const, maxAmount: '88.5' }, ['', '免单', '最高抵扣88.5元']],
])('%o says %s', (changed, said) => {
  const { amount, title, condition } = couponTexts(coupon(changed))
  expect([amount, title, condition]).toEqual(said)
})
