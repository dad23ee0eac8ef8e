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
  price,
  record,
  text,
  texts,
} from '../fields'
import { answers, get, post, postJson, sheet, type OperationOptions } from '../operation'
import { needs } from '../rules/needs'
import { takesOver } from './shoppingMall/manage'

/** An own post with its stock. */
export interface PostStock {
  productId: string
  mainImage: string
  productName: string
  /** "1" on the shelf. */
  state: '0' | '1'
  /** A text for each size that is running out. */
  list: string[]
  total: number
}

/** The stock of a post or a mall product by colour and size. */
export interface StockSheet {
  mainImage: string
  productName: string
  productCode: string
  state: '0' | '1'
  list: {
    color: string
    list: { skuId: string; size: string; skuStock: number; sizeType: '1' | '2' }[]
  }[]
}

const toSpace = { userId: me, productIds: ids(), spaceAlbumId: id }

/** Own mall products: something is done to all of them, or to none. */
const productIdList = ids(2000)
const edits = { right: 'publish' } as const
/** Partners too decide what stands on their front. */
const shelving = { right: ['ownFront', 'publish'] } satisfies OperationOptions

export const batchProductApi = {
  batchProductDelete: post({ userId: me, productIdList }, undefined, {
    ...shelving,
    once: true,
    forgets: takesOver,
  }),
  /** Off the shelf. */
  batchUpdateProductState: post({ userId: me, productIdList }, undefined, shelving),
  /** "2" to the top, "1" down again. */
  batchUpdateProductHot: post({ productIdList, state: oneOf('1', '2') }, undefined, shelving),
  /** Hides prices from visitors, or shows them. */
  batchUpdateProductHide: post({ productIdList, hide: flag }, undefined, edits),
  /** These categories in place of those from before. */
  batchProductLabel: post({ productIdList, labelIdList: ids() }, undefined, edits),
  /** Adds to ("1") or takes from ("2") each kind of price; `marketPrice` is 吊牌价, the others are the album's. */
  batchUpdateProductPrice: post(
    {
      productIdList,
      type: oneOf('1', '2'),
      marketPrice: price,
      agentPrice: price,
      wholesalePrice: price,
      packagePrice: price,
      agencyPrice: price,
    },
    undefined,
    { ...edits, once: true },
  ),
  /** Refuses where the variants of one of them can't be changed. */
  jumpBatchUpdateProductColorAndSize: get({ productIdList }, undefined, edits),
  /** Colours and sizes beside those that there are; `isDelete` takes all variants away. */
  batchUpdateProductColorAndSize: postJson(
    { productIdList, color: texts(), size: texts(), isDelete: flag },
    undefined,
    edits,
  ),
  /** Puts a text before ("1") or behind ("2") what stands there. */
  batchProductContent: post(
    { productIdList, type: oneOf('1', '2'), content: needed(10_000, needs.product.content) },
    undefined,
    { ...edits, once: true },
  ),
  /** Shows them by the codes of `audiences`; `peopleList` goes with "2" and "3". */
  batchUpdateProductJurisdiction: post(
    { productIdList, jurisdiction: oneOf('0', '1', '2', '3'), peopleList: ids(10_000) },
    undefined,
    edits,
  ),

  /** Own posts into an own space, where they stand beside the album … */
  batchCopy: postJson(toSpace),
  /** … or in its place. */
  batchMove: postJson(toSpace),
  /** `isPrice`: prices come along. */
  batchSyncTeam: postJson({ teamId: id, productIds: ids(), isPrice: flag }),

  doGetMyProductStockList: get(
    { userId: me, queryName: text(200), labelId: optional(id), ...paging },
    answers<{ list: PostStock[] }>(),
  ),
  doGetMyProductDetailStock: get({ userId: me, productId: id }, answers<StockSheet>()),
  /** `loadedStock`: what was read; where it equals `skuStock`, what was sold meanwhile stays sold. */
  updateProductSkuStockBySkuList: postJson({
    list: list(
      record({
        id,
        skuStock: int(-99_999_999, 99_999_999),
        loadedStock: optional(int(-99_999_999, 99_999_999)),
      }),
      5000,
    ),
  }),
  /** The stock of all own posts, in the columns in which it can be imported again. */
  exportMyProductStock: sheet({ userId: me }),
}
