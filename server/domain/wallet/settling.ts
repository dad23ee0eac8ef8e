import { and, eq, gt, notInArray, or, sum } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { sum as totalOf } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { balance, entry, userCoupon } from '../../db/schema'
import { notify } from '../../notices'
import { refuse } from '../../refusal'
import { readAccount } from '../accounts/accounts'
import { isOwedCoupon } from './ahead'
import { rewardsWith } from './claims'
import { lockBalances, transfer, type Leg } from './ledger'

interface Kept {
  owner: string
  at: string
  kind: string
  cents: number
  /** Nobody paid for it. */
  isGift: boolean
}
const sumOf = (rows: Kept[]) => totalOf(rows, ({ cents }) => cents)
const isPaid = ({ isGift }: Kept) => !isGift

/** Whose money paid ahead ends, in the words of the question and of the entries. */
const ends = {
  /** What others keep in the shop, and what its owner keeps elsewhere. */
  account: { does: '注销', done: '已注销账号' },
  /** What others keep in the shop: it has nothing to sell for that any more. */
  ownGoods: { does: '切换', done: '已切换为分销店铺' },
}

/** Each of the others hears who has gone, and what becomes of the money between them. */
async function tellOthers(db: Db, aboutId: string, kept: Kept[], done: string) {
  const { name } = await readAccount(db, aboutId)
  const others = kept.map(({ owner, at }) => (owner === aboutId ? at : owner))
  for (const told of new Set(others)) {
    const sumWhere = (wanted: (row: Kept) => boolean) => sumOf(kept.filter(wanted))
    const forgone = sumWhere((row) => row.at === told && isPaid(row))
    const returned = sumWhere((row) => row.owner === told && isPaid(row))
    const ended = sumWhere((row) => [row.at, row.owner].includes(told) && !isPaid(row))
    const said = [
      name + done,
      forgone && `放弃了在您店铺的预付款${sumText(yuan(forgone))}`,
      returned && `您的预付款${sumText(yuan(returned))}已退回您的钱包`,
      ended && `赠送金${sumText(yuan(ended))}已失效`,
    ]
    const message = said.filter(Boolean).join('，')
    await notify(db, told, 'news', '预付款已结清', { aboutId, message })
  }
}

/**
 * What others keep with somebody, or somebody with others as well: money that was paid ahead, a bonus or a reward
 * on top that nobody ever paid, and coupons that were paid for and not used. What was paid is spent first.
 */
export async function keptWith(db: Db, userId: string, { elsewhere = true } = {}): Promise<Kept[]> {
  const isWith = ({ at, owner }: { at: PgColumn; owner: PgColumn }) =>
    or(eq(at, userId), elsewhere ? eq(owner, userId) : undefined)
  const balances = await db
    .select()
    .from(balance)
    .where(and(notInArray(balance.kind, ['wallet', 'debt']), isWith(balance), gt(balance.cents, 0)))
    .orderBy(balance.kind, balance.owner, balance.at)
  const { userId: owner, shopId: at, paid } = userCoupon
  const coupons = await db
    .select({ owner, at, cents: sum(paid).mapWith(Number) })
    .from(userCoupon)
    .where(and(isOwedCoupon(), isWith({ owner, at })))
    .groupBy(owner, at)
    .orderBy(owner, at)
  const rewards = await rewardsWith(db, isWith(entry))
  const claims = balances.flatMap((row) => {
    const reward = rewards.find((one) => one.owner === row.owner && one.at === row.at)
    const given = { bonus: row.cents, goodsMoney: reward?.cents ?? 0 }[row.kind] ?? 0
    const gift = Math.min(row.cents, given)
    return [
      { ...row, cents: row.cents - gift, isGift: false },
      { ...row, cents: gift, isGift: true },
    ]
  })
  const paidFor = coupons.map((row) => ({ ...row, kind: 'coupon', isGift: false }))
  return [...claims, ...paidFor].filter(({ cents }): boolean => cents > 0)
}

/**
 * Ends the money paid ahead between others and somebody who goes, or gives up the own goods: what they keep
 * in shops they forgo, what others keep in theirs they pay back out of the wallet, and a bonus ends. Answers
 * what that comes to, as a question to them; "" for nothing.
 */
export async function settleAhead(db: Db, userId: string, end: keyof typeof ends) {
  const { does, done } = ends[end]
  const kept = await keptWith(db, userId, { elsewhere: end === 'account' })
  if (!kept.length) return ''
  const claims = kept.filter(({ kind }) => kind !== 'coupon')
  const wallets = kept.map(({ owner }) => ({ kind: 'wallet', owner }) as const)
  const wallet = { kind: 'wallet', owner: userId } as const
  const there = await lockBalances(db, [...(claims as Leg[]), wallet, ...wallets])
  const [own, others] = [
    kept.filter(({ owner }) => owner === userId),
    kept.filter(({ owner }) => owner !== userId),
  ]
  const back = others.filter(isPaid)
  const due = sumOf(back)
  if (due > there(wallet))
    refuse(
      `您的店铺需退还客户和合伙人预付的${sumText(yuan(due))}，钱包余额不足，请先充值后再${does}`,
    )
  await transfer(db, '', [
    ...claims.flatMap(({ kind, owner, at, cents }): Leg[] => [
      { kind: kind as Leg['kind'], owner, at, cents: -cents, category: 102, title: '预付款结清' },
      { kind: 'issued', owner: at, cents },
    ]),
    ...back.flatMap(({ owner, cents }): Leg[] => [
      { ...wallet, cents: -cents, category: 102, title: '退还预付款', partnerId: owner },
      { kind: 'wallet', owner, cents, category: 29, title: '店铺退还预付款' },
    ]),
  ])
  const isTheirs = end === 'account' ? eq(userCoupon.userId, userId) : undefined
  await db
    .update(userCoupon)
    .set({ endTime: now() })
    .where(and(or(eq(userCoupon.shopId, userId), isTheirs), isOwedCoupon()))
  await tellOthers(db, userId, kept, done)
  return [
    own.length && `您在其他店铺还有储值或货款${sumText(yuan(sumOf(own)))}，注销后将全部放弃。`,
    due && `您的店铺需退还客户和合伙人预付的${sumText(yuan(due))}，将从您的钱包扣除。`,
    back.length < others.length && '客户在您店铺的赠送金将失效。',
  ]
    .filter(Boolean)
    .join('')
}
