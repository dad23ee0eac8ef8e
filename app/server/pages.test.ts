/*
 * Runs `usePages` against an invented server of 25 rows whose line can be cut. Each test gets its
 * own `line` and `table` from `orders()`, and what it sets on `line` decides how the next read
 * ends and which state a new `ask` takes up.
 */
import { expect, it, vi } from 'vitest'
import type { Reply } from './request'
import { usePages } from './pages'

vi.mock('@/shell/feedback', () => ({}))
vi.mock('./request', () => ({
  succeeded: ({ code }: { code: string }) => code === '0000000',
}))

/** 25 rows, asked for by a state; the line may be lost. */
function orders() {
  const line = { isLost: false, state: 'unpaid' }
  const table = usePages(
    async ({ state, limit, offset }): Promise<Reply<string[]>> => {
      if (line.isLost) return { success: false, code: '', msg: '' }
      const rows = Array.from({ length: 25 }, (_, at) => `${state} ${at + 1}`)
      const data = rows.slice((offset - 1) * limit, offset * limit)
      return { code: '0000000', msg: '', data }
    },
    (rows) => ({ rows, total: 25 }),
    { wish: () => ({ state: line.state }), size: 10 },
  )
  return { line, table }
}

it('turns to the page that was lost when it is asked for again', async () => {
  const { line, table } = orders()
  await table.ask()
  line.isLost = true
  await table.go(table.page + 1)
  expect([table.page, table.rows[0]]).toEqual([1, 'unpaid 1'])
  line.isLost = false
  line.state = 'done'
  // The lost turn put `asked` back to 1 but kept the wish, so 'done' has to wait for the next
  // `ask`. Page 2 is `slice(10, 20)`, which begins with 'unpaid 11'.
  await table.go(table.page + 1)
  expect([table.page, table.rows[0]]).toEqual([2, 'unpaid 11'])
})

it('shows no rows of another question, and none as its answer', async () => {
  const { line, table } = orders()
  await table.ask()
  Object.assign(line, { isLost: true, state: 'done' })
  await table.ask()
  expect(table).toMatchObject({ ready: false, failed: true })
  line.isLost = false
  // The failed `ask` had already copied the state 'done', so `load` repeats page 1 of that
  // question.
  await table.load()
  expect([table.ready, table.rows[0]]).toEqual([true, 'done 1'])
})
