import { id, me, money } from '../fields'
import { answers, get, post } from '../operation'

export const storedValueApi = {
  /** A partner pays in, by WeChat, what the goods money lacks for an order. */
  createDistributorRechargeOrder: post(
    { userId: me, price: money, shopOrderInfoId: id },
    answers<{ payId: string; wxpay: string }>(),
  ),
  /** "1" once it is paid. */
  doGetDistributorRechargeOrderState: get({ payId: id }, answers<{ payState: string }>()),
}
