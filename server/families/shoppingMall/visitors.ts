import { visitors } from '@contract/families/shoppingMall/visitors'
import { answer } from '../../answer'
import { customersOf } from '../../domain/people/customers'
import {
  visitorsOf,
  visitorsOfCompany,
  visitorSheet,
  wholePeriod,
} from '../../domain/storefront/visits'

export default answer(visitors, {
  async doGetVisitorByCompany({ staffId, ...wish }, { caller, db }) {
    return { list: await visitorsOfCompany(db, caller.userId, staffId, wish) }
  },
  async exportVisitor(wish, { caller, db }) {
    return visitorSheet(await visitorsOf(db, caller.userId, 'mall', wholePeriod(wish)))
  },
  async exportVisitorByCompany({ staffId, ...wish }, { caller, db }) {
    const list = await visitorsOfCompany(db, caller.userId, staffId, wholePeriod(wish))
    return visitorSheet(list, true)
  },
  doGetTransactionClientList: ({ queryType, ...page }, { caller, db }) =>
    customersOf(db, caller.userId, queryType, page),
})
