import { AsyncLocalStorage } from 'node:async_hooks'

/** The server's time. Tests move it; nothing else reads the machine's clock. */
let offset = 0
const elsewhen = new AsyncLocalStorage<Date>()

export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

export const now = () => elsewhen.getStore() ?? new Date(Date.now() + offset)

/** The moment so many milliseconds before now. */
export const ago = (milliseconds: number) => new Date(+now() - milliseconds)

/** Does something as it was done at another moment: the demo has a past. */
export const at = <T>(moment: Date, work: () => Promise<T>) => elsewhen.run(moment, work)

export function moveClock(milliseconds: number) {
  offset += milliseconds
}

const china = new Intl.DateTimeFormat('sv-SE', {
  timeZone: 'Asia/Shanghai',
  dateStyle: 'short',
  timeStyle: 'medium',
})

/** "2027-01-31 08:05:09" as China's clocks show it, the form in which times travel. */
export const timeText = (time: Date | null | undefined) => (time ? china.format(time) : '')

/** "2027-01-31" in China. */
export const dayText = (time: Date) => timeText(time).slice(0, 10)

/** How many midnights ago something was in China. */
export const daysSince = (time: Date) =>
  Math.round((Date.parse(dayText(now())) - Date.parse(dayText(time))) / day)

/** The moment that a text of a day or a time names in China. */
export const momentOf = (text: string) =>
  new Date(`${text.length === 10 ? `${text}T00:00:00` : text.replace(' ', 'T')}+08:00`)

/** When this day, this week (on a Monday), this month … began in China: 今日, 本周 and 本月 everywhere. */
export function startOf(period: 'day' | 'week' | 'month' | 'quarter' | 'year') {
  const today = dayText(now())
  const [year, month = 1] = today.split('-').map(Number)
  const since = { month, quarter: month - ((month - 1) % 3), year: 1 }
  if (period in since) {
    const first = String(since[period as keyof typeof since]).padStart(2, '0')
    return momentOf(`${year}-${first}-01`)
  }
  const sinceMonday = (new Date(today).getUTCDay() + 6) % 7
  return new Date(+momentOf(today) - (period === 'week' ? sinceMonday : 0) * day)
}
export const endOfToday = () => momentOf(`${dayText(now())} 23:59:59.999`)
