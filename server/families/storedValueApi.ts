import { storedValueApi } from '@contract/families/storedValueApi'
import { yuan } from '@contract/rules/money'
import { answer } from '../answer'
import { supplierOf } from '../domain/partners/applications'
import { changeFee, partnerFee } from '../domain/partners/terms'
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
  async doGetShopAgencyPriceSet({ shopId }, { db }) {
    const { id } = await supplierOf(db, shopId)
    return partnerFee(db, id)
  },
  updateShopAgencyPriceSet: ({ price, agencyFee, single, num, invitationReward }, { caller, db }) =>
    changeFee(db, caller, { price, agencyFee, single, num, invitationReward }),
})
