import { partners } from '@contract/families/shoppingMall/partners'
import { yuan } from '@contract/rules/money'
import { answer } from '../../answer'
import { copyToShop, sellFor } from '../../domain/products/shelf'
import { goodsMoneyOf, goodsMoneySupplier } from '../../domain/wallet/goodsMoney'

export default answer(partners, {
  batchCopyProductToShop: ({ list }, { caller, db }) => copyToShop(db, caller, list),
  async batchAddAgentProduct({ list }, { caller, db }) {
    for (const productId of list) await sellFor(db, caller, productId)
  },
  async doGetLoan({ orderId }, { caller, db }) {
    const supplierId = orderId && ((await goodsMoneySupplier(db, caller.userId, orderId)) ?? '')
    const { paidIn, used, left } = await goodsMoneyOf(db, caller.userId, supplierId)
    return {
      price: yuan(paidIn),
      usePrice: yuan(used),
      surplusPrice: supplierId === '' ? '' : yuan(left),
      agencyFee: '0',
      useAgencyFee: '0',
      surplusAgencyFee: '0',
    }
  },
})
