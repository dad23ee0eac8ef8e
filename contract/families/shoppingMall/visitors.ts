import { id, int, me, oneOf, optional, paging, text } from '../../fields'
import { answers, get, sheet } from '../../operation'
import { visitPeriod, type AlbumClient, type ShopVisitor } from '../shopDataApi'

/** Somebody who has ordered on the mall front. */
export interface TransactionClient extends AlbumClient {
  receiving_name: string
  receiving_phone: string
  receiving_address: string
}

/** Somebody who follows the shop. */
export interface ShopMember {
  userId: string
  name: string
  sex: string
  /** Both days are "2027-01-31"; the latter that on which they joined. */
  birthday: string
  createTime: string
  phone: string
}
/** "1" those whose birthday it is today, "2" all. */
const members = { userId: me, type: oneOf('1', '2') }

const ofCompany = { userId: me, ...visitPeriod, queryType: text(1), staffId: optional(id) }

/** Of /api/shoppingMall/…: who came to the shop, and who has bought there. */
export const visitors = {
  /** Visitors of a company, or of the shop of one of its staff. */
  doGetVisitorByCompany: get(ofCompany, answers<{ list: ShopVisitor[] }>(), { right: 'company' }),
  /** All visitors of a period, whatever page is named; `type` "1": of the album. */
  exportVisitor: sheet({ userId: me, type: text(1), ...visitPeriod }),
  exportVisitorByCompany: sheet(ofCompany, { right: 'company' }),
  /** Whose last order was made at any time (0), this month (1) or today (2). `num`: all of these. */
  doGetTransactionClientList: get(
    { userId: me, queryType: int(0, 2), ...paging },
    answers<{ list: TransactionClient[]; num: number }>(),
  ),
  doGetMyShopMember: get(
    { ...members, ...paging },
    answers<{ total: number; list: ShopMember[] }>(),
  ),
  exportMyShopMember: sheet(members),
}
