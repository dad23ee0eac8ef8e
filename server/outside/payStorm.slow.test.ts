/*
 * Puts real server processes through four rounds of random payments, kills each with SIGKILL, and
 * then compares the books with what the played providers kept. `start` brings a server up on the
 * same folder and database, and `payOnce` is one payer's turn, repeated by six buyers until their
 * round is over. `moved` adds up the time skipped so far, so that each new server can be given the
 * clock that the providers already have. The tables are read after a last, orderly end.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { sum } from '@contract/rules/sum'
import { faultsInBooks } from '../../tests/books'
import { payerAt, playProviders } from '../../tests/payer'
import { moveClockAt, peopleAt, type Person } from '../../tests/people'
import { startProcess } from '../../tests/process'
import { testDatabase } from '../../tests/server'
import { closeOrder, ordered } from '../../tests/trading'
import { moveClock } from '../clock'
import { connect } from '../db/connection'
import { bookDifference, comparedDay, payment, paymentRefund } from '../db/schema'
import { settings } from '../settings'

const folder = mkdtempSync(join(tmpdir(), 'velvora-storm-'))
const [played, database] = [await playProviders(), await testDatabase()]
// The books are read when the last server has ended.
Object.assign(settings, { dataFolder: folder, databaseUrl: database?.url ?? '' })
afterAll(async () => {
  await played.stop()
  await database?.drop()
  rmSync(folder, { recursive: true, force: true })
})

const minute = 60_000
let [moved, port] = [0, '0']
/** Always at the same place, with the clock that the providers have. */
async function start() {
  const own = { VELVORA_TEST: '1', DATABASE_URL: database?.url ?? '', PORT: port }
  const server = await startProcess(folder, { ...own, ...played.settings })
  // The first start asks for port 0, which lets the system choose. What it chose is kept, so later
  // servers come up at the same address.
  port = new URL(server.origin).port
  played.reach(server.origin)
  await moveClockAt(server.origin)(moved)
  return server
}
/** For the server and the providers. */
async function pass(origin: string, milliseconds: number) {
  // Counted before the request goes out: if that request dies with the server, `start` still moves
  // the next one by the whole of `moved`.
  moved += milliseconds
  moveClock(milliseconds)
  await moveClockAt(origin)(milliseconds)
}

const chance = (of: number) => Math.random() < of
const any = <T>(list: readonly T[]) => list[Math.floor(Math.random() * list.length)]!

/** One payer's moment: orders or tops up, opens the payment somewhere, pays or not, and is told of or not. */
async function payOnce(origin: string, buyer: Person, seller: Person) {
  const payer = payerAt(origin, played)
  const orderId = chance(0.7) ? await ordered(buyer, seller) : ''
  const begin = async () => {
    const paymentMethod = any(['1', '2'] as const)
    const { data } = orderId
      ? await buyer.post('/api/mallOrderApi/orderPayment', {
          orderId,
          paymentMethod,
          payPassword: '',
          remark: '',
        })
      : await buyer.post('/api/moneyApi/balanceRecharge', {
          openId: '',
          paymentMethod,
          amount: '10',
        })
    return data?.alipay ?? data?.wxpay
  }
  // After an attempt that gave a `tell`, three in ten go round again, so one order can have
  // several payments begun for it.
  for (let tries = 0; tries < 3; tries++) {
    const key = await begin()
    if (!key) return
    const browser = any(['phone', 'wechat'] as const)
    const tell = chance(0.2) ? await payer.open(key, browser) : await payer.payAt(key, browser)
    if (typeof tell !== 'function') continue
    // Both calls go out together, so the same news arrives twice at once. In the other four of ten
    // nothing is told here.
    if (chance(0.6)) await Promise.all([tell(), tell()])
    if (chance(0.7)) break
  }
  if (orderId && chance(0.3)) await closeOrder(seller, orderId)
  else if (orderId && chance(0.2))
    await buyer.post('/api/mallOrderApi/cancelOrder', { orderId, reason: '不想要了' })
}

/** What goes wrong outside before each time that the server is killed. */
const badHours = [undefined, 'silent', 'strange', undefined] as const

test('after kills, lost answers, two silent hours and two with wrong keys our books and the providers’ are equal', async () => {
  let server = await start()
  const wishes = { seller: { products: 1, stock: 50_000 } }
  const names = ['ann', 'ben', 'cleo', 'dan', 'eva', 'finn']
  const buyers = Object.fromEntries(names.map((name) => [name, { address: true }]))
  const { seller } = await peopleAt(server.origin)(wishes)
  const people = Object.values(await peopleAt(server.origin)(buyers))

  for (const trouble of badHours) {
    const { origin, end } = server
    let isOn = true
    const payOn = async (buyer: Person) => {
      while (isOn) await payOnce(origin, buyer, seller).catch(() => {})
    }
    const paying = people.map(payOn)
    // A troubled round lasts thirty steps of 4 minutes, two hours on the moved clock; a quiet one
    // takes eight real seconds.
    played.behave(trouble)
    // In steps that leave all clocks near enough to each other for a signature.
    if (trouble) for (let steps = 0; steps < 30; steps++) await pass(origin, 4 * minute)
    for (let second = 0; second < 8 && !trouble; second++) {
      await new Promise((done) => setTimeout(done, 1000))
      for (const { manner, demands } of [played.alipay, played.wechat]) {
        manner.lost = chance(0.2)
        demands.empty = chance(0.2)
      }
      if (second % 3 === 2) void pass(origin, minute).catch(() => {})
    }
    // The kill comes while payers are still busy, and their failed requests are swallowed in
    // `payOn`. Waiting for all of them afterwards keeps a payer of this round from reaching the
    // next server, which has the same address.
    await end('SIGKILL')
    isOn = false
    await Promise.all(paying)
    server = await start()
  }
  played.behave()
  for (const { demands } of [played.alipay, played.wechat]) demands.empty = false
  // With the 36 hours after it this makes 48 hours and 12 minutes, enough for more than one day to
  // be compared.
  for (let hours = 0; hours < 12; hours++) await pass(server.origin, 61 * minute)
  await pass(server.origin, 36 * 60 * minute)
  await server.end('SIGTERM')

  const { db, close } = await connect()
  const payments = await db.select().from(payment)
  const refunds = await db.select().from(paymentRefund)
  const differences = await db.select().from(bookDifference)
  const days = await db.select().from(comparedDay)
  const faults = await faultsInBooks(db)
  await close()
  expect(faults).toEqual([])
  expect(differences).toEqual([])
  expect(days.length).toBeGreaterThan(1)
  // Fails for a refund in another state, and also if there were no refunds.
  expect(new Set(refunds.map(({ state }) => state))).toEqual(new Set(['done']))

  const paid = payments.filter(({ state }) => state === 'paid')
  expect(paid.length).toBeGreaterThan(20)
  expect(refunds.length).toBeGreaterThan(5)
  expect(sum(paid.map(({ cents, refunded }) => cents - refunded))).toBe(played.kept())
  expect(played.faults()).toEqual([])
}, 400_000)
