import { afterEach, expect, it, vi } from 'vitest'
import { formatDate, isToday } from './formatDate'

afterEach(() => vi.useRealTimers())

it.each([
  [1_700_000_000_000, 'yyyy-MM-dd hh:mm:ss', '2023-11-15 06:13:20'],
  [1_700_000_000_000, 'yy/M/d', '23/11/15'],
  [1_700_000_000_000, 'q季 MM MM', '4季 11 MM'],
  ['2024-03-05 06:05:09', 'M月d日 h:mm', '3月5日 6:05'],
  ['2024-03-05', 'yyyy-MM-dd hh', '2024-03-05 00'],
])('%s as %s', (time, pattern, text) => expect(formatDate(time, pattern)).toBe(text))

it("takes the day from China's clocks", () => {
  vi.useFakeTimers({ now: Date.parse('2024-03-05T00:30:00+08:00') })
  expect(isToday('2024-03-05 23:59:59')).toBe(true)
  expect(isToday('2024-03-04 23:59:59')).toBe(false)
  expect(isToday(Date.now() - 3_600_000)).toBe(false)
  expect(isToday('never')).toBe(false)
})
