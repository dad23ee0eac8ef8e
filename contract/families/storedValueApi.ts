import { flag, id, int, me, money, oneOf, paging, text } from '../fields'
import { answers, get, post } from '../operation'
import type { Page } from '../reply'
import type { PaymentStart } from './mallOrderApi'
import type { PartnerFeeSettings } from './shoppingMall/partners'

/** What a shop gives to who pays in ahead. Both amounts are "" before the first offer. */
export interface StoredValueOffer {
  openRecharge: '0' | '1'
  rechargePrice: string
  givePrice: string
}

/** What a partner has paid in at a shop, goods money and agency fee, and what is left of it. */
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

/** What a customer has stored in a shop, and the bonus on top. */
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
  /** Who of the staff has brought them. */
  staffName: string
}

export const storedValueApi = {
  doGetShopStoredValueDetail: get({ shopId: id }, answers<StoredValueOffer>()),
  updateShopStoredValueDetail: post(
    { userId: me, openRecharge: flag, rechargePrice: money, givePrice: money },
    undefined,
    { right: 'manage' },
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
