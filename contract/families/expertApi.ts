import { flag, id, int, me, money, needed, oneOf, optional, text } from '../fields'
import { answers, get, post } from '../operation'
import type { PaymentStart } from './mallOrderApi'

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

export const expertApi = {
  doGetMyConfig: get({ shopId: id }, answers<ExpertSettings>()),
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
    { right: 'manage' },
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
      /** What the applicant was shown; another one is refused. */
      price: money,
      inviteUserId: optional(id),
    },
    answers<PaymentStart>(),
    { once: true, right: 'joinExperts' },
  ),
}
