import { id, int, me, mine, money, oneOf, optional, paging, text, time } from '../fields'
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

/** What a shop gives to people who bring three friends. */
export interface TeamActivitySetting {
  total: string
  minCondition: string
  /** "1" from `startTime` to `endTime`, "2" on the day on which a coupon is given. */
  timeType: string
  startTime: string
  endTime: string
  captainCouponNum: string
  captainCouponMoney: string
  memberOneCouponMoney: string
  memberTwoCouponMoney: string
  memberThreeCouponMoney: string
}

/** The caller's team for a shop. */
export interface TeamRedPacket {
  /** The caller's own red packet; "" where the shop has no such activity. */
  reward: string
  teamActivityId: string
  /** Friends who came by the invitation, three at most. */
  list: { couponIndex: number; reward: string; userHead: string; username: string }[]
}

export const couponApi = {
  doGetMyTeamActivity: get(
    { userId: me, shopUserId: id, version: optional(int()) },
    answers<TeamRedPacket>(),
    { writes: true },
  ),
  /** Takes the place in somebody's team that an invitation offers, and its red packet. */
  joinTeamActivity: post({ userId: me, teamActivityId: id }, answers<{ reward: string }>(), {
    once: true,
  }),
  doGetTeamActivitySet: get({ shopId: mine }, answers<TeamActivitySetting>()),
  updateTeamActivitySet: post(
    {
      shopId: mine,
      total: money,
      timeType: oneOf('1', '2'),
      startTime: optional(time),
      endTime: optional(time),
      captainCouponNum: int(0, 100),
      captainCouponMoney: money,
      minCondition: money,
      memberOneCouponMoney: money,
      memberTwoCouponMoney: money,
      memberThreeCouponMoney: money,
    },
    undefined,
    { right: 'manage' },
  ),

  /** Coupons that can be used now; of one shop, or with "" of all. */
  doGetMyCouponTotal: get({ userId: me, shopUserId: text(40) }, answers<{ total: number }>()),
  /** The caller's coupons of the shops whose goods are in an unpaid order. */
  doGetMyCouponByOrderId: get({ orderId: id, ...paging }, answers<{ list: UserCoupon[] }>()),
  /** `receive`: the user has opened a blind box of this shop already. */
  doGetBlindBoxLotteryStatus: get({ userId: me, shopId: id }, answers<{ receive: boolean }>()),
  receiveBlindBox: post({ userId: me, shopId: id }, answers<BlindBoxPrize>(), { once: true }),
}
