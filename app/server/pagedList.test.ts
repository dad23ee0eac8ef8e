import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { replyCodes } from '@contract/reply'
import { byAll, usePagedList, type PageAsked } from './pagedList'
import type { Reply } from './request'

vi.mock('@/shell/screen', () => ({ currentScreen: () => ({}), onReachBottom: () => undefined }))

type Answer = Reply<{ list: number[] }>
const done = (...list: number[]): Answer => ({ code: '0000000', msg: '', data: { list } })
const lost: Answer = { success: false, code: '', msg: '' }

/** A list of two rows a page, whose replies the test gives in the order it likes. */
function pages(endsBelow?: number) {
  const asked: PageAsked[] = []
  const answers: ((answer: Answer) => void)[] = []
  const list = usePagedList(
    (page: PageAsked) => {
      asked.push(page)
      return new Promise<Answer>((resolve) => answers.push(resolve))
    },
    { key: byAll, size: 2, endsBelow, later: true },
  )
  const answer = async (index: number, reply: Answer) => {
    answers[index]!(reply)
    await new Promise((resolve) => setTimeout(resolve))
  }
  return { list, asked, answer }
}

it('joins pages until one is short, and asks for a failed one again', async () => {
  const { list, asked, answer } = pages()
  void list.reload()
  expect(list.waiting).toBe(true)
  await answer(0, done(1, 2))
  void list.more()
  void list.more()
  await answer(1, lost)
  expect(list.tail).toMatchObject({ loading: false, failed: true, end: false })
  void list.more()
  await answer(2, done(3))
  void list.more()
  expect(asked.map(({ offset }) => offset)).toEqual([1, 2, 2])
  expect(list.rows).toEqual([1, 2, 3])
  expect(list.tail).toMatchObject({ failed: false, end: true })
})

it('tells why a page was refused, which is no lost connection', async () => {
  const { list, answer } = pages()
  void list.reload()
  await answer(0, { success: false, code: replyCodes.refused, msg: '您不在该聊天中' })
  expect(list.tail.failed).toBe('您不在该聊天中')
})

it.each([
  [undefined, 1, true],
  [1, 1, false],
  [1, 0, true],
  [0, 0, false],
])('ending below %s rows, a page of %s is the last one: %s', async (endsBelow, count, last) => {
  const { list, asked, answer } = pages(endsBelow)
  void list.reload()
  await answer(0, done(...[1, 2].slice(0, count)))
  void list.more()
  expect(asked.length).toBe(last ? 1 : 2)
})

it('drops a page of the question before, and keeps the old rows until the new ones are there', async () => {
  const { list, answer } = pages()
  void list.reload()
  await answer(0, done(1, 2))
  void list.more()
  void list.reload()
  await answer(1, done(3, 4))
  expect(list.rows).toEqual([1, 2])
  await answer(2, done())
  expect(list).toMatchObject({ rows: [], empty: true, waiting: false })
})

it('refreshes all that is shown with one question, and goes on behind it', async () => {
  const { list, asked, answer } = pages()
  void list.reload()
  await answer(0, done(1, 2))
  void list.more()
  await answer(1, done(3, 4))
  void list.refresh()
  await answer(2, done(1, 3, 4, 5))
  expect(list.rows).toEqual([1, 3, 4, 5])
  void list.more()
  await answer(3, done(6))
  expect(asked.slice(2)).toEqual([
    { limit: 4, offset: 1 },
    { limit: 2, offset: 3 },
  ])
  expect(list.rows).toEqual([1, 3, 4, 5, 6])
})

it('asks behind the last row where rows tell their place, whatever came or went before it', async () => {
  let there = [9, 8, 7, 6, 5, 4].map((id) => ({ id, place: String(id) }))
  const list = usePagedList<{ id: number; place: string }>(
    async ({ limit, offset, after }) => {
      const rest = after ? there.filter(({ place }) => place < after) : there
      const start = after ? 0 : (offset - 1) * limit
      return { code: '0000000', msg: '', data: { list: rest.slice(start, start + limit) } }
    },
    { key: 'id', size: 2, later: true, place: 'place' },
  )
  await list.reload()
  there = [{ id: 99, place: '99' }, ...there.filter(({ id }) => id !== 9)]
  list.rows.shift()
  await list.more()
  await list.more()
  expect(list.rows.map(({ id }) => id)).toEqual([8, 7, 6, 5, 4])
})

it('skips no row after some were taken off, and shows none twice after new ones came in', async () => {
  let there = [1, 2, 3, 4, 5, 6, 7, 8].map((id) => ({ id }))
  const list = usePagedList<{ id: number }>(
    async ({ limit, offset }) => {
      const rows = there.slice((offset - 1) * limit, offset * limit)
      return { code: '0000000', msg: '', data: { list: rows } }
    },
    { size: 2, later: true, key: 'id' },
  )
  await list.reload()
  await list.more()
  there = there.filter(({ id }) => id !== 2)
  list.rows = list.rows.filter(({ id }) => id !== 2)
  await list.more()
  there = [{ id: 0 }, ...there]
  for (let n = 0; n < 3; n++) await list.more()
  expect(list.rows.map(({ id }) => id)).toEqual([1, 3, 4, 5, 6, 7, 8])
})

it('says that there is nothing once the last row has left', async () => {
  const { list, answer } = pages()
  void list.reload()
  await answer(0, done(1))
  list.rows = []
  await nextTick()
  expect(list.empty).toBe(true)
})

it('asks for all pages what was wished first, whatever is typed meanwhile', async () => {
  const asked: unknown[] = []
  const typed = { queryKey: '' }
  const list = usePagedList(
    async (wish) => {
      asked.push([wish.queryKey, wish.offset])
      return done(wish.offset * 2, wish.offset * 2 + 1)
    },
    { key: byAll, wish: () => typed, size: 2, later: true },
  )
  await list.reload()
  typed.queryKey = '连'
  await list.more()
  await list.refresh()
  await list.restart()
  expect(asked).toEqual([
    ['', 1],
    ['', 2],
    ['', 1],
    ['连', 1],
  ])
})

it('looks again only after the answer that is on its way, and once for all who ask for it', async () => {
  const { list, asked, answer } = pages()
  void list.reload()
  for (let n = 0; n < 3; n++) void list.refresh()
  expect(asked.length).toBe(1)
  await answer(0, done(1, 2))
  expect(list.rows).toEqual([1, 2])
  expect(asked.length).toBe(2)
  void list.refresh()
  await answer(1, done(0, 1))
  expect(list.rows).toEqual([0, 1])
  expect(asked.length).toBe(3)
})

it('goes on at the end that was reached while it looked again', async () => {
  const { list, asked, answer } = pages()
  void list.reload()
  await answer(0, done(1, 2))
  void list.refresh()
  void list.more()
  await answer(1, done(1, 2))
  expect(asked.at(-1)).toMatchObject({ offset: 2 })
  await answer(2, done(3))
  expect(list.rows).toEqual([1, 2, 3])
})
