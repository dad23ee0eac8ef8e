import { at } from '../../clock'
import type { DemoStep } from '../../demo/world'
import { settings } from '../../settings'
import { topUpWallet } from './wallet'
import { applyForWithdrawal, bindPayee, moveWithdrawal } from './withdrawals'

/** Paid out some days ago, and one that waits on the operator desk. In yuan. */
const withdrawals = [
  { days: 9, yuan: 500, paidOut: true },
  { days: 0.4, yuan: 200, paidOut: false },
]

export const seed: DemoStep = async (db, { idOf, daysAgo }) => {
  await at(daysAgo(8), () => topUpWallet(db, idOf('苏苏爱逛街'), 50_000))
  // Without the stand-in for the providers nobody has paid for the demo's orders.
  if (!settings.standIns.payment) return
  const userId = idOf('林夕女装')
  const payee = { openId: `demo-${userId}`, wechatName: '林夕' }
  await bindPayee(db, userId, payee.openId, payee.wechatName)
  for (const { days, yuan, paidOut } of withdrawals) {
    const asked = { userId, cents: yuan * 100, ...payee }
    const { id } = await at(daysAgo(days), () => applyForWithdrawal(db, asked))
    if (!paidOut) continue
    await moveWithdrawal(db, id, 'begin')
    await at(daysAgo(days - 1), () => moveWithdrawal(db, id, 'payOut'))
  }
}
