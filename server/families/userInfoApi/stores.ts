/*
 * Answers the shop operations by handing them to the store functions: one's own list and all
 * changes go by the signed-in caller, while detail and home take their id from the request.
 */
import { stores } from '@contract/families/userInfoApi/stores'
import { answer } from '../../answer'
import { readAccount } from '../../domain/accounts/accounts'
import { addStore, changeStore, deleteStore, storeOf, storesOf } from '../../domain/stores/stores'

export default answer(stores, {
  doGetMyShopList: async (_, { caller, db }) => ({ list: await storesOf(db, caller.userId) }),
  doGetMyShopDetail: ({ shopId }, { db }) => storeOf(db, shopId),
  async doGetUserShopHome({ userId }, { db }) {
    return { head: (await readAccount(db, userId)).head, list: await storesOf(db, userId) }
  },
  // The `userId` sent along is dropped, so the store goes under the caller's id.
  addUserShop: ({ userId: _, image: images, ...store }, { caller, db }) =>
    addStore(db, caller.userId, { ...store, images }),
  updateUserShop: ({ userId: _, id, image: images, ...store }, { caller, db }) =>
    changeStore(db, caller.userId, id, { ...store, images }),
  deleteUserShop: ({ id }, { caller, db }) => deleteStore(db, caller.userId, id),
})
