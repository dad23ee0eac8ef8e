/*
 * Takes in and shows the papers for the caller's online collection.
 */
import { merchants } from '@contract/families/userInfoApi/merchants'
import { answer } from '../../answer'
import { handInMerchant, merchantOf, refusedMerchant } from '../../domain/stores/merchants'

export default answer(merchants, {
  // The userId in the form is discarded; the papers are filed under the caller's own id.
  openOnlineCollection: ({ userId: _, ...papers }, { caller, db }) =>
    handInMerchant(db, caller.userId, papers),
  doGetRefusedCollection: (_, { caller, db }) => refusedMerchant(db, caller.userId),
  async doGetOnlineCollectionDetail(_, { caller, db }) {
    return { data: await merchantOf(db, caller.userId) }
  },
})
