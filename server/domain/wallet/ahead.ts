import { and, eq, gt, inArray, ne, sql } from 'drizzle-orm'
import { may } from '@contract/rules/account'
import { yuan } from '@contract/rules/money'
import { personOf } from '../../context'
import type { Db } from '../../db/connection'
import { account, balance, share, shop } from '../../db/schema'
import { notify } from '../../notices'
import { refuse } from '../../refusal'
import { lockedPerson } from '../accounts/accounts'
import { comesBack, refundPayment, type Payment } from './payments'

/**
 * Only a shop with goods of its own can be paid ahead, because nothing else is ever given for it.
 * `held`: that stays so until the transaction has ended.
 */
export async function takesMoneyAhead(db: Db, shopId: string, held = true) {
  const query = db.select().from(account).where(eq(account.id, shopId))
  const [row] = await (held ? query.for('share') : query)
  return !!row && may(personOf(row).kind, 'publish')
}

/** For a payment to a shop that has meanwhile become one that can't be paid ahead. */
export async function returnAdvance(
  db: Db,
  { id, userId, cents, provider }: Payment,
  title: string,
) {
  await refundPayment(db, id)
  const message = `该店铺不再接受充值，本次付款￥${yuan(cents)}${comesBack(provider)}`
  await notify(db, userId, 'news', title, { message })
}

/**
 * Customers, partners, and people who wait to become one may have paid a shop ahead and not had all of
 * it yet. What a partner owes to the shop is no money of theirs.
 */
export async function holdsMoneyOfOthers(db: Db, shopId: string) {
  const kept = db
    .select({ one: sql`1` })
    .from(balance)
    .where(and(eq(balance.at, shopId), ne(balance.kind, 'debt'), gt(balance.cents, 0)))
  const waiting = db
    .select({ one: sql`1` })
    .from(share)
    .where(and(eq(share.userId, shopId), sql`${share.state} = 'held'`, eq(share.role, 'advance')))
  // At one moment: what waits becomes what is kept.
  return (await kept.unionAll(waiting).limit(1)).length > 0
}

/** Turns on or off that a shop collects its money itself. What customers keep there couldn't be spent then. */
export async function collectOutside(db: Db, shopId: string, on: boolean) {
  await lockedPerson(db, shopId)
  const kept = and(
    eq(balance.at, shopId),
    inArray(balance.kind, ['storedValue', 'bonus']),
    gt(balance.cents, 0),
  )
  if (on && (await db.$count(balance, kept)))
    refuse('该店铺的顾客还有储值没有用完，暂不能开启线下收款')
  await db.update(shop).set({ offline: on }).where(eq(shop.userId, shopId))
}
