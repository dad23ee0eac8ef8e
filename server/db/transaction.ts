import { sql } from 'drizzle-orm'
import { CountedRefusal } from '../refusal'
import type { Db } from './connection'

const restarted = new Set(['40P01', '40001'])

/**
 * All of the work or nothing; only a counted refusal commits, and is thrown after that. Where two
 * transactions wait for each other the database ends one of them, and its work is done anew.
 */
export async function transaction<T>(database: Db, work: (db: Db) => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++)
    try {
      const outcome = await database.transaction(async (db) => {
        try {
          return { data: await work(db as unknown as Db) }
        } catch (error) {
          if (error instanceof CountedRefusal) return { refusal: error }
          throw error
        }
      })
      if ('refusal' in outcome) throw outcome.refusal
      return outcome.data
    } catch (error) {
      const { code, cause } = error as { code?: string; cause?: { code?: string } }
      if (tries === 5 || !restarted.has(cause?.code ?? code ?? '')) throw error
    }
}

/** Whoever comes with the same name waits here until this transaction has ended. */
export const takeTurns = (db: Db, name: string) =>
  db.execute(sql`select pg_advisory_xact_lock(hashtextextended(${name}, 0))`)
