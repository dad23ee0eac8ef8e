import { expect, test } from 'vitest'
import { costly, type Place } from './costly'

const moment = () => new Promise((done) => setTimeout(done, 1))
const isRefused = (reply: PromiseSettledResult<unknown>) =>
  reply.status === 'rejected' && /正忙/.test(String(reply.reason))

test('a crowd is served a few at a time and in turn; who finds the line full is refused', async () => {
  let working = 0
  let most = 0
  const ended: number[] = []
  const replies = await Promise.allSettled(
    Array.from({ length: 80 }, (_, i) =>
      costly(async () => {
        most = Math.max(most, ++working)
        await moment()
        working--
        // A failure gives its place free like everything else.
        if (i % 3 === 0) throw new Error('unreadable')
        ended.push(i)
      }),
    ),
  )
  expect(most).toBe(2)
  expect(ended).toEqual([...ended].sort((a, b) => a - b))
  expect(replies.filter(isRefused)).toHaveLength(18)
  expect(await costly(async () => 'free again')).toBe('free again')
})

test('a crowd of strangers keeps nobody who is signed in, and one address not the others', async () => {
  const served: string[] = []
  const ask = (who: string, place: Place) =>
    costly(async () => {
      await moment()
      served.push(who)
    }, place)
  const crowd = Array.from({ length: 200 }, () =>
    ask('crowd', { line: 'stranger', from: '1.1.1.1' }),
  )
  const guest = ask('guest', { line: 'stranger', from: '2.2.2.2' })
  const seller = ask('seller', { line: 'member' })
  const replies = await Promise.allSettled([...crowd, guest, seller])
  expect(replies.filter(isRefused)).toHaveLength(194)
  expect(served.indexOf('seller')).toBeLessThan(4)
  expect(served).toContain('guest')
})
