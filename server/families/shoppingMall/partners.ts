import { partners, type PriceQuestion } from '@contract/families/shoppingMall/partners'
import { partnerStates } from '@contract/rules/application'
import { paymentCodes } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { discountFault, missingDiscount } from '@contract/rules/partner'
import { answer } from '../../answer'
import { timeText } from '../../clock'
import { readAccount } from '../../domain/accounts/accounts'
import {
  applicationTo,
  apply,
  closedTo,
  creditByHand,
  decideApplication,
  supplierOf,
} from '../../domain/partners/applications'
import {
  commissionsOf,
  invitedBy,
  paidIn,
  partnersOf,
  receivedApplications,
  rewardsOf,
  suppliersOf,
} from '../../domain/partners/lists'
import { refusalToJoin } from '../../domain/partners/newcomers'
import {
  changeDiscounts,
  openEntrance,
  openFunction,
  partnerSettings,
} from '../../domain/partners/terms'
import type { PriceChange } from '../../domain/products/discounts'
import { copyToShop, sellFor } from '../../domain/products/shelf'
import { shopFigures } from '../../domain/storefront/shops'
import { goodsMoneyOf, goodsMoneySupplier } from '../../domain/wallet/goodsMoney'
import { refuse } from '../../refusal'

function questionOf(change?: PriceChange): PriceQuestion | null {
  if (!change) return null
  const { example } = change
  const told = example && {
    name: example.name,
    before: yuan(example.before),
    after: yuan(example.after),
  }
  return { ...change, example: told }
}

export default answer(partners, {
  batchCopyProductToShop: ({ list }, { caller, db }) => copyToShop(db, caller, list),
  async batchAddAgentProduct({ list }, { caller, db }) {
    for (const productId of list) await sellFor(db, caller, productId)
  },
  async doGetLoan({ orderId }, { caller, db }) {
    const supplierId = orderId && ((await goodsMoneySupplier(db, caller.userId, orderId)) ?? '')
    const goods = await goodsMoneyOf(db, caller.userId, supplierId)
    const fee = await goodsMoneyOf(db, caller.userId, supplierId, 'agencyFee')
    return {
      price: yuan(goods.paidIn),
      usePrice: yuan(goods.used),
      surplusPrice: supplierId === '' ? '' : yuan(goods.left),
      agencyFee: yuan(fee.paidIn),
      useAgencyFee: yuan(fee.used),
      surplusAgencyFee: yuan(fee.left),
    }
  },

  jumpDistributionSetting: (_, { caller, db }) => partnerSettings(db, caller.userId),
  setDistributionSwitch: ({ isOpen }, { caller, db }) => openFunction(db, caller, isOpen),
  async setDistributionApplicationSwitch({ isOpen }, { caller, db }) {
    await openEntrance(db, caller, isOpen)
  },
  async setCommissionProportion(wish, { caller, db }) {
    const one = {
      discount: wish.oneDiscountA,
      partnerDiscount: wish.oneDiscountB,
      rate: wish.commissionRateOne,
    }
    const two = {
      discount: wish.twoDiscountA,
      partnerDiscount: wish.twoDiscountB,
      rate: wish.commissionRateTwo,
    }
    return questionOf(await changeDiscounts(db, caller, { one, two }, wish.goods))
  },
  async updateShopProductPrice({ oneDiscountA, twoDiscountA, goods }, { caller, db }) {
    const typed = { oneDiscountA: yuan(oneDiscountA), twoDiscountA: yuan(twoDiscountA) }
    const fault = missingDiscount(typed) || Object.values(typed).map(discountFault).find(Boolean)
    if (fault) refuse(fault)
    const wish = { one: { discount: oneDiscountA }, two: { discount: twoDiscountA } }
    return questionOf(await changeDiscounts(db, caller, wish, goods))
  },

  async jumpDistributorApplication({ shopUserId }, { caller, db }) {
    const supplier = await supplierOf(db, shopUserId)
    const own = await applicationTo(db, caller.userId, supplier.id)
    const { phone } = await readAccount(db, caller.userId)
    const { name = '', wechat = '', address = '', message = '' } = own ?? {}
    return {
      state: partnerStates[own?.state ?? 'unpaid'],
      shopName: supplier.name,
      createTime: timeText(own?.createTime),
      examineTime: timeText(own?.examineTime),
      appUserPhone: phone,
      name,
      phone: own?.phone ?? '',
      wechat,
      address,
      message,
      isPaid: !!own && own.payType !== paymentCodes.parties && own.price + own.agencyFee > 0,
      text: closedTo(supplier) || (await refusalToJoin(db, caller, 'join')),
    }
  },
  async distributorApplication(
    { name, phone, wechat, address, remarks: message, shopUserId, inviteUserId },
    { caller, db },
  ) {
    if (!wechat.trim()) refuse('请填写微信号')
    const form = { name, phone, wechat, address, message }
    const settled = { payType: paymentCodes.parties, payPassword: '' }
    await apply(db, caller, { ...settled, shopId: shopUserId, inviterId: inviteUserId, form })
  },
  async distributorApplicationByCompany(
    { name, phone, wechat, address, shopUserId, inviteUserId, payType, price: total, ...wish },
    { caller, db },
  ) {
    const form = { name, phone, wechat, address }
    const whom = { shopId: shopUserId, inviterId: inviteUserId }
    const order = await apply(db, caller, { ...wish, ...whom, form, payType, total })
    if (payType === paymentCodes.alipay) return { alipay: order }
    return payType === paymentCodes.wechat ? { wxpay: order } : {}
  },

  async doGetApplicationRecord(_, { caller, db }) {
    return { list: await receivedApplications(db, caller.userId) }
  },
  examineDistributionApplication: ({ applicationId, applicationState }, { caller, db }) =>
    decideApplication(db, caller, applicationId, applicationState),
  'v2/examineDistributionApplication': ({ applicationId, applicationState }, { caller, db }) =>
    decideApplication(db, caller, applicationId, applicationState),
  'v2/rechargeDistributionGoods': (
    { distributorId, goodsPrice: price, agencyFee },
    { caller, db },
  ) => creditByHand(db, caller, distributorId, { price, agencyFee }),
  async 'v2/doGetDistributionGoodsRecord'({ userId: partnerId }, { caller, db }) {
    return { list: await paidIn(db, { partnerId, supplierId: caller.userId }) }
  },
  async doGetMyDistributionShopList(wish, { caller, db }) {
    return { list: await partnersOf(db, caller.userId, wish) }
  },
  async doGetDistributionOrderList(wish, { caller, db }) {
    return { list: await commissionsOf(db, caller, { ...wish, role: 'partner' }) }
  },

  async doGetMySuperiorShopList(wish, { caller, db }) {
    return { list: await suppliersOf(db, caller.userId, wish) }
  },
  async doGetDistributorInvitationRecord(wish, { caller, db }) {
    return { list: await invitedBy(db, caller.userId, wish) }
  },
  async doGetInvitationReward(_, { caller, db }) {
    return { price: await rewardsOf(db, caller.userId) }
  },
  async doGetMyParent(_, { caller, db }) {
    const parentId = caller.upperId
    if (!parentId) return { parentId, head: '', name: '', new: 0, all: 0, phone: '' }
    const { head, name, ...figures } = await shopFigures(db, parentId)
    const { telephone } = await readAccount(db, parentId)
    return { parentId, head, name, new: figures.new, all: figures.all, phone: telephone }
  },
})
