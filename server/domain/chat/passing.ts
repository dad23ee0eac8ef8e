import { sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'

export const channel = 'chat'
/** The database passes on at most 8000 bytes. */
const longest = 7000

/** What all processes are told: to whom it goes, and the frame itself or the place where it stands. */
export type Line = { frame?: object } & (
  { chatId: string; members: number; place?: number } | { to: string[] }
)

let database: Db | undefined
let waiting: { line: string; done: () => void; failed: (error: unknown) => void }[] = []
let posting = false

/**
 * Reaches every open phone of a conversation, whichever process holds it. Always after the commit:
 * inside of a transaction all commits of the database would wait for each other.
 */
export function passOn(line: Line) {
  let text = JSON.stringify(line)
  if ('place' in line && Buffer.byteLength(text) > longest)
    text = JSON.stringify({ ...line, frame: undefined })
  return new Promise<void>((done, failed) => {
    waiting.push({ line: text, done, failed })
    void post()
  })
}

/** One query at a time; what comes meanwhile goes together with the next. */
async function post() {
  if (posting || !database) return
  posting = true
  while (waiting.length) {
    const lines = waiting
    waiting = []
    const texts = JSON.stringify(lines.map(({ line }) => line))
    await database
      .execute(
        sql`select pg_notify(${channel}, line) from json_array_elements_text(${texts}::json) line`,
      )
      .then(
        () => lines.forEach(({ done }) => done()),
        (error) => lines.forEach(({ failed }) => failed(error)),
      )
  }
  posting = false
}

/** Answers how to stop. */
export function startPassing(db: Db) {
  database = db
  return () => {
    if (database === db) database = undefined
  }
}
