/*
 * Checks the health address on the running server and then with two databases that fail in
 * different ways.
 */
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'

const { origin } = await testServer()
const { health } = await import('./health')

test('one address says whether the server is well, also when its database says nothing', async () => {
  expect((await fetch(`${origin}/health`)).status).toBe(200)
  // The first never settles, so only the limit of two seconds ends the wait; the second fails at
  // once.
  const replies = [() => new Promise(() => {}), () => Promise.reject(new Error('gone'))]
  for (const execute of replies) {
    const asked = performance.now()
    const reply = await health({ db: { execute } as never }).request('/health')
    expect(reply.status).toBe(503)
    expect(performance.now() - asked).toBeLessThan(3000)
  }
})
