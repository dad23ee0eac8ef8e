import { companyApi } from '@contract/families/companyApi'
import { levelSides } from '@contract/rules/price'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import { applicationCounts, applyForPrices, levelsOf, staffOf } from '../domain/people/companies'

export default answer(companyApi, {
  async doGetStaffUserList2(page, { caller, db }) {
    return { list: await staffOf(db, caller.userId, page) }
  },
  async doGetCompanyConfig({ type }, { caller, db }) {
    return { list: await levelsOf(db, caller.shopId, wordOf(levelSides, type)) }
  },
  doGetApplyToViewThePurchasePriceNumber: (_, { caller, db }) =>
    applicationCounts(db, caller.shopId),
  applyToViewThePurchasePrice: ({ userId, ...application }, context) =>
    applyForPrices(context, application),
})
