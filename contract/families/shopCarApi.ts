import { id, int, list, me, record, text } from '../fields'
import { answers, get, post, postJson } from '../operation'
import { albumReceiver, albumSize, type AlbumOrderSize } from './orderApi'

/** The album's cart by seller. Amounts are yuan. */
export interface AlbumCartGroup {
  sellerUserId: string
  sellerUserName: string
  sellerUserHead: string
  /** The seller sells beyond stock. */
  grey: boolean
  list: AlbumCartItem[]
}

/** One colour of a post, with all of its sizes. */
export interface AlbumCartItem {
  productId: string
  productName: string
  productCode: string
  mainImage: string
  color: string
  /** "0": it can't be bought any more. */
  state: string
  price: string
  total: number
  list: AlbumCartSize[]
}

/** Counts and stock are single pieces, or packs. */
interface AlbumCartSize {
  size: string
  color: string
  /** "1" a single piece, "2" a pack of `sizeTotal`. */
  sizeType: string
  sizeTotal: number
  /** Of one piece, for this buyer. */
  price: string
  priceName: string
  skuStock: number
  num: number
}

/** A part of the cart that its buyer has shared. Only buyer and seller are told the prices. */
export interface SharedAlbumCart {
  buyerId: string
  buyerName: string
  buyerHead: string
  /** Sizes and packs. */
  allTotal: number
  amount: string
  list: AlbumCartGroup[]
}

/** An order before it is made. Amounts are yuan. */
export interface AlbumOrderPreview {
  /** "1": it can't be ordered, and `msg` tells why. */
  code: string
  msg: string
  /** "" while there is no address. */
  receivingId: string
  receivingName: string
  receivingPhone: string
  address: string
  oldOrderId: string
  goodsNum: number
  goodsAmount: string
  freight: string
  orderTotalAmount: string
  walletBalance: string
  list: {
    sellerId: string
    sellerHead: string
    sellerName: string
    list: {
      productId: string
      mainImage: string
      productName: string
      productCode: string
      color: string
      price: string
      num: number
      list: AlbumOrderSize[]
    }[]
  }[]
}

/** Colours of posts as they lie in the cart, all of one seller. */
export const orderSelection = list(record({ sellerId: id, productId: id, color: text(50) }), 500)

export const shopCarApi = {
  /** Sizes of posts into the album's cart, on top of what lies there; packs are counted, not pieces. */
  insertShopCar: postJson(
    { list: list(record({ ...albumSize, num: int(1, 100_000) }), 500) },
    undefined,
    { once: true },
  ),
  doGetMyShopCarList: get({ userId: me }, answers<{ list: AlbumCartGroup[] }>()),
  /** Sets how many of one size are wanted, also of one that wasn't in the cart yet. */
  updateShopCar: post({ userId: me, ...albumSize, num: int(0, 100_000) }, undefined, {
    forgets: 'insertShopCar',
  }),
  /** Shares the lines of one seller as a list that opens by its key. */
  shareShopCar: post({ sellerId: id }, answers<{ key: string }>()),
  doGetSharedShopCar: get({ key: id }, answers<SharedAlbumCart>()),
  /** Colours with all of their sizes. */
  deleteShopCar: postJson({ list: list(record({ productId: id, color: text(50) })) }, undefined, {
    forgets: 'insertShopCar',
  }),
  jumpConfirmOrder: postJson(
    { userId: me, list: orderSelection, ...albumReceiver },
    answers<AlbumOrderPreview>(),
    { reads: true },
  ),
}
