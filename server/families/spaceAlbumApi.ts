/*
 * Answers requests about space albums by calling three domain modules: spaces for the albums,
 * goods for their products and guests for visitors and passwords. Handlers that act on an album
 * through functions not told enough about its owner first await a check from the spaces module,
 * and go on only if it doesn't throw. The rest hand the caller on and leave the decision to the
 * domain.
 */
import { spaceAlbumApi } from '@contract/families/spaceAlbumApi'
import { goodsOrders, goodsSources, guestKinds } from '@contract/rules/space'
import { answer } from '../answer'
import { personOf } from '../context'
import { readAccount } from '../domain/accounts/accounts'
import * as goods from '../domain/spaces/goods'
import * as guests from '../domain/spaces/guests'
import * as spaces from '../domain/spaces/spaces'

export default answer(spaceAlbumApi, {
  // Staff show those of their company.
  doGetUserSpaceAlbumList: async ({ friendId }, { caller, db }) =>
    spaces.spacesOf(db, personOf(await readAccount(db, friendId ?? caller.userId)).shopId),
  doGetSpaceAlbumInfo: ({ spaceAlbumId }, { caller, db }) =>
    spaces.spaceDetail(db, caller, spaceAlbumId),
  addSpaceAlbum: (form, { caller, db }) => spaces.addSpace(db, caller, form),
  // The id is split from the form, so it selects the space and never ends up among the values to
  // change.
  updateSpaceAlbum: ({ spaceAlbumId, ...form }, { caller, db }) =>
    spaces.changeSpace(db, caller, spaceAlbumId, form),
  deleteSpaceAlbum: ({ spaceAlbumId }, { caller, db }) =>
    spaces.deleteSpace(db, caller, spaceAlbumId),
  updateSorting: ({ list }, { caller, db }) => spaces.sortSpaces(db, caller, list),
  updateShareState: ({ spaceAlbumId, openShare }, { caller, db }) =>
    spaces.allowSharing(db, caller, spaceAlbumId, openShare),

  async doGetSpaceProductList({ spaceAlbumId, queryKey, sort, ...page }, { caller, db }) {
    // Opening the space comes before reading its goods, so a refusal here ends the request with no
    // list. It also yields the owner's id for createUserId.
    const { ownerId } = await spaces.openSpace(db, caller, spaceAlbumId)
    // Only goodsOrders.oldest turns the order round; other sort values leave oldestFirst false.
    const wish = { ...page, text: queryKey, oldestFirst: sort === goodsOrders.oldest }
    return {
      list: await goods.goodsOf(db, caller, spaceAlbumId, wish),
      createUserId: ownerId,
    }
  },
  deleteSpaceAlbumProduct: ({ productId }, { caller, db }) =>
    goods.removeGoods(db, caller, [productId]),
  batchDeleteSpaceAlbumProduct: ({ ids }, { caller, db }) => goods.removeGoods(db, caller, ids),
  async moveSpaceAlbumProduct({ targetAlbumId, type, ids }, { caller, db }) {
    // The result is ignored: the call matters because a throw stops the request before goods are
    // moved. It checks the target album, not where the goods come from.
    await spaces.ownSpace(db, caller, targetAlbumId)
    // Goods from another space go through moveToSpace; with a different type the ids go to listIn.
    // Both take the same arguments, so one call serves either.
    const bring = type === goodsSources.space ? goods.moveToSpace : goods.listIn
    await bring(db, caller, targetAlbumId, ids)
  },
  moveSpaceAlbumToShop: ({ isHide, list }, { caller, db }) =>
    goods.showOnFront(db, caller, list, isHide),

  async doGetHistoricalLanding({ spaceAlbumId }, { caller, db }) {
    return { isLogin: await guests.hasPassed(db, caller, spaceAlbumId) }
  },
  // `answer` is renamed to `given` because the imported `answer` already has that name in this
  // module.
  async passwordVerification({ spaceAlbumId, answer: given }, { caller, db }) {
    return { result: await guests.tryAnswer(db, caller, spaceAlbumId, given) }
  },
  async doGetSpaceAlbumVisitorList({ spaceAlbumId, type, ...page }, { caller, db }) {
    await spaces.ownSpace(db, caller, spaceAlbumId)
    // A type other than guestKinds.barred asks for the guests without that restriction.
    const onlyBarred = type === guestKinds.barred
    return { list: await guests.guestsOf(db, caller, spaceAlbumId, onlyBarred, page) }
  },
  async addBlacklist({ spaceAlbumId, friendId }, { caller, db }) {
    // noteGuest isn't told who the caller is, so ownership has to be checked before it, here and
    // in deleteBlacklist.
    await spaces.ownSpace(db, caller, spaceAlbumId)
    await guests.noteGuest(db, spaceAlbumId, friendId, { black: true })
  },
  async deleteBlacklist({ spaceAlbumId, friendId }, { caller, db }) {
    await spaces.ownSpace(db, caller, spaceAlbumId)
    // Lifting the bar writes black: false through the same function that set it, instead of asking
    // for the guest to be removed.
    await guests.noteGuest(db, spaceAlbumId, friendId, { black: false })
  },
})
