import { chinaDay, onNewDay } from '@/platform/chinaDay'
import { remember, store } from './store'

/** The server tells all visitors of today; those who were looked at count no more. */
export function hearVisitors(today: number) {
  const { day, num } = store.visitorsSeen
  store.visitorNum = Math.max(0, today - (day === chinaDay() ? num : 0))
}

/** Those of yesterday are none of today. */
onNewDay(() => (store.visitorNum = 0))

/** The user has the list with this many visitors of today before them. */
export function lookAtVisitors(num?: number) {
  if (num !== undefined) remember({ visitorNum: 0, visitorsSeen: { day: chinaDay(), num } })
}
