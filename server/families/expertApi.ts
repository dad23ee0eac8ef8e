import { expertApi } from '@contract/families/expertApi'
import { answer } from '../answer'
import { supplierOf } from '../domain/partners/applications'
import { becomeExpert, changeExpertSettings, expertSettings } from '../domain/partners/experts'

export default answer(expertApi, {
  async doGetMyConfig({ shopId }, { db }) {
    const { id } = await supplierOf(db, shopId)
    return expertSettings(db, id)
  },
  editMyConfig: (
    { thresholdAmount: threshold, invitationReward, commissionRate: commission, isPush },
    { caller, db },
  ) =>
    changeExpertSettings(db, caller, {
      ...{ threshold, invitationReward, commission },
      givesCoupons: isPush,
    }),
  async becomeExpert(
    { shopId, name, phone, address, payType, payPassword, price: total, inviteUserId },
    { caller, db },
  ) {
    const wish = { shopId, total, inviterId: inviteUserId ?? '', form: { name, phone, address } }
    if (payType === '2') return { wxpay: await becomeExpert(db, caller, wish) }
    await becomeExpert(db, caller, wish, payPassword)
    return {}
  },
})
