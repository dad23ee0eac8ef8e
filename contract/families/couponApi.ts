import {
  id,
  int,
  list,
  me,
  mine,
  money,
  oneOf,
  optional,
  paging,
  record,
  text,
  time,
} from '../fields'
import { answers, get, post, postJson } from '../operation'
import type { PushTarget, pushTargets } from '../rules/coupon'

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

/** A coupon beside an unpaid order. */
export interface OrderCoupon extends UserCoupon {
  /** What it takes off now; "0" where it can't be used. */
  saves: string
}

/** One kind of prize in a shop's six boxes. */
export interface BlindBoxRow {
  /** "1" from `startTime` to `endTime`, "2" on the day on which it is drawn. */
  timeType: string
  startTime: string
  endTime: string
  /** How many boxes hold it. */
  num: string
  minCondition: string
  coupAmount: string
}

export interface BlindBoxSetting {
  conditionList: BlindBoxRow[]
  unconditionalList: BlindBoxRow[]
  emptyBox: string
}

interface CouponWorth {
  coupAmount: string
  /** "0" without a threshold. */
  minCondition: string
  startTime: string
  endTime: string
}

/** A coupon that a shop can send out. */
export interface PushCouponTemplate extends CouponWorth {
  id: string
  shopId: string
  /** "1" it can be sent, "0" it is over or used up. */
  state: string
}

/** A sending of coupons, and the people who took them. */
export interface ShopPushCoupon extends CouponWorth {
  id: string
  num: number
  target: (typeof pushTargets)[PushTarget]
  /** Of the one person for whom they are. */
  phone: string
  /** "1" nobody has taken them yet. */
  state: string
  /** The people who have taken some of those for everybody. */
  receivePhone: string
}

/** A coupon behind a link, as whoever has opened it sees it. */
export interface OfferedCoupon {
  coupon: UserCoupon
  num: number
  /** The name of the giver. */
  giver: string
  /** "" it can be taken, "taken" the caller has done so, else why it can't be, in words. */
  state: string
}

/** The red packets of a shop for people who bring three friends. */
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

const manages = { right: 'manage' } as const
/** The two kinds stand apart: "1" without a threshold, "2" with one. */
const kind = oneOf('1', '2')

export const couponApi = {
  /** Of one shop, or of all. What was used isn't among them. */
  doGetMyCoupon: get(
    { userId: me, shopUserId: optional(id), ...paging },
    answers<{ list: UserCoupon[] }>(),
  ),
  /** One that is over or was given away. */
  deleteCoupon: post({ id }),
  /** From now on whoever has the link may take it. */
  giveMyCoupon: post({ userCouponId: id, userId: me }, undefined, { once: true }),
  cancelGiveMyCoupon: post({ userCouponId: id, userId: me }, undefined, {
    forgets: 'giveMyCoupon',
  }),
  /** The offer behind a link: a friend's coupon, or one that a shop has sent out. */
  doGetOfferedCoupon: get(
    { userId: me, couponId: optional(id), pushId: optional(id) },
    answers<OfferedCoupon>(),
  ),
  takeOfferedCoupon: post({ userId: me, couponId: optional(id), pushId: optional(id) }, undefined, {
    once: true,
  }),

  /** Coupons that a shop can send out, and those that it has sent. */
  jumpCouponManage: get({ userId: me, type: kind }, answers<{ list: PushCouponTemplate[] }>()),
  createPushCouponTemplate: postJson(
    {
      list: list(
        record({
          coupAmount: money,
          minCondition: optional(money),
          startTime: time,
          endTime: time,
          /** How many may be sent out in all. */
          num: optional(int(1, 1_000_000)),
        }),
        50,
      ),
    },
    undefined,
    { ...manages, once: true },
  ),
  deleteCouponTemplate: post({ templateId: id, shopId: mine }, undefined, {
    ...manages,
    forgets: 'createPushCouponTemplate',
  }),
  pushCoupon: post(
    { id, phone: text(11), num: int(1, 1_000_000), target: oneOf('1', '2', '3') },
    answers<{ pushId: string }>(),
    { ...manages, once: true },
  ),
  doGetShopPushCouponList: get(
    { shopId: mine, type: kind, ...paging },
    answers<{ list: ShopPushCoupon[] }>(),
  ),
  deletePushCouponById: post({ id }, undefined, manages),
  doGetShopPushCouponReceiveList: get(
    { pushId: id, ...paging },
    answers<{ list: { id: string; phone: string; createTime: string }[] }>(),
  ),

  doGetBlindBoxSetByShopId: get({ shopId: mine }, answers<BlindBoxSetting>()),
  /** All six boxes; `type` as in `BlindBoxPrize`. */
  updateShopBlindBoxSet: postJson(
    {
      list: list(
        record({
          type: oneOf('1', '2', '3'),
          num: int(0, 6),
          coupAmount: optional(money),
          minCondition: optional(money),
          timeType: optional(kind),
          startTime: optional(time),
          endTime: optional(time),
        }),
        50,
      ),
    },
    undefined,
    { ...manages, edits: 'doGetBlindBoxSetByShopId' },
  ),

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
    { ...manages, edits: 'doGetTeamActivitySet' },
  ),

  /** Coupons that can be used now; of one shop, or with "" of all. */
  doGetMyCouponTotal: get({ userId: me, shopUserId: text(40) }, answers<{ total: number }>()),
  /** The caller's coupons of the shops whose goods are in an unpaid order. */
  doGetMyCouponByOrderId: get({ orderId: id, ...paging }, answers<{ list: OrderCoupon[] }>()),
  /** `receive`: the user has opened a blind box of this shop already. */
  doGetBlindBoxLotteryStatus: get({ userId: me, shopId: id }, answers<{ receive: boolean }>()),
  receiveBlindBox: post({ userId: me, shopId: id }, answers<BlindBoxPrize>(), { once: true }),
}
