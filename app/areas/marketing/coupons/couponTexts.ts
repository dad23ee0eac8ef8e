import type { UserCoupon } from '@contract/families/couponApi'
import { couponState, couponTypes, heldStates } from '@contract/rules/coupon'
import { toCents } from '@contract/rules/money'
import { wordOf } from '@contract/rules/steps'

/** From how much on it can be used. */
export const conditionText = (minCondition: string) =>
  minCondition === '0' ? '无门槛' : minCondition ? `满${minCondition}元使用` : '可使用'

/** What a held coupon's card says, wherever it is drawn. */
export function couponTexts(coupon: UserCoupon) {
  const { couponType, coupAmount, minCondition, maxAmount } = coupon
  const isAmount = couponType === couponTypes.amount
  return {
    amount: isAmount ? coupAmount : '',
    title: isAmount ? '' : '免单',
    condition: isAmount ? conditionText(minCondition) : `最高抵扣${maxAmount}元`,
  }
}

/** China's time, as the server writes it. */
const moment = (time: string) => Date.parse(`${time.replace(' ', 'T')}+08:00`)

export const isOver = ({ endTime }: Pick<UserCoupon, 'endTime'>, now = Date.now()) =>
  now >= moment(endTime)

/** Whether a coupon can be used for products that cost this much, in yuan. */
export function isUsable(coupon: UserCoupon, products: string, now = Date.now()) {
  const { couponType, coupAmount, minCondition, maxAmount, state } = coupon
  const terms = {
    type: wordOf(couponTypes, couponType) ?? 'free',
    state: wordOf(heldStates, state) ?? 'used',
    amount: toCents(coupAmount, 0),
    minCondition: toCents(minCondition, 0),
    maxAmount: toCents(maxAmount, 0),
    startTime: moment(coupon.startTime),
    endTime: moment(coupon.endTime),
  }
  return couponState(terms, toCents(products, 0), now) === 'usable'
}
