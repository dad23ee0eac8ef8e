import type { StepTable } from './steps'

/** Where a coupon is, with the codes of the wire. */
export const heldStates = {
  held: '1',
  used: '2',
  /** A friend may take it. */
  giving: '3',
  given: '4',
} as const
export type HeldState = keyof typeof heldStates

/** How a coupon gets to a friend. Orders move it between "held" and "used". */
export const giftSteps = {
  give: { by: ['holder'], from: ['held'], to: 'giving' },
  keep: { by: ['holder'], from: ['giving'], to: 'held' },
  take: { by: ['friend'], from: ['giving'], to: 'given' },
} as const satisfies StepTable<HeldState>

/** Who may take what a shop sends out, with the codes of the wire. */
export const pushTargets = {
  phone: '1',
  /** As long as there are any, one each. */
  everybody: '2',
  /** Whoever comes first. */
  oneOfThem: '3',
} as const
export type PushTarget = keyof typeof pushTargets

/** A free order, or an amount off; with the codes of the wire. */
export const couponTypes = { free: '1', amount: '2' } as const
export type CouponType = keyof typeof couponTypes

/** What a held coupon takes off, in whole cents, and when; its times in any form that counts as a number. */
export interface CouponTerms {
  /** A free order is worth at most `maxAmount`. */
  type: CouponType
  amount: number
  minCondition: number
  maxAmount: number
  state: HeldState
  startTime: Date | number
  endTime: Date | number
}

/** Why a coupon can't be used. */
export const couponRefusals = {
  used: '优惠券已使用或已失效',
  early: '优惠券尚未到使用时间',
  over: '优惠券已过期',
  short: '未达到优惠券使用条件',
  needless: '该订单无需使用优惠券',
}
export type CouponState = 'usable' | keyof typeof couponRefusals

/** Whether a coupon can be used now, for products of its shop that come to this much. */
export function couponState(
  coupon: CouponTerms,
  products: number,
  now: Date | number,
): CouponState {
  if (coupon.state !== 'held') return 'used'
  if (+now < +coupon.startTime) return 'early'
  if (+now >= +coupon.endTime) return 'over'
  if (products < coupon.minCondition) return 'short'
  return couponEffect(coupon, products) ? 'usable' : 'needless'
}

/** What a coupon that can be used takes off. */
export const couponEffect = (
  { type, amount, maxAmount }: Pick<CouponTerms, 'type' | 'amount' | 'maxAmount'>,
  products: number,
) => Math.min(products, type === 'amount' ? amount : maxAmount)
