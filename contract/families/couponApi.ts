import { id, me, paging, text } from '../fields'
import { answers, get, post } from '../operation'

export interface BlindBoxPrize {
  /** "1" a coupon without threshold, "2" with one, "3" nothing. */
  type: string
  coupAmount: string
  minCondition: string
}

/** A coupon that somebody holds; amounts in yuan. */
export interface UserCoupon {
  id: string
  couponCode: string
  /** "2" an amount off, anything else a free order worth at most `maxAmount`. */
  couponType: string
  coupAmount: string
  minCondition: string
  maxAmount: string
  shopId: string
  shopName: string
  shopHead: string
  startTime: string
  endTime: string
  /** "1" held, "3" being given to a friend, "4" given away. */
  state: string
}

export const couponApi = {
  /** Coupons that can be used now; of one shop, or with "" of all. */
  doGetMyCouponTotal: get({ userId: me, shopUserId: text(40) }, answers<{ total: number }>()),
  /** The caller's coupons of the shops whose goods are in an unpaid order. */
  doGetMyCouponByOrderId: get({ orderId: id, ...paging }, answers<{ list: UserCoupon[] }>()),
  /** `receive`: the user has opened a blind box of this shop already. */
  doGetBlindBoxLotteryStatus: get({ userId: me, shopId: id }, answers<{ receive: boolean }>()),
  receiveBlindBox: post({ userId: me, shopId: id }, answers<BlindBoxPrize>()),
}
