import { expect, test } from 'vitest'
import { costly } from './costly'

test('a crowd is served a few at a time and in turn; who finds the line full is refused', async () => {
  let working = 0
  let most = 0
  const ended: number[] = []
  const replies = await Promise.allSettled(
    Array.from({ length: 80 }, (_, i) =>
      costly(async () => {
        most = Math.max(most, ++working)
        await new Promise((done) => setTimeout(done, 1))
        working--
        // A failure gives its place free like everything else.
        if (i % 3 === 0) throw new Error('unreadable')
        ended.push(i)
      }),
    ),
  )
  expect(most).toBe(2)
  expect(ended).toEqual([...ended].sort((a, b) => a - b))
  const refused = replies.filter((reply) => /正忙/.test(String((reply as any).reason)))
  expect(refused).toHaveLength(18)
  expect(await costly(async () => 'free again')).toBe('free again')
})
