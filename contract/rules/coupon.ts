/** What a held coupon takes off, in whole cents, and when; its times in any form that counts as a number. */
export interface CouponTerms {
  /** "2" an amount off; anything else a free order worth at most `maxAmount`. */
  type: string
  amount: number
  minCondition: number
  maxAmount: number
  /** "1" while it is held and unused. */
  state: string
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
  if (coupon.state !== '1') return 'used'
  if (+now < +coupon.startTime) return 'early'
  if (+now >= +coupon.endTime) return 'over'
  if (products < coupon.minCondition) return 'short'
  return couponEffect(coupon, products) ? 'usable' : 'needless'
}

/** What a coupon that can be used takes off. */
export const couponEffect = (
  { type, amount, maxAmount }: Pick<CouponTerms, 'type' | 'amount' | 'maxAmount'>,
  products: number,
) => Math.min(products, type === '2' ? amount : maxAmount)
