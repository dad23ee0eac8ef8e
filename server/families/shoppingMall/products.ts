/*
 * Turns mall product requests into calls on the product, favourites and payment domains, passing
 * along the request's db and caller. The handlers keep no state of their own; they reshape the
 * input and wrap the results as the client expects them.
 */
import { markings } from '@contract/rules/album'
import { products } from '@contract/families/shoppingMall/products'
import { takings } from '@contract/rules/ownProducts'
import { answer } from '../../answer'
import { collect, favouritesOf } from '../../domain/album/favourites'
import { payTroubleOf } from '../../domain/orders/payable'
import { listProducts } from '../../domain/products/list'
import { productDetail } from '../../domain/products/detail'
import { copyToShop, sellFor, shelve } from '../../domain/products/shelf'
import { nobody } from '../../sessions'

export default answer(products, {
  // `forEverybody` is taken out of the filter and swaps the caller for `nobody`, so the list can't
  // depend on who is asking.
  doGetProductList: ({ forEverybody, ...filter }, { caller, db }) =>
    listProducts(db, forEverybody ? nobody : caller, filter),
  async doGetProductDetail({ shopProductId }, { caller, db }) {
    const detail = await productDetail(db, caller, shopProductId)
    // payTrouble comes after the spread, so it wins over a field of the same name in the detail.
    return { ...detail, payTrouble: await payTroubleOf(db, caller, shopProductId) }
  },

  collection: ({ productId, type }, { caller, db }) =>
    collect(db, caller, productId, type === markings.add),
  async collectionList(page, { caller, db }) {
    return { list: await favouritesOf(db, caller, page, 'mall') }
  },
  updateProductState: ({ shopProId, state }, { caller, db }) =>
    shelve(db, caller, [shopProId], state),
  async addAgentProduct({ shopProId }, { caller, db }) {
    // A falsy result from sellFor is answered as `known`, not as an error.
    return { status: (await sellFor(db, caller, shopProId)) ? takings.added : takings.known }
  },
  copyProductToShop: ({ productId }, { caller, db }) => copyToShop(db, caller, [productId]),
})
