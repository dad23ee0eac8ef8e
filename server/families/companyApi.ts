/*
 * Lets a company manage its staff, its price levels, the stores under it, invitations and requests
 * to see prices. Codes sent by the client are turned into domain words with wordOf before the
 * domain functions are called. Staff and store functions work by the caller's userId, while
 * reading levels and counting applications goes by shopId. A decision on an application also
 * triggers a notice through tell.
 */
import { companyApi } from '@contract/families/companyApi'
import { answerTo, applicationStates } from '@contract/rules/application'
import { isFilled, salesPeriods, staffOrders, staffStates } from '@contract/rules/company'
import { levelSides } from '@contract/rules/price'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import { grantLevel, priceApplications } from '../domain/company/customers'
import { changeLevels, ladderOf, withStores } from '../domain/company/levels'
import { ordersThrough, staffOrderSheet } from '../domain/company/orders'
import {
  dismiss,
  hire,
  openOrClose,
  performanceOf,
  ranking,
  staffList,
  staffStatistics,
} from '../domain/company/staff'
import {
  acceptInvitation,
  addCompanyStore,
  broughtStores,
  invite,
  moveStore,
  readInvitation,
  releaseStore,
  companyStores,
} from '../domain/company/stores'
import {
  applicationCounts,
  applyForPrices,
  levelsOf,
  tellWaiting,
} from '../domain/people/companies'

export default answer(companyApi, {
  doGetStaffStatistics: (_, { caller, db }) => staffStatistics(db, caller.userId),
  async doGetStaffUserList2({ state, salesType1, salesType2, ...page }, { caller, db }) {
    // The ranking measures two things over periods chosen separately: salesType1 sets the period
    // for pieces and salesType2 the one for cents. The assertions rely on codes that the rule
    // tables know.
    const wish = {
      ...page,
      state: wordOf(staffStates, state)!,
      since: {
        pieces: wordOf(salesPeriods, salesType1)!,
        cents: wordOf(salesPeriods, salesType2)!,
      },
    }
    return { list: await ranking(db, caller.userId, wish) }
  },
  async doGetStaffUserList({ sort, ...wish }, { caller, db }) {
    const order = wordOf(staffOrders, sort)!
    return { list: await staffList(db, caller.userId, { ...wish, order }) }
  },
  addStaffUser: (form, { caller, db }) => hire(db, caller.userId, form),
  // One handler serves both opening and closing; the word found for the state decides which.
  updateStaffUserState: ({ staffId, state }, { caller, db }) =>
    openOrClose(db, caller.userId, staffId, wordOf(staffStates, state)!),
  deleteStaffUser: ({ staffId }, { caller, db }) => dismiss(db, caller.userId, staffId),

  doGetStatisticsByStaffId: ({ staffId }, { caller, db }) =>
    performanceOf(db, caller.userId, staffId),
  async doGetStaffOrderList({ staffId, ...wish }, { caller, db }) {
    return { list: await ordersThrough(db, caller.userId, staffId, wish) }
  },
  exportStaffOrderList: ({ staffId, ...days }, { caller, db }) =>
    staffOrderSheet(db, caller.userId, staffId, days),
  async doGetStaffInviterUserList(wish, { caller, db }) {
    return { list: await broughtStores(db, caller, wish) }
  },

  async doGetCompanyConfig({ type, delNull }, { caller, db }) {
    // Unlike in the other handlers, an unknown type is expected here and has a meaning: the next
    // line then answers with the shop's plain levels, and delNull plays no part.
    const side = wordOf(levelSides, type)
    if (!side) return { list: await levelsOf(db, caller.shopId) }
    const ladder = await ladderOf(db, caller.shopId, side)
    // Only '0' keeps the levels that aren't filled in; a missing delNull drops them too. A ladder
    // of five levels with two filled gives two, or five with '0'.
    const levels = delNull === '0' ? ladder : ladder.filter(isFilled)
    // Stores are added after the filter, so dropped levels are never looked up, and only for the
    // side 'stores'.
    return { list: side === 'stores' ? await withStores(db, caller.shopId, levels) : levels }
  },
  // before travels along with the new lists to changeLevels. The type must name a side here, as
  // there is no fallback like the one in doGetCompanyConfig.
  updateCompanyLevelConfig: ({ type, lists, before }, { caller, db }) =>
    changeLevels(db, caller.userId, wordOf(levelSides, type)!, lists, before),

  async doGetSubordinateUserListByLevel(wish, { caller, db }) {
    return { list: await companyStores(db, caller.userId, wish) }
  },
  updateUserLevel: ({ userId, level }, { caller, db }) =>
    moveStore(db, caller.userId, userId, level),
  deleteUserLevel: ({ userId }, { caller, db }) => releaseStore(db, caller.userId, userId),
  addSubordinateUser: (form, { caller, db }) => addCompanyStore(db, caller.userId, form),
  async createInvitation({ sysLevel }, { caller, db }) {
    return { code: await invite(db, caller, sysLevel) }
  },
  // Takes no caller: the code alone decides which invitation is read, whereas accepting one needs
  // to know who accepts.
  doGetInvitation: ({ code }, { db }) => readInvitation(db, code),
  acceptInvitation: ({ code }, { caller, db }) => acceptInvitation(db, caller, code),

  doGetApplyToViewThePurchasePriceNumber: (_, { caller, db }) =>
    applicationCounts(db, caller.shopId),
  async doGetPurchasePriceApply({ state: code, ...wish }, { caller, db }) {
    // The sent state is renamed to code first, so that the word can take its place in the wish.
    const state = wordOf(applicationStates, code)!
    return { list: await priceApplications(db, caller.userId, { ...wish, state }) }
  },
  async processingApplications({ state, ...decision }, { caller, db, tell }) {
    // The decision is awaited before tellWaiting, so the notice follows the finished change and
    // isn't sent when the change fails.
    await grantLevel(db, caller.userId, { ...decision, answer: answerTo(state) })
    await tellWaiting({ db, tell }, caller.userId)
  },
  // The sent userId is split off and goes no further; the applicant is known to the domain from
  // the context.
  applyToViewThePurchasePrice: ({ userId, ...application }, context) =>
    applyForPrices(context, application),
})
