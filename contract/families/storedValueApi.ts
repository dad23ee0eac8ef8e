import { id, int, me, money, text } from '../fields'
import { answers, get, post } from '../operation'
import type { PartnerFeeSettings } from './shoppingMall/partners'

export const storedValueApi = {
  /** A partner pays in, by WeChat, what the goods money lacks for an order. */
  createDistributorRechargeOrder: post(
    { userId: me, price: money, shopOrderInfoId: id },
    answers<{ payId: string; wxpay: string }>(),
    { once: true, right: 'resell' },
  ),
  /** What the shop holds for others: its customers' stored value, its partners' goods money. */
  doGetMyInfoMoney: get(
    { userId: me, shopId: me, source: text(1) },
    answers<{ price: string; goodsPrice: string; storedValue: string }>(),
  ),
  /** "1" once it is paid. */
  doGetDistributorRechargeOrderState: get({ payId: id }, answers<{ payState: string }>()),
  /** What a new partner of a shop pays. */
  doGetShopAgencyPriceSet: get({ shopId: id }, answers<PartnerFeeSettings>()),
  updateShopAgencyPriceSet: post(
    {
      shopId: me,
      agencyFee: money,
      price: money,
      num: int(),
      single: money,
      invitationReward: money,
    },
    undefined,
    { right: ['recruit', 'company'] },
  ),
}
