import { editor } from '@contract/families/shoppingMall/editor'
import { answer } from '../../answer'
import { listOnMall } from '../../domain/album/onMall'
import { productRows } from '../../domain/products/products'
import * as products from '../../domain/products/editing'
import { editRecord } from '../../domain/products/editRecord'

export default answer(editor, {
  async jumpEditProduct({ shopProductId }, { caller, db }) {
    return editRecord(db, caller.shopId, shopProductId)
  },
  async addProduct(form, { caller, db }) {
    return { productId: await products.publishProduct(db, caller.shopId, form) }
  },
  async editProduct(form, { caller, db }) {
    await products.editProduct(db, caller.shopId, form)
    const [row] = await productRows(db, caller, [form.id], true)
    return row!
  },
  addShopProductA: ({ productId, list }, { caller, db }) => listOnMall(db, caller, productId, list),
})
