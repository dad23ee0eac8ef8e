import { shopDataApi } from '@contract/families/shopDataApi'
import { answer } from '../answer'
import { visitorCounters } from '../domain/storefront/visits'

export default answer(shopDataApi, {
  doGetVisitorAndPopularity: ({ type }, { caller, db }) =>
    type === '1'
      ? visitorCounters(db, caller.userId, 'album')
      : visitorCounters(db, caller.shopId, 'mall'),
})
