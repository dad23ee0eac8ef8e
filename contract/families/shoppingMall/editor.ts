import {
  flag,
  id,
  ids,
  int,
  list,
  me,
  needed,
  oneOf,
  optional,
  paging,
  picture,
  pictures,
  price as amount,
  record,
  text,
  texts,
} from '../../fields'
import { answers, get, postJson } from '../../operation'
import { needs } from '../../rules/needs'
import { leavesFront } from './manage'
import type { MallProduct } from './records'

/** A size of one colour as its owner edits it. */
export interface MallEditCell {
  color: string
  size: string
  skuId: string
  skuStock: string
  tagPrice: string
  marketPrice: string
  price: string
  partnerPrice: string
}

export interface MallProductEditRecord {
  id: string
  /** "1" hidden from visitors. */
  hide: string
  priceType: string
  content: string
  /** Comma-joined addresses in order; one with "videoImg" is the video's cover. */
  images: string
  video: string
  taskId: string
  moreImage: string
  specs: string
  statement: string
  productUnit: string
  labelList: { id: string; labelName: string }[]
  /** One group a size, one cell a colour. */
  skuStockList2: { size: string; list: MallEditCell[] }[]
  /** Typed for all sizes; the card may tell other prices. */
  tagPrice: string
  marketPrice: string
  /** 优惠价 */
  price: string
  partnerPrice: string
  productName: string
  productCode: string
  weight: string
  remarks: string
}

const price = optional(amount)

/** Below 0 where more was sold than there was. */
const count = optional(int(-99_999_999, 99_999_999))
const sizeKind = optional(oneOf('1', '2'))

/** A field that a form leaves out stays as it was, and is empty in a new product. */
const shared = {
  userId: me,
  hide: optional(flag),
  content: needed(10000, needs.product.content),
  images: pictures(9),
  type: text(2),
  video: optional(picture()),
  taskId: optional(text(100)),
  mainImage: picture(),
  productName: optional(text(200)),
  productCode: optional(text(100)),
  weight: optional(text(20)),
  /** 折后价; 原折后价 on an offer. */
  marketPrice: price,
  tagPrice: price,
  partnerPrice: price,
  colors: texts(),
  sizes: texts(),
  labelList: optional(ids()),
  skuPriceList: optional(
    list(
      record({
        size: text(50),
        sizeType: sizeKind,
        tagPrice: price,
        marketPrice: price,
        price,
        partnerPrice: price,
      }),
    ),
  ),
  skuStockList: optional(
    list(
      record({
        color: text(50),
        size: text(50),
        skuStock: count,
        sizeType: sizeKind,
        sizeTotal: optional(int(1)),
        /** Which one it was when the product was opened; its size may have got another name since. */
        skuId: optional(id),
        /** The count when the product was opened; an equal `skuStock` leaves the stock alone. */
        loadedStock: count,
      }),
      5000,
    ),
  ),
  spaceAlbumId: optional(id),
  productUnit: optional(text(10)),
  specs: optional(picture()),
  statement: optional(picture()),
  moreImage: optional(pictures(9)),
}

/** An own post that may go onto the mall front. */
export interface ShelvablePost {
  productId: string
  productName: string
  mainImage: string
  /** Its pictures. */
  list: string[]
  /** The product as which it stands there; "" where it doesn't. */
  shopProId: string
}

/** Of /api/shoppingMall/…: writing mall products: add, edit, templates. */
export const editor = {
  jumpEditProduct: get({ userId: me, shopProductId: id }, answers<MallProductEditRecord>(), {
    writes: true,
    moving: ['skuStock', 'labelName'],
  }),
  addProduct: postJson(
    {
      ...shared,
      /**
       * Names this one publishing. However often it arrives, it makes one product, and doesn't put back
       * what was sold since the first time.
       */
      draftId: optional(id),
      priceType: oneOf('1', '2'),
      /** 优惠价 of an offer; else the same as `marketPrice`. */
      discountPrice: price,
    },
    /** `payTrouble` says why nobody can buy it yet. */
    answers<{ productId: string; payTrouble: string }>(),
    { right: 'publish' },
  ),
  doGetAlbumProductListEasy: get(
    { userId: me, queryKey: text(200), labelId: optional(id), ...paging },
    answers<{ list: ShelvablePost[] }>(),
  ),
  /** An own post goes onto the mall front, once; `price` is 折后价. */
  addShopProductA: postJson(
    { userId: me, productId: id, list: list(record({ size: text(50), price })) },
    undefined,
    { right: 'publish', unsigned: true, forgets: leavesFront },
  ),
  editProduct: postJson({ ...shared, id, price }, answers<MallProduct>(), {
    right: 'publish',
    edits: 'jumpEditProduct',
  }),
}
