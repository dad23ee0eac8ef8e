import { visitedSides } from '../rules/visits'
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

/** The period of a list or an export of visitors; its codes say nothing that the times don't. */
export const visitPeriod = { startTime: time, endTime: time, ...paging }

/** The album's sales on a day. */
export interface AlbumSalesDay {
  date: string
  orderNum: number
  /** Pieces. */
  goodsNum: number
  price: string
}

/** Somebody who has ordered from the own album. */
export interface AlbumClient {
  userId: string
  head: string
  name: string
  /** Of the last order, and how many days ago that was. */
  lastDate: string
  fromLastDate: number
  /** Of all orders that were paid. */
  allOrderNum: number
  allPrice: string
  /** Of the last order, with its state as album orders have it. */
  price: string
  state: string
}

export interface ShelvedPost {
  id: string
  image: string
  productName: string
  /** When it came on the shelf, or went off it. */
  upTime: string
}

const period = { userId: me, startTime: time, endTime: time, ...paging }

const side = oneOf(...Object.values(visitedSides))

export const shopDataApi = {
  doGetVisitorAndPopularity: get({ userId: me, type: side }, answers<VisitorCounters>()),
  /** Day by day, with the sums of the whole period. */
  doGetOrderData: get(period, answers<Omit<AlbumSalesDay, 'date'> & { list: AlbumSalesDay[] }>()),
  doGetAlbumTransactionClientList: get(period, answers<{ list: AlbumClient[] }>()),
  /** `type`: "1" those that came on the shelf, "0" those that went off it; `up`, `lower`: how many. */
  doGetProductUp: get(
    { ...period, type: oneOf('0', '1') },
    answers<{ up: number; lower: number; list: ShelvedPost[] }>(),
  ),
  doGetVisitor: get(
    { userId: me, type: side, timeType: text(1), ...visitPeriod },
    answers<{ list: ShopVisitor[] }>(),
  ),
}
