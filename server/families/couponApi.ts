import { couponApi } from '@contract/families/couponApi'
import { answer } from '../answer'
import { couponsForOrder, usableCoupons } from '../domain/coupons'
import { drawBlindBox, hasDrawn } from '../domain/gifts'

export default answer(couponApi, {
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
