import { wallet } from '@contract/families/shoppingMall/wallet'
import { answer } from '../../answer'
import { goodsRecordOf, goodsRecords } from '../../domain/wallet/goodsRecords'

export default answer(wallet, {
  async doGetPaymentGoodsRecordList({ moneyType, ...wish }, { caller, db }) {
    const kind = moneyType === '2' ? 'goodsMoney' : 'agencyFee'
    return { list: await goodsRecords(db, caller.userId, { ...wish, kind }) }
  },
  doGetPaymentGoodsRecordDetail: ({ id }, { caller, db }) => goodsRecordOf(db, caller.userId, id),
})
