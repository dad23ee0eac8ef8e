import { sql } from 'drizzle-orm'
import type { Db } from './connection'
import { afterCommit } from './transaction'

interface Notice {
  channel: string
  text: string
  done: () => void
  failed: (error: unknown) => void
}
const waiting: Notice[] = []
let posting = false

/** One query at a time; what comes meanwhile goes together with the next, in its order. */
async function post(database: Db) {
  if (posting) return
  posting = true
  while (waiting.length) {
    const notices = waiting.splice(0)
    const rows = JSON.stringify(notices.map(({ channel, text }) => ({ channel, text })))
    await database
      .execute(
        sql`select pg_notify(channel, text) from json_to_recordset(${rows}::json) as _(channel text, text text)`,
      )
      .then(
        () => notices.forEach(({ done }) => done()),
        (error) => notices.forEach(({ failed }) => failed(error)),
      )
  }
  posting = false
}

/**
 * Reaches whoever listens to a channel, in every process: after the commit, or never. Inside of a
 * transaction all commits of the database would wait for each other.
 */
export const notifyAll = (db: Db, channel: string, text: string) =>
  afterCommit(
    db,
    (database) =>
      new Promise<void>((done, failed) => {
        waiting.push({ channel, text, done, failed })
        void post(database)
      }),
  )
