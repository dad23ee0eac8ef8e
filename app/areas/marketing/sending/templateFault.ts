import { sentKinds, type SentKindCode } from '@contract/rules/coupon'
import { toCents } from '@contract/rules/money'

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
  if (!coupAmount) return '请添加优惠券金额'
  if (withThreshold && !minCondition) return '请添加满减金额'
  if (!startTime) return '请添加活动日期'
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
  if (!positive('num')) return '请补全发放数量'
  if (!positive('coupAmount')) return '请补全发放金额'
  if (!rows.every(({ startTime }) => startTime)) return '请补全活动时间'
  if (kind === sentKinds.always) return ''
  if (!positive('minCondition')) return '请补全满足条件的金额'
  const isLower = ({ coupAmount, minCondition }: BatchRow) =>
    toCents(coupAmount, 0) < toCents(minCondition, 0)
  return rows.every(isLower) ? '' : '优惠券金额不能大于满足条件的金额'
}
