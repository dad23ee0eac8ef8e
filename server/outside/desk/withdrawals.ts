/*
 * Lists requests for withdrawal, those still open first, and moves them from state to state. The
 * contract's withdrawalSteps says from which states a step may start; the rows derive their
 * buttons from it, and a button leads to the action of the same name, which move has built. The
 * same condition, isOpen, counts the waiting requests and sorts the list, so the two agree on what
 * is open.
 */
import { eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { yuanFixed } from '@contract/rules/money'
import {
  openWithdrawals,
  withdrawalSteps,
  type WithdrawalState,
  type WithdrawalStep,
} from '@contract/rules/withdrawal'
import { timeText } from '../../clock'
import { isOneOf, longestWaiting } from '../../db/lists'
import { account, withdrawal } from '../../db/schema'
import { readAccount } from '../../domain/accounts/accounts'
import { isPlayMoneyAbout } from '../../domain/wallet/payments'
import { moveWithdrawal } from '../../domain/wallet/withdrawals'
import { foundIn, longList } from './list'
import { action, amount, table, type DeskPage } from './parts'

/**
 * The Record type makes the compiler demand a word for a state added to the contract; labels does
 * the same for steps.
 */
const states: Record<WithdrawalState, string> = {
  applied: '待处理',
  begun: '处理中',
  refused: '已退回',
  paidOut: '已到账',
}
const labels: Record<WithdrawalStep, string> = {
  begin: '开始处理',
  payOut: '确认到账',
  refuse: '退回',
}
/**
 * Gives the steps whose "from" names this state, in the order in which the contract writes them. A
 * state that no step starts from gets an empty cell. The cast widens the list, since includes
 * would otherwise reject states outside it.
 */
const stepsFrom = (state: WithdrawalState) =>
  (Object.keys(withdrawalSteps) as WithdrawalStep[]).filter((step) =>
    (withdrawalSteps[step].from as readonly string[]).includes(state),
  )
/**
 * Builds the action for one step. The account is read after the move because its id is known only
 * from what moveWithdrawal returns; the resulting sentence names the person and the sum, with 1250
 * cents shown as 12.50.
 */
const move = (step: WithdrawalStep, said: string): NonNullable<DeskPage['actions']>[string] =>
  async function (db, { id = '' }) {
    const { userId, cents } = await moveWithdrawal(db, id, step)
    const { name, phone } = await readAccount(db, userId)
    return `${said}：${name} ${phone}，￥${yuanFixed(cents)}`
  }

const isOpen = isOneOf(withdrawal.state, openWithdrawals)

export const withdrawals: DeskPage = {
  path: 'withdrawals',
  title: '提现',
  waiting: (db) => db.$count(withdrawal, isOpen),
  async show(db, query) {
    // Asked once for the page and then repeated beside the sum in each row, where the operator
    // looks before paying.
    const warning = (await isPlayMoneyAbout(db))
      ? html`<p class="warning">可能来自模拟支付，请勿付真钱</p>`
      : ''
    // Two sums are shown: what was asked, and what is to be paid after the charge. For 1250 cents
    // with a charge of 50 these are 12.50 and 12.00. The button for refusing is the one not marked
    // as main.
    return html`<p class="quiet">
        微信昵称无法用于转账：请致电申请人，索取支付宝账号和真实姓名，或微信收款码。
      </p>
      ${longList(query, {
        searched: '申请人或手机号',
        read: ({ search, limit, offset }) =>
          db
            .select({ withdrawal, name: account.name, phone: account.phone })
            .from(withdrawal)
            .innerJoin(account, eq(account.id, withdrawal.userId))
            .where(foundIn([account.name, account.phone], search))
            .orderBy(...longestWaiting(isOpen, withdrawal.createTime, withdrawal.endTime))
            .limit(limit)
            .offset(offset),
        show: (rows) =>
          table(
            ['申请人', '提现金额', '实付', '微信', '申请时间', '状态', ''],
            rows.map(({ withdrawal: row, name, phone }) => [
              `${name} ${phone}`,
              html`${amount(yuanFixed(row.cents))}${warning}`,
              amount(yuanFixed(row.cents - row.charge)),
              row.wechatName || row.openId,
              timeText(row.createTime),
              states[row.state],
              html`${stepsFrom(row.state).map((step) =>
                action(
                  'withdrawals',
                  step,
                  labels[step],
                  { id: row.id },
                  { main: step !== 'refuse' },
                ),
              )}`,
            ]),
            '没有提现申请',
          ),
      })}`
  },
  actions: {
    begin: move('begin', '已开始处理'),
    payOut: move('payOut', '已确认到账'),
    refuse: move('refuse', '已退回用户余额'),
  },
}
