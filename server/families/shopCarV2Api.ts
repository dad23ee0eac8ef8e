import { shopCarV2Api } from '@contract/families/shopCarV2Api'
import { answer } from '../answer'
import { submitOrder } from '../domain/orders/album/buy'
import { payFromWallet } from '../domain/orders/pay'

export default answer(shopCarV2Api, {
  shopCarSubmitOrder: ({ orderTotalAmount: total, ...wish }, { caller, db }) =>
    submitOrder(db, caller, { ...wish, total }),
  orderPay: ({ orderId, payPassword, orderTotalAmount: total }, { caller, db }) =>
    payFromWallet(db, caller, { orderId, payPassword, remark: '', total }),
})
