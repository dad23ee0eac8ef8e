/*
 * Serves the wallet: shows the balance, takes withdrawals and top-ups, and lists what came and
 * went. Amounts are cents on the inside, and yuan() turns them round where this code builds the
 * reply. A withdrawal leans on an earlier wxBindingOpenId, which stores the payee that
 * insertUserWithdraw compares with the form. Codes in requests become words through wordOf before
 * the domain sees them.
 */
import { moneyApi } from '@contract/families/moneyApi'
import { withdrawalFee } from '@contract/rules/withdrawal'
import { yuan } from '@contract/rules/money'
import { wordOf } from '@contract/rules/steps'
import { movementKinds, payStates, topUpWays, withdrawalPeriods } from '@contract/rules/wallet'
import { answer } from '../answer'
import { checkPayPassword } from '../domain/wallet/payPassword'
import { incomingMoney } from '../domain/wallet/incoming'
import { hasPaid } from '../domain/wallet/payments'
import { payIntoWallet } from '../domain/wallet/topUps'
import { walletOf } from '../domain/wallet/wallet'
import { balanceRecordOf, balanceRecords } from '../domain/wallet/records'
import {
  applyForWithdrawal,
  bindPayee,
  withdrawalRecord,
  withdrawalsOf,
} from '../domain/wallet/withdrawals'
import { useWechatGrant } from '../domain/accounts/wechat'
import { isWechatThere } from '../providers'
import { refuse } from '../refusal'

export default answer(moneyApi, {
  async jumpWithdrawal(_, { caller, db }) {
    const { balance, free, payeeOpenId, payeeName, hasPassword } = await walletOf(db, caller.userId)
    return {
      walletBalance: yuan(balance),
      availableBalance: yuan(free),
      isPayPassword: hasPassword,
      appOpenId: payeeOpenId,
      appWxName: payeeName,
      minOpenId: '',
    }
  },

  async wxBindingOpenId({ openId, unionId, name, wxCode }, { caller, db }) {
    // The grant is used before the payee is stored, so an openId that nobody confirmed never
    // becomes the one to be paid.
    await useWechatGrant(db, wxCode, { openId, unionId })
    await bindPayee(db, caller.userId, openId, name || '微信用户')
  },

  async insertUserWithdraw(form, { caller, db }) {
    const { userId } = caller
    const { openId, withdrawApplyTotal: cents } = form
    // First of the checks: without the payment password the reply tells nothing about payee or
    // fee.
    await checkPayPassword(db, caller, form.payPassword)
    // The payee comes from the wallet, and the form's openId has to equal it. Two empty ones are
    // equal too, and pass only where isWechatThere() is false.
    const { payeeOpenId, payeeName } = await walletOf(db, userId)
    // Without WeChat the operator asks people how they want to be paid.
    if (openId !== payeeOpenId || (!payeeOpenId && isWechatThere())) refuse('请先绑定微信')
    // The fee the person agreed to has to be the one worked out now; a form filled in under
    // another fee is refused, not charged differently.
    if (form.withdrawCharge !== withdrawalFee(cents)) refuse('服务费已变化，请重新提交')
    const asked = { userId, cents, openId, wechatName: payeeName }
    return withdrawalRecord(await applyForWithdrawal(db, asked))
  },

  async balanceRecharge({ paymentMethod, amount: cents }, { caller, db }) {
    // The ! holds as long as the contract lets through only the codes that topUpWays lists.
    const provider = wordOf(topUpWays, paymentMethod)!
    const order = await payIntoWallet(db, caller, { provider, cents })
    return provider === 'alipay' ? { alipay: order } : { wxpay: order }
  },
  async doGetBalanceRechargeState({ order }, { caller, db }) {
    // There are just two answers: whatever hasn't been paid, for whatever reason, reads as
    // waiting.
    return { payState: payStates[(await hasPaid(db, caller.userId, order)) ? 'paid' : 'waiting'] }
  },
  async doGetIncomingRecordList(page, { caller, db }) {
    return { list: await incomingMoney(db, caller.userId, page) }
  },
  doGetBalanceRecordList: async ({ type, ...page }, { caller, db }) => ({
    list: await balanceRecords(db, caller.userId, wordOf(movementKinds, type)!, page),
  }),
  doGetBalanceRecordDetail: ({ id }, { caller, db }) => balanceRecordOf(db, caller.userId, id),
  // A missing queryType means all periods; the default doesn't apply to null.
  doGetWithdrawalRecord: ({ queryType = withdrawalPeriods.all, ...page }, { caller, db }) =>
    withdrawalsOf(db, caller.userId, wordOf(withdrawalPeriods, queryType)!, page),
})
