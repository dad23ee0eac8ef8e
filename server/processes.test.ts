/*
 * Checks that several servers on one database act as one: frames and ended sessions cross between
 * them, a server stops in spite of stuck work, and jobs that run at once do each thing once. The
 * first server comes from testServer, and a second one is made in the same process by loading the
 * modules anew. Tests that need the second are skipped where the database isn't concurrent.
 */
import { eq, inArray } from 'drizzle-orm'
import { expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { replyCodes } from '@contract/reply'
import { ask, type Person } from '../tests/people'
import { testServer } from '../tests/server'

const { db, origin, people, concurrent } = await testServer()
const { transaction } = await import('./db/transaction')
const { announce } = await import('./frames')
const { moveClock } = await import('./clock')
const { runJobs } = await import('./jobs')
const { courierTrace, sku } = await import('./db/schema')

/**
 * The token travels as the second subprotocol, after "velvora".
 */
const socketOf = (port: number, { id, user }: Person) =>
  new WebSocket(`ws://127.0.0.1:${port}/websocket/sk${id}`, ['velvora', user.token])
const done = replyCodes.done
const codeAt = async (port: number, { id: userId, user: { token } }: Person) => {
  const path = '/api/userInfoApi/doGetMyInfo'
  return (await ask(`http://127.0.0.1:${port}`, 'GET', path, { userId }, { token })).code
}
/** The next frame that isn't the count of visitors, which comes by itself. */
const next = (socket: WebSocket) =>
  new Promise<{ jsonType: string | number; text?: string }>((resolve) => {
    // Stays subscribed while frames with jsonType 6 arrive and takes itself off at the first other
    // one, so one call to next yields one frame.
    const hear = (data: unknown) => {
      const frame = JSON.parse(String(data))
      if (frame.jsonType !== 6) socket.off('message', hear)
      if (frame.jsonType !== 6) resolve(frame)
    }
    socket.on('message', hear)
  })

// The embedded database belongs to one process.
test.skipIf(!concurrent)('what one process learns reaches a phone at another', async () => {
  // Modules that are loaded anew remember nothing of what the others do.
  vi.resetModules()
  // Both modules are imported after the same reset. This clock is therefore a new copy, apart from
  // the moveClock imported at the top.
  const [{ startServer }, clock] = await Promise.all([import('./start'), import('./clock')])
  const second = await startServer()
  try {
    const { anna } = await people({ anna: {} })
    const socket = socketOf(second.port, anna)
    // Waiting for the first message makes sure that the connection stands before anything is
    // announced.
    await new Promise((greeted) => socket.once('message', greeted))
    // These 5000 characters take 15,000 bytes in UTF-8, so the loop sends one tiny frame and one
    // large one, and both must arrive unchanged.
    const text = '长'.repeat(5000)
    for (const frame of [{ jsonType: 'short' }, { jsonType: 'long', text }]) {
      // The listener is there before the announcement; the other way round the frame could pass
      // before anybody listens.
      const heard = next(socket)
      await announce(db, anna.id, frame)
      expect(await heard).toEqual(frame)
    }
    const closed = new Promise((resolve) => socket.once('close', resolve))
    const heard = next(socket)
    const { phone, password } = anna
    // Long after the sign-in the second process needn't look whom the token names.
    clock.moveClock(60_000)
    expect([await codeAt(second.port, anna), await codeAt(second.port, anna)]).toEqual([done, done])
    await ask(origin, 'POST', '/api/loginApi/appLogin', { phone, password, loginType: 1 })
    expect(await heard).toEqual({ jsonType: 'sessionEnded' })
    await closed
    // The second server has just answered twice for this token, so this fails if it goes on
    // trusting what it remembered.
    expect(await codeAt(second.port, anna)).toBe(replyCodes.signedInElsewhere)
  } finally {
    await second.stop()
  }
})

test.skipIf(!concurrent)(
  'a server ends when it is told to, though a job runs and phones come back',
  async () => {
    const { anna } = await people({ anna: {} })
    vi.resetModules()
    const { startServer } = await import('./start')
    // Only setInterval is faked, so that the timers of the new server can be driven by hand while
    // setTimeout goes on in real time.
    vi.useFakeTimers({ toFake: ['setInterval'] })
    const second = await startServer()
    let free = () => {}
    const held = transaction(db, async (inside) => {
      // This lock conflicts even with plain reads. A job that touches shop_order waits until the
      // transaction ends, and advancing the intervals by a minute sets the jobs off while it is
      // held.
      await inside.execute('lock table shop_order in access exclusive mode')
      await vi.advanceTimersByTimeAsync(60_000)
      vi.useRealTimers()
      await new Promise<void>((go) => (free = go))
    })
    let ended = false
    // Plays a phone that doesn't give up: 20 ms after a connection closes it opens the next, until
    // the server has ended. The empty error handler is needed because an "error" event without a
    // listener would throw.
    function connect() {
      const socket = socketOf(second.port, anna)
      socket.on('error', () => {})
      socket.on('close', () => ended || setTimeout(connect, 20))
    }
    connect()
    await new Promise((go) => setTimeout(go, 500))
    // The assignment makes this promise resolve to true, which the race below compares with "still
    // there", the answer after eight seconds.
    const stopped = second.stop().then(() => (ended = true))
    await new Promise((go) => setTimeout(go, 500))
    free()
    await held
    const late = new Promise((go) => setTimeout(go, 8000, 'still there'))
    expect(await Promise.race([stopped, late])).toBe(true)
    ended = true
  },
  30_000,
)

test('one person holds a score of connections, not hundreds: the newest stay', async () => {
  const { anna } = await people({ anna: {} })
  const port = Number(new URL(origin).port)
  const sockets = Array.from({ length: 60 }, () => socketOf(port, anna))
  for (const socket of sockets) socket.on('error', () => {})
  const { CONNECTING, OPEN } = WebSocket
  const now = (state: number) => sockets.filter(({ readyState }) => readyState === state).length
  // Waiting for no socket to be connecting matters too: 20 open ones could also be a moment on the
  // way up, with others of the 60 still to come.
  await expect.poll(() => [now(CONNECTING), now(OPEN)], { timeout: 10_000 }).toEqual([0, 20])
  sockets.forEach((socket) => socket.close())
})

test('what time brings happens once, however many processes look', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: {} })
  const { id: productId, skus } = seller.products[0]!
  const list = [{ skuId: skus[0]!.id, num: 2 }]
  await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
  // The seller's id in each number lets the query at the end find these 40 parcels and no others.
  const parcels = Array.from({ length: 40 }, (_, n) => `${seller.id}-${n}`)
  await db
    .insert(courierTrace)
    .values(parcels.map((number) => ({ code: 'zhongtong', number, nextTime: new Date() })))

  moveClock(61 * 60_000)
  // Three runs at once compete for the same order and the same parcels.
  await Promise.all([runJobs(db), runJobs(db), runJobs(db)])
  const [back] = await db.select().from(sku).where(eq(sku.id, skus[0]!.id))
  const traces = await db.select().from(courierTrace).where(inArray(courierTrace.number, parcels))
  // Two pieces were ordered and never paid for, and they come back once: 5 - 2 + 2 = 5. Giving
  // them back twice would make 7, and not at all 3.
  expect(back!.stock).toBe(5)
  expect(traces.map(({ entries }) => entries.length)).toEqual(parcels.map(() => 1))
})
