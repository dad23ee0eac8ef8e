import type { UserCoupon } from '@contract/families/couponApi'

const day = (time: string) => time.split(' ')[0]!.replaceAll('-', '.')

/** What a held coupon's card says, wherever it is drawn. */
export function couponTexts(coupon: UserCoupon) {
  const { couponType, coupAmount, minCondition, maxAmount, startTime, endTime } = coupon
  const isAmount = couponType === '2'
  return {
    amount: isAmount ? coupAmount : '',
    title: isAmount ? '' : '免单',
    condition: isAmount
      ? minCondition === '0'
        ? '无门槛'
        : `满${minCondition}元使用`
      : `最高抵扣${maxAmount}元`,
    validity: `有效期：${day(startTime)}-${day(endTime)}`,
  }
}

/** Whether a coupon that hasn't ended reaches its threshold; China's time, as the server writes it. */
export const isUsable = (coupon: UserCoupon, goods: number, now = Date.now()) =>
  Date.parse(`${coupon.endTime.replace(' ', 'T')}+08:00`) > now &&
  Number(coupon.minCondition) <= goods
