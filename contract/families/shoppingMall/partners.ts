import {
  flag,
  id,
  ids,
  me,
  money,
  needed,
  oneOf,
  optional,
  paging,
  scrolling,
  text,
} from '../../fields'
import { answers, get, post, postJson } from '../../operation'
import type { Discounts, PartnerFee } from '../../rules/partner'
import type { PaymentStart } from '../mallOrderApi'

/** The money that a partner keeps with suppliers, in yuan. */
interface GoodsPaymentBalance {
  price: string
  usePrice: string
  /** "" for an order that goods money can't pay. */
  surplusPrice: string
  agencyFee: string
  useAgencyFee: string
  surplusAgencyFee: string
}

/** A shop's programme for partners, with commissions in per cent. Texts are "" where nothing is set. */
export interface PartnerSettings extends Discounts {
  openDistribution: '0' | '1'
  /** The way to apply stands on the mall home. */
  openDistributionEntrance: '0' | '1'
  commissionRateOne: string
  commissionRateTwo: string
}

export interface PartnerFeeSettings extends PartnerFee {
  /** After so many pieces the agency fee is back. */
  num: string
}

/** The caller's application to one shop. */
export interface PartnerApplication {
  /** "0" none, "1" waiting, "2" granted, "3" refused. */
  state: string
  shopName: string
  createTime: string
  examineTime: string
  /** With which the applicant signs in. */
  appUserPhone: string
  name: string
  phone: string
  wechat: string
  address: string
  message: string
  /** The fee was paid online, and goes back after a refusal. */
  isPaid: boolean
  /** Why the shop doesn't take the caller at present. */
  text: string
}

/** The fee as it was when somebody applied, whatever the shop has set since. */
export type AgreedFee = Pick<PartnerFeeSettings, 'price' | 'agencyFee'>

export interface ReceivedApplication {
  id: string
  name: string
  createTime: string
  phone: string
  wechat: string
  address: string
  message: string
  /** 1 waiting, 2 granted, 3 refused. */
  applicationState: number
  /** "5" is settled between the parties. */
  payType: string
  /** Nothing was asked for. */
  isFree: boolean
  /** "0" until the shop holds the goods money. */
  recharge: '0' | '1'
  fee: AgreedFee
  inviteUserName: string
  /** For whoever brought the partner. */
  reward: string
}

export interface PartnerShop {
  userId: string
  name: string
  head: string
  time: string
  phone: string
  wechat: string
  address: string
  /** How many of the owner's products it sells. */
  num: number
  distributorId: string
  recharge: '0' | '1'
  fee: AgreedFee
  inviteUserName: string
  reward: string
}

export interface GoodsRechargeRecord {
  mon: number
  orderId: string
  title: string
  price: string
  createTime: string
}

/** Somebody's earnings from one order. */
export interface PartnerOrder {
  id: string
  head: string
  name: string
  createTime: string
  /** 1 not sent yet, 2 on its way, 3 in the wallet, 4 refunded. */
  type: number
  rebate: string
  text: string
}

export interface AppliedShop {
  userId: string
  head: string
  name: string
  time: string
  shopProNum: number
  /** How many of them the caller sells. */
  num: number
}

export interface InvitedPartner {
  head: string
  name: string
  createTime: string
  price: string
}

/** All "" and 0 where there is none. */
interface ParentShop {
  parentId: string
  head: string
  name: string
  new: number
  all: number
  phone: string
}

/** What a discount would do to the prices that buyers see. */
export interface PriceQuestion {
  /** So many goods would cost something else; `plain` ones have no price of their own. */
  goods: number
  plain: number
  /** One of them, in yuan. */
  example?: { name: string; before: string; after: string }
}

/**
 * Whose prices follow a discount: those of all goods, or of those without a price of their own. With "ask"
 * nothing is written, and the answer is what is to be asked before.
 */
const goods = optional(oneOf('ask', 'all', 'plain'))

/** Runs a partner programme: sellers in their own section, a head beside its staff and stores. */
const recruits = { right: ['recruit' as const, 'company' as const] }

const applicant = {
  name: needed(50, '请填写姓名'),
  address: needed(200, '请填写地址'),
  phone: needed(20, '请填写手机号'),
  wechat: text(50),
}
const decision = { userId: me, applicationId: id, applicationState: oneOf('2', '3') }

/** Of /api/shoppingMall/…: partner shops, experts, companies. */
export const partners = {
  /**
   * Takes many goods of the company over: as copies, or to sell them for it. Besides the first
   * twenty, which one tap chooses, twenty more may have been chosen by hand.
   */
  batchCopyProductToShop: postJson({ userId: me, shopId: id, list: ids(40) }, undefined, {
    right: 'publish',
    once: true,
  }),
  batchAddAgentProduct: postJson({ userId: me, shopUserId: id, list: ids(40) }, undefined, {
    once: true,
    right: 'resell',
  }),
  /** With an order, what its supplier holds; else what all of them do. */
  doGetLoan: post({ userId: me, orderId: optional(id) }, answers<GoodsPaymentBalance>(), {
    reads: true,
  }),

  jumpDistributionSetting: get({ userId: me }, answers<PartnerSettings>(), {
    ...recruits,
    moving: ['openDistribution', 'openDistributionEntrance'],
  }),
  setDistributionSwitch: post({ userId: me, isOpen: flag }, undefined, recruits),
  setDistributionApplicationSwitch: post({ userId: me, isOpen: flag }, undefined, recruits),
  /** Sets the commissions; with the discounts it prices all goods anew. */
  setCommissionProportion: post(
    {
      userId: me,
      commissionRateOne: money,
      commissionRateTwo: money,
      oneDiscountA: optional(money),
      oneDiscountB: optional(money),
      twoDiscountA: optional(money),
      twoDiscountB: optional(money),
      goods,
    },
    answers<PriceQuestion | null>(),
    { ...recruits, edits: 'jumpDistributionSetting' },
  ),
  updateShopProductPrice: post(
    { userId: me, oneDiscountA: money, twoDiscountA: money, goods },
    answers<PriceQuestion | null>(),
    { ...recruits, edits: 'jumpDistributionSetting' },
  ),

  jumpDistributorApplication: get({ userId: me, shopUserId: id }, answers<PartnerApplication>()),
  /** Applies; what is to be paid, both settle themselves. */
  distributorApplication: post(
    {
      ...applicant,
      userId: me,
      shopUserId: id,
      remarks: text(500),
      inviteUserId: optional(id),
    },
    undefined,
    { once: true, right: ['join', 'becomeOther'] },
  ),
  /** Applies by paying the fee; "5" is settled between the parties. */
  distributorApplicationByCompany: post(
    {
      ...applicant,
      userId: me,
      shopUserId: id,
      payType: oneOf('1', '2', '4', '5'),
      payPassword: text(6),
      /** The price and its terms as the applicant was shown them; others are refused. */
      price: optional(money),
      agencyFee: optional(money),
      single: optional(money),
      inviteUserId: optional(id),
    },
    answers<PaymentStart>(),
    { once: true, right: ['join', 'becomeOther'] },
  ),

  doGetApplicationRecord: get({ userId: me }, answers<{ list: ReceivedApplication[] }>(), recruits),
  examineDistributionApplication: post(decision, undefined, recruits),
  /** The same for an application whose fee the parties settle themselves. */
  'v2/examineDistributionApplication': post(decision, undefined, recruits),
  /** The partner has paid outside the app what was agreed, as the owner was shown it. */
  'v2/rechargeDistributionGoods': post(
    { userId: me, distributorId: id, price: money, goodsPrice: money, agencyFee: money },
    undefined,
    recruits,
  ),
  /** The payments of a partner of the caller. */
  'v2/doGetDistributionGoodsRecord': get(
    { userId: id },
    answers<{ list: GoodsRechargeRecord[] }>(),
    recruits,
  ),
  /** `sort`: "1" the latest first, "2" the earliest. */
  doGetMyDistributionShopList: get(
    { userId: me, queryName: text(50), sort: optional(oneOf('1', '2')), ...paging },
    answers<{ list: PartnerShop[] }>(),
    recruits,
  ),
  doGetDistributionOrderList: get(
    { userId: me, type: oneOf('1', '2', '3', '4'), ...scrolling },
    answers<{ list: PartnerOrder[] }>(),
    recruits,
  ),

  doGetMySuperiorShopList: get(
    {
      userId: me,
      queryName: text(50),
      sort: optional(oneOf('1', '2')),
      state: oneOf('1', '2', '3'),
      ...paging,
    },
    answers<{ list: AppliedShop[] }>(),
  ),
  doGetDistributorInvitationRecord: post(
    { userId: me, ...paging },
    answers<{ list: InvitedPartner[] }>(),
    { reads: true },
  ),
  doGetInvitationReward: post({ userId: me }, answers<{ price: string }>(), { reads: true }),
  doGetMyParent: get({ userId: me }, answers<ParentShop>()),
}
