import type { Period } from '@/components/PeriodFilter.vue'

/** When a coupon can be used: "1" from one day to another, "2" on the day on which it is given. */
export interface Validity {
  timeType: string
  startTime: string
  endTime: string
}

type Times = Pick<Validity, 'startTime' | 'endTime'>

/** Whole days, as they are picked, and the moments that they are sent as. */
export const daysOf = ({ startTime, endTime }: Times): Period => ({
  start: startTime.slice(0, 10),
  end: endTime.slice(0, 10),
})
export const timesOf = ({ start, end }: Period): Times => ({
  startTime: start && `${start} 00:00:00`,
  endTime: end && `${end} 23:59:59`,
})

const dotted = (time: string) => time.slice(0, 10).replaceAll('-', '.')

/** "2027.01.31-2027.02.28" */
export const periodText = ({ startTime, endTime }: Times) =>
  `${dotted(startTime)}-${dotted(endTime)}`
