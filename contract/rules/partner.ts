import { toCents } from './money'
import { needs } from './needs'

/**
 * Prices in tenths of the tag price as they are typed: for buyers (A) and partners (B), of regular goods
 * (one) and of special offers (two).
 */
export interface Discounts {
  oneDiscountA: string
  oneDiscountB: string
  twoDiscountA: string
  twoDiscountB: string
}

const tooHigh = '折扣不能超过10折'
const negative = '折扣不能为负数'

/** The fault of a single discount while it is typed; "" for none. */
export function discountFault(typed: string | number) {
  const tenths = toCents(typed, 0)
  if (tenths > 1000) return tooHigh
  return tenths < 0 ? negative : ''
}

/** Asks for the first discount that is still missing among those that are given; "" for none. */
export function missingDiscount(typed: Partial<Discounts>) {
  const names = Object.keys(needs.discounts) as (keyof Discounts)[]
  const lacking = names.find((name) => name in typed && !toCents(typed[name], 0))
  return lacking ? needs.discounts[lacking] : ''
}

/** The first fault of all discounts; `needed` where none may be missing. */
export function discountsFault(typed: Discounts, needed = false) {
  const all = [typed.oneDiscountA, typed.oneDiscountB, typed.twoDiscountA, typed.twoDiscountB]
  const [oneA = 0, oneB = 0, twoA = 0, twoB = 0] = all.map((tenths) => toCents(tenths, 0))
  if (Math.max(oneA, oneB, twoA, twoB) > 1000) return tooHigh
  if (Math.min(oneA, oneB, twoA, twoB) < 0) return negative
  const lacking = needed && missingDiscount(typed)
  if (lacking) return lacking
  if (oneA < oneB) return '折后价折扣需大于等于合伙人折扣'
  return twoA < twoB ? '优惠价折扣需大于等于合伙人折扣' : ''
}

/** The fault of what partners earn of a sale, in per cent of it; "" for none. */
export function ratesFault(typed: Record<'commissionRateOne' | 'commissionRateTwo', string>) {
  const rates = [typed.commissionRateOne, typed.commissionRateTwo].map((rate) => toCents(rate, 0))
  if (Math.max(...rates) > 10_000) return '合伙人分销佣金不能超过100%'
  return Math.min(...rates) < 0 ? '合伙人分销佣金不能小于0%' : ''
}

/** How far the money for a sale got that somebody shares, with the codes of the wire. */
export const settlements = { unsent: '1', travelling: '2', paid: '3', refunded: '4' } as const
export type Settlement = keyof typeof settlements
export type SettlementCode = (typeof settlements)[Settlement]

/** The order of a shop's partners by the time when they joined, with the codes of the wire. */
export const partnerOrders = { latestFirst: '1', earliestFirst: '2' } as const
export type PartnerOrderWay = keyof typeof partnerOrders

/** The fee of a new partner, and how the agency part of it comes back; in yuan, as it is typed. */
export interface PartnerFee {
  price: string
  agencyFee: string
  single: string
  invitationReward: string
}

/** The number of sold pieces after which the agency fee is back, rounded, and whether it comes out even. */
export function piecesUntilBack({ agencyFee, single }: Pick<PartnerFee, 'agencyFee' | 'single'>) {
  const [fee, each] = [toCents(agencyFee, 0), toCents(single, 0)]
  const pieces = fee && each ? fee / each : 0
  return { num: Math.round(pieces), even: Number.isInteger(pieces) }
}

const isWhole = (amount: string) => toCents(amount, 0) % 100 === 0

/** The first fault of a fee; `num` are the pieces after which it is said to be back. */
export function feeFault(fee: PartnerFee & { num?: number; rewards: boolean }) {
  const { price, agencyFee, single, invitationReward, num, rewards } = fee
  const below = (amount: string) => toCents(amount, 0) < 0
  const faults: [boolean, string][] = [
    [!price, '未设置合伙人门槛金'],
    [!agencyFee, '未设置品牌代理金'],
    [num === undefined, '未设置返回的件数'],
    [!single, '未设置每件返回的金额'],
    [rewards && !invitationReward, '未设置合伙人推荐合伙人奖励'],
    [below(price), '伙人门槛金不能为负数'],
    [below(agencyFee), '品牌代理金不能为负数'],
    [num! < 0, '返回的件数不能为负数'],
    [below(single), '每件返回的金额不能为负数'],
    [rewards && below(invitationReward), '合伙人推荐合伙人奖励不能为负数'],
    [!isWhole(agencyFee), '品牌代理金需为整数'],
    [!isWhole(single), '每件返回的金额需要为整数'],
    [toCents(single, 0) * num! !== toCents(agencyFee, 0), '品牌代理金返还规则有误'],
  ]
  return faults.find(([wrong]) => wrong)?.[1] ?? ''
}

/** The fee and the earnings of a shop's experts, in yuan and per cent, as they are typed. */
interface ExpertTerms {
  thresholdAmount: string
  invitationReward: string
  commissionRate: string
}

/** The shop whose programme for experts is meant, with the codes of the wire. */
export const programmeOwners = { caller: '1', upper: '2' } as const

/** The worth of a coupon for new experts, in cents; they get as many as their fee pays for. */
export const expertCoupon = 2000

export function expertFault({ thresholdAmount, invitationReward, commissionRate }: ExpertTerms) {
  const [fee = 0, reward = 0, rate = 0] = [thresholdAmount, invitationReward, commissionRate].map(
    (typed) => toCents(typed, 0),
  )
  const faults: [boolean, string][] = [
    [!thresholdAmount, '未设置达人门槛金'],
    [!invitationReward, '未设置达人邀请奖励'],
    [!commissionRate, '未设置达人分销佣金'],
    [fee < 0, '达人门槛金不能为负数'],
    [reward < 0, '达人邀请奖励不能为负数'],
    [rate < 0, '达人分销佣金不能为负数'],
    [fee % expertCoupon !== 0, '优惠券数需为整数'],
    [rate > 10_000, '达人分销佣金不能超过100%'],
    [fee < reward, '达人门槛金不能小于达人邀请奖励'],
  ]
  return faults.find(([wrong]) => wrong)?.[1] ?? ''
}
