import { batchProductApi } from '@contract/families/batchProductApi'
import { answer } from '../answer'
import { exportedStock, setStock, stockDetail, stockList } from '../domain/album/stock'
import { listPosts } from '../domain/spaces/goods'
import { ownSpace } from '../domain/spaces/spaces'
import { refuse } from '../refusal'

export default answer(batchProductApi, {
  async batchCopy({ productIds, spaceAlbumId }, { caller, db }) {
    await ownSpace(db, caller, spaceAlbumId)
    await listPosts(db, caller, spaceAlbumId, productIds)
  },
  async batchMove({ productIds, spaceAlbumId }, { caller, db }) {
    await ownSpace(db, caller, spaceAlbumId)
    await listPosts(db, caller, spaceAlbumId, productIds, true)
  },
  async batchSyncTeam() {
    // Nobody belongs to a team yet.
    refuse('您不在该团队中')
  },

  async doGetMyProductStockList({ queryName, labelId, ...page }, { caller, db }) {
    const wish = { ...page, text: queryName, categoryId: labelId }
    return { list: await stockList(db, caller.userId, wish) }
  },
  doGetMyProductDetailStock: ({ productId }, { caller, db }) =>
    stockDetail(db, caller.userId, productId),
  updateProductSkuStockBySkuList: ({ list }, { caller, db }) => setStock(db, caller.userId, list),
  async exportMyProductStock(_, { caller, db }) {
    return { name: '商品库存', rows: await exportedStock(db, caller.userId) }
  },
})
