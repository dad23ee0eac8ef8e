import { flag, id, ids, int, list, me, optional, paging, record, text } from '../fields'
import { answers, get, postJson, sheet } from '../operation'

/** An own post with its stock. */
export interface PostStock {
  productId: string
  mainImage: string
  productName: string
  /** "1" on the shelf. */
  state: '0' | '1'
  /** What is running out, a text each. */
  list: string[]
  total: number
}

export interface PostStockDetail {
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

export const batchProductApi = {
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
  doGetMyProductDetailStock: get({ userId: me, productId: id }, answers<PostStockDetail>()),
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
