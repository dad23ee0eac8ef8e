import { manage } from '@contract/families/shoppingMall/manage'
import { offerLists, stockPrices, stockShelves } from '@contract/rules/ownProducts'
import { readPriceType } from '@contract/rules/priceTypes'
import { answer } from '../../answer'
import { countStock, ownCounts, ownProducts, stockSheet } from '../../domain/products/own'
import { deleteProducts } from '../../domain/products/shelf'

export default answer(manage, {
  doGetMyProductStateNum: (_, { caller, db }) => ownCounts(db, caller.shopId),
  deleteProduct: ({ shopProId }, { caller, db }) => deleteProducts(db, caller, [shopProId]),

  async doGetMyProductStockList(
    { queryName: text, type = stockShelves.on, priceType = stockPrices.regular, ...page },
    { caller, db },
  ) {
    const list = await ownProducts(db, caller.shopId, {
      ...page,
      text,
      onShelf: type === stockShelves.both ? undefined : type === stockShelves.on,
      priceType: priceType === stockPrices.both ? undefined : readPriceType(priceType),
    })
    return { list }
  },
  doGetMyProductDetailStock: ({ shopProId }, { caller, db }) =>
    stockSheet(db, caller.shopId, shopProId),
  updateProductSkuStock: ({ list }, { caller, db }) => countStock(db, caller.shopId, list),

  async doGetCheapGoodsList({ queryName: text, type, ...page }, { caller, db }) {
    const wish = { ...page, text, priceType: 'offer', onShelf: type === offerLists.on } as const
    return { list: await ownProducts(db, caller.shopId, wish) }
  },
})
