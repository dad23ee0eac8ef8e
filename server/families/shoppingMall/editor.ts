import { editor } from '@contract/families/shoppingMall/editor'
import { answer } from '../../answer'
import { productRows } from '../../domain/products/products'
import * as products from '../../domain/products/editing'
import { editRecord } from '../../domain/products/editRecord'
import { refuse } from '../../refusal'

export default answer(editor, {
  async jumpEditProduct({ shopProductId }, { caller, db }) {
    return editRecord(db, caller.shopId, shopProductId)
  },
  async addProduct(form, { caller, db }) {
    if (caller.shopType === '2') refuse('合伙人无法创建发布商品')
    return { productId: await products.publishProduct(db, caller.shopId, form) }
  },
  async editProduct(form, { caller, db }) {
    await products.editProduct(db, caller.shopId, form)
    const [row] = await productRows(db, caller, [form.id], true)
    return row!
  },
})
