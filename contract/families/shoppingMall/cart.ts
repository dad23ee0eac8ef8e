import { id, ids, int, list, me, optional, record, text } from '../../fields'
import { answers, get, post, postJson } from '../../operation'

/** Amounts are yuan. */
export interface MallCart {
  amount: string
  /** Pieces. */
  allTotal: number
  list: MallCartGroup[]
}

/** Goods of one seller that were chosen through one staff shop. */
export interface MallCartGroup {
  sellerUserId: string
  sellerUserName: string
  sellerUserHead: string
  /** "" where no staff shop sold it. */
  staffId: string
  /** The seller sells beyond stock. */
  grey: boolean
  list: MallCartItem[]
}

/** One colour of a product, with all of its sizes. */
export interface MallCartItem {
  /** One id under two names. */
  shopProId: string
  productId: string
  color: string
  productName: string
  productCode: string
  mainImage: string
  price: string
  /** "0": it can't be bought any more. */
  state: string
  /** Pieces in the cart. */
  total: number
  /** Pieces in stock. */
  num: number
  list: MallCartSize[]
}

export interface MallCartSize {
  size: string
  /** Pieces in the cart. */
  num: number
  skuStock: string
  skuId: string
  price: string
}

/** The part of a cart that its buyer has shown a seller, at the buyer's prices. */
export interface SharedCart extends MallCart {
  buyerName: string
  buyerHead: string
}

/** Of /api/shoppingMall/…: the mall cart. */
export const cart = {
  doGetShopCarGoodsNum: get({ userId: me }, answers<{ num: number }>()),
  doGetShopList: get({ userId: me }, answers<MallCart>()),
  /** Prices and the seller are the server's; a refused line leaves out all of them. */
  insertShopCar: postJson(
    {
      list: list(
        record({
          productId: id,
          skuId: id,
          num: int(0, 100_000),
          sellerId: optional(id),
          staffId: optional(id),
          expertId: optional(id),
        }),
        200,
      ),
    },
    undefined,
    { once: true },
  ),
  /** Sets the pieces of one size, also of one that wasn't in the cart yet. */
  updateShopCar: post(
    {
      userId: me,
      shopProductId: id,
      shopSkuId: id,
      color: text(60),
      size: text(60),
      num: int(0, 100_000),
    },
    answers<{ allTotal: number; amount: string }>(),
    { forgets: 'insertShopCar' },
  ),
  /** Shows a seller what the caller has chosen there, in place of what was shown before. */
  shareShopCar: postJson({ sellerId: id, skuIds: ids() }),
  doGetSharedShopCar: get({ buyerId: id, sellerId: id }, answers<SharedCart>()),
  /** Colours with all of their sizes. */
  deleteShopCar: postJson(
    {
      list: list(record({ productId: id, color: text(60) })),
    },
    undefined,
    { forgets: 'insertShopCar' },
  ),
}
