import type { StepTable } from './steps'

/** The states of a coupon that somebody has, with the codes of the wire. */
export const heldStates = {
  held: '1',
  used: '2',
  /** A friend may take it. */
  giving: '3',
  given: '4',
} as const
export type HeldState = keyof typeof heldStates

/** The way of a coupon to a friend. Orders move it between "held" and "used". */
export const giftSteps = {
  give: { by: ['holder'], from: ['held'], to: 'giving' },
  keep: { by: ['holder'], from: ['giving'], to: 'held' },
  take: { by: ['friend'], from: ['giving'], to: 'given' },
} as const satisfies StepTable<HeldState>

/** Coupons that a shop sends out can be used for every order, or from an amount on; with the codes of the wire. */
export const sentKinds = { always: '1', fromAmount: '2' } as const
export type SentKindCode = (typeof sentKinds)[keyof typeof sentKinds]

/** A coupon can be used from one day to another, or on the day on which it is given; with the codes of the wire. */
export const validityKinds = { period: '1', thatDay: '2' } as const

/** The boxes of a shop's raffle, with the codes of the wire. */
export const boxKinds = { ...sentKinds, empty: '3' } as const

/** Coupons of a template can be sent out until their days are over or none is left; with the codes of the wire. */
export const templateStates = { over: '0', open: '1' } as const
/** A coupon for one person, with the codes of the wire. */
export const sentStates = { waiting: '1', taken: '2' } as const

/** The people who may take a coupon that a shop sends out, with the codes of the wire. */
export const pushTargets = {
  phone: '1',
  /** One each, as long as there are any. */
  everybody: '2',
  /** The first one who comes. */
  oneOfThem: '3',
} as const
export type PushTarget = keyof typeof pushTargets

/** A free order, or an amount off; with the codes of the wire. */
export const couponTypes = { free: '1', amount: '2' } as const
export type CouponType = keyof typeof couponTypes

/** The discount of a held coupon in whole cents, and its times in any form that counts as a number. */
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
type CouponState = 'usable' | keyof typeof couponRefusals

/** The state of a coupon now, for products of its shop that come to this much. */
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

/** The discount of a coupon that can be used. */
export const couponEffect = (
  { type, amount, maxAmount }: Pick<CouponTerms, 'type' | 'amount' | 'maxAmount'>,
  products: number,
) => Math.min(products, type === 'amount' ? amount : maxAmount)
