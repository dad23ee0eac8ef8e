import { cart } from '@contract/families/shoppingMall/cart'
import { answer } from '../../answer'
import {
  addToCart,
  cartTotals,
  piecesInCart,
  readCart,
  removeFromCart,
  setPieces,
  shareCart,
  sharedCart,
} from '../../domain/orders/cart'

export default answer(cart, {
  async doGetShopCarGoodsNum(_, { caller, db }) {
    return { num: await piecesInCart(db, caller) }
  },
  doGetShopList: (_, { caller, db }) => readCart(db, caller),
  insertShopCar: ({ list }, { caller, db }) => addToCart(db, caller, list),
  async updateShopCar({ shopProductId, shopSkuId, num }, { caller, db }) {
    await setPieces(db, caller, { productId: shopProductId, skuId: shopSkuId, num })
    return cartTotals(db, caller)
  },
  shareShopCar: ({ sellerId, skuIds }, { caller, db }) => shareCart(db, caller, sellerId, skuIds),
  doGetSharedShopCar: ({ buyerId, sellerId }, { caller, db }) =>
    sharedCart(db, caller, buyerId, sellerId),
  deleteShopCar: ({ list }, { caller, db }) => removeFromCart(db, caller, list),
})
