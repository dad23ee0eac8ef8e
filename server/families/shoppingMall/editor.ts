import { editor } from '@contract/families/shoppingMall/editor'
import { answer } from '../../answer'
import { listOnMall } from '../../domain/album/onMall'
import { shelvablePosts } from '../../domain/album/stock'
import { ownPayTrouble } from '../../domain/orders/payable'
import { productRows } from '../../domain/products/products'
import { editProduct, publishProduct } from '../../domain/products/editing'
import { listIn } from '../../domain/spaces/goods'
import { ownSpace } from '../../domain/spaces/spaces'
import { editRecord } from '../../domain/products/editRecord'

export default answer(editor, {
  async jumpEditProduct({ shopProductId }, { caller, db }) {
    return editRecord(db, caller.shopId, shopProductId)
  },
  async addProduct(form, { caller, db }) {
    const { spaceAlbumId } = form
    const { shopId } = caller
    if (spaceAlbumId) await ownSpace(db, caller, spaceAlbumId)
    const productId = await publishProduct(db, shopId, form, spaceAlbumId ? '' : '1')
    if (spaceAlbumId) await listIn(db, caller, spaceAlbumId, [productId])
    return { productId, payTrouble: await ownPayTrouble(db, caller) }
  },
  async editProduct(form, { caller, db }) {
    await editProduct(db, caller.shopId, form)
    const [row] = await productRows(db, caller, [form.id], true)
    return row!
  },
  async doGetAlbumProductListEasy({ queryKey: text, labelId, ...page }, { caller, db }) {
    return { list: await shelvablePosts(db, caller, { ...page, text, categoryId: labelId }) }
  },
  async addShopProductA({ productId: postId, list }, { caller, db }) {
    await listOnMall(db, caller, postId, list)
  },
})
