import { day, hour } from './clock'

/** The same time of day so many working days later, Mondays to Fridays in China. */
export function workingDaysAfter(time: Date, days: number) {
  const moment = new Date(time)
  while (days > 0) {
    moment.setTime(+moment + day)
    const weekday = new Date(+moment + 8 * hour).getUTCDay()
    if (weekday !== 0 && weekday !== 6) days--
  }
  return moment
}
