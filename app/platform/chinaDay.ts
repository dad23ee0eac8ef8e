import { watch } from 'vue'
import { now } from '@/shell/clock'
import { formatDate } from '@/shell/formatDate'

/** The day in China, "2027-01-31"; `shift` counts days from today. */
export const chinaDay = (shift = 0) => formatDate(now() + shift * 86_400_000, 'yyyy-MM-dd')

/** For figures of "today" and their like, on a screen that is open when a new day begins. */
export const onNewDay = (read: () => unknown) =>
  void watch(
    () => chinaDay(),
    () => void read(),
  )

/** The day on which this week, from Monday on, or this month began in China. */
export function firstDayOf(period: 'week' | 'month') {
  const today = chinaDay()
  if (period === 'month') return `${today.slice(0, 8)}01`
  return chinaDay(-((new Date(today).getUTCDay() + 6) % 7))
}

/** The same day of the next year; of the 29th of February the 1st of March. */
export function yearAfter(day: string) {
  const date = new Date(`${day}T00:00:00Z`)
  date.setUTCFullYear(date.getUTCFullYear() + 1)
  return date.toISOString().slice(0, 10)
}

/** Whole days as the server is asked for them: from the first second of the first one to the last of the last. */
export const momentsOf = ({ start, end }: { start: string; end: string }) => ({
  startTime: start && `${start} 00:00:00`,
  endTime: end && `${end} 23:59:59`,
})
