import { me, oneOf, paging } from '../../fields'
import { answers, get } from '../../operation'
import type { SaleState, saleStates } from '../../rules/wallet'

/** A shop's sales in pieces and its income in yuan. `mon` and `day`: this month, today. */
export interface SalesSummary {
  head: string
  name: string
  /** The shop's roles in words, joined by ",". */
  roles: string
  allProfit: string
  monProfit: string
  dayProfit: string
  allSales: number
  monSales: number
  daySales: number
  /** Customers, and what they paid. */
  allUserNum: number
  allSalesVolume: string
  /** From goods that partners have sold. */
  distributionProfit: string
  distributionMonProfit: string
  distributionDayProfit: string
  distributionAllSales: number
  distributionMonSales: number
  distributionDaySales: number
}

/** One shop's part of one order. */
export interface SalesStatRow {
  /** Of the parcel: an order may be several sales. */
  id: string
  orderId: string
  name: string
  phone: string
  /** When it was paid; of a distribution, when it was ordered. */
  time: string
  price: string
  profit: string
  state: (typeof saleStates)[SaleState]
  incomeName: string
  /** Paid with goods money that the shop had before. */
  paidBefore: boolean
  /** Pieces. */
  num: number
  partnerCommission: string
  agency: string
}

/** Of /api/shoppingMall/…: what was sold. */
export const sales = {
  doGetSalesStatisticsHome: get({ userId: me }, answers<SalesSummary>()),
  /** `type`: "1" own sales, "2" those of partners; `queryType`: "1" of all time, "2" this month, "3" today. */
  doGetSalesStatisticsList: get(
    { userId: me, type: oneOf('1', '2'), queryType: oneOf('1', '2', '3'), ...paging },
    answers<{ list: SalesStatRow[] }>(),
  ),
}
