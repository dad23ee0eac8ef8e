/*
 * Covers coupons from both ends: what a customer holds, gives away or takes, and what a shop
 * designs, sends out and sets up as blind boxes or team activities. Customer handlers pass the
 * caller or the caller's userId to the marketing domain, shop handlers the caller's shopId. An
 * offered coupon may come from a friend or from a shop, and the sent ids decide which.
 */
import { couponApi } from '@contract/families/couponApi'
import { answer } from '../answer'
import {
  couponsForOrder,
  couponsOf,
  deleteCoupon,
  usableCoupons,
} from '../domain/marketing/coupons'
import {
  friendsOffer,
  keepForMyself,
  offerToFriend,
  takeFromFriend,
} from '../domain/marketing/friends'
import { drawBlindBox, hasDrawn } from '../domain/marketing/gifts'
import {
  addTemplates,
  deletePush,
  deleteTemplate,
  pushesOf,
  sendCoupons,
  shopsOffer,
  takeFromShop,
  takersOf,
  templatesOf,
} from '../domain/marketing/pushes'
import { blindBoxSetting, setBlindBoxes } from '../domain/marketing/settings'
import { joinTeam, myTeam, setTeamTerms, teamSetting } from '../domain/marketing/teamPackets'

export default answer(couponApi, {
  // shopUserId is what the domain calls shopId; the caller's own shop plays no part in this list.
  async doGetMyCoupon({ shopUserId: shopId, ...page }, { caller, db }) {
    return { list: await couponsOf(db, caller.userId, { ...page, shopId }) }
  },
  deleteCoupon: ({ id }, { caller, db }) => deleteCoupon(db, caller.userId, id),
  giveMyCoupon: ({ userCouponId }, { caller, db }) =>
    offerToFriend(db, caller.userId, userCouponId),
  cancelGiveMyCoupon: ({ userCouponId }, { caller, db }) =>
    keepForMyself(db, caller.userId, userCouponId),
  // A couponId means a friend's offer and wins even if a pushId is sent too. Without one the offer
  // is a shop's, and a missing pushId becomes an empty string, as shopsOffer is handed a string in
  // either case.
  doGetOfferedCoupon: ({ couponId, pushId = '' }, { caller, db }) =>
    couponId ? friendsOffer(db, caller, couponId) : shopsOffer(db, caller, pushId),
  // Has to choose by the same test as doGetOfferedCoupon, so that the coupon taken comes from the
  // source that was shown.
  takeOfferedCoupon: ({ couponId, pushId = '' }, { caller, db }) =>
    couponId ? takeFromFriend(db, caller, couponId) : takeFromShop(db, caller, pushId),

  async jumpCouponManage({ type }, { caller, db }) {
    return { list: await templatesOf(db, caller.shopId, type) }
  },
  createPushCouponTemplate: ({ list }, { caller, db }) => addTemplates(db, caller.shopId, list),
  deleteCouponTemplate: ({ templateId }, { caller, db }) =>
    deleteTemplate(db, caller.shopId, templateId),
  async pushCoupon(wish, { caller, db }) {
    return { pushId: await sendCoupons(db, caller.shopId, wish) }
  },
  // Renamed because the domain speaks of the kind of a push; paging goes along unchanged.
  async doGetShopPushCouponList({ type: kind, ...page }, { caller, db }) {
    return { list: await pushesOf(db, caller.shopId, { ...page, kind }) }
  },
  deletePushCouponById: ({ id }, { caller, db }) => deletePush(db, caller.shopId, id),
  async doGetShopPushCouponReceiveList({ pushId, ...page }, { caller, db }) {
    return { list: await takersOf(db, caller.shopId, pushId, page) }
  },

  doGetBlindBoxSetByShopId: (_, { caller, db }) => blindBoxSetting(db, caller.shopId),
  updateShopBlindBoxSet: ({ list }, { caller, db }) => setBlindBoxes(db, caller.shopId, list),

  doGetMyTeamActivity: ({ shopUserId }, { caller, db }) => myTeam(db, caller, shopUserId),
  async joinTeamActivity({ teamActivityId }, { caller, db }) {
    return { reward: await joinTeam(db, caller, teamActivityId) }
  },
  doGetTeamActivitySet: (_, { caller, db }) => teamSetting(db, caller.shopId),
  // Gathers the flat fields into one set of terms. The member amounts form a list whose order
  // matters: amounts of 3, 2 and 1 for members one, two and three become [3, 2, 1]. Missing times
  // become empty strings, and total goes as an argument of its own, outside the terms.
  updateTeamActivitySet: ({ total, timeType, ...wish }, { caller, db }) =>
    setTeamTerms(
      db,
      caller.shopId,
      {
        timeType,
        minCondition: wish.minCondition,
        startTime: wish.startTime ?? '',
        endTime: wish.endTime ?? '',
        captainNum: wish.captainCouponNum,
        captainAmount: wish.captainCouponMoney,
        memberAmounts: [
          wish.memberOneCouponMoney,
          wish.memberTwoCouponMoney,
          wish.memberThreeCouponMoney,
        ],
      },
      total,
    ),

  // Counts for the shop named in the request, not for the caller's own.
  doGetMyCouponTotal: async ({ shopUserId }, { caller, db }) => ({
    total: await usableCoupons(db, caller.userId, shopUserId),
  }),
  doGetMyCouponByOrderId: async ({ orderId, ...page }, { caller, db }) => ({
    list: await couponsForOrder(db, caller.userId, orderId, page),
  }),
  // Only asks whether the caller has drawn at this shop; the drawing itself is left to
  // receiveBlindBox.
  async doGetBlindBoxLotteryStatus({ shopId }, { caller, db }) {
    return { receive: await hasDrawn(db, caller.userId, shopId) }
  },
  receiveBlindBox: ({ shopId }, { caller, db }) => drawBlindBox(db, caller, shopId),
})
