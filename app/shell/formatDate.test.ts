/*
 * Pins how moments become text in China's time, both by pattern and in the words that lists use.
 * The list cases set a fake clock through `at`, since their words depend on the current day.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { formatDate, shortTime } from './formatDate'

afterEach(() => vi.useRealTimers())

// Only the first run of a letter is filled, so the second MM stays.
it.each([
  [1_700_000_000_000, 'yyyy-MM-dd hh:mm:ss', '2023-11-15 06:13:20'],
  [1_700_000_000_000, 'yy/M/d', '23/11/15'],
  [1_700_000_000_000, 'q季 MM MM', '4季 11 MM'],
  ['2024-03-05 06:05:09', 'M月d日 h:mm', '3月5日 6:05'],
  ['2024-03-05', 'yyyy-MM-dd hh', '2024-03-05 00'],
])('%s as %s', (time, pattern, text) => expect(formatDate(time, pattern)).toBe(text))

describe('in a list', () => {
  const at = (text: string) => vi.useFakeTimers({ now: Date.parse(`${text}+08:00`) })
  it.each([
    ['2027-01-01 00:05:00', {}, '今天 00:05'],
    ['2026-12-31 23:59:59', {}, '昨天'],
    ['2026-12-31 23:59:59', { clock: true }, '昨天 23:59'],
    ['2026-12-30 08:00:00', {}, '12月30日'],
    ['2026-12-30 08:00:00', { clock: true }, '12月30日 08:00'],
    ['2026-01-01 08:00:00', {}, '2026年1月1日'],
    ['2027-01-01', { clock: true }, '今天'],
    [Date.parse('2026-12-31T15:59:00Z'), {}, '昨天'],
    [0, {}, ''],
    ['', {}, ''],
  ])('%s is told as people say it', (time, options, text) => {
    // Calendar days count, not hours: 23:59:59 is half an hour ago and yet 昨天. 2026-01-01 lies
    // exactly 365 days back, so its year is shown.
    at('2027-01-01T00:30:00')
    expect(shortTime(time, options)).toBe(text)
  })
  it('today is yesterday after midnight', () => {
    at('2027-01-01T23:59:59')
    expect(shortTime('2027-01-01 18:24:00')).toBe('今天 18:24')
    vi.setSystemTime(Date.now() + 2000)
    expect(shortTime('2027-01-01 18:24:00')).toBe('昨天')
  })
})
