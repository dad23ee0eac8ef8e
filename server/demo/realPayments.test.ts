/*
 * Seeds the demo with the settings of played payment providers in force and expects those
 * providers to report no faults.
 */
import { afterAll, expect, test } from 'vitest'
import { playProviders } from '../../tests/payer'
import { testServer } from '../../tests/server'

const played = await playProviders()
afterAll(() => played.stop())
// The server and the demo load after this, with these settings in place.
Object.assign(process.env, played.settings)
const { db } = await testServer()
const { seedIfNew } = await import('.')
const { refusePlayMoney } = await import('../domain/wallet/payments')

test('beside a real provider the demo holds no money, so the server starts again', async () => {
  await seedIfNew(db)
  await refusePlayMoney(db)
  expect(played.faults()).toEqual([])
})
