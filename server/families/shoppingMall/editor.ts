import { editor } from '@contract/families/shoppingMall/editor'
import { answer } from '../../answer'
import { listOnMall } from '../../domain/album/onMall'
import { shelvablePosts } from '../../domain/album/stock'
import { productRows } from '../../domain/products/products'
import * as products from '../../domain/products/editing'
import { listIn } from '../../domain/spaces/goods'
import { ownSpace } from '../../domain/spaces/spaces'
import { editRecord } from '../../domain/products/editRecord'

export default answer(editor, {
  async jumpEditProduct({ shopProductId }, { caller, db }) {
    return editRecord(db, caller.shopId, shopProductId)
  },
  async addProduct(form, { caller, db }) {
    const { spaceAlbumId } = form
    if (!spaceAlbumId) return { productId: await products.publishProduct(db, caller.shopId, form) }
    await ownSpace(db, caller, spaceAlbumId)
    const productId = await products.publishProduct(db, caller.shopId, form, '')
    await listIn(db, caller, spaceAlbumId, [productId])
    return { productId }
  },
  async editProduct(form, { caller, db }) {
    await products.editProduct(db, caller.shopId, form)
    const [row] = await productRows(db, caller, [form.id], true)
    return row!
  },
  async doGetAlbumProductListEasy({ queryKey: text, labelId, ...page }, { caller, db }) {
    return { list: await shelvablePosts(db, caller, { ...page, text, categoryId: labelId }) }
  },
  addShopProductA: ({ productId, list }, { caller, db }) => listOnMall(db, caller, productId, list),
})
