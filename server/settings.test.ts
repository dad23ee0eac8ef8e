/*
 * Loads the settings afresh under a production environment and checks that wrong values stop the
 * start with a clear message, while empty ones fall back to their defaults.
 */
import { afterEach, expect, test, vi } from 'vitest'

async function started(env: Record<string, string>) {
  for (const [name, value] of Object.entries({ NODE_ENV: 'production', ...env }))
    vi.stubEnv(name, value)
  // settings.ts reads the environment only as it loads; without the reset a later case would get
  // the values of an earlier one.
  vi.resetModules()
  const { settings } = await import('./settings')
  const { refuseWrongSettings } = await import('./environment')
  refuseWrongSettings()
  return settings
}
afterEach(() => vi.unstubAllEnvs())

test.each([
  ['STAND_IN_PAYMENT', 'off', '0 or 1'],
  ['BEHIND_PROXY', 'true', '0 or 1'],
  ['DAYS_TO_RECEIVE', '15天', 'a whole number from 1 to 365'],
  ['DAYS_TO_RECEIVE', '0', 'a whole number from 1 to 365'],
  ['PORT', '99440', 'a whole number from 0 to 65535'],
])('%s=%s keeps the server from starting, and is told what it may be', async (name, value, may) => {
  await expect(started({ [name]: value })).rejects.toThrow(
    `${name} is "${value}", but must be ${may}`,
  )
})

test('an empty setting is none', async () => {
  const empty = { HOST: '', DAYS_TO_RECEIVE: '', STAND_IN_PAYMENT: '', PORT: ' ' }
  const { host, daysToReceive, standIns, port } = await started(empty)
  const read = [host, daysToReceive.afterShipping, standIns.payment, port]
  expect(read).toEqual(['127.0.0.1', 15, false, 9944])
})
