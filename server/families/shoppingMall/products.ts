import { and, eq } from 'drizzle-orm'
import { products } from '@contract/families/shoppingMall/products'
import { answer } from '../../answer'
import { now } from '../../clock'
import { favourite } from '../../db/schema'
import { listProducts } from '../../domain/products/list'
import { productsFor, productDetail } from '../../domain/products/detail'
import { copyToShop, sellFor, shelve } from '../../domain/products/shelf'
import { found } from '../../refusal'

export default answer(products, {
  doGetProductList: (filter, { caller, db }) => listProducts(db, caller, filter),
  doGetProductDetail: ({ shopProductId }, { caller, db }) =>
    productDetail(db, caller, shopProductId),

  async collection({ productId, type }, { caller, db }) {
    const mark = { userId: caller.userId, targetId: productId }
    if (type === '1') {
      found((await productsFor(db, caller, [productId])).get(productId), '商品已下架')
      await db
        .insert(favourite)
        .values({ ...mark, createTime: now() })
        .onConflictDoNothing()
    } else
      await db
        .delete(favourite)
        .where(and(eq(favourite.userId, mark.userId), eq(favourite.targetId, productId)))
  },
  updateProductState: ({ shopProId, state }, { caller, db }) =>
    shelve(db, caller, shopProId, state),
  async addAgentProduct({ shopProId }, { caller, db }) {
    return { status: (await sellFor(db, caller, shopProId)) ? '1' : '2' }
  },
  copyProductToShop: ({ productId }, { caller, db }) => copyToShop(db, caller, [productId]),
})
