import { and, eq, lt, ne, notLike } from 'drizzle-orm'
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
): Promise<T> {
  if (!requestId) return work()
  const own = and(eq(answeredRequest.userId, userId), eq(answeredRequest.requestId, requestId))
  const [first] = await db
    .insert(answeredRequest)
    .values({ userId, requestId, time: now() })
    .onConflictDoNothing()
    .returning({ time: answeredRequest.time })
  if (!first) {
    const [before] = await db.select().from(answeredRequest).where(own)
    return before!.answer as T
  }
  try {
    const answer = await work()
    if (answer !== undefined) await db.update(answeredRequest).set({ answer }).where(own)
    return answer
  } catch (error) {
    // Its count is kept, and so would be the name of a wish that wasn't done.
    if (error instanceof CountedRefusal) await db.delete(answeredRequest).where(own)
    throw error
  }
}

const forGood = 'forGood '
/** The name of a wish for what can't be taken away: money that went out, a price that was raised. */
export const lastingName = (requestId: string) => requestId && forGood + requestId

/**
 * Whoever takes something away knows what became of the wish for it, and may have the same wish anew.
 * `but`: the name of this one.
 */
export async function forgetWishes(db: Db, userId: string, but: string) {
  await db
    .delete(answeredRequest)
    .where(
      and(
        eq(answeredRequest.userId, userId),
        ne(answeredRequest.requestId, but),
        notLike(answeredRequest.requestId, `${forGood}%`),
      ),
    )
}

/** After a day nobody asks again for a reply that was lost. */
export async function forgetAnswers(db: Db) {
  const yesterday = ago(day)
  await db.delete(answeredRequest).where(lt(answeredRequest.time, yesterday))
}
