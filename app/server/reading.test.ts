/*
 * Checks how `useReading` orders overlapping reads and how it reports failures. The first two
 * tests keep the resolver of each read in `answers`, so replies can come in any order and the
 * array's length tells how many reads have begun. The last one swaps a ready reply between two
 * loads.
 */
import { expect, test, vi } from 'vitest'
import type { Reply } from './request'
import { useReading } from './reading'

vi.mock('./request', () => ({
  succeeded: ({ code }: { code: string }) => code === '0000000',
}))

const done = (data: string): Reply<string> => ({ code: '0000000', msg: '', data })
const notDone = (code: string, msg: string): Reply<string> => ({ success: false, code, msg })

test('what is there stays until newer has come, and a late answer to an older question is dropped', async () => {
  const answers: ((reply: Reply<string>) => void)[] = []
  const asked = () => new Promise<Reply<string>>((answer) => answers.push(answer))
  const { data, load } = useReading(asked, { first: 'first' })
  const [older, newer] = [load(), load()]
  expect(data.value).toBe('first')
  // The second question is answered first. The first reply then finds `question` at 2 instead of
  // its own 1, so it gives undefined and leaves `data` alone.
  answers[1]!(done('new'))
  expect(await newer).toBe('new')
  answers[0]!(done('old'))
  expect(await older).toBeUndefined()
  expect(data.value).toBe('new')
})

test('what nobody tapped for waits for the answer that is on its way', async () => {
  const answers: ((reply: Reply<string>) => void)[] = []
  const { data, load } = useReading(
    (_: { quiet?: boolean }) => new Promise<Reply<string>>((answer) => answers.push(answer)),
  )
  const first = load()
  const others = [load({ quiet: true }), load({ quiet: true })]
  expect(answers.length).toBe(1)
  answers[0]!(done('first'))
  expect(await first).toBe('first')
  // Both quiet loads share one promise, which asks only after the first answer is in: two reads
  // for three loads.
  await vi.waitFor(() => expect(answers.length).toBe(2))
  answers[1]!(done('newer'))
  expect(await Promise.all(others)).toEqual(['newer', 'newer'])
  expect(data.value).toBe('newer')
})

// Columns: the reply, then `failed`, then `refusal`. Only a refusal passes on the server's words;
// a fault gives plain `true` although it has a message.
test.each([
  ['a lost connection', notDone('', ''), true, ''],
  ['a fault of the server', notDone('0000500', '服务异常'), true, ''],
  ['a refusal', notDone('0000001', '订单不存在'), '订单不存在', '订单不存在'],
])('%s is told as what it is, until the next reading', async (_, reply, trouble, why) => {
  let answer = reply
  const { data, failed, refusal, load } = useReading(async () => answer)
  await load()
  expect([data.value, failed.value, refusal.value]).toEqual([undefined, trouble, why])
  answer = done('there')
  await load()
  expect([data.value, failed.value]).toEqual(['there', false])
})
