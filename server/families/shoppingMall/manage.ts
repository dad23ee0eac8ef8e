import { manage } from '@contract/families/shoppingMall/manage'
import { readPriceType } from '@contract/rules/priceTypes'
import { answer } from '../../answer'
import { countStock, ownCounts, ownProducts, stockSheet } from '../../domain/products/own'
import { deleteProducts } from '../../domain/products/shelf'

export default answer(manage, {
  doGetMyProductStateNum: (_, { caller, db }) => ownCounts(db, caller.shopId),
  deleteProduct: ({ shopProId }, { caller, db }) => deleteProducts(db, caller, [shopProId]),

  async doGetMyProductStockList(
    { queryName: text, type = '1', priceType = '1', ...page },
    { caller, db },
  ) {
    const list = await ownProducts(db, caller.shopId, {
      ...page,
      text,
      onShelf: type === '12' ? undefined : type === '1',
      priceType: priceType === '12' ? undefined : readPriceType(priceType),
    })
    return { list }
  },
  doGetMyProductDetailStock: ({ shopProId }, { caller, db }) =>
    stockSheet(db, caller.shopId, shopProId),
  updateProductSkuStock: ({ list }, { caller, db }) => countStock(db, caller.shopId, list),

  async doGetCheapGoodsList({ queryName: text, type, ...page }, { caller, db }) {
    const wish = { ...page, text, priceType: 'offer', onShelf: type === '1' } as const
    return { list: await ownProducts(db, caller.shopId, wish) }
  },
})
