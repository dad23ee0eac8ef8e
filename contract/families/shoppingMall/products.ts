import { flag, id, ids, me, oneOf, optional, paging, text } from '../../fields'
import { answers, get, post } from '../../operation'
import type { CollectedPost } from '../userInfoApi'
import { markings } from '../../rules/album'
import type { takings } from '../../rules/ownProducts'
import type { MallProduct, MallProductDetail } from './records'

/** Of /api/shoppingMall/…: lists and details of products, and what the row buttons of those lists do. */
export const products = {
  /** Pinned products first, then the newest; a missing filter means any. Staff list their company's products. */
  doGetProductList: get(
    {
      userId: me,
      shopUserId: id,
      /** "1" the shop's regular list, "2" its special-offer zone. */
      productType: optional(oneOf('1', '2')),
      /** Names of second-level categories, comma-joined. */
      labelName: text(2000),
      /** The same categories by their ids: a name may hold commas itself. */
      labelIds: optional(ids()),
      twoLabelId: optional(id),
      queryName: text(200),
      sizeName: text(50),
      /** New arrivals only. */
      isTop: flag,
      /** Only products in stock, with `stock` and `salesNum`. */
      isStock: flag,
      /** Any id here leaves out what the caller has already taken over. */
      notSyncUserId: flag,
      /** By the shop's own ranking; only then `total` comes along. */
      sorting: optional(oneOf('asc', 'desc')),
      /** As strangers see it, whoever asks: for posters and cards, which reach anybody. */
      forEverybody: flag,
      ...paging,
    },
    answers<{ list: MallProduct[]; total?: number }>(),
  ),
  doGetProductDetail: get(
    { userId: me, shopProductId: id, expertId: text(40) },
    answers<MallProductDetail>(),
  ),
  /** "1" adds to the favourites, "2" removes. */
  collection: post({ userId: me, productId: id, type: oneOf(...Object.values(markings)) }),
  /** The mall products among the favourites, the latest first. */
  collectionList: get({ userId: me, ...paging }, answers<{ list: CollectedPost[] }>()),
  /** "0" off the shelf, "1" on it, "2" pinned. */
  updateProductState: post({ userId: me, shopProId: id, state: oneOf('0', '1', '2') }, undefined, {
    right: ['ownFront', 'publish'],
  }),
  /** A partner takes a product into the own shop. */
  addAgentProduct: post(
    { userId: me, shopProId: id, shopUserId: optional(id) },
    answers<{ status: (typeof takings)[keyof typeof takings] }>(),
    { once: true, right: 'resell' },
  ),
  copyProductToShop: post({ userId: me, productId: id }, undefined, {
    once: true,
    right: 'publish',
  }),
}
