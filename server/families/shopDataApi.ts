import { shopDataApi } from '@contract/families/shopDataApi'
import { answer } from '../answer'
import { visitorCounters, visitorsOf } from '../domain/storefront/visits'

const sideOf = (type: '1' | '2') => (type === '1' ? 'album' : 'mall')

export default answer(shopDataApi, {
  doGetVisitorAndPopularity: ({ type }, { caller, db }) =>
    visitorCounters(db, caller.userId, sideOf(type)),
  async doGetVisitor({ type, ...wish }, { caller, db }) {
    return { list: await visitorsOf(db, caller.userId, sideOf(type), wish) }
  },
})
