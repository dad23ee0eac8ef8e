import { me, oneOf } from '../fields'
import { answers, get } from '../operation'

/** Distinct visitors, visits ("popularity") and new fans of a shop, by period. */
export interface VisitorCounters {
  dayVisitorNum: number
  weekVisitorNum: number
  monVisitorNum: number
  visitorNum: number
  dayPopularity: number
  weekPopularity: number
  monPopularity: number
  popularity: number
  dayFansNum: number
  weekFansNum: number
  monFansNum: number
  fansNum: number
  /** Fans who have ordered. */
  fansOrderNum: number
  /** How many shops the owner follows; under two names. */
  followNum: number
  idolNum: number
}

export const shopDataApi = {
  /** `type`: "1" the album, "2" the mall shop. */
  doGetVisitorAndPopularity: get({ userId: me, type: oneOf('1', '2') }, answers<VisitorCounters>()),
}
