import { me, oneOf, paging, text, time } from '../fields'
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
  /** The shop may see its visitors' phone numbers, and export them. */
  showVisitorPhone: boolean
}

/** Somebody who came in a period, once, with their last visit in it. */
export interface ShopVisitor {
  userId: string
  head: string
  name: string
  date: string
  /** With "xxxx" in its middle for a shop that may not see it; "" for who has none. */
  telephone: string
  isBlack: boolean
  /** Through whose shop they came to a company. */
  staffName: string
}

/** What list and export of visitors ask for; the codes of the period say nothing that the times don't. */
export const visitPeriod = { startTime: time, endTime: time, ...paging }

export const shopDataApi = {
  /** `type`: "1" the album, "2" the mall shop. */
  doGetVisitorAndPopularity: get({ userId: me, type: oneOf('1', '2') }, answers<VisitorCounters>()),
  doGetVisitor: get(
    { userId: me, type: oneOf('1', '2'), timeType: text(1), ...visitPeriod },
    answers<{ list: ShopVisitor[] }>(),
  ),
}
