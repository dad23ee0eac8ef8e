/*
 * Takes money out of wallets in steps: an application moves the amount from the wallet to the
 * payout account at once, and later steps begin, pay out or refuse it. Only a refusal moves money
 * again, by the same amount the other way. The withdrawal's id stands on both transfers, which
 * ties them to its row. Open withdrawals and leftover money also keep an account from being
 * erased.
 */
import { and, desc, eq, gte, inArray, sum } from 'drizzle-orm'
import type { WithdrawalRecord } from '@contract/families/moneyApi'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import type { WithdrawalPeriod } from '@contract/rules/wallet'
import {
  leastWithdrawal,
  openWithdrawals,
  takenWithdrawals,
  withdrawalFee,
  withdrawalFeeText,
  withdrawalStates,
  withdrawalSteps,
  type WithdrawalStep,
} from '@contract/rules/withdrawal'
import { now, startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { forgetMade } from '../../db/once'
import type { PageWish } from '../../db/lists'
import { payee, withdrawal } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { takeStep } from '../steps'
import { transfer } from './ledger'
import { moneyOnItsWay } from './shares'
import { balanceOf } from './wallet'

export type Withdrawal = typeof withdrawal.$inferSelect

/**
 * Spread straight into the new row, so these names must match the table's columns.
 */
interface Asked {
  userId: string
  cents: number
  openId: string
  wechatName: string
}

/**
 * One payee per user: binding again replaces both the id and the name.
 */
export async function bindPayee(db: Db, userId: string, openId: string, name: string) {
  await db
    .insert(payee)
    .values({ userId, openId, name })
    .onConflictDoUpdate({ target: payee.userId, set: { openId, name } })
}

/**
 * Shows the full amount asked for; the fee is worked out from it here, not read from the stored
 * charge.
 */
export const withdrawalRecord = (row: Withdrawal): WithdrawalRecord => ({
  id: row.id,
  createTime: timeText(row.createTime),
  withdrawApplyTotal: yuan(row.cents),
  withdrawCharge: withdrawalFeeText(row.cents),
  state: withdrawalStates[row.state],
})

/**
 * Functions, not dates, so that the start of the day or month is found anew at each call.
 */
const starts: Record<WithdrawalPeriod, () => Date> = {
  all: () => new Date(0),
  month: () => startOf('month'),
  day: () => startOf('day'),
}

/** Withdrawals of a period, and the sum that they took from the balance for good. */
export async function withdrawalsOf(
  db: Db,
  userId: string,
  period: WithdrawalPeriod,
  { limit = 10, offset = 1 }: PageWish,
) {
  const asked = and(eq(withdrawal.userId, userId), gte(withdrawal.createTime, starts[period]()))
  // Pages count from 1: page 3 with a limit of 10 skips 20 rows. The id settles the order of equal
  // times, so that no row shows on two pages.
  const rows = await db
    .select()
    .from(withdrawal)
    .where(asked)
    .orderBy(desc(withdrawal.createTime), desc(withdrawal.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  // Sums the whole period, not just the page. With no matching row the sum is null, hence the 0
  // below.
  const [all] = await db
    .select({ cents: sum(withdrawal.cents).mapWith(Number) })
    .from(withdrawal)
    .where(and(asked, inArray(withdrawal.state, takenWithdrawals)))
  return { list: rows.map(withdrawalRecord), total: yuan(all?.cents ?? 0) }
}

/** Takes the amount from the balance; the fee is kept from what is paid out. */
export async function applyForWithdrawal(db: Db, asked: Asked): Promise<Withdrawal> {
  // Measured before the fee is taken off.
  if (asked.cents < leastWithdrawal) refuse('提现最少1元')
  const [row] = await db
    .insert(withdrawal)
    .values({ ...asked, id: newId(), charge: withdrawalFee(asked.cents), createTime: now() })
    .returning()
  // Both legs carry the full amount; the fee stands only in the row's charge. Run this in a
  // transaction, or a transfer that fails would leave a withdrawal without money behind it.
  await transfer(db, row!.id, [
    {
      kind: 'wallet',
      owner: asked.userId,
      cents: -asked.cents,
      category: 1,
      title: asked.openId ? '提现到微信' : '提现',
      remark: '提现申请',
    },
    { kind: 'payout', owner: asked.userId, cents: asked.cents },
  ])
  return row!
}

const machine = {
  table: withdrawal,
  steps: withdrawalSteps,
  stands: {
    applied: '这笔提现还没有开始处理',
    begun: '这笔提现正在处理',
    refused: '这笔提现已被处理',
    paidOut: '这笔提现已被处理',
  },
}

/**
 * The row lock makes two steps on one withdrawal follow each other, which needs a transaction
 * around the call. The answer is the row as read before the step.
 */
export async function moveWithdrawal(db: Db, id: string, name: WithdrawalStep) {
  const [row] = await db.select().from(withdrawal).where(eq(withdrawal.id, id)).for('update')
  const asked = found(row)
  const { userId, cents } = asked
  // Beginning leaves the end time empty; paying out and refusing both set it.
  await takeStep(db, machine, [asked], name, { endTime: name === 'begin' ? null : now() })
  const amount = `您申请提现的${sumText(yuan(cents))}`
  if (name === 'payOut')
    await notify(db, userId, 'news', '提现成功', { message: `${amount}已到账` })
  // Paying out moves nothing here, since the amount left the wallet with the application.
  if (name !== 'refuse') return asked
  const message = `${amount}未通过，金额已退回余额`
  await notify(db, userId, 'news', '提现未通过', { message })
  await forgetMade(db, [userId], id)
  // Undoes the application's transfer in full: 5000 taken then comes back as 5000, with no fee
  // kept.
  await transfer(db, id, [
    { kind: 'payout', owner: userId, cents: -cents },
    {
      kind: 'wallet',
      owner: userId,
      cents,
      category: 39,
      title: '提现退回',
      remark: '提现未通过，金额已退回余额',
    },
  ])
  return asked
}

// A text from tie names what still stands in the way, and an empty one means nothing does. Money
// under way is checked first, as it may yet reach the wallet.
onErase('wallet', {
  async tie(db, userId) {
    const [open] = await db
      .select({ id: withdrawal.id })
      .from(withdrawal)
      .where(and(eq(withdrawal.userId, userId), inArray(withdrawal.state, openWithdrawals)))
      .limit(1)
    if (open || (await moneyOnItsWay(db, userId))) return '您还有未到账的款项，请到账后再注销'
    // Less than this can't be had out of a wallet.
    const left = await balanceOf(db, userId)
    // Only this much: what is due to others has been taken out, and has to stay until then.
    return left >= leastWithdrawal ? `您的钱包里还有余额，请提现${sumText(yuan(left))}后再注销` : ''
  },
  owns: [payee],
})

// The demo module is loaded only when this function is called.
seeds('wallet', ['orders'], () => import('./demo'))
