import { categories } from '@contract/families/shoppingMall/categories'
import { answer } from '../../answer'
import { categoryTree } from '../../domain/products/categories'
import { moveOffersHome, offerProduct } from '../../domain/storefront/offers'

export default answer(categories, {
  async doGetShopLabel({ shopUserId }, { db }) {
    return { labelList: await categoryTree(db, shopUserId) }
  },
  batchCheapMoveHome: ({ list }, { caller, db }) => moveOffersHome(db, caller.shopId, list),
  addShopDiscountProductA: ({ shopProId, list }, { caller, db }) =>
    offerProduct(db, caller.shopId, shopProId, list),
})
