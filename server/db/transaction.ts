import type { Db } from './connection'

const retried = new Set(['40P01', '40001'])

/**
 * All of the work or nothing. Where two transactions wait for each other the database ends one of
 * them; that one is done anew.
 */
export async function transaction<T>(db: Db, work: (db: Db) => Promise<T>): Promise<T> {
  for (let tries = 1; ; tries++)
    try {
      return await db.transaction((tx) => work(tx as unknown as Db))
    } catch (error) {
      const { code, cause } = error as { code?: string; cause?: { code?: string } }
      if (tries === 5 || !retried.has(cause?.code ?? code ?? '')) throw error
    }
}
