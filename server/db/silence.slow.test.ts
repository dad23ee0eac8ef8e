/*
 * Checks that neither a slow query nor a connection gone dumb keeps a caller waiting for good. The
 * test reaches the database through a local relay, which can stop passing bytes while its sockets
 * stay open. Connections are opened first, then silenced; what runs into them must fail, and a
 * later query must succeed.
 */
import { createServer, connect as dial, type Socket } from 'node:net'
import { sql } from 'drizzle-orm'
import { afterAll, expect, test } from 'vitest'
import { testDatabase } from '../../tests/server'

const database = await testDatabase()

/** Stands between server and database, and can keep all that is said to itself. */
function quietable(port: number) {
  const pairs = new Set<[Socket, Socket]>()
  const between = createServer((near) => {
    const far = dial(port, '127.0.0.1')
    pairs.add([near, far])
    // `pipe` returns its target, so the second call carries the answers back.
    near.pipe(far).pipe(near)
    // An 'error' event without a listener would end the process.
    for (const socket of [near, far]) socket.on('error', () => {})
  })
  const silence = () => {
    // Only the pairs open by now fall silent; a connection dialled afterwards is relayed as usual.
    for (const [near, far] of pairs) {
      near.unpipe(far)
      far.unpipe(near)
    }
  }
  afterAll(() => {
    // `close` alone would wait for connections that are still open.
    for (const pair of pairs) pair.forEach((socket) => socket.destroy())
    between.close()
  })
  return new Promise<{ port: number; silence: () => void }>((ready) =>
    between.listen(0, '127.0.0.1', () =>
      ready({ port: (between.address() as { port: number }).port, silence }),
    ),
  )
}

test.skipIf(!database)(
  'a database that falls silent or takes too long holds nobody for good',
  async () => {
    const url = new URL(database!.url)
    const { port, silence } = await quietable(Number(url.port))
    process.env.DATABASE_URL = Object.assign(url, { port: String(port) }).href
    const { connect } = await import('./connection')
    const { transaction } = await import('./transaction')
    const { db, close } = await connect({}, 1000)
    const ask = (seconds = 0) => db.execute(sql`select pg_sleep(${seconds})`)

    await expect(ask(5)).rejects.toThrow()
    await Promise.all(Array.from({ length: 20 }, () => ask()))
    silence()
    const stuck = Array.from({ length: 30 }, () =>
      transaction(db, (inside) => inside.execute(sql`select 1`)),
    )
    expect((await Promise.allSettled(stuck)).map(({ status }) => status)).not.toContain('fulfilled')
    await ask()
    await close()
    await database!.drop()
  },
)
