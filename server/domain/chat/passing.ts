import type { Db } from '../../db/connection'
import { notifyAll } from '../../db/notify'

export const channel = 'chat'
/** The database passes on at most 8000 bytes. */
const longest = 7000

/** A message between processes: the people to reach, and the frame itself or the place where it stands. */
export type Line = { frame?: object } & (
  { chatId: string; members: number; place?: number } | { to: string[] }
)

let database: Db | undefined

/** Reaches every open phone of a conversation, whichever process holds it. Always after the commit. */
export async function passOn(line: Line) {
  let text = JSON.stringify(line)
  if ('place' in line && Buffer.byteLength(text) > longest)
    text = JSON.stringify({ ...line, frame: undefined })
  if (database) await notifyAll(database, channel, text)
}

/** Answers how to stop. */
export function startPassing(db: Db) {
  database = db
  return () => {
    if (database === db) database = undefined
  }
}
