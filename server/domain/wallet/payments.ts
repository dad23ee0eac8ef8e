import { randomBytes } from 'node:crypto'
import { and, eq, gte, inArray, sql } from 'drizzle-orm'
import { paymentSteps } from '@contract/rules/payment'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { payment } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { arePaymentsPlayed, paymentWays, type PaymentWay } from '../../providers/paymentWays'

export type Payment = typeof payment.$inferSelect

type Paid = (db: Db, payment: Payment) => Promise<unknown>
const receivers = new Map<string, Paid>()

/**
 * Names what follows when payments of a purpose have been made. It runs in the transaction that
 * books the payment, once for each. The money has been paid whatever was meanwhile done with the
 * record, so where it can't be used any more the receiver gives it back by `refundPayment`.
 */
export function onPaid(purpose: string, receive: Paid) {
  receivers.set(purpose, receive)
}

interface Asked {
  provider: PaymentWay
  purpose: string
  refId: string
  cents: number
  userId: string
}

/** Begins a payment and answers the order string for the phone's payment. */
export async function startPayment(db: Db, asked: Asked) {
  if (!paymentWays().includes(asked.provider)) refuse('在线支付暂未开通，请使用其他支付方式')
  if (!receivers.has(asked.purpose)) throw new Error(`nobody receives payments: ${asked.purpose}`)
  if (asked.cents <= 0) refuse('支付金额必须大于0')
  const key = randomBytes(18).toString('base64url')
  await db.insert(payment).values({ ...asked, id: newId(), key, createTime: now() })
  return key
}

/** The provider says that a payment was made. Saying it again changes nothing. */
export async function bookPayment(db: Db, key: string) {
  const { from, to } = paymentSteps.book
  const [paid] = await db
    .update(payment)
    .set({ state: to, paidTime: now() })
    .where(and(eq(payment.key, key), inArray(payment.state, from)))
    .returning()
  if (paid) await receivers.get(paid.purpose)!(db, paid)
}

export async function paymentByKey(db: Db, key: string) {
  const [row] = await db.select().from(payment).where(eq(payment.key, key))
  return row
}

/**
 * Balances may hold money that nobody paid: no real provider is connected yet, so every payment in the
 * books was the stand-in's.
 */
export async function isPlayMoneyAbout(db: Db) {
  if (arePaymentsPlayed()) return true
  const [played] = await db.select().from(payment).where(eq(payment.state, 'paid')).limit(1)
  return Boolean(played)
}

/** The payer went away; until the payment is made it can still be taken up again. */
export async function cancelPayment(db: Db, key: string) {
  const { from, to } = paymentSteps.cancel
  await db
    .update(payment)
    .set({ state: to })
    .where(and(eq(payment.key, key), inArray(payment.state, from)))
}

/** Gives a payment, or a part of it, back by the way it came; never more than was paid. */
export async function refundPayment(db: Db, paymentId: string, cents?: number) {
  const part = cents ?? sql`${payment.cents} - ${payment.refunded}`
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
  return found(row, '退款金额超出支付金额')
}
