import type { TeamActivitySetting } from '@contract/families/couponApi'
import { toCents } from '@contract/rules/money'

/** `captainTotal`: the sum for the one who gathers a team, typed beside the count and the amount. */
export type TeamForm = TeamActivitySetting & { captainTotal: string }

const cents = (text: string) => toCents(text, 0)
export const captainsShare = ({ captainCouponNum, captainCouponMoney }: TeamActivitySetting) =>
  Number(captainCouponNum || 0) * cents(captainCouponMoney)

/** All red packets together, in cents. */
export const sumOf = (form: TeamForm) =>
  captainsShare(form) +
  cents(form.memberOneCouponMoney) +
  cents(form.memberTwoCouponMoney) +
  cents(form.memberThreeCouponMoney)

const fields = [
  ['total', '请输入总奖励金额', '总奖励金额'],
  ['captainCouponNum', '请输入发起者奖励数量', '发起者奖励数量'],
  ['captainCouponMoney', '请输入发起者单张金额', '发起者单张金额'],
  ['minCondition', '请输入满减条件', '满减条件'],
  ['memberOneCouponMoney', '请输入参与者奖励金额1', '参与者奖励金额1'],
  ['memberTwoCouponMoney', '请输入参与者奖励金额2', '参与者奖励金额2'],
  ['memberThreeCouponMoney', '请输入参与者奖励金额3', '参与者奖励金额3'],
] as const

/** The first fault of the terms; "" for none. */
export function teamFault(form: TeamForm) {
  for (const [name, missing] of fields) if (!form[name]) return missing
  for (const [name, , label] of fields) if (Number(form[name]) < 0) return `${label}需为正值`
  const share = captainsShare(form)
  if (cents(form.captainTotal) !== share) return '奖励金额与红包数量乘以红包金额的值不一致'
  if (share % 200 === 100) return '奖励金额需是偶数'
  return sumOf(form) === cents(form.total) ? '' : '奖励金额与合计不一致'
}
