import { id, me } from '../fields'
import { answers, get, post } from '../operation'

export interface BlindBoxPrize {
  /** "1" a coupon without threshold, "2" with one, "3" nothing. */
  type: string
  coupAmount: string
  minCondition: string
}

export const couponApi = {
  /** `receive`: the user has opened a blind box of this shop already. */
  doGetBlindBoxLotteryStatus: get({ userId: me, shopId: id }, answers<{ receive: boolean }>()),
  receiveBlindBox: post({ userId: me, shopId: id }, answers<BlindBoxPrize>()),
}
