/*
 * Serves a supplier's expert programme: its settings, the experts who joined, their fees and
 * commissions, and joining itself. Settings are found by the id of the programme's owner, who may
 * be a named shop's supplier, the caller or the caller's upper. Settings without an id stand for
 * no programme, which the handlers answer in ways of their own.
 */
import { expertApi } from '@contract/families/expertApi'
import { programmeOwners } from '@contract/rules/partner'
import { rechargeWays } from '@contract/rules/wallet'
import { answer } from '../answer'
import { supplierOf } from '../domain/partners/applications'
import { commissionsOf } from '../domain/partners/lists'
import { expertFees, expertsOf, invitedExperts } from '../domain/partners/expertLists'
import {
  becomeExpert,
  changeExpertSettings,
  expertSettings,
  noProgramme,
} from '../domain/partners/experts'
import { refusalToJoin } from '../domain/partners/newcomers'

export default answer(expertApi, {
  async doGetMyConfig({ shopId }, { caller, db }) {
    // The sent shopId need not be the owner's id, so the supplier is looked up first and the
    // settings are read by the id found.
    const { id } = await supplierOf(db, shopId)
    const settings = await expertSettings(db, id)
    // The caller is checked only if there is a programme to join; otherwise the text says that
    // there is none.
    const text = settings.id ? await refusalToJoin(db, caller, 'joinExperts') : noProgramme
    return { ...settings, text }
  },
  editMyConfig: (
    { thresholdAmount: threshold, invitationReward, commissionRate: commission, isPush },
    { caller, db },
  ) =>
    changeExpertSettings(db, caller, {
      threshold,
      invitationReward,
      commission,
      givesCoupons: isPush,
    }),
  async doGetExpertConfigByUserId({ type }, { caller, db }) {
    // The upper's settings are read only if asked for and if the caller has an upper. With an
    // empty upperId the caller's own are read instead.
    const settings = await expertSettings(
      db,
      (type === programmeOwners.upper && caller.upperId) || caller.userId,
    )
    return settings.id ? { expertConfig: settings } : {}
  },
  async doGetExpertInvitationReward(_, { caller, db }) {
    // No type is asked here: an upper goes first whenever there is one. A missing reward is
    // answered as '0'.
    const { invitationReward } = await expertSettings(db, caller.upperId || caller.userId)
    return { invitationReward: invitationReward || '0' }
  },
  doGetExpertInviteRecord: (wish, { caller, db }) => invitedExperts(db, caller.userId, wish),
  async doGetMyExpertList(page, { caller, db }) {
    return { list: await expertsOf(db, caller, page) }
  },
  doGetMyExpertRechargeRecord: (page, { caller, db }) => expertFees(db, caller.userId, page),
  async doGetExpertOrderList(wish, { caller, db }) {
    return { list: await commissionsOf(db, caller, { role: 'expert', ...wish }) }
  },
  async becomeExpert(
    { shopId, name, phone, address, payType, payPassword, price: total, inviteUserId },
    { caller, db },
  ) {
    const wish = { shopId, total, inviterId: inviteUserId ?? '', form: { name, phone, address } }
    // With this way of paying no password is passed, and what becomeExpert returns goes to the
    // client as wxpay. Other ways hand over payPassword and answer with an empty object. A missing
    // inviter is an empty string in both cases.
    if (payType === rechargeWays.wechat) return { wxpay: await becomeExpert(db, caller, wish) }
    await becomeExpert(db, caller, wish, payPassword)
    return {}
  },
})
