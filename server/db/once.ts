import { and, eq, inArray, lt, sql } from 'drizzle-orm'
import { ago, day, now } from '../clock'
import { CountedRefusal } from '../refusal'
import type { Db } from './connection'
import { answeredRequest } from './schema'

/**
 * Runs the work of a request that must not happen twice. The app names each wish; where a reply was
 * lost and the same wish comes again it hears what was answered, and nothing is done. One that is
 * still running is waited for.
 */
export async function once<T>(
  db: Db,
  userId: string,
  requestId: string,
  work: () => Promise<T>,
  operation = '',
): Promise<T> {
  if (!requestId) return work()
  const own = and(eq(answeredRequest.userId, userId), eq(answeredRequest.requestId, requestId))
  const [first] = await db
    .insert(answeredRequest)
    .values({ userId, requestId, operation, time: now() })
    .onConflictDoNothing()
    .returning({ time: answeredRequest.time })
  if (!first) {
    const [before] = await db.select().from(answeredRequest).where(own)
    // Forgotten at this very moment, it is a new one.
    return before ? (before.answer as T) : once(db, userId, requestId, work, operation)
  }
  try {
    const answer = await work()
    if (answer !== undefined) await db.update(answeredRequest).set({ answer }).where(own)
    return answer
  } catch (error) {
    // A counted refusal is committed, and the name of a wish that wasn't done would be too.
    if (error instanceof CountedRefusal) await db.delete(answeredRequest).where(own)
    throw error
  }
}

/**
 * After taking something away, or having been refused it, the user knows what became of the wishes for
 * such a thing, and may have the same anew.
 */
export async function forgetWishes(db: Db, userId: string, operations: string[]) {
  const own = eq(answeredRequest.userId, userId)
  await db.delete(answeredRequest).where(and(own, inArray(answeredRequest.operation, operations)))
}

/**
 * A thing that was made is over, whoever ended it. Only the wish whose answer bears its id is
 * forgotten: these people may have the same anew, and hear nothing more of the old one.
 */
export async function forgetMade(db: Db, userIds: string[], id: string) {
  const { userId, answer } = answeredRequest
  const made = sql`${id} in
    (${answer} ->> 'orderId', ${answer} ->> 'afterSaleId', ${answer} ->> 'id')`
  await db.delete(answeredRequest).where(and(inArray(userId, userIds), made))
}

/** After a day nobody asks again for a reply that was lost. */
export async function forgetAnswers(db: Db) {
  const yesterday = ago(day)
  await db.delete(answeredRequest).where(lt(answeredRequest.time, yesterday))
}
