/*
 * Reads the caller's own goods money records, as a list or one at a time.
 */
import { wallet } from '@contract/families/shoppingMall/wallet'
import { wordOf } from '@contract/rules/steps'
import { aheadKinds } from '@contract/rules/wallet'
import { answer } from '../../answer'
import { goodsRecordOf, goodsRecords } from '../../domain/wallet/goodsRecords'

export default answer(wallet, {
  async doGetPaymentGoodsRecordList({ moneyType, ...wish }, { caller, db }) {
    // The `!` is for the type checker only: it holds as long as each moneyType the contract admits
    // is a code in aheadKinds.
    const kind = wordOf(aheadKinds, moneyType)!
    return { list: await goodsRecords(db, caller.userId, { ...wish, kind }) }
  },
  doGetPaymentGoodsRecordDetail: ({ id }, { caller, db }) => goodsRecordOf(db, caller.userId, id),
})
