import { shopCarApi } from '@contract/families/shopCarApi'
import { answer } from '../answer'
import {
  addToAlbumCart,
  readAlbumCart,
  removeFromAlbumCart,
  setAlbumPieces,
  shareAlbumCart,
  sharedAlbumCart,
} from '../domain/album/cart'
import { previewOrder } from '../domain/orders/album/buy'

export default answer(shopCarApi, {
  insertShopCar: ({ list }, { caller, db }) => addToAlbumCart(db, caller, list),
  async doGetMyShopCarList(_, { caller, db }) {
    return { list: await readAlbumCart(db, caller) }
  },
  updateShopCar: (wish, { caller, db }) => setAlbumPieces(db, caller, wish),
  async shareShopCar({ sellerId }, { caller, db }) {
    return { key: await shareAlbumCart(db, caller, sellerId) }
  },
  doGetSharedShopCar: ({ key }, { caller, db }) => sharedAlbumCart(db, caller, key),
  deleteShopCar: ({ list }, { caller, db }) => removeFromAlbumCart(db, caller, list),
  jumpConfirmOrder: ({ list, receivingId }, { caller, db }) =>
    previewOrder(db, caller, { list }, receivingId),
})
