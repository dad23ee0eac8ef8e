import type { TeamActivitySetting } from '@contract/families/couponApi'
import { toCents } from '@contract/rules/money'
import { missing, needs } from '@contract/rules/needs'
import { keysOf } from '@contract/rules/steps'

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

/** The first fault of the terms; "" for none. */
export function teamFault(form: TeamForm) {
  const lacking = missing('teamPackets', form)
  if (lacking) return lacking
  const names = keysOf(needs.teamPackets)
  const negative = names.find((name) => Number(form[name]) < 0)
  if (negative) return `${needs.teamPackets[negative].replace('请输入', '')}需为正值`
  const share = captainsShare(form)
  if (cents(form.captainTotal) !== share) return '奖励金额与红包数量乘以红包金额的值不一致'
  if (share % 200 === 100) return '奖励金额需是偶数'
  return sumOf(form) === cents(form.total) ? '' : '奖励金额与合计不一致'
}
