import { sentKinds, type SentKindCode } from '@contract/rules/coupon'
import { toCents } from '@contract/rules/money'
import { missing } from '@contract/rules/needs'

/** The two kinds of coupons that a shop sends out. */
export const couponKinds = [
  { value: sentKinds.always, label: '无门槛' },
  { value: sentKinds.fromAmount, label: '满减券' },
] as const

interface Typed {
  coupAmount: string
  minCondition: string
  startTime: string
}

/** The first fault of a template; "" for none. */
export function templateFault(kind: SentKindCode, { coupAmount, minCondition, startTime }: Typed) {
  const withThreshold = kind === sentKinds.fromAmount
  const asked = { coupAmount, minCondition: !withThreshold || minCondition, startTime }
  const lacking = missing('coupon', asked)
  if (lacking) return lacking
  if (toCents(coupAmount, 0) < 0) return '优惠券金额不能为负值'
  if (withThreshold && toCents(minCondition, 0) < 0) return '满减金额不能为负值'
  return ''
}

export interface BatchRow {
  num: string
  coupAmount: string
  minCondition: string
  startTime: string
  endTime: string
}

/** The same for a batch of them, each with its count. */
export function batchFault(kind: SentKindCode, rows: BatchRow[]) {
  const positive = (name: 'num' | 'coupAmount' | 'minCondition') =>
    rows.every((row) => toCents(row[name], 0) > 0)
  const lacking = missing('coupons', {
    num: positive('num'),
    coupAmount: positive('coupAmount'),
    startTime: rows.every(({ startTime }) => startTime),
    minCondition: kind === sentKinds.always || positive('minCondition'),
  })
  if (lacking || kind === sentKinds.always) return lacking
  const isLower = ({ coupAmount, minCondition }: BatchRow) =>
    toCents(coupAmount, 0) < toCents(minCondition, 0)
  return rows.every(isLower) ? '' : '优惠券金额不能大于满足条件的金额'
}
