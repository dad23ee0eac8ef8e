import { couponEffect, couponState } from '@contract/rules/coupon'
import { toCents } from '@contract/rules/money'
import type { Coupon } from '../reads'
import { now } from '@/shell/clock'

/** The amount from which on a coupon can be used. */
export function conditionText(minCondition: string) {
  if (minCondition === '0') return '无门槛'
  return minCondition ? `满${minCondition}元使用` : '可使用'
}

/** The texts on the card of a held coupon, wherever it is drawn. */
export function couponTexts(coupon: Coupon) {
  const { couponType, coupAmount, minCondition, maxAmount } = coupon
  const isAmount = couponType === 'amount'
  return {
    amount: isAmount ? coupAmount : '',
    title: isAmount ? '' : '免单',
    condition: isAmount ? conditionText(minCondition) : `最高抵扣${maxAmount}元`,
  }
}

/** China's time, as the server writes it. */
const moment = (time: string) => Date.parse(`${time.replace(' ', 'T')}+08:00`)

export const isOver = ({ endTime }: Pick<Coupon, 'endTime'>, at = now()) => at >= moment(endTime)

/** What a coupon takes off products of this price, in yuan; the answer in cents, 0 where it can't be used. */
export function savedBy(coupon: Coupon, products: string, at = now()) {
  const { couponType, coupAmount, minCondition, maxAmount, state } = coupon
  const terms = {
    type: couponType,
    state,
    amount: toCents(coupAmount, 0),
    minCondition: toCents(minCondition, 0),
    maxAmount: toCents(maxAmount, 0),
    startTime: moment(coupon.startTime),
    endTime: moment(coupon.endTime),
  }
  const price = toCents(products, 0)
  return couponState(terms, price, at) === 'usable' ? couponEffect(terms, price) : 0
}

/** A coupon may be used for products of this price, in yuan. */
export const isUsable = (...of: Parameters<typeof savedBy>) => savedBy(...of) > 0
