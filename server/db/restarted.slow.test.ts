/*
 * Lets buyers order, pay and withdraw through two processes on one PostgreSQL server while that
 * server is restarted again and again. Each wish is repeated until a usable answer comes, and the
 * ids that were answered are collected. At the end the tables must hold exactly those orders and
 * withdrawals, and the stock must have fallen to match.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { eq, sum } from 'drizzle-orm'
import { afterAll, expect, test } from 'vitest'
import { ask, peopleAt, type Person } from '../../tests/people'

const services = new URL('../../scripts/services.mjs', import.meta.url).href
const { postgres } = await import(services)
// Others use the tests' own server at the same time.
const server = process.env.TEST_DATABASE_URL ? await postgres() : undefined
process.env.DATABASE_URL = server?.url
const { startProcess } = await import('../../tests/process')
const { faultsInBooks } = await import('../../tests/books')
const { connect } = await import('./connection')
const { payee, shopOrder, sku, withdrawal } = await import('./schema')
const folder = mkdtempSync(join(tmpdir(), 'velvora-restarted-'))
const both: Awaited<ReturnType<typeof startProcess>>[] = []
afterAll(async () => {
  // The processes end first, while their database still runs.
  await Promise.all(both.map(({ end }) => end('SIGTERM')))
  server?.stop()
  rmSync(folder, { recursive: true, force: true })
})
const restarts = 3
/**
 * Each order takes 2, so this lasts for 50,000 orders.
 */
const stock = 100_000
const rich = { canSpend: 9_000_000 }
const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

test.skipIf(!server)(
  'a database that restarts ends no process, and nothing is lost or done twice',
  async () => {
    const settings = { VELVORA_TEST: '1', DATABASE_URL: server.url }
    for (const name of ['one', 'two']) both.push(await startProcess(join(folder, name), settings))
    const wishes = { seller: { products: 1, stock }, anna: rich, ben: rich, cleo: rich, dora: rich }
    const { seller, ...buyers } = await peopleAt(both[0]!.origin)(wishes)
    const before = await connect()
    for (const { id: userId } of Object.values(buyers))
      await before.db.insert(payee).values({ userId, openId: `wx-${userId}`, name: '' })
    await before.close()

    let wished = 0
    let unheard = 0
    let open = true
    /** Asks now one process, now the other, as a phone behind a proxy does, until it knows. */
    async function wish(who: Person, path: string, fields: object, json = false) {
      // Named once, before the tries: each repeat carries the same `requestId`, by which it can be
      // told from a new wish.
      const named = { ...fields, requestId: `wish-${++wished}` }
      for (let tries = 0; ; tries++) {
        // With `wished` at 5 the first try goes to `both[1]`, and the next to `both[0]` if no
        // other wish began meanwhile.
        const { origin } = both[(wished + tries) % 2]!
        const asked = ask(origin, 'POST', path, named, { token: who.user.token, json })
        const reply = await asked.catch(() => undefined)
        // A broken connection and the code 0000500 both leave the outcome unknown, so the wish is
        // asked again. Any other reply is final, a refusal too.
        if (reply && reply.code !== '0000500') return reply
        unheard++
        await pause(50)
      }
    }

    const { id: productId, skus } = seller.products[0]!
    const orders: string[] = []
    const withdrawals: string[] = []
    async function trade(who: Person) {
      // Looked at only between rounds: a round that has begun still pays its order and withdraws,
      // which the check for `paid` relies on.
      while (open) {
        const list = [{ skuId: skus[0]!.id, num: 2 }]
        const made = await wish(who, '/api/mallOrderApi/orderSubmit', { productId, list }, true)
        expect(made.msg).toBe('操作成功')
        const { orderId } = made.data
        orders.push(orderId)
        const pay = { orderId, paymentMethod: '4', payPassword: '123456', remark: '' }
        await wish(who, '/api/mallOrderApi/orderPayment', pay)
        const asked = { openId: `wx-${who.id}`, address: '2', payPassword: '123456' }
        const amount = { withdrawApplyTotal: '100', withdrawCharge: '0.80' }
        const taken = await wish(who, '/api/moneyApi/insertUserWithdraw', { ...asked, ...amount })
        expect(taken.msg).toBe('操作成功')
        withdrawals.push(taken.data.id)
      }
    }
    // Two loops for each of four buyers, so that one account also has wishes running side by side.
    const trading = Promise.all(Object.values(buyers).flatMap((who) => [trade(who), trade(who)]))
    const storm = async () => {
      for (let n = 0; n < restarts; n++) {
        // Counted from the orders at hand: at 12 it waits for 42, so each restart falls into
        // running trade.
        const aim = orders.length + 30
        while (orders.length < aim) await pause(20)
        server.restart()
      }
      await pause(1000)
      open = false
    }
    // If a trade fails, `storm` might wait forever for more orders; the race ends the test with
    // that error instead.
    await Promise.race([storm(), trading])
    await trading

    // Both processes answer, and what was answered stands in the books as often as it was wished.
    for (const { origin } of both)
      expect((await ask(origin, 'GET', '/api/loginApi/doGetVersion', {})).code).toBe('0000000')
    const { db, close } = await connect()
    const kept = await db.select({ id: shopOrder.id, status: shopOrder.status }).from(shopOrder)
    // A lost order would be missing here, and one made twice would show an id that nobody was
    // told.
    expect(kept.map(({ id }) => id).toSorted()).toEqual(orders.toSorted())
    expect(kept.filter(({ status }) => status !== 'paid')).toEqual([])
    const taken = await db.select({ id: withdrawal.id }).from(withdrawal)
    expect(taken.map(({ id }) => id).toSorted()).toEqual(withdrawals.toSorted())
    const [left] = await db
      .select({ stock: sum(sku.stock).mapWith(Number) })
      .from(sku)
      .where(eq(sku.id, skus[0]!.id))
    // After 90 orders, 99,820 must be left.
    expect(left!.stock).toBe(stock - 2 * orders.length)
    expect(await faultsInBooks(db)).toEqual([])
    // Without one unanswered try the restarts would have proved nothing.
    expect(unheard).toBeGreaterThan(0)
    await close()
  },
  300_000,
)
