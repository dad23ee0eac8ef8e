import { marketing } from '@contract/families/shoppingMall/marketing'
import { answer } from '../../answer'
import { couponsForOrder } from '../../domain/marketing/coupons'

export default answer(marketing, {
  async doGetMyCouponList({ orderId, limit, offset }, { caller, db }) {
    return {
      list: await couponsForOrder(db, caller.userId, orderId, { limit, offset, fitting: true }),
    }
  },
})
