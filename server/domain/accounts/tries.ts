import { eq, like, lt, or, sql } from 'drizzle-orm'
import { ago, day, minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { failedTry } from '../../db/schema'
import { CountedRefusal } from '../../refusal'

/**
 * Counts a try at a secret before it is checked, and refuses one too many within the time. After a
 * wrong one throw a `CountedRefusal`, so that the count stays; after a right one `forgetTries`.
 */
export async function countTry(db: Db, aim: string, { most = 5, minutes = 15, said = '' } = {}) {
  const start = ago(minutes * minute)
  const [row] = await db
    .insert(failedTry)
    .values({ aim, count: 1, since: now() })
    .onConflictDoUpdate({
      target: failedTry.aim,
      set: {
        count: sql`case when ${failedTry.since} < ${start.toISOString()} then 1 else ${failedTry.count} + 1 end`,
        since: sql`case when ${failedTry.since} < ${start.toISOString()} then excluded.since else ${failedTry.since} end`,
      },
    })
    .returning()
  if (row!.count > most) throw new CountedRefusal(said || `尝试次数过多，请${minutes}分钟后再试`)
}

/** Takes one try off the count, because it was right; the failed ones before it still count. */
export const takeBackTry = (db: Db, aim: string) =>
  db
    .update(failedTry)
    .set({ count: sql`${failedTry.count} - 1` })
    .where(eq(failedTry.aim, aim))

/** Counts that no window reaches back to. */
export const forgetOldTries = (db: Db) => db.delete(failedTry).where(lt(failedTry.since, ago(day)))

/** With "password 139…" it also forgets "password 139… from …". */
export async function forgetTries(db: Db, aim: string) {
  await db.delete(failedTry).where(or(eq(failedTry.aim, aim), like(failedTry.aim, `${aim} %`)))
}
