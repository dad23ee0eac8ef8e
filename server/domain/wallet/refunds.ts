import { openRefunds, type WayBack } from '@contract/rules/payment'
import { and, asc, eq, gt, inArray, ne, sql } from 'drizzle-orm'
import { ago, minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { payment, paymentRefund } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { newId } from '../../ids'
import { logError } from '../../log'
import { paymentProviders } from '../../providers'
import { Declined, type Refunded } from '../../providers/paymentProvider'
import { refuse } from '../../refusal'
import { inTurns } from './hearPayment'

type Refund = typeof paymentRefund.$inferSelect

const isUnderWay = inArray(paymentRefund.state, ['waiting', 'sent'])

/** Only whoever claims a refund sends it, and a provider takes one part of a payment a minute. */
const claim = (database: Db, { id, paymentId, triedTime }: Refund) =>
  transaction(database, async (db) => {
    const [paid] = await db.select().from(payment).where(eq(payment.id, paymentId)).for('update')
    const { id: ids, paymentId: of, triedTime: tried } = paymentRefund
    const others = and(eq(of, paymentId), ne(ids, id), gt(tried, ago(minute)))
    if (await db.$count(paymentRefund, others)) return undefined
    const [refund] = await db
      .update(paymentRefund)
      .set({ triedTime: now() })
      .where(and(eq(ids, id), isUnderWay, sql`${tried} is not distinct from ${triedTime}`))
      .returning()
    return refund && { refund, paid: paid! }
  })

/** After a lost answer the same number is sent again: a provider pays it once. */
async function send(database: Db, due: Refund) {
  const claimed = await claim(database, due)
  if (!claimed) return
  const { refund, paid } = claimed
  const provider = paymentProviders()[paid.provider]
  if (!provider)
    return note(database, refund.id, {
      state: refund.state === 'sent' ? 'sent' : 'waiting',
      trouble: '支付方式未接入',
    })
  const { id, paymentId, cents } = refund
  const part = { id, paymentId, cents, total: paid.cents }
  const asked = refund.state === 'sent' ? await provider.findRefund(part) : undefined
  await note(database, id, asked ?? (await provider.refund(part)))
}

const note = (database: Db, id: string, { state, trouble = '' }: Refunded) =>
  database
    .update(paymentRefund)
    .set({ state, trouble, doneTime: state === 'done' ? now() : null })
    .where(and(eq(paymentRefund.id, id), isUnderWay))

/**
 * Sends what is due to go back, and asks for what was sent: each minute at first, later less often. An
 * empty account of the merchant is tried every hour.
 */
export async function sendRefunds(database: Db) {
  const time = sql`${now().toISOString()}::timestamptz`
  const { state, triedTime, createTime, trouble } = paymentRefund
  const pause = sql`case when ${trouble} <> '' then interval '1 hour' else
    least(interval '1 hour', greatest(interval '50 seconds', (${time} - ${createTime}) / 10)) end`
  const due = await database
    .select()
    .from(paymentRefund)
    .where(
      and(
        sql`${state} in ('waiting', 'sent')`,
        sql`(${triedTime} is null or ${time} - ${triedTime} >= ${pause})`,
      ),
    )
    .orderBy(sql`${triedTime} asc nulls first`, asc(createTime))
    .limit(200)
  await inTurns(due, (refund) =>
    send(database, refund).catch((error) => {
      logError(`refund ${refund.id}`, error)
      if (error instanceof Declined)
        return note(database, refund.id, { state: 'sent', trouble: error.message })
    }),
  )
}

/** Answers for each of some orders how the money that its buyer gets back comes. */
export async function waysBack(db: Db, orderIds: string[]) {
  const { state } = paymentRefund
  const rows = await db
    .select({ orderId: payment.wishId, state })
    .from(payment)
    .innerJoin(paymentRefund, eq(paymentRefund.paymentId, payment.id))
    .where(and(inArray(payment.wishId, orderIds), inArray(state, [...openRefunds, 'byHand'])))
  return (id: string): WayBack => {
    const unusual = rows.filter(({ orderId }) => orderId === id)
    if (!unusual.length) return 'back'
    return unusual.every((refund) => refund.state === 'byHand') ? 'byHand' : 'comes'
  }
}

/** The provider has news of a refund, which the next look brings. */
export const hurryRefund = (database: Db, id: string) =>
  database
    .update(paymentRefund)
    .set({ triedTime: null })
    .where(and(eq(paymentRefund.id, id), isUnderWay))

/** Ends a refund that the provider refused, in the one way or the other. */
async function endFailed(db: Db, id: string, state: 'triedAnew' | 'byHand') {
  const [refund] = await db
    .update(paymentRefund)
    .set({ state, doneTime: now() })
    .where(and(eq(paymentRefund.id, id), eq(paymentRefund.state, 'failed')))
    .returning()
  return refund ?? refuse('该退款已处理')
}

/** Under a new number, because a closed one stays closed. */
export async function retryRefund(db: Db, id: string) {
  const { paymentId, cents } = await endFailed(db, id, 'triedAnew')
  await db.insert(paymentRefund).values({ id: newId(), paymentId, cents, createTime: now() })
  return cents
}

/** The operator has given the money back outside. */
export const refundedByHand = async (db: Db, id: string) =>
  (await endFailed(db, id, 'byHand')).cents
