import { id, me, optional, paging } from '../../fields'
import { answers, get } from '../../operation'
import type { UserCoupon } from '../couponApi'

/** Of /api/shoppingMall/…: coupons, raffles, red packets. */
export const marketing = {
  /** The caller's coupons that fit an order. */
  doGetMyCouponList: get(
    { userId: me, orderId: id, shopUserId: optional(id), ...paging },
    answers<{ list: UserCoupon[] }>(),
  ),
}
