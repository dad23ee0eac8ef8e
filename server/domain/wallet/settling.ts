import { and, eq, gt, inArray, or } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { balance } from '../../db/schema'
import { notify } from '../../notices'
import { refuse } from '../../refusal'
import { lockBalances, transfer, type Leg } from './ledger'

/** Money that was paid ahead, and a bonus on top that nobody ever paid. */
const kinds = ['storedValue', 'goodsMoney', 'agencyFee', 'bonus'] as const
const isKind = inArray(balance.kind, [...kinds])

/**
 * Ends the money paid ahead between others and somebody who goes: what they keep in shops they forgo,
 * what others keep in theirs they pay back out of the wallet, and a bonus ends. Answers what that comes
 * to, as a question to whoever goes; "" for nothing.
 */
export async function settleAhead(db: Db, userId: string) {
  const kept = await db
    .select()
    .from(balance)
    .where(and(isKind, or(eq(balance.owner, userId), eq(balance.at, userId)), gt(balance.cents, 0)))
    .orderBy(balance.kind, balance.owner, balance.at)
  if (!kept.length) return ''
  const wallets = kept.map(({ owner }) => ({ kind: 'wallet', owner }) as const)
  const wallet = { kind: 'wallet', owner: userId } as const
  const there = await lockBalances(db, [...(kept as Leg[]), wallet, ...wallets])
  const [own, others] = [
    kept.filter(({ owner }) => owner === userId),
    kept.filter(({ owner }) => owner !== userId),
  ]
  const back = others.filter(({ kind }) => kind !== 'bonus')
  const due = sum(back, ({ cents }) => cents)
  if (due > there(wallet))
    refuse(`您的店铺需退还客户和合伙人预付的￥${yuan(due)}，钱包余额不足，请先充值后再注销`)
  await transfer(db, '', [
    ...kept.flatMap(({ kind, owner, at, cents }): Leg[] => [
      { kind: kind as Leg['kind'], owner, at, cents: -cents, category: 102, title: '账号注销结清' },
      { kind: 'issued', owner: at, cents },
    ]),
    ...back.flatMap(({ owner, cents }): Leg[] => [
      { ...wallet, cents: -cents, category: 102, title: '退还预付款', partnerId: owner },
      { kind: 'wallet', owner, cents, category: 29, title: '店铺注销退还预付款' },
    ]),
  ])
  for (const { kind, owner, at, cents } of kept) {
    const ended = owner === userId ? '对方已注销账号，放弃了' : '店铺已注销，'
    const what = kind === 'bonus' ? `赠送金￥${yuan(cents)}已失效` : `预付款￥${yuan(cents)}`
    const returned = owner !== userId && kind !== 'bonus' ? '已退回您的钱包' : ''
    const told = owner === userId ? at : owner
    await notify(db, told, 'news', '预付款已结清', {
      aboutId: userId,
      message: ended + what + returned,
    })
  }
  const forgone = sum(own, ({ cents }) => cents)
  return [
    forgone && `您在其他店铺还有储值或货款￥${yuan(forgone)}，注销后将全部放弃。`,
    due && `您的店铺需退还客户和合伙人预付的￥${yuan(due)}，将从您的钱包扣除。`,
    due < sum(others, ({ cents }) => cents) && '客户在您店铺的赠送金将失效。',
  ]
    .filter(Boolean)
    .join('')
}
