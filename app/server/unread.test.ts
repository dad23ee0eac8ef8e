import { expect, test, vi } from 'vitest'
import type { Frame } from './socket'

const phone = vi.hoisted(() => ({
  answers: [] as ((messageNum: number) => void)[],
  hear: (_: Frame) => {},
}))
vi.mock('@/platform/push', () => ({ setBadge: () => {} }))
vi.mock('@/session/account', () => ({ account: () => ({ userId: '1', shopId: '1' }) }))
vi.mock('./socket', () => ({ onFrame: (hear: typeof phone.hear) => (phone.hear = hear) }))
vi.mock('./request', () => ({
  succeeded: () => true,
  request: {
    get: () =>
      new Promise((answer) => phone.answers.push((messageNum) => answer({ data: { messageNum } }))),
  },
}))
const { countUnread, unread } = await import('./unread')

test('a count that was on its way when something came is asked anew, and the last question counts', async () => {
  const first = countUnread()
  phone.hear({ jsonType: 'push' })
  phone.answers[0]!(0)
  await vi.waitFor(() => expect(phone.answers).toHaveLength(2))
  expect(unread.value).toBe(1)
  const last = countUnread()
  phone.answers[2]!(5)
  await last
  phone.answers[1]!(1)
  await first
  expect(unread.value).toBe(5)
})
