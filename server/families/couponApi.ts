import { couponApi } from '@contract/families/couponApi'
import { answer } from '../answer'
import { couponsForOrder, usableCoupons } from '../domain/marketing/coupons'
import { drawBlindBox, hasDrawn } from '../domain/marketing/gifts'
import { joinTeam, myTeam, setTeamTerms, teamSetting } from '../domain/marketing/teamPackets'

export default answer(couponApi, {
  doGetMyTeamActivity: ({ shopUserId }, { caller, db }) => myTeam(db, caller, shopUserId),
  async joinTeamActivity({ teamActivityId }, { caller, db }) {
    return { reward: await joinTeam(db, caller, teamActivityId) }
  },
  doGetTeamActivitySet: (_, { caller, db }) => teamSetting(db, caller.shopId),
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

  doGetMyCouponTotal: async ({ shopUserId }, { caller, db }) => ({
    total: await usableCoupons(db, caller.userId, shopUserId),
  }),
  doGetMyCouponByOrderId: async ({ orderId, ...page }, { caller, db }) => ({
    list: await couponsForOrder(db, caller.userId, orderId, page),
  }),
  async doGetBlindBoxLotteryStatus({ shopId }, { caller, db }) {
    return { receive: await hasDrawn(db, caller.userId, shopId) }
  },
  receiveBlindBox: ({ shopId }, { caller, db }) => drawBlindBox(db, caller, shopId),
})
