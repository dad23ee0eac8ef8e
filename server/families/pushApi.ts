import { pushApi } from '@contract/families/pushApi'
import { answer } from '../answer'
import { keepSubscription, serverKeys } from '../push/push'

export default answer(pushApi, {
  async getKey(_, { db }) {
    const { publicKey } = await serverKeys(db)
    return { key: publicKey }
  },
  async keepSubscription(subscription, { db, caller }) {
    return { kept: await keepSubscription(db, caller, subscription) }
  },
})
