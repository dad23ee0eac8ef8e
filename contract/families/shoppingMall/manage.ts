import { id, int, list, me, oneOf, optional, paging, record, text } from '../../fields'
import { answers, get, post, postJson } from '../../operation'
import { offerLists, stockPrices, stockShelves } from '../../rules/ownProducts'
import type { ShelfCode } from '../../rules/shelf'
import type { StockSheet } from '../batchProductApi'

/** An own product, on the shelf or off it, as its seller manages it. Amounts are yuan. */
export interface OwnProduct {
  productId: string
  productName: string
  productCode: string
  mainImage: string
  /** Comma-joined. */
  images: string
  imageNum: number
  state: ShelfCode
  colorStr: string
  /** Its categories. */
  labelStr: string
  tagPrice: string
  marketPrice: string
  /** Paid by a buyer. */
  price: string
  /** Pieces that came in, those of them that were sold, and what is left. */
  purchaseNum: number
  salesNum: number
  stock: number
  /** A text for each size that is running out. */
  list: string[]
  /** The shop that a partner's product comes from; "" for an own one. */
  sourceUserId: string
  sourceUserName: string
  sourceUserHead: string
}

/** How many products stand in which list. */
export interface ProductStateCounts {
  addNum: number
  saleNum: number
  stockNum: number
  downAllNum: number
  /** Of those off the shelf, the regular ones. */
  downProNum: number
  /** Special offers on the shelf and off it. */
  upCheapNum: number
  downCheapNum: number
}

/** "1" the first kind, "2" the second, "12" both. */
const page = { userId: me, queryName: text(200), ...paging }

/** The operations that bring goods of other shops into the own one. */
export const takesOver = [
  'shoppingMall/addAgentProduct',
  'shoppingMall/copyProductToShop',
  'shoppingMall/batchAddAgentProduct',
  'shoppingMall/batchCopyProductToShop',
] as const

/** Goods that come onto the front again may be deleted from it again. */
export const leavesFront = [
  'shoppingMall/deleteProduct',
  'batchProductApi/batchProductDelete',
] as const

/** Of /api/shoppingMall/…: what a shop does with the products that it has. */
export const manage = {
  doGetMyProductStateNum: get({ userId: me }, answers<ProductStateCounts>()),
  deleteProduct: post({ userId: me, shopProId: id }, undefined, {
    right: ['ownFront', 'publish'],
    once: true,
    forgets: takesOver,
  }),

  /** `type`: on the shelf, off it; `priceType`: regular products, special offers. */
  doGetMyProductStockList: get(
    {
      ...page,
      type: optional(oneOf(...Object.values(stockShelves))),
      priceType: optional(oneOf(...Object.values(stockPrices))),
    },
    answers<{ list: OwnProduct[] }>(),
  ),
  doGetMyProductDetailStock: get({ userId: me, shopProId: id }, answers<StockSheet>()),
  /** `loadedStock`: what was read; where it equals `skuStock`, what was sold meanwhile stays sold. */
  updateProductSkuStock: postJson(
    {
      list: list(
        record({
          id,
          skuStock: int(-99_999_999, 99_999_999),
          loadedStock: optional(int(-99_999_999, 99_999_999)),
        }),
        5000,
      ),
    },
    undefined,
    { right: 'publish' },
  ),

  /** Special offers. */
  doGetCheapGoodsList: get(
    { ...page, type: oneOf(...Object.values(offerLists)) },
    answers<{ list: OwnProduct[] }>(),
  ),
}
