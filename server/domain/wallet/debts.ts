import { and, eq, gt, inArray, sql } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import { keysOf } from '@contract/rules/steps'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { account, balance } from '../../db/schema'
import { eachAlone, transaction } from '../../db/transaction'
import { notify } from '../../notices'
import { readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { lockBalances, onMoney, transfer, type Leg } from './ledger'
import { commissionsAskedFrom, heldForReturns } from './returns'

/**
 * What somebody owes because it wasn't in the wallet when it was due, and how both sides read of it once
 * it is paid: a commission that had to come back, which the supplier advanced, and the part of an agency
 * fee that a partner has earned back.
 */
const debts = {
  debt: {
    pays: { category: 102, title: '抵扣已退订单佣金' },
    gets: { category: 40, title: '合伙人归还佣金' },
  },
  feeDebt: {
    pays: { category: 102, title: '返还合伙人品牌代理金' },
    gets: { category: 103, title: '品牌代理金返还' },
  },
} as const satisfies Partial<Record<Leg['kind'], unknown>>
type DebtKind = keyof typeof debts
export const debtKinds = keysOf(debts)
const isDebt = sql`${isOneOf(balance.kind, debtKinds)} and ${balance.cents} > 0`

export type Debt = Pick<typeof balance.$inferSelect, 'owner' | 'at' | 'cents'>

/**
 * Tells both sides of a debt when it arises: it stands in no list until it is paid. `what` has to be paid
 * and couldn't, or not in full.
 */
export async function tellOfDebt(db: Db, { owner, at, cents }: Debt, what: string) {
  const people = await db
    .select({ id: account.id, name: account.name })
    .from(account)
    .where(inArray(account.id, [owner, at]))
  const nameOf = (userId: string) => people.find(({ id }) => id === userId)?.name ?? ''
  const open = `余额不足，还差￥${yuan(cents)}`
  await notify(db, owner, 'news', `您有待付的${what}`, {
    aboutId: at,
    message: `应付给${nameOf(at)}的${what}，您的${open}，有余额后将自动扣除`,
  })
  await notify(db, at, 'news', `您有待收的${what}`, {
    aboutId: owner,
    message: `${nameOf(owner)}应付给您的${what}，因对方${open}，对方有余额后将自动到账`,
  })
}

const owedWith = prepared((db) =>
  db
    .select()
    .from(balance)
    .where(and(eq(balance.owner, given('owner')), isDebt))
    .orderBy(balance.kind, balance.at),
)

/** Pays what somebody owes, as far as there is money in the wallet that isn't held for refunds. */
const settle = (database: Db, owner: string) =>
  transaction(database, async (db) => {
    const owed = (await owedWith(db, { owner })).map(({ kind, at }) => {
      return { kind: kind as DebtKind, owner, at }
    })
    if (!owed.length) return
    const wallet = { kind: 'wallet', owner } as const
    const creditors = owed.map(({ at }) => ({ ...wallet, owner: at }))
    const there = await lockBalances(db, [...owed, wallet, ...creditors])
    let free = there(wallet) - (await heldForReturns(db, owner))
    const legs = owed.flatMap((one): Leg[] => {
      const cents = Math.max(0, Math.min(there(one), free))
      free -= cents
      const { pays, gets } = debts[one.kind]
      return [
        { ...one, cents: -cents },
        { kind: 'issued', owner: one.at, cents },
        { ...wallet, cents: -cents, ...pays },
        { ...wallet, owner: one.at, cents, ...gets },
      ]
    })
    await transfer(db, '', legs)
  })

onMoney(async (db, owners) => {
  for (const owner of owners) if ((await owedWith(db, { owner })).length) await settle(db, owner)
})

/** Money that was held for a refund is free again when that was withdrawn; nothing comes in then. */
export async function settleForgottenDebts(db: Db) {
  const wallets = db
    .select({ owner: balance.owner })
    .from(balance)
    .where(and(eq(balance.kind, 'wallet'), gt(balance.cents, 0)))
  const due = await db
    .selectDistinct({ id: balance.owner })
    .from(balance)
    .where(and(isDebt, inArray(balance.owner, wallets)))
    .limit(500)
  await eachAlone(db, 'debts of', due, (tx, { id }) => settle(tx, id))
}

/** Whoever goes forgoes what others owe: nobody could take it out of the wallet. */
async function forgetDebtors(db: Db, userId: string) {
  const owed = await db
    .select()
    .from(balance)
    .where(and(eq(balance.at, userId), isDebt))
  const ended = owed.map(({ kind, owner, at, cents }): Leg => {
    return { kind: kind as DebtKind, owner, at, cents: -cents }
  })
  const cents = sum(owed, (debt) => debt.cents)
  await transfer(db, '', [...ended, { kind: 'issued', owner: userId, cents }])
  const { name } = await readAccount(db, userId)
  for (const debt of owed) {
    const message = `${name}已注销账号，您应付给对方的￥${yuan(debt.cents)}无需再付`
    await notify(db, debt.owner, 'news', '应付款已免除', { aboutId: userId, message })
  }
  return cents ? `他人应付给您的￥${yuan(cents)}还未到账，注销后将放弃。` : ''
}

/**
 * A commission is held for buyers who want their money back, for ever where the supplier can't pay: whoever
 * goes leaves it for that.
 */
async function returnCommissions(db: Db, userId: string) {
  const asked = await commissionsAskedFrom(db, userId)
  const wallet = { kind: 'wallet', owner: userId } as const
  const there = await lockBalances(db, [
    wallet,
    ...asked.map(({ at }) => ({ ...wallet, owner: at })),
  ])
  let left = there(wallet)
  const { pays, gets } = debts.debt
  const legs = asked.flatMap(({ at, cents }): Leg[] => {
    const paid = Math.min(cents, left)
    left -= paid
    return [
      { ...wallet, cents: -paid, ...pays },
      { ...wallet, owner: at, cents: paid, ...gets },
    ]
  })
  await transfer(db, '', legs, { isRefund: true })
  const returned = there(wallet) - left
  return returned && `您有￥${yuan(returned)}佣金的订单正在申请退款，注销后将退还给供货商。`
}

onErase('debts', {
  forgo: async (db, userId) => (await returnCommissions(db, userId)) || '',
  close: forgetDebtors,
  // For whoever asked before that was so.
  erase: forgetDebtors,
})
