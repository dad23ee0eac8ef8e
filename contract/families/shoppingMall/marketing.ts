import { flag, id, int, me, money, optional, paging } from '../../fields'
import { answers, get, post } from '../../operation'
import type { UserCoupon } from '../couponApi'

type Slot = 'A' | 'B' | 'C'

/** The three coupons on a shop's front; `surplus` of each are still to be collected. */
export type HomeCouponSetting = Record<
  `${'minCondition' | 'coupAmount' | 'total' | 'surplus'}${Slot}`,
  string
> & { openCoupon: '0' | '1' }

const amount = optional(money)
const count = optional(int(0, 1_000_000))

/** Of /api/shoppingMall/…: coupons, raffles, red packets. */
export const marketing = {
  /** The caller's coupons that fit an order. */
  doGetMyCouponList: get(
    { userId: me, orderId: id, shopUserId: optional(id), ...paging },
    answers<{ list: UserCoupon[] }>(),
  ),

  jumpCouponManage: get({ userId: me }, answers<HomeCouponSetting>(), {
    moving: ['openCoupon', 'surplusA', 'surplusB', 'surplusC'],
  }),
  /** The same switch as `openCoupon` of the layout: coupons and red packets on the front. */
  setCouponSwitch: post({ userId: me, isOpen: flag }, undefined, { right: 'manage' }),
  updateCoupons: post(
    {
      userId: me,
      minConditionA: amount,
      coupAmountA: amount,
      totalA: count,
      minConditionB: amount,
      coupAmountB: amount,
      totalB: count,
      minConditionC: amount,
      coupAmountC: amount,
      totalC: count,
    },
    undefined,
    { right: 'manage', edits: 'jumpCouponManage' },
  ),
}
