/*
 * Runs the real server as a child process on a temporary folder, kills it twice under a load of
 * orders and reads the folder afterwards. A reply is a promise that the order is kept, so each
 * answered id must be found in the table. The stock left must fit the number of orders there,
 * which shows that an order and its stock are written together.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { PGlite } from '@electric-sql/pglite'
import { afterAll, expect, test } from 'vitest'
import { ask, peopleAt } from '../../tests/people'
import { root } from '../settings'

const folder = mkdtempSync(join(tmpdir(), 'velvora-killed-'))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

/**
 * Resolves once the server prints its address. If its output ends without one, the loop runs out
 * and the error below is thrown.
 */
async function start() {
  const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts', '--empty'], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, DATABASE_URL: '', PORT: '0', VELVORA_DATA: folder, VELVORA_TEST: '1' },
  })
  // Listened for from the beginning, so that an early exit isn't missed; kill hands out this
  // promise, and awaiting it means that the process is really gone.
  const ended = new Promise((done) => server.once('exit', done))
  for await (const line of createInterface(server.stdout)) {
    const origin = /http:\S+/.exec(line)?.[0].replace('localhost', '127.0.0.1')
    if (origin) return { origin, kill: () => (server.kill('SIGKILL'), ended) }
  }
  throw new Error('The server did not start.')
}

test('an answered order outlives a kill, and none is half done', async () => {
  let server = await start()
  const wishes = { buyer: {}, seller: { products: 1, stock: 50_000 } }
  const { buyer, seller } = await peopleAt(server.origin)(wishes)
  const { id: productId, skus } = seller.products[0]!
  const order = { productId, list: [{ skuId: skus[0]!.id, num: 2 }] }
  const sent = { token: buyer.user.token, json: true }
  const answered: string[] = []

  for (let kills = 0; kills < 2; kills++) {
    // Taken anew in each round, since a restarted server may print another address.
    const { origin, kill } = server
    const orderOn = async () => {
      for (;;) {
        const path = '/api/mallOrderApi/orderSubmit'
        const reply = await ask(origin, 'POST', path, order, sent).catch(() => undefined)
        if (!reply) return
        answered.push(reply.data.orderId)
      }
    }
    const before = answered.length
    const buying = Promise.all(Array.from({ length: 8 }, orderOn))
    while (answered.length < before + 20) await new Promise((done) => setTimeout(done, 10))
    await kill()
    // The loops end by themselves when their requests fail; waiting for them keeps late replies
    // out of the next round's count.
    await buying
    server = await start()
  }
  await server.kill()

  const db = await PGlite.create(join(folder, 'db'))
  const kept = await db.query<{ id: string }>('select id from shop_order')
  const left = await db.query('select stock from sku where id = $1', [skus[0]!.id])
  await db.close()
  const ids = new Set(kept.rows.map(({ id }) => id))
  // Checked in one direction only: an order may have been committed just before the kill, its
  // reply lost.
  expect(answered.filter((id) => !ids.has(id))).toEqual([])
  // Each order takes 2 pieces, so 45 orders in the table must leave 50,000 - 90 = 49,910, answered
  // or not.
  expect(left.rows).toEqual([{ stock: 50_000 - 2 * ids.size }])
}, 120_000)
