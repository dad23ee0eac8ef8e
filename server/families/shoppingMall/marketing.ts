import { marketing } from '@contract/families/shoppingMall/marketing'
import { answer } from '../../answer'
import { couponsForOrder } from '../../domain/marketing/coupons'
import { frontCoupons, setFrontCoupons } from '../../domain/marketing/settings'
import { setLayout } from '../../domain/storefront/layout'

export default answer(marketing, {
  async doGetMyCouponList({ orderId, limit, offset }, { caller, db }) {
    return {
      list: await couponsForOrder(db, caller.userId, orderId, { limit, offset, fitting: true }),
    }
  },

  jumpCouponManage: (_, { caller, db }) => frontCoupons(db, caller.userId),
  setCouponSwitch: ({ isOpen: openCoupon }, { caller, db }) =>
    setLayout(db, caller.userId, { openCoupon }),
  updateCoupons: (wish, { caller, db }) =>
    setFrontCoupons(db, caller.userId, {
      A: { minCondition: wish.minConditionA, amount: wish.coupAmountA, total: wish.totalA },
      B: { minCondition: wish.minConditionB, amount: wish.coupAmountB, total: wish.totalB },
      C: { minCondition: wish.minConditionC, amount: wish.coupAmountC, total: wish.totalC },
    }),
})
