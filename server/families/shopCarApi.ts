import { shopCarApi } from '@contract/families/shopCarApi'
import { answer } from '../answer'
import { addToAlbumCart } from '../domain/album/cart'

export default answer(shopCarApi, {
  insertShopCar: ({ list }, { caller, db }) => addToAlbumCart(db, caller, list),
})
