import { storedValueApi } from '@contract/families/storedValueApi'
import { yuan } from '@contract/rules/money'
import { answer } from '../answer'
import { goodsMoneyHeldBy, isToppedUp, topUpGoodsMoney } from '../domain/wallet/goodsMoney'

export default answer(storedValueApi, {
  createDistributorRechargeOrder: ({ price, shopOrderInfoId }, { caller, db }) =>
    topUpGoodsMoney(db, { partnerId: caller.userId, orderId: shopOrderInfoId, cents: price }),
  async doGetMyInfoMoney(_, { caller, db }) {
    const goodsPrice = yuan(await goodsMoneyHeldBy(db, caller.userId))
    return { price: '0', goodsPrice, storedValue: '0' }
  },
  async doGetDistributorRechargeOrderState({ payId }, { caller, db }) {
    return { payState: (await isToppedUp(db, caller.userId, payId)) ? '1' : '0' }
  },
})
