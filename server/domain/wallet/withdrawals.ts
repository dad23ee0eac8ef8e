import { and, desc, eq, gte, inArray, ne, sum } from 'drizzle-orm'
import type { WithdrawalRecord } from '@contract/families/moneyApi'
import { yuan } from '@contract/rules/money'
import { leastWithdrawal, withdrawalFee, withdrawalFeeText } from '@contract/rules/withdrawal'
import { now, thisMonth, timeText, today } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { wallet, withdrawal } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { balanceOf, moneyOnItsWay, moveMoney } from './wallet'

export type Withdrawal = typeof withdrawal.$inferSelect

interface Asked {
  userId: string
  cents: number
  openId: string
  wechatName: string
}

export async function bindPayee(db: Db, userId: string, openId: string, name: string) {
  const payee = { payeeOpenId: openId, payeeName: name }
  await db
    .insert(wallet)
    .values({ userId, ...payee })
    .onConflictDoUpdate({ target: wallet.userId, set: payee })
}

export const withdrawalRecord = (row: Withdrawal): WithdrawalRecord => ({
  id: row.id,
  createTime: timeText(row.createTime),
  withdrawApplyTotal: yuan(row.cents),
  withdrawCharge: withdrawalFeeText(row.cents),
  state: row.state,
})

/** The first moment of a period: "1" this month, "2" today. */
const starts = {
  0: () => new Date(0),
  1: thisMonth,
  2: today,
}

/** Withdrawals of a period, and what they took from the balance for good. */
export async function withdrawalsOf(
  db: Db,
  userId: string,
  period: '0' | '1' | '2',
  { limit = 10, offset = 1 }: PageWish,
) {
  const asked = and(eq(withdrawal.userId, userId), gte(withdrawal.createTime, starts[period]()))
  const rows = await db
    .select()
    .from(withdrawal)
    .where(asked)
    .orderBy(desc(withdrawal.createTime), desc(withdrawal.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const [all] = await db
    .select({ cents: sum(withdrawal.cents).mapWith(Number) })
    .from(withdrawal)
    .where(and(asked, ne(withdrawal.state, '3')))
  return { list: rows.map(withdrawalRecord), total: yuan(all?.cents ?? 0) }
}

/** Takes the amount from the balance; the fee is kept from what is paid out. */
export async function applyForWithdrawal(db: Db, asked: Asked): Promise<Withdrawal> {
  if (asked.cents < leastWithdrawal) refuse('提现最少1元')
  const [row] = await db
    .insert(withdrawal)
    .values({ ...asked, id: newId(), charge: withdrawalFee(asked.cents), createTime: now() })
    .returning()
  await moveMoney(db, {
    userId: asked.userId,
    cents: -asked.cents,
    category: 1,
    title: '提现到微信',
    remark: '提现申请',
  })
  return row!
}

const steps = {
  begin: { from: ['1'], to: '2' },
  payOut: { from: ['2'], to: '4' },
  refuse: { from: ['1', '2'], to: '3' },
}
export type WithdrawalStep = keyof typeof steps

/** The steps that are open to a withdrawal in a state. */
export const withdrawalSteps = (state: string) =>
  (Object.keys(steps) as WithdrawalStep[]).filter((step) => steps[step].from.includes(state))

export async function moveWithdrawal(db: Db, id: string, step: WithdrawalStep) {
  const { from, to } = steps[step]
  const [row] = await db
    .update(withdrawal)
    .set({ state: to, endTime: to === '2' ? null : now() })
    .where(and(eq(withdrawal.id, id), inArray(withdrawal.state, from)))
    .returning()
  if (!row) return refuse('这笔提现已被处理')
  if (to === '3')
    await moveMoney(db, {
      userId: row.userId,
      cents: row.cents,
      category: 39,
      title: '提现退回',
      remark: '提现未通过，金额已退回余额',
    })
}

onErase('wallet', {
  async tie(db, userId) {
    const [open] = await db
      .select({ id: withdrawal.id })
      .from(withdrawal)
      .where(and(eq(withdrawal.userId, userId), inArray(withdrawal.state, ['1', '2'])))
      .limit(1)
    if (open || (await moneyOnItsWay(db, userId))) return '您还有未到账的款项，请到账后再注销'
    // Less than this can't be had out of a wallet.
    const worthwhile = (await balanceOf(db, userId)) >= leastWithdrawal
    return worthwhile ? '您的钱包里还有余额，请提现后再注销' : ''
  },
  erase: (db, userId) =>
    db.update(wallet).set({ payeeOpenId: '', payeeName: '' }).where(eq(wallet.userId, userId)),
})

seeds('wallet', ['orders'], () => import('./demo'))
