import { randomBytes } from 'node:crypto'
import { and, desc, eq, gt, gte, inArray, lt, ne, or, sql, type SQL } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { paymentSteps } from '@contract/rules/payment'
import { ago, hour, minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { entry, payment, paymentRefund } from '../../db/schema'
import { takeTurns } from '../../db/transaction'
import { newId } from '../../ids'
import { notify } from '../../notices'
import {
  arePaymentsPlayed,
  arePaymentsReal,
  paymentWays,
  type PaymentWay,
} from '../../providers/paymentWays'
import { WrongSetting } from '../../environment'
import { found, refuse } from '../../refusal'
import { lockedPerson } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'

export type Payment = typeof payment.$inferSelect

type Receive<Agreed> = (db: Db, payment: Payment, agreed: Agreed) => Promise<unknown>
const receivers = new Map<string, Receive<any>>()

/**
 * Names what follows when payments of a purpose have been made. It runs in the transaction that
 * books the payment, once for each. The money has been paid whatever was meanwhile done with the
 * record, so where it can't be used any more the receiver gives it back by `refundPayment`. It hears what was
 * `agreed` when the payment began.
 */
export function onPaid<Agreed>(purpose: string, receive: Receive<Agreed>) {
  receivers.set(purpose, receive)
}

interface Asked {
  provider: PaymentWay
  purpose: string
  refId: string
  cents: number
  userId: string
  /** For the receiver. */
  agreed?: object
  /** The shop or order for which somebody pays, where `refId` is new with each try. */
  at?: string
  /** When the record can't be paid any more; without one there is an hour. */
  until?: Date
}

export const newPaymentKey = () => randomBytes(18).toString('base64url')

/** Ends a little before the record does, so that nobody pays too late, but never at once. */
const endOf = ({ until }: Asked) =>
  new Date(until ? Math.max(+until - 3 * minute, +now() + 2 * minute) : +now() + hour)

/** Begins a payment and answers its key, by which the payer's browser opens it. */
export async function startPayment(db: Db, asked: Asked) {
  if (!paymentWays().includes(asked.provider)) refuse('在线支付暂未开通，请使用其他支付方式')
  if (!receivers.has(asked.purpose)) throw new Error(`nobody receives payments: ${asked.purpose}`)
  if (asked.cents <= 0) refuse('支付金额必须大于0')
  const wishId = asked.purpose === 'order' ? asked.refId : await wishOf(db, asked)
  await giveUpPayments(db, wishId)
  const [id, key] = [newId(), newPaymentKey()]
  const until = endOf(asked)
  await db.insert(payment).values({ ...asked, id, key, wishId, createTime: now(), until })
  return key
}

/**
 * Several orders may be paid side by side. Whoever begins to pay anything else anew means the same as
 * before, unless that has been paid.
 */
async function wishOf(db: Db, { userId, purpose, at = '' }: Asked) {
  const { wishId, state, createTime } = payment
  const [before] = await db
    .select({ wishId })
    .from(payment)
    .where(
      and(
        sql`${state} <> 'paid' and ${payment.closedTime} is null`,
        eq(payment.userId, userId),
        eq(payment.purpose, purpose),
        eq(payment.at, at),
        gt(createTime, ago(3 * hour)),
      ),
    )
    .orderBy(desc(createTime))
    .limit(1)
  return before?.wishId && !(await isPaid(db, before.wishId)) ? before.wishId : newId()
}

const isPaid = async (db: Db, wishId: string, except = '') =>
  (await db.$count(
    payment,
    and(eq(payment.wishId, wishId), eq(payment.state, 'paid'), ne(payment.id, except)),
  )) > 0

/** Some try at what the payment is for was paid, and the money has stayed. */
export const hasBeenPaid = async (db: Db, { id, wishId }: Payment) =>
  (await db.$count(
    payment,
    and(
      wishId ? eq(payment.wishId, wishId) : eq(payment.id, id),
      eq(payment.state, 'paid'),
      lt(payment.refunded, payment.cents),
    ),
  )) > 0

/** The same for a payer, who names the payment by its key or by what it is for. */
export async function hasPaid(db: Db, userId: string, name: string) {
  const named = or(eq(payment.key, name), eq(payment.refId, name))
  const mine = and(eq(payment.userId, userId), named)
  const [row] = await db.select().from(payment).where(mine).limit(1)
  return !!row && hasBeenPaid(db, row)
}

/** Nobody needs these payments any more. The provider is told later, and one may come all the same. */
async function giveUp(db: Db, which: SQL) {
  const { from, to } = paymentSteps.cancel
  // Whoever holds one is booking it.
  const free = db
    .select({ id: payment.id })
    .from(payment)
    .where(and(which, inArray(payment.state, from)))
    .for('update', { skipLocked: true })
  await db.update(payment).set({ state: to }).where(inArray(payment.id, free))
}
/** `wishId` is an order's own id. */
export const giveUpPayments = (db: Db, wishId: string) => giveUp(db, eq(payment.wishId, wishId))

/** Does what follows from a payment. What was paid before in another try goes back. */
async function placePayment(db: Db, paid: Payment) {
  const { id, purpose, wishId, userId, cents, provider } = paid
  if (purpose !== 'order') {
    // Nobody could spend it or take it out any more.
    if ((await lockedPerson(db, userId)).kind === 'gone') return refundPayment(db, id)
    await takeTurns(db, `payment ${wishId}`)
    if (wishId && (await isPaid(db, wishId, id))) {
      await refundPayment(db, id)
      const message = `您已支付过这笔款项，重复支付的${sumText(yuan(cents))}${comesBack(provider)}`
      return notify(db, userId, 'news', '重复支付', { message })
    }
  }
  await receivers.get(purpose)!(db, paid, paid.agreed)
  // An order that was re-priced meanwhile has still to be paid.
  const isSettled = purpose !== 'order' || (await hasBeenPaid(db, paid))
  if (wishId && isSettled) await giveUpPayments(db, wishId)
}

/** The provider says that a payment was made. Saying it again changes nothing. */
export async function bookPayment(db: Db, key: string) {
  const { from, to } = paymentSteps.book
  const [paid] = await db
    .update(payment)
    .set({ state: to, paidTime: now() })
    .where(and(eq(payment.key, key), inArray(payment.state, from)))
    .returning()
  if (paid) await placePayment(db, paid)
}

export async function paymentByKey(db: Db, key: string) {
  const [row] = await db.select().from(payment).where(eq(payment.key, key))
  return row
}

/** The payer went away; until the payment is made it can still be taken up again. */
export const cancelPayment = (db: Db, key: string) => giveUp(db, eq(payment.key, key))

/** Gives a payment, or a part of it, back by the way it came; never more than was paid. */
export async function refundPayment(db: Db, paymentId: string, cents?: number) {
  const part = cents ?? sql`${payment.cents} - ${payment.refunded}`
  const [before] = await db.select().from(payment).where(eq(payment.id, paymentId)).for('update')
  const [row] = await db
    .update(payment)
    .set({ refunded: sql`${payment.refunded} + ${part}` })
    .where(
      and(
        eq(payment.id, paymentId),
        eq(payment.state, 'paid'),
        gte(sql`${payment.cents} - ${payment.refunded}`, part),
      ),
    )
    .returning()
  const { transactionId, refunded } = found(row, '退款金额超出支付金额')
  const due = refunded - before!.refunded
  // Played money is back at once.
  if (transactionId && due)
    await db.insert(paymentRefund).values({ id: newId(), paymentId, cents: due, createTime: now() })
  return row!
}

/** The operator decides about money for which nothing could be done when it came. */
async function takeUnplaced(db: Db, id: string) {
  const [row] = await db
    .update(payment)
    .set({ unplaced: false })
    .where(and(eq(payment.id, id), eq(payment.unplaced, true)))
    .returning()
  return row ?? refuse('该款项已处理')
}
export async function placeAgain(db: Db, id: string) {
  const row = await takeUnplaced(db, id)
  await placePayment(db, row)
  return row
}
export async function returnUnplaced(db: Db, id: string) {
  await takeUnplaced(db, id)
  return refundPayment(db, id)
}

const isProvider = (source: string) => source === 'alipay' || source === 'wechat'

/** Whoever gets money back from a provider has to wait for it. */
export const comesBack = (source: string) =>
  isProvider(source) && arePaymentsReal() ? '将原路退回' : '已原路退回'

/** No money came. */
export const isPlayed = (source: string) => isProvider(source) && arePaymentsPlayed()

/**
 * Balances may hold money that nobody paid: the stand-in's payments have no number of a provider, and
 * what the demo's people were given came without a payment, before all real ones.
 */
export async function isPlayMoneyAbout(db: Db) {
  if (arePaymentsPlayed()) return true
  const { id, state, transactionId } = payment
  const withoutNumber = and(eq(state, 'paid'), eq(transactionId, ''))
  const [played] = await db.select({ id }).from(payment).where(withoutNumber).limit(1)
  if (played) return true
  const [real] = await db.select({ id }).from(payment).where(ne(transactionId, '')).limit(1)
  if (real) return false
  const { owner, kind, cents } = entry
  const isGiven = and(inArray(owner, ['alipay', 'wechat']), eq(kind, 'provider'), lt(cents, 0))
  return (await db.select({ id: entry.id }).from(entry).where(isGiven).limit(1)).length > 0
}

/** Balances of play money would buy real goods, and be paid out. */
export async function refusePlayMoney(db: Db) {
  if (!arePaymentsReal() || !(await isPlayMoneyAbout(db))) return
  throw new WrongSetting(
    '数据库中有模拟支付产生的余额，不能接入真实支付。请换用新的数据库，或去掉支付宝和微信支付的设置。',
    'This database holds money that was only played, so no real payments can begin on it. Use a new database, or take out the settings of Alipay and WeChat Pay.',
  )
}

// A form that was filled in for it.
onErase('payments', {
  erase: (db, userId) => db.update(payment).set({ agreed: null }).where(eq(payment.userId, userId)),
})
