import { and, eq, inArray, or, sql } from 'drizzle-orm'
import { hour, now } from '../../clock'
import type { Db } from '../../db/connection'
import { payment } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { logError } from '../../log'
import { paymentProviders } from '../../providers'
import type { Found } from '../../providers/paymentProvider'
import { paymentWays, type PaymentWay } from '../../providers/paymentWays'
import { forgetDifference } from './compareBooks'
import { bookPayment, type Payment } from './payments'

/** The database had no time or no room just then: the same may go well later. */
function mayPass(error: unknown) {
  const { code, cause } = error as { code?: string; cause?: { code?: string } }
  return /^(08|40|5[3-8])/.test(cause?.code ?? code ?? '')
}

/**
 * Books money that a provider says it has taken, once, however often it says so. What nothing can be
 * done for is booked too and kept for the operator, for else nobody would hear of it again.
 */
export const hearPayment = (
  database: Db,
  provider: PaymentWay,
  { id, cents, transactionId }: Extract<Found, { state: 'paid' }>,
) =>
  transaction(database, async (db) => {
    // Of notices that come at once each waits here for the one before.
    const [row] = await db
      .update(payment)
      .set({ transactionId })
      .where(and(eq(payment.id, id), eq(payment.provider, provider)))
      .returning()
    if (!row) return logError('a payment that nobody asked for', new Error(`${provider} ${id}`))
    if (row.cents !== cents) throw new Error(`${provider} took another amount for payment ${id}`)
    if (row.state === 'paid') return
    await forgetDifference(db, row)
    try {
      await transaction(db, (part) => bookPayment(part, row.key))
    } catch (error) {
      if (mayPass(error)) throw error
      logError(`payment ${id} could not be placed`, error)
      const kept = { state: 'paid', paidTime: now(), unplaced: true } as const
      await db.update(payment).set(kept).where(eq(payment.id, id))
    }
  })

/**
 * Asks the provider how a payment stands, and books what has come. One that was given up is closed
 * first; Alipay's page can outlive that, so it is asked for until its end.
 */
export async function askForPayment(database: Db, row: Payment, close = row.state === 'cancelled') {
  const provider = paymentProviders()[row.provider]
  if (!provider) return 'waiting'
  if (close) await provider.close(row.id)
  const answeredTime = now()
  const found = await provider.find(row.id)
  if (found?.state === 'paid') {
    await hearPayment(database, row.provider, found)
    return 'paid'
  }
  const end = +(row.until ?? row.createTime) + hour
  const isOver = found?.state === 'closed' || +now() >= end
  await database
    .update(payment)
    .set({ answeredTime, ...(isOver && { closedTime: now() }) })
    .where(eq(payment.id, row.id))
  return isOver ? 'closed' : 'waiting'
}

/** Payments that the provider knows, and that may still be made; in the words of their index. */
export const isPaymentOpen = sql`${payment.openedAt} <> '' and ${payment.state} <> 'paid'
  and ${payment.closedTime} is null`

/** Whoever isn't connected any more is never asked again. */
const isConnected = () => inArray(payment.provider, [...paymentWays()])

/**
 * The things of a purpose that are perhaps paid, although nobody has told: a payment can be made in its
 * last moment, and its provider hasn't answered since.
 */
export const perhapsPaid = (db: Db, purpose: string) =>
  db
    .select({ refId: payment.refId })
    .from(payment)
    .where(
      and(
        isPaymentOpen,
        isConnected(),
        sql`coalesce(${payment.answeredTime}, ${payment.createTime}) < ${payment.until}`,
        eq(payment.purpose, purpose),
      ),
    )

/**
 * Asks for payments of which nobody has told: after a minute, then less often, but once when their time
 * is over. As soon as a provider that was silent or misunderstood answers again, all that it took counts.
 */
export async function askForPayments(database: Db) {
  const time = sql`${now().toISOString()}::timestamptz`
  const last = sql`coalesce(${payment.askedTime}, ${payment.createTime})`
  const pause = sql`least(interval '10 minutes',
    greatest(interval '1 minute', (${time} - ${payment.createTime}) / 10))`
  const isEndUnasked = sql`${last} < ${payment.until} and ${payment.until} < ${time}`
  const due = database
    .select({ id: payment.id })
    .from(payment)
    .where(and(isPaymentOpen, isConnected(), or(sql`${time} - ${last} >= ${pause}`, isEndUnasked)))
    .orderBy(last)
    .limit(200)
    .for('update', { skipLocked: true })
  const rows = await database
    .update(payment)
    .set({ askedTime: now() })
    .where(inArray(payment.id, due))
    .returning()
  await inTurns(rows, (row) =>
    askForPayment(database, row).catch((error) => logError(`payment ${row.id}`, error)),
  )
}

/** A few at once, so that one silent service doesn't hold up all others. */
export async function inTurns<T>(rows: T[], work: (row: T) => Promise<unknown>) {
  const left = [...rows]
  const take = async () => {
    for (let row = left.shift(); row; row = left.shift()) await work(row)
  }
  await Promise.all(Array.from({ length: 8 }, take))
}
