import { wordOf } from '@contract/rules/steps'
import { visitedSides } from '@contract/rules/visits'
import { shopDataApi } from '@contract/families/shopDataApi'
import { answer } from '../answer'
import { albumClients, albumSales, shelvedPosts } from '../domain/owner/albumStatistics'
import { visitorCounters, visitorsOf } from '../domain/storefront/visits'

export default answer(shopDataApi, {
  doGetVisitorAndPopularity: ({ type }, { caller, db }) =>
    visitorCounters(db, caller, wordOf(visitedSides, type)!),
  doGetOrderData: (wish, { caller, db }) => albumSales(db, caller.userId, wish),
  async doGetAlbumTransactionClientList(wish, { caller, db }) {
    return { list: await albumClients(db, caller.userId, wish) }
  },
  doGetProductUp: ({ type, ...wish }, { caller, db }) =>
    shelvedPosts(db, caller.userId, type === '1', wish),
  async doGetVisitor({ type, ...wish }, { caller, db }) {
    return { list: await visitorsOf(db, caller, wordOf(visitedSides, type)!, wish) }
  },
})
