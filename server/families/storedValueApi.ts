import { storedValueApi } from '@contract/families/storedValueApi'
import { answer } from '../answer'
import { isToppedUp, topUpGoodsMoney } from '../domain/goodsMoney'

export default answer(storedValueApi, {
  createDistributorRechargeOrder: ({ price, shopOrderInfoId }, { caller, db }) =>
    topUpGoodsMoney(db, { partnerId: caller.userId, orderId: shopOrderInfoId, cents: price }),
  async doGetDistributorRechargeOrderState({ payId }, { caller, db }) {
    return { payState: (await isToppedUp(db, caller.userId, payId)) ? '1' : '0' }
  },
})
