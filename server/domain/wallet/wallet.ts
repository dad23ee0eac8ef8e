import { and, eq } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { account, balance, payee } from '../../db/schema'
import { transfer } from './ledger'
import { heldForReturns } from './returns'

const inWallet = prepared((db) =>
  db
    .select({ cents: balance.cents })
    .from(balance)
    .where(and(eq(balance.owner, given('userId')), eq(balance.kind, 'wallet'))),
)

export async function balanceOf(db: Db, userId: string) {
  const [row] = await inWallet(db, { userId })
  return row?.cents ?? 0
}

/** What of a wallet can be spent or taken out: the rest is held for refunds. */
export const freeBalanceOf = async (db: Db, userId: string) =>
  Math.max(0, (await balanceOf(db, userId)) - (await heldForReturns(db, userId)))

/** The wallet as its own screens show it. */
export async function walletOf(db: Db, userId: string) {
  const [row] = await db
    .select({ hash: account.payPasswordHash, payee })
    .from(account)
    .leftJoin(payee, eq(payee.userId, account.id))
    .where(eq(account.id, userId))
  return {
    balance: await balanceOf(db, userId),
    free: await freeBalanceOf(db, userId),
    payeeOpenId: row?.payee?.openId ?? '',
    payeeName: row?.payee?.name ?? '',
    hasPassword: Boolean(row?.hash),
  }
}

/** Money that a provider brought into somebody's wallet. */
export const topUpWallet = (
  db: Db,
  userId: string,
  cents: number,
  { id = '', provider = 'wechat' as 'alipay' | 'wechat' } = {},
) =>
  transfer(db, id, [
    { kind: 'provider', owner: provider, cents: -cents },
    { kind: 'wallet', owner: userId, cents, category: 29, title: '余额充值' },
  ])
