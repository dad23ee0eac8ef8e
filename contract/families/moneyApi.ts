import { id, me, money, needed, oneOf, optional, paging, text } from '../fields'
import { answers, get, post } from '../operation'
import type { PaymentStart } from './mallOrderApi'

export interface WalletSummary {
  walletBalance: string
  /** What of it may be spent or taken out: the rest is held for refunds. */
  availableBalance?: string
  isPayPassword: boolean
  /** The WeChat account to which withdrawals go; both "" when none is bound. */
  appOpenId: string
  appWxName: string
  /** The user in the mini program; "" when they never were there. */
  minOpenId: string
}

export interface BalanceRecord {
  id: string
  title: string
  /** "1" came in, "2" went out. */
  type: '1' | '2'
  price: string
  createTime: string
  category: number
  orderId: string
  remark: string
}

export interface WithdrawalRecord {
  id: string
  createTime: string
  withdrawApplyTotal: string
  withdrawCharge: string
  /** "1" and "2" in progress, "3" refused, "4" paid out. */
  state: string
}

/** Money that waits until a buyer has what was paid for. */
export interface IncomingRecord {
  orderId: string
  /** Head and name are the payer's. */
  head: string
  name: string
  createTime: string
  /** Pieces. */
  num: number
  price: string
  /** The part that went back; "" for nothing. */
  returnPrice: string
}

export const moneyApi = {
  jumpWithdrawal: get({ userId: me }, answers<WalletSummary>()),
  wxBindingOpenId: post({
    userId: me,
    openId: needed(100, '微信授权已失效，请重新登录'),
    unionId: text(100),
    /** WeChat's one-time word that the ids are the user's own. */
    wxCode: text(100),
    name: text(50),
  }),
  insertUserWithdraw: post(
    {
      userId: me,
      openId: text(100),
      /** "2" the payee bound in the app, "3" the one of the mini program. */
      address: oneOf('2', '3'),
      withdrawApplyTotal: money,
      withdrawCharge: money,
      payPassword: text(6),
    },
    answers<WithdrawalRecord>(),
    { once: true },
  ),
  /** Begins a payment into the own wallet: "1" by Alipay, "2" by WeChat. */
  balanceRecharge: post(
    { userId: me, openId: text(100), paymentMethod: oneOf('1', '2'), amount: money },
    answers<PaymentStart>(),
  ),
  /** "1" once the money has come, by the order string of its payment. */
  doGetBalanceRechargeState: get({ order: text(100) }, answers<{ payState: '0' | '1' }>()),
  doGetIncomingRecordList: get({ userId: me, ...paging }, answers<{ list: IncomingRecord[] }>()),
  doGetBalanceRecordList: get(
    { userId: me, type: oneOf('1', '2'), ...paging },
    answers<{ list: BalanceRecord[] }>(),
  ),
  doGetBalanceRecordDetail: get({ id }, answers<{ obj: BalanceRecord; shopName: string }>()),
  /** `queryType`: "0" all, "1" this month, "2" today. */
  doGetWithdrawalRecord: get(
    { userId: me, queryType: optional(oneOf('0', '1', '2')), ...paging },
    answers<{ list: WithdrawalRecord[]; total: string }>(),
  ),
}
