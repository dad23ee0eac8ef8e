import { cart } from '@contract/families/shoppingMall/cart'
import { count, eq } from 'drizzle-orm'
import { answer } from '../../answer'
<<<<<<< HEAD
import { addToCart, cartTotals, readCart, removeFromCart, setPieces } from '../../domain/cart'

export default answer(cart, {
  async doGetShopCarGoodsNum(_, { caller, db }) {
    return { num: (await cartTotals(db, caller)).allTotal }
  },
  doGetShopList: (_, { caller, db }) => readCart(db, caller),
  insertShopCar: ({ list }, { caller, db }) => addToCart(db, caller, list),
  async updateShopCar({ shopProductId, shopSkuId, num }, { caller, db }) {
    await setPieces(db, caller, { productId: shopProductId, skuId: shopSkuId, num })
    return cartTotals(db, caller)
  },
  deleteShopCar: ({ list }, { caller, db }) => removeFromCart(db, caller, list),
=======
import { cartLine } from '../../db/schema'

export default answer(cart, {
  async doGetShopCarGoodsNum(_, { caller, db }) {
    const [row] = await db
      .select({ num: count() })
      .from(cartLine)
      .where(eq(cartLine.userId, caller.userId))
    return row!
  },
>>>>>>> orders
})
