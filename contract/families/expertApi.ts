import {
  flag,
  id,
  int,
  me,
  money,
  needed,
  ofDays,
  oneOf,
  optional,
  paging,
  scrolling,
  text,
} from '../fields'
import { answers, get, post } from '../operation'
import type { PaymentStart } from './mallOrderApi'
import type { PartnerOrder } from './shoppingMall/partners'

/** A shop's programme for experts, in yuan and per cent. */
export interface ExpertSettings {
  /** "" as long as there is none. */
  id: string
  thresholdAmount: string
  commissionRate: string
  invitationReward: string
  /** A new expert gets coupons of 20 yuan worth the fee. */
  isPush: boolean
}

/** An expert of the shop. */
export interface ExpertRow {
  id: string
  name: string
  createTime: string
  phone: string
  /** The fee that was paid. */
  price: string
  address: string
  inviteName: string
}

interface ExpertFee {
  id: string
  head: string
  name: string
  price: string
  createTime: string
}

/** An expert who came by the caller's invitation, and the reward for it. */
interface InvitedExpert {
  id: string
  head: string
  name: string
  createTime: string
  inviteReward: string
}

export const expertApi = {
  /** `text` says why the caller can't become an expert there; "" where they can. */
  doGetMyConfig: get({ shopId: id }, answers<ExpertSettings & { text: string }>()),
  editMyConfig: post(
    {
      id: text(40),
      shopId: me,
      operatorId: me,
      thresholdAmount: money,
      invitationReward: money,
      commissionRate: money,
      couponNum: int(),
      isPush: flag,
    },
    undefined,
    { right: 'leadExperts', edits: 'doGetMyConfig' },
  ),
  /** `type` as in `programmeOwners`; no programme where it isn't open. */
  doGetExpertConfigByUserId: get(
    { userId: me, type: oneOf('1', '2') },
    answers<{ expertConfig?: ExpertSettings }>(),
  ),
  /** The reward that the caller's shop gives for another expert. */
  doGetExpertInvitationReward: get({ userId: me }, answers<{ invitationReward: string }>()),
  doGetExpertInviteRecord: get(
    { userId: me, ...ofDays, ...paging },
    answers<{ total: number; totalPrice: string; list: InvitedExpert[] }>(),
  ),
  doGetMyExpertList: get({ userId: me, ...paging }, answers<{ list: ExpertRow[] }>()),
  doGetMyExpertRechargeRecord: get(
    { userId: me, ...paging },
    answers<{ totalPrice: string; list: ExpertFee[] }>(),
  ),
  /** The earnings of experts; `type` as in `settlements`. */
  doGetExpertOrderList: get(
    { userId: me, type: oneOf('1', '2', '3', '4'), ...scrolling },
    answers<{ list: PartnerOrder[] }>(),
  ),
  /** Becomes an expert by paying the fee; "4" is the wallet. */
  becomeExpert: post(
    {
      userId: me,
      shopId: id,
      name: needed(50, '请输入姓名'),
      phone: needed(20, '请输入手机号'),
      address: needed(200, '请输入地址'),
      payType: oneOf('2', '4'),
      payPassword: text(6),
      /** The price that the applicant was shown; another one is refused. */
      price: money,
      inviteUserId: optional(id),
    },
    answers<PaymentStart>(),
    { once: true, right: ['joinExperts', 'becomeOther'] },
  ),
}
