import { id, int, me, optional, paging, text } from '../../fields'
import { answers, get, sheet } from '../../operation'
import { visitPeriod, type ShopVisitor } from '../shopDataApi'

/** Somebody who has ordered on the mall front. */
export interface TransactionClient {
  userId: string
  head: string
  name: string
  /** The time of the last order, and the whole days since. */
  lastDate: string
  fromLastDate: number
  /** How many orders were paid, and for how much together. */
  allOrderNum: number
  allPrice: string
  /** Of the last order, with its codes; closed without a payment it is "6". */
  price: string
  state: string
  receiving_name: string
  receiving_phone: string
  receiving_address: string
}

const ofCompany = { userId: me, ...visitPeriod, queryType: text(1), staffId: optional(id) }

/** Of /api/shoppingMall/…: who came to the shop, and who has bought there. */
export const visitors = {
  /** Those of a company, or of one of its staff's shops. */
  doGetVisitorByCompany: get(ofCompany, answers<{ list: ShopVisitor[] }>(), { right: 'company' }),
  /** All visitors of a period, whatever page is named. */
  exportVisitor: sheet({ userId: me, type: text(1), ...visitPeriod }),
  exportVisitorByCompany: sheet(ofCompany, { right: 'company' }),
  /** Whose last order was made at any time (0), this month (1) or today (2). `num`: all of these. */
  doGetTransactionClientList: get(
    { userId: me, queryType: int(0, 2), ...paging },
    answers<{ list: TransactionClient[]; num: number }>(),
  ),
}
