/*
 * Applies one change to many products at once, copies or moves them into spaces, brings them to
 * teams, and serves the stock pages. Handlers pass the product ids with the caller's identity to
 * the album, product, space and team domains. Changes to the products' own fields go by the
 * caller's shopId, whereas the stock functions take userId, so the two must not be swapped.
 */
import { batchProductApi } from '@contract/families/batchProductApi'
import { answer } from '../answer'
import { addToPostPrices } from '../domain/album/prices'
import { exportedStock, setStock, stockDetail, stockList } from '../domain/album/stock'
import {
  addText,
  addToTagPrices,
  changeProducts,
  fileProducts,
  giveVariants,
  productsOf,
} from '../domain/products/batch'
import { deleteProducts, shelve } from '../domain/products/shelf'
import { putInto } from '../domain/spaces/goods'
import { ownSpace } from '../domain/spaces/spaces'
import { bringInto } from '../domain/teams/posts'

export default answer(batchProductApi, {
  batchProductDelete: ({ productIdList }, { caller, db }) =>
    deleteProducts(db, caller, productIdList),
  // The state is fixed at '0' here, whereas batchUpdateProductHot passes on the state it was sent
  // through the same shelve.
  batchUpdateProductState: ({ productIdList }, { caller, db }) =>
    shelve(db, caller, productIdList, '0'),
  batchUpdateProductHot: ({ productIdList, state }, { caller, db }) =>
    shelve(db, caller, productIdList, state),
  batchUpdateProductHide: ({ productIdList, hide }, { caller, db }) =>
    changeProducts(db, caller.shopId, productIdList, { hide }),
  batchProductLabel: ({ productIdList, labelIdList }, { caller, db }) =>
    fileProducts(db, caller.shopId, productIdList, labelIdList),
  async batchUpdateProductPrice({ productIdList, type, marketPrice, ...others }, { caller, db }) {
    // Amounts arrive without a direction and type supplies it: with type '1' a marketPrice of 5
    // adds 5, with another type it adds -5. The same sign goes to all five prices.
    const sign = type === '1' ? 1 : -1
    const { agentPrice, wholesalePrice, packagePrice, agencyPrice } = others
    // Tag prices and post prices are two separate writes, awaited in turn. If this one fails, the
    // post prices are not touched.
    await addToTagPrices(db, caller.shopId, productIdList, sign * marketPrice)
    await addToPostPrices(db, caller, productIdList, {
      agentPrice: sign * agentPrice,
      wholesalePrice: sign * wholesalePrice,
      packagePrice: sign * packagePrice,
      agencyPrice: sign * agencyPrice,
    })
  },
  // The products found are dropped and the answer is empty, so all that the client can learn from
  // this call is whether productsOf failed.
  async jumpBatchUpdateProductColorAndSize({ productIdList }, { caller, db }) {
    await productsOf(db, caller.shopId, productIdList)
  },
  batchUpdateProductColorAndSize: (wish, { caller, db }) => giveVariants(db, caller.shopId, wish),
  // Type '1' puts the text before the present one; other types put it behind.
  batchProductContent: ({ productIdList, type, content }, { caller, db }) =>
    addText(db, caller.shopId, productIdList, content, type === '1' ? 'before' : 'behind'),
  batchUpdateProductJurisdiction: (
    { productIdList, jurisdiction, peopleList: people },
    { caller, db },
  ) => changeProducts(db, caller.shopId, productIdList, { jurisdiction, people }),

  async batchCopy({ productIds, spaceAlbumId }, { caller, db }) {
    // Awaited before putInto, so that a failure over the space ends the request with no product
    // put anywhere.
    await ownSpace(db, caller, spaceAlbumId)
    await putInto(db, caller, spaceAlbumId, productIds)
  },
  async batchMove({ productIds, spaceAlbumId }, { caller, db }) {
    await ownSpace(db, caller, spaceAlbumId)
    // The last argument is the only difference from batchCopy.
    await putInto(db, caller, spaceAlbumId, productIds, true)
  },
  batchSyncTeam: ({ teamId, productIds, isPrice }, { caller, db }) =>
    bringInto({ db, caller }, teamId, productIds, { priced: isPrice }),

  async doGetMyProductStockList({ queryName, labelId, ...page }, { caller, db }) {
    // The sent labelId is what the stock list filters by as categoryId, and queryName becomes its
    // text; the paging fields pass unchanged.
    const wish = { ...page, text: queryName, categoryId: labelId }
    return { list: await stockList(db, caller.userId, wish) }
  },
  doGetMyProductDetailStock: ({ productId }, { caller, db }) =>
    stockDetail(db, caller.userId, productId),
  updateProductSkuStockBySkuList: ({ list }, { caller, db }) => setStock(db, caller.userId, list),
  async exportMyProductStock(_, { caller, db }) {
    // The name is a fixed title that goes out beside the exported rows.
    return { name: '商品库存', rows: await exportedStock(db, caller.userId) }
  },
})
