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
