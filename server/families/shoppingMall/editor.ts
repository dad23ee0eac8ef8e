import { editor } from '@contract/families/shoppingMall/editor'
import { answer } from '../../answer'
import * as products from '../../domain/productEditing'

export default answer(editor, {
  async jumpEditProduct({ shopProductId }, { caller, db }) {
    return products.editRecord(db, caller.shopId, shopProductId)
  },
  async addProduct(form, { caller, db }) {
    return { productId: await products.publishProduct(db, caller.shopId, form) }
  },
  async editProduct(form, { caller, db }) {
    return products.ownRow(db, await products.editProduct(db, caller.shopId, form))
  },
})
