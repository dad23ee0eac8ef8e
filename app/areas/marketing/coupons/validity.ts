import type { Period } from '@/components/PeriodFilter.vue'

/** When a coupon can be used: "1" from one day to another, "2" on the day on which it is given. */
export interface Validity {
  timeType: string
  startTime: string
  endTime: string
}

type Times = Pick<Validity, 'startTime' | 'endTime'>

/** Whole days, as they are picked; `momentsOf` makes what is sent of them. */
export const daysOf = ({ startTime, endTime }: Times): Period => ({
  start: startTime.slice(0, 10),
  end: endTime.slice(0, 10),
})

const dotted = (time: string) => time.slice(0, 10).replaceAll('-', '.')

/** "2027.01.31-2027.02.28" */
export const periodText = ({ startTime, endTime }: Times) =>
  `${dotted(startTime)}-${dotted(endTime)}`
