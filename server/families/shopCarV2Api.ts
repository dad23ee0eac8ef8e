import { shopCarV2Api } from '@contract/families/shopCarV2Api'
import { albumPayments } from '@contract/rules/albumOrder'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import { submitOrder } from '../domain/orders/album/buy'
import { payFromWallet } from '../domain/orders/pay'

export default answer(shopCarV2Api, {
  shopCarSubmitOrder({ orderTotalAmount: total, paymentMethod, ...wish }, { caller, db }) {
    const payment = wordOf(albumPayments, paymentMethod)!
    return submitOrder(db, caller, { ...wish, total, payment })
  },
  orderPay: ({ orderId, payPassword, orderTotalAmount: total }, { caller, db }) =>
    payFromWallet(db, caller, { orderId, payPassword, remark: '', total }),
})
