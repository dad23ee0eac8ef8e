import { cart } from '@contract/families/shoppingMall/cart'
import { count, eq } from 'drizzle-orm'
import { answer } from '../../answer'
import { cartLine } from '../../db/schema'

export default answer(cart, {
  async doGetShopCarGoodsNum(_, { caller, db }) {
    const [row] = await db
      .select({ num: count() })
      .from(cartLine)
      .where(eq(cartLine.userId, caller.userId))
    return row!
  },
})
