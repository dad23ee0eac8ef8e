import { now } from './clock'

const chinaOffset = 8 * 3_600_000

/** Moments come as milliseconds or as text that shows China's clocks: "2027-01-31 08:00:00". */
function chinaClock(time: number | string | Date): Date {
  if (time instanceof Date) return new Date(time.getTime() + chinaOffset)
  if (typeof time === 'number' || /^\d{11,}$/.test(time))
    return new Date(Number(time) + chinaOffset)
  const plain = time.trim().replace(/\//g, '-').replace(' ', 'T')
  if (/(Z|[+-]\d\d:?\d\d)$/.test(plain)) return new Date(Date.parse(plain) + chinaOffset)
  return new Date(`${plain}${plain.includes('T') ? '' : 'T00:00:00'}Z`)
}

/** Fills the first run of each letter; a run of two or more is padded to two digits. */
export function fillPattern(time: number | string | Date, pattern: string, hourLetter: 'h' | 'H') {
  const at = chinaClock(time)
  const parts: [letter: string, value: number][] = [
    ['M', at.getUTCMonth() + 1],
    ['d', at.getUTCDate()],
    [hourLetter, at.getUTCHours()],
    ['m', at.getUTCMinutes()],
    ['s', at.getUTCSeconds()],
    ['q', Math.floor(at.getUTCMonth() / 3) + 1],
  ]
  let text = pattern.replace(/y+/, (run) => String(at.getUTCFullYear()).slice(-run.length))
  for (const [letter, value] of parts)
    text = text.replace(new RegExp(`${letter}+`), (run) =>
      run.length === 1 ? String(value) : String(value).padStart(2, '0'),
    )
  return text.replace('S', String(at.getUTCMilliseconds()))
}

/** China's time, whatever the phone's zone: "yyyy-MM-dd hh:mm:ss" with hours from 0 to 23. */
export const formatDate = (time: number | string | Date, pattern = 'yyyy-MM-dd hh:mm:ss') =>
  fillPattern(time, pattern, 'h')

const dayOf = (time: number | string | Date) => formatDate(time, 'yyyy-MM-dd')
const oneDay = 24 * 3_600_000

/**
 * When something was, as lists and talks say it: "今天 18:24", "昨天", "12月31日", with its year once a
 * year has gone by. With `clock` the hour stands beside every day. Details have the full time.
 */
export function shortTime(time: number | string | Date, { clock = false } = {}) {
  if (!time) return ''
  const ago = +chinaClock(dayOf(now())) - +chinaClock(dayOf(time))
  const hasClock = typeof time !== 'string' || time.includes(':')
  const hour = hasClock && (clock || ago === 0) ? formatDate(time, ' hh:mm') : ''
  if (ago === 0) return `今天${hour}`
  if (ago === oneDay) return `昨天${hour}`
  return formatDate(time, Math.abs(ago) < 365 * oneDay ? 'M月d日' : 'yyyy年M月d日') + hour
}

/** The milliseconds between two moments, whichever comes first. */
export const timeBetween = (one: string, other: string) =>
  Math.abs(+chinaClock(one) - +chinaClock(other))

/** How long ago, as people say it: "3小时前". */
export function timeSince(time: number | string | Date) {
  const minutes = Math.floor((now() + chinaOffset - +chinaClock(time)) / 60_000)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes}分钟前`
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)}小时前`
  const days = Math.floor(minutes / 60 / 24)
  if (days < 30) return `${days}天前`
  return days < 365 ? `${Math.floor(days / 30)}个月前` : `${Math.floor(days / 365)}年前`
}
