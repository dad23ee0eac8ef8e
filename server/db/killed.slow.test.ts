/*
 * Kills a server twice while eight loops are ordering from it, then opens its database directly
 * and compares the rows with the replies that came. Orders and stock must agree with each other,
 * and no answered order may be lacking.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { PGlite } from '@electric-sql/pglite'
import { afterAll, expect, test } from 'vitest'
import { ask, peopleAt } from '../../tests/people'
import { startProcess } from '../../tests/process'

const folder = mkdtempSync(join(tmpdir(), 'velvora-killed-'))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

const start = () => startProcess(folder, { VELVORA_TEST: '1' })

test('an answered order outlives a kill, and none is half done', async () => {
  let server = await start()
  const wishes = { buyer: {}, seller: { products: 1, stock: 50_000 } }
  const { buyer, seller } = await peopleAt(server.origin)(wishes)
  const { id: productId, skus } = seller.products[0]!
  const order = { productId, list: [{ skuId: skus[0]!.id, num: 2 }] }
  const sent = { token: buyer.user.token, json: true }
  const answered: string[] = []

  for (let kills = 0; kills < 2; kills++) {
    const { origin, end } = server
    // Orders without pause until a request fails, which is how the loop learns of the kill. Only
    // orders with a reply are noted.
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
    // Twenty more replies in each round make sure that the kill falls amid running orders and not
    // before the first.
    while (answered.length < before + 20) await new Promise((done) => setTimeout(done, 10))
    await end('SIGKILL')
    await buying
    server = await start()
  }
  // The start before this one has shown that the folder opens again after the last kill; now the
  // server must go, because the test opens the database itself.
  await server.end('SIGKILL')

  const db = await PGlite.create(join(folder, 'db'))
  const kept = await db.query<{ id: string }>('select id from shop_order')
  const left = await db.query('select stock from sku where id = $1', [skus[0]!.id])
  await db.close()
  const ids = new Set(kept.rows.map(({ id }) => id))
  expect(answered.filter((id) => !ids.has(id))).toEqual([])
  expect(left.rows).toEqual([{ stock: 50_000 - 2 * ids.size }])
}, 120_000)
