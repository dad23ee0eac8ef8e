import { sql } from 'drizzle-orm'
import { Hono } from 'hono'
import type { Connection } from '../db/connection'

const patience = 2000

/** Tells whoever watches over the server whether it is well: its database answers, and soon. */
export function health({ db }: Pick<Connection, 'db'>) {
  /** Whoever asks at the same time hears the same. */
  let asked: Promise<boolean> | undefined
  async function isWell() {
    let late: ReturnType<typeof setTimeout> | undefined
    const answered = db.execute(sql`select 1`).then(
      () => true,
      () => false,
    )
    const silence = new Promise<boolean>((done) => (late = setTimeout(done, patience, false)))
    return Promise.race([answered, silence]).finally(() => clearTimeout(late))
  }
  return new Hono().get('/health', async (c) => {
    asked ??= isWell().finally(() => (asked = undefined))
    const well = await asked
    c.header('Cache-Control', 'no-store')
    return well ? c.text('ok') : c.text('the database does not answer', 503)
  })
}
