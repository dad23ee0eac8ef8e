import { sql } from 'drizzle-orm'
import { logError } from '../log'
import { CountedRefusal, Refusal } from '../refusal'
import type { Db } from './connection'
import { lineOf } from './line'

/** Two waited for each other, or both made what there can be only one of: the later one looks again. */
const restarted = new Set(['40P01', '40001', '23505'])

type Afterwards = (database: Db) => Promise<unknown>
const afterwards = new WeakMap<Db, Afterwards[]>()

/** Runs when this transaction has been committed, and never if it is undone; outside of one at once. */
export async function afterCommit(db: Db, work: Afterwards) {
  const list = afterwards.get(db)
  if (list) list.push(work)
  else await work(db)
}

const part =
  (db: Db) =>
  async <T>(work: (db: Db) => Promise<T>) => {
    await db.execute(sql`savepoint part`)
    try {
      const done = await work(db)
      await db.execute(sql`release savepoint part`)
      return done
    } catch (error) {
      await db.execute(sql`rollback to savepoint part`)
      throw error
    }
  }

/**
 * All of the work or nothing; only a counted refusal commits, and is thrown after that. Where two
 * transactions stand in each other's way the database ends one of them, and its work is done anew.
 * Inside of another transaction it is a part of that one, which may fail alone.
 */
export async function transaction<T>(database: Db, work: (db: Db) => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++)
    try {
      const later: Afterwards[] = []
      const begin = lineOf(database).begin ?? part(database)
      const outcome = await begin(async (db) => {
        const around = afterwards.get(db)
        afterwards.set(db, later)
        try {
          return { data: await work(db) }
        } catch (error) {
          if (error instanceof CountedRefusal) return { refusal: error }
          throw error
        } finally {
          if (around) afterwards.set(db, around)
          else afterwards.delete(db)
        }
      })
      // The transaction stays committed, whatever becomes of the work after it.
      const rest = later.map((afterwork) => afterCommit(database, afterwork))
      await Promise.all(rest).catch((error) => logError('after a commit', error))
      if ('refusal' in outcome) throw outcome.refusal
      return outcome.data
    } catch (error) {
      const { code, cause } = error as { code?: string; cause?: { code?: string } }
      if (tries === 5 || !restarted.has(cause?.code ?? code ?? '')) throw error
    }
}

/** A transaction that comes with the same name waits here until this one has ended. */
export const takeTurns = (db: Db, name: string) =>
  db.execute(sql`select pg_advisory_xact_lock(hashtextextended(${name}, 0))`)

/** Does each in a transaction of its own, so that one which refuses doesn't hold up those behind it. */
export async function eachAlone<T extends { id: string }>(
  db: Db,
  what: string,
  due: T[],
  work: (db: Db, one: T) => Promise<unknown>,
) {
  for (const one of due)
    await transaction(db, (tx) => work(tx, one)).catch((error) => {
      if (!(error instanceof Refusal)) throw error
      logError(`${what} ${one.id}`, error)
    })
}
