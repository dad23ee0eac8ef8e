import { moneyApi } from '@contract/families/moneyApi'
import { withdrawalFee } from '@contract/rules/withdrawal'
import { yuan } from '@contract/rules/money'
import { answer } from '../answer'
import { checkPayPassword } from '../domain/wallet/payPassword'
import { incomingMoney } from '../domain/wallet/incoming'
import { isPaidIntoWallet, payIntoWallet } from '../domain/wallet/topUps'
import { walletOf } from '../domain/wallet/wallet'
import { balanceRecordOf, balanceRecords } from '../domain/wallet/records'
import {
  applyForWithdrawal,
  bindPayee,
  withdrawalRecord,
  withdrawalsOf,
} from '../domain/wallet/withdrawals'
import { useWechatGrant } from '../domain/accounts/wechat'
import { refuse } from '../refusal'

export default answer(moneyApi, {
  async jumpWithdrawal(_, { caller, db }) {
    const { balance, payeeOpenId, payeeName, hasPassword } = await walletOf(db, caller.userId)
    return {
      walletBalance: yuan(balance),
      isPayPassword: hasPassword,
      appOpenId: payeeOpenId,
      appWxName: payeeName,
      minOpenId: '',
    }
  },

  async wxBindingOpenId({ openId, unionId, name, wxCode }, { caller, db }) {
    await useWechatGrant(db, wxCode, { openId, unionId })
    await bindPayee(db, caller.userId, openId, name || '微信用户')
  },

  async insertUserWithdraw(asked, { caller, db }) {
    const { userId } = caller
    const { openId, withdrawApplyTotal: cents } = asked
    await checkPayPassword(db, caller, asked.payPassword)
    const { payeeOpenId, payeeName } = await walletOf(db, userId)
    if (!payeeOpenId || openId !== payeeOpenId) refuse('请先绑定微信')
    if (asked.withdrawCharge !== withdrawalFee(cents)) refuse('服务费已变化，请重新提交')
    const made = { userId, cents, openId, wechatName: payeeName }
    return withdrawalRecord(await applyForWithdrawal(db, made))
  },

  async balanceRecharge({ paymentMethod, amount: cents }, { caller, db }) {
    const provider = paymentMethod === '1' ? 'alipay' : 'wechat'
    const order = await payIntoWallet(db, caller, { provider, cents })
    return provider === 'alipay' ? { alipay: order } : { wxpay: order }
  },
  async doGetBalanceRechargeState({ order }, { caller, db }) {
    return { payState: (await isPaidIntoWallet(db, caller, order)) ? '1' : '0' }
  },
  async doGetIncomingRecordList(page, { caller, db }) {
    return { list: await incomingMoney(db, caller.userId, page) }
  },
  doGetBalanceRecordList: async ({ type, ...page }, { caller, db }) => ({
    list: await balanceRecords(db, caller.userId, type, page),
  }),
  doGetBalanceRecordDetail: ({ id }, { caller, db }) => balanceRecordOf(db, caller.userId, id),
  doGetWithdrawalRecord: ({ queryType = '0', ...page }, { caller, db }) =>
    withdrawalsOf(db, caller.userId, queryType, page),
})
