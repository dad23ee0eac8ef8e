/*
 * Lists and exports the people around a shop: visitors, buyers and followers. The exports reuse
 * the reads behind the lists, but pass the wish through wholeList instead of taking the client's
 * page, and then build a sheet from the result.
 */
import { visitedSides } from '@contract/rules/visits'
import { visitors } from '@contract/families/shoppingMall/visitors'
import { answer } from '../../answer'
import { wholeList } from '../../db/lists'
import { buyersOf } from '../../domain/people/customers'
import { memberSheet, followersOf } from '../../domain/storefront/members'
import { visitorsOf, visitorsOfCompany, visitorSheet } from '../../domain/storefront/visits'

export default answer(visitors, {
  async doGetVisitorByCompany({ staffId, ...wish }, { caller, db }) {
    return { list: await visitorsOfCompany(db, caller, staffId, wish) }
  },
  async exportVisitor({ type, ...wish }, { caller, db }) {
    // A type other than visitedSides.album is read as the mall side.
    const side = type === visitedSides.album ? 'album' : 'mall'
    return visitorSheet(await visitorsOf(db, caller, side, wholeList(wish)))
  },
  async exportVisitorByCompany({ staffId, ...wish }, { caller, db }) {
    const list = await visitorsOfCompany(db, caller, staffId, wholeList(wish))
    // The second argument is set only for the company export; exportVisitor leaves it out.
    return visitorSheet(list, true)
  },
  doGetTransactionClientList: ({ queryType, ...page }, { caller, db }) =>
    buyersOf(db, caller, queryType, page),
  // type '1' asks for today's followers alone, here as in exportMyShopMember, so list and sheet
  // must keep the same test.
  doGetMyShopMember: ({ type, ...page }, { caller, db }) =>
    followersOf(db, caller.userId, { today: type === '1', ...page }),
  exportMyShopMember: ({ type }, { caller, db }) => memberSheet(db, caller.userId, type === '1'),
})
