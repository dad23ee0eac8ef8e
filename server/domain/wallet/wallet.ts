import { and, eq, gte, sql, sum } from 'drizzle-orm'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { account, balanceRecord, moneyOnWay, wallet } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'

export { checkPayPassword, setPayPassword } from './payPassword'
export { onPaid, refundPayment, startPayment } from './payments'

export interface Movement {
  userId: string
  /** Above 0 comes in, below 0 goes out. */
  cents: number
  category: number
  title: string
  orderId?: string
  remark?: string
  partnerId?: string
}

/** Changes a balance with its record, or refuses when the balance doesn't cover it. */
export async function moveMoney(db: Db, { userId, cents, ...about }: Movement) {
  if (!Number.isSafeInteger(cents)) throw new Error(`not an amount in cents: ${cents}`)
  if (cents === 0) return
  if (cents > 0)
    await db
      .insert(wallet)
      .values({ userId, balance: cents })
      .onConflictDoUpdate({
        target: wallet.userId,
        set: { balance: sql`${wallet.balance} + ${cents}` },
      })
  else {
    const [covered] = await db
      .update(wallet)
      .set({ balance: sql`${wallet.balance} + ${cents}` })
      .where(and(eq(wallet.userId, userId), gte(wallet.balance, -cents)))
      .returning({ userId: wallet.userId })
    if (!covered) refuse('余额不足')
  }
  await db.insert(balanceRecord).values({ id: newId(), userId, cents, ...about, createTime: now() })
}

export async function balanceOf(db: Db, userId: string) {
  const [row] = await db
    .select({ balance: wallet.balance })
    .from(wallet)
    .where(eq(wallet.userId, userId))
  return row?.balance ?? 0
}

/** What the wallet's own screens need to know of it. */
export async function walletOf(db: Db, userId: string) {
  const [row] = await db
    .select({ hash: account.payPasswordHash, wallet })
    .from(account)
    .leftJoin(wallet, eq(wallet.userId, account.id))
    .where(eq(account.id, userId))
  return {
    balance: row?.wallet?.balance ?? 0,
    payeeOpenId: row?.wallet?.payeeOpenId ?? '',
    payeeName: row?.wallet?.payeeName ?? '',
    hasPassword: Boolean(row?.hash),
  }
}

type Held = Pick<Movement, 'userId' | 'cents' | 'remark' | 'partnerId'> & {
  orderId: string
  /** Category and title of the record that the release will write; a sale without them. */
  category?: number
  title?: string
}

/** Books money of a paid order for somebody who gets it when the buyer has confirmed the receipt. */
export async function holdMoney(db: Db, held: Held) {
  if (held.cents <= 0) return
  await db.insert(moneyOnWay).values({
    category: 8,
    title: '销售收入',
    remark: '',
    partnerId: '',
    ...held,
    id: newId(),
    createTime: now(),
  })
}

/** The buyer has the goods: what is held for the order goes to its wallets, once. */
export async function releaseMoney(db: Db, orderId: string) {
  const rows = await db
    .update(moneyOnWay)
    .set({ state: 'released' })
    .where(and(eq(moneyOnWay.orderId, orderId), eq(moneyOnWay.state, 'held')))
    .returning()
  // In one order everywhere, so that two releases never wait for each other.
  for (const row of rows.sort((a, b) => a.userId.localeCompare(b.userId))) {
    const { userId, cents, category, title, remark, partnerId } = row
    await moveMoney(db, { userId, cents, category, title, remark, partnerId, orderId })
  }
}

/**
 * The order, or the given part of it, is off: what was held for it won't arrive. Answers the cents
 * taken back. A part is refused when less than it is held.
 */
export async function takeBackMoney(
  db: Db,
  orderId: string,
  part?: { userId: string; cents: number },
) {
  const held = and(eq(moneyOnWay.orderId, orderId), eq(moneyOnWay.state, 'held'))
  if (!part) {
    const rows = await db.update(moneyOnWay).set({ state: 'takenBack' }).where(held).returning()
    return rows.reduce((total, row) => total + row.cents, 0)
  }
  const rows = await db
    .select()
    .from(moneyOnWay)
    .where(and(held, eq(moneyOnWay.userId, part.userId)))
    .orderBy(moneyOnWay.id)
    .for('update')
  let rest = part.cents
  for (const row of rows) {
    const taken = Math.min(rest, row.cents)
    rest -= taken
    if (taken)
      await db
        .update(moneyOnWay)
        .set({ cents: row.cents - taken })
        .where(eq(moneyOnWay.id, row.id))
  }
  if (rest) refuse('退款金额超出订单金额')
  return part.cents
}

/** What is on its way to a wallet. */
export async function moneyOnItsWay(db: Db, userId: string) {
  const [row] = await db
    .select({ cents: sum(moneyOnWay.cents).mapWith(Number) })
    .from(moneyOnWay)
    .where(and(eq(moneyOnWay.userId, userId), eq(moneyOnWay.state, 'held')))
  return row?.cents ?? 0
}
