/*
 * Passes sales requests to the orders domain, translating the list's codes into named wishes
 * first.
 */
import { sales } from '@contract/families/shoppingMall/sales'
import { answer } from '../../answer'
import { salesList, salesSummary } from '../../domain/orders/sales'

const periods = { 1: undefined, 2: 'month', 3: 'day' } as const

export default answer(sales, {
  doGetSalesStatisticsHome: (_, { caller, db }) => salesSummary(db, caller),
  async doGetSalesStatisticsList({ type, queryType, ...page }, { caller, db }) {
    // type '2' with queryType 3 gives distributed true and since 'day'; queryType 1 leaves since
    // undefined.
    const wish = { distributed: type === '2', since: periods[queryType], ...page }
    return { list: await salesList(db, caller, wish) }
  },
})
