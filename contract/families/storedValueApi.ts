import { flag, id, int, me, money, oneOf, paging, text } from '../fields'
import { answers, get, post } from '../operation'
import type { Page } from '../reply'
import type { PaymentStart } from './mallOrderApi'
import type { PartnerFeeSettings } from './shoppingMall/partners'

/** A shop's offer to customers who pay in ahead. Both amounts are "" before the first one. */
export interface StoredValueOffer {
  openRecharge: '0' | '1'
  rechargePrice: string
  givePrice: string
  /** What the user has left there, with the bonus; "" for nothing. */
  surplus: string
}

/** The goods money and the agency fee that a partner has paid in at a shop, and the rest of both. */
export interface PartnerGoodsPayment {
  userId: string
  userHead: string
  userName: string
  price: string
  agencyFee: string
  createTime: string
  surplusPrice: string
  surplusAgencyFee: string
}

/** The money that a customer has stored in a shop, and the bonus on top. */
export interface MemberStoredValue {
  memberId: string
  memberHead: string
  memberName: string
  storedValuePrice: string
  givePrice: string
  createTime: string
  usedBalance: string
  surplusBalance: string
  usedGive: string
  surplusGive: string
  /** The member of staff who has brought them. */
  staffName: string
}

export const storedValueApi = {
  doGetShopStoredValueDetail: get({ shopId: id }, answers<StoredValueOffer>(), {
    moving: ['surplus'],
  }),
  updateShopStoredValueDetail: post(
    { userId: me, openRecharge: flag, rechargePrice: money, givePrice: money },
    undefined,
    { right: 'manage', edits: 'doGetShopStoredValueDetail' },
  ),
  /** A customer takes the offer of a shop, as it was shown. */
  submitOrder: post(
    {
      userId: me,
      shopId: id,
      payType: oneOf('1', '2', '4'),
      rechargePrice: money,
      givePrice: money,
      payPassword: text(6),
    },
    answers<PaymentStart & { payId: string }>(),
    { once: true },
  ),
  /** "1" once a customer has paid. */
  doGetRechargeState: get({ payId: id }, answers<{ payState: string }>()),
  doGetMyDistributorList: get({ shopId: me, ...paging }, answers<Page<PartnerGoodsPayment>>()),
  doGetShopMemberStoredValueList: get(
    { shopId: me, ...paging },
    answers<Page<MemberStoredValue>>(),
  ),

  /** A partner pays in, by WeChat, what the goods money lacks for an order. */
  createDistributorRechargeOrder: post(
    { userId: me, price: money, shopOrderInfoId: id },
    answers<{ payId: string; wxpay: string }>(),
    { once: true, right: ['resell', 'publish'] },
  ),
  /** The money that the shop holds for others: customers' stored value, partners' goods money. */
  doGetMyInfoMoney: get(
    { userId: me, shopId: me, source: text(1) },
    answers<{ price: string; goodsPrice: string; storedValue: string }>(),
  ),
  /** "1" once it is paid. */
  doGetDistributorRechargeOrderState: get({ payId: id }, answers<{ payState: string }>()),
  /** The fee for new partners of a shop. */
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
    { right: ['recruit', 'company'], edits: 'doGetShopAgencyPriceSet' },
  ),
}
