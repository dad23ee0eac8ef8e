/*
 * Tests the lending of tokens on a real table, with many callers at once and a clock that is
 * moved. Each test uses a token name of its own, so their rows don't meet.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'

const { db, moveClock } = await testServer()
const { sharedTokens } = await import('./sharedTokens')
const tokens = sharedTokens(db)
const hour = 3600_000

test('a token is asked for once, also by many at once, and again before its end', async () => {
  let asked = 0
  const fetchNew = async () => {
    // Long enough for all 40 callers to arrive while the first is still asking.
    await new Promise((done) => setTimeout(done, 200))
    return { value: `token ${++asked}`, seconds: 7200 }
  }
  const many = () => Promise.all(Array.from({ length: 40 }, () => tokens.get('many', fetchNew)))
  expect(new Set(await many())).toEqual(new Set(['token 1']))
  // Four minutes are left of the two hours, less than the five at which a new token is asked for.
  // One caller fetches token 2, and the rest are lent token 1.
  await moveClock(2 * hour - 4 * 60_000)
  // The old one still counts, so nobody waits for the new one but who asks.
  expect(new Set(await many())).toEqual(new Set(['token 1', 'token 2']))
  expect(asked).toBe(2)

  // Dropping goes by name and value. Token 1 has been replaced already, so a late complaint about
  // it leaves token 2 alone.
  await tokens.drop('many', 'token 1')
  expect(await tokens.get('many', fetchNew)).toBe('token 2')
  await tokens.drop('many', 'token 2')
  expect(await tokens.get('many', fetchNew)).toBe('token 3')
})

test('a refusal is told, and a token that still counts goes on meanwhile', async () => {
  const refuse = async () => {
    throw new Error('no')
  }
  await expect(tokens.get('refused', refuse)).rejects.toThrow('no')
  // After a refusal nobody may ask for three seconds; four are past that.
  await moveClock(4000)
  const lend = async () => ({ value: 'good', seconds: 7200 })
  expect(await tokens.get('refused', lend)).toBe('good')
  await moveClock(2 * hour - 4 * 60_000)
  // The new token is refused, but the old one has four minutes left and is returned instead of the
  // error.
  expect(await tokens.get('refused', refuse)).toBe('good')
})

test('while a service refuses, one asks and all hear of it at once', async () => {
  let asked = 0
  const refuse = async () => {
    asked++
    throw new Error('no')
  }
  const start = Date.now()
  const all = await Promise.allSettled(
    Array.from({ length: 30 }, () => tokens.get('refusing', refuse)),
  )
  expect(all.every(({ status }) => status === 'rejected')).toBe(true)
  expect(asked).toBe(1)
  // The waiting callers stop as soon as they see the refusal in the row. Without that they would
  // go through 60 tries of 200 ms, about 12 seconds.
  expect(Date.now() - start).toBeLessThan(2000)
})
