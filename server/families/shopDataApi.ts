import { shopDataApi } from '@contract/families/shopDataApi'
import { answer } from '../answer'
import { visitorCounters } from '../domain/storefront/visits'

export default answer(shopDataApi, {
  doGetVisitorAndPopularity: ({ type }, { caller, db }) =>
    visitorCounters(db, type === '1' ? caller.userId : caller.shopId, type),
})
