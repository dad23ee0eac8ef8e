import { validityKinds } from '@contract/rules/coupon'
import type { Period } from '@/components/PeriodFilter.vue'

/** The time in which a coupon can be used; its `timeType` as in `validityKinds`. */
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

export const validityOf = ({ timeType }: Pick<Validity, 'timeType'>) =>
  timeType === validityKinds.period ? validityKinds.period : validityKinds.thatDay

const dotted = (time: string) => time.slice(0, 10).replaceAll('-', '.')

/** "2027.01.31-2027.02.28" */
export const periodText = ({ startTime, endTime }: Times) =>
  `${dotted(startTime)}-${dotted(endTime)}`
