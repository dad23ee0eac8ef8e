/*
 * Fills a shop in the embedded database, moves it to a PostgreSQL server and compares what the API
 * answers before and after. The first process has to end before the move, which opens the same
 * data folder from this process.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { settings } from '../settings'
import { moveDatabase } from './move'
import { testDatabase } from '../../tests/server'
import { startProcess } from '../../tests/process'
import { ask, peopleAt } from '../../tests/people'

const database = await testDatabase()

test.skipIf(!database)(
  'a shop goes on where its embedded database was moved to',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'velvora-move-'))
    const small = await startProcess(folder, { VELVORA_TEST: '1' })
    const wish = { seller: { products: 150, posts: 2, balance: 12345 } }
    const { seller } = await peopleAt(small.origin)(wish)
    const read = async (origin: string) => {
      const { token } = seller.user
      // The token comes from the first process, so the second answers alike only if the sign-in
      // was moved too.
      const get = async (path: string, fields: object) =>
        (await ask(origin, 'GET', path, fields, { token })).data
      const shop = { shopUserId: seller.id, productType: 1 }
      return [
        await get('/api/shoppingMall/doGetProductList', { ...shop, limit: 200, offset: 1 }),
        await get('/api/userInfoApi/doGetMyInfo', {}),
      ]
    }
    const before = await read(small.origin)
    await small.end('SIGTERM')

    settings.dataFolder = folder
    expect(await moveDatabase(database!.url)).toBeGreaterThan(750)
    // The accounts just copied make the second move fail before it truncates anything, so the
    // comparison below still finds them.
    await expect(moveDatabase(database!.url)).rejects.toThrow('already')
    const large = await startProcess(folder, { VELVORA_TEST: '1', DATABASE_URL: database!.url })
    // Lists are compared whole, so their order counts as well.
    expect(await read(large.origin)).toEqual(before)
    // The next numbers are free.
    await peopleAt(large.origin)({ buyer: { balance: 1, posts: 1 } })
    await large.end('SIGTERM')
    await database!.drop()
    rmSync(folder, { recursive: true })
  },
  120_000,
)
