import { and, eq, inArray, isNull, lt, max, min, ne, or, sql } from 'drizzle-orm'
import { day, dayText, hour, momentOf, now } from '../../clock'
import type { Db } from '../../db/connection'
import { bookDifference, comparedDay, payment, paymentRefund } from '../../db/schema'
import { takeTurns, transaction } from '../../db/transaction'
import { logError } from '../../log'
import { paymentProviders } from '../../providers'
import type { BillLine } from '../../providers/paymentProvider'
import { paymentWays, type PaymentWay } from '../../providers/paymentWays'
import { refuse } from '../../refusal'
import type { Payment } from './payments'

const endOf = (text: string) => new Date(+momentOf(text) + day)
const nextDay = (text: string) => dayText(new Date(+momentOf(text) + 1.5 * day))
/** Each day's bill is ready at ten on the next one. */
const billTimeOf = (text: string) => new Date(+endOf(text) + 10 * hour)

/** The last day whose bill was looked at. */
export async function comparedUntil(db: Db, provider: PaymentWay) {
  const [done] = await db
    .select({ day: max(comparedDay.day) })
    .from(comparedDay)
    .where(eq(comparedDay.provider, provider))
  return done?.day ?? ''
}

/** The first day whose bill wasn't looked at yet, once the provider has it. */
async function dayToCompare(db: Db, provider: PaymentWay) {
  const done = await comparedUntil(db, provider)
  const next = done ? nextDay(done) : await firstDay(db, provider)
  return next && now() >= billTimeOf(next) ? next : undefined
}

async function firstDay(db: Db, provider: PaymentWay) {
  const real = and(eq(payment.provider, provider), ne(payment.openedAt, ''))
  const [first] = await db
    .select({ time: min(payment.createTime) })
    .from(payment)
    .where(real)
  return first?.time ? dayText(first.time) : ''
}

interface Line extends BillLine {
  ours: number
}

/**
 * Finds the lines of a provider's bill that we have with another amount, or not at all. All that we
 * have are marked as seen.
 */
async function compareLines(db: Db, provider: PaymentWay, date: string, lines: BillLine[]) {
  const wrong: Line[] = []
  for (let start = 0; start < lines.length; start += 500) {
    const some = lines.slice(start, start + 500)
    const ids = some.map(({ paymentId, refundId }) => refundId || paymentId)
    const isPaid = and(eq(payment.provider, provider), eq(payment.state, 'paid'))
    const seen = { billedDay: date }
    const known = [
      ...(await db
        .update(payment)
        .set(seen)
        .where(and(inArray(payment.id, ids), isPaid))
        .returning({ id: payment.id, cents: payment.cents })),
      ...(await db
        .update(paymentRefund)
        .set(seen)
        .where(inArray(paymentRefund.id, ids))
        .returning({ id: paymentRefund.id, cents: paymentRefund.cents })),
    ]
    const ours = new Map(known.map(({ id, cents }) => [id, cents]))
    await findMissed(
      db,
      known.map(({ id }) => id),
    )
    for (const [n, line] of some.entries()) {
      const has = ours.get(ids[n]!) ?? 0
      if (has !== line.cents) wrong.push({ ...line, ours: has })
    }
  }
  return wrong
}

/** A clock that is behind dates a payment to the day before, in whose bill it was missed. */
async function findMissed(db: Db, ids: string[]) {
  const { paymentId, refundId, theirs, clearedTime } = bookDifference
  const isMissed = and(eq(theirs, 0), isNull(clearedTime))
  const isOneOfThem = or(inArray(refundId, ids), and(eq(refundId, ''), inArray(paymentId, ids)))
  if (ids.length) await db.delete(bookDifference).where(and(isMissed, isOneOfThem))
}

/** Our payments from that day or before that no bill has named. */
async function unbilled(db: Db, provider: PaymentWay, date: string) {
  const end = endOf(date)
  const ofProvider = eq(payment.provider, provider)
  const payments = await db
    .select({
      paymentId: payment.id,
      refundId: sql<string>`''`,
      ours: payment.cents,
      time: payment.paidTime,
    })
    .from(payment)
    .where(
      and(
        sql`${payment.transactionId} <> '' and ${payment.billedDay} = ''`,
        ofProvider,
        lt(payment.paidTime, end),
      ),
    )
  const refunds = await db
    .select({
      paymentId: paymentRefund.paymentId,
      refundId: paymentRefund.id,
      ours: paymentRefund.cents,
      time: paymentRefund.doneTime,
    })
    .from(paymentRefund)
    .innerJoin(payment, eq(payment.id, paymentRefund.paymentId))
    .where(
      and(
        sql`${paymentRefund.state} = 'done' and ${paymentRefund.billedDay} = ''`,
        ofProvider,
        lt(paymentRefund.doneTime, end),
      ),
    )
  return [...payments, ...refunds]
}

/**
 * A provider that has no bill of a day says the same whether nothing was paid then or the bill is late. So
 * where we know of payments it is asked again, until the next day's is due.
 */
async function isLate(db: Db, provider: PaymentWay, date: string) {
  if (+now() >= +billTimeOf(nextDay(date))) return false
  const ours = await unbilled(db, provider, date)
  return ours.some(({ time }) => time! >= momentOf(date))
}

/** Compares one day's bill with our books, and keeps what differs for the operator. */
async function compareDay(database: Db, provider: PaymentWay, date: string) {
  const lines = await paymentProviders()[provider]!.bill(date)
  if (!lines.length && (await isLate(database, provider, date)))
    throw new Error(`there is none of ${date} yet`)
  await transaction(database, async (db) => {
    await takeTurns(db, `bill ${provider}`)
    const seen = { provider, day: date }
    const [isMine] = await db
      .insert(comparedDay)
      .values({ ...seen, time: now() })
      .onConflictDoNothing()
      .returning()
    if (!isMine) return
    const wrong = await compareLines(db, provider, date, lines)
    const missing = await unbilled(db, provider, date)
    const all = [...wrong, ...missing.map((one) => ({ ...one, cents: 0 }))]
    const rows = all.map(({ paymentId, refundId, ours, cents }) => ({
      ...seen,
      paymentId,
      refundId,
      ours,
      theirs: cents,
    }))
    if (rows.length) await db.insert(bookDifference).values(rows).onConflictDoNothing()
  })
}

/** A provider that has no bill yet, or doesn't answer, is asked again half an hour later. */
const asksAgain = new Map<PaymentWay, number>()

/** Days on which nobody could ask are made up for. */
export async function compareBooks(database: Db) {
  for (const provider of paymentWays())
    try {
      if (!paymentProviders()[provider] || +now() < (asksAgain.get(provider) ?? 0)) continue
      for (;;) {
        const date = await dayToCompare(database, provider)
        if (!date) break
        await compareDay(database, provider, date)
      }
    } catch (error) {
      logError(`the bill of ${provider}`, error)
      asksAgain.set(provider, +now() + hour / 2)
    }
}

/** A payment of which we hear only now may have been missed in the bill of its day. */
export async function forgetDifference(db: Db, { id, cents }: Payment) {
  const { paymentId, refundId, theirs } = bookDifference
  const [missed] = await db
    .delete(bookDifference)
    .where(and(eq(paymentId, id), eq(refundId, ''), eq(theirs, cents)))
    .returning()
  if (missed) await db.update(payment).set({ billedDay: missed.day }).where(eq(payment.id, id))
}

/** The operator knows where a difference comes from. */
export async function clearDifference(db: Db, paymentId: string, refundId: string) {
  const { paymentId: of, refundId: ofRefund, clearedTime } = bookDifference
  const [cleared] = await db
    .update(bookDifference)
    .set({ clearedTime: now() })
    .where(and(eq(of, paymentId), eq(ofRefund, refundId), isNull(clearedTime)))
    .returning()
  return cleared ?? refuse('该差异已处理')
}
