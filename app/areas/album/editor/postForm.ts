import type { PostEditRecord } from '@contract/families/productAlbumApi'
import type { Season } from '@contract/rules/seasons'
import type { PlacedWatermark } from '@contract/rules/watermark'
import {
  emptyDraft,
  keyOf,
  priceRows,
  sentStock,
  type ProductDraft,
  type StockCell,
} from '@/areas/products/draft'
import { postColumns, readPrices, sentAmount, sentPrices } from './postColumns'
import type { PostMedia } from './usePostMedia'
import { everybody, sentVisibility, type Visibility } from './visibility'

/** What the editor asks for itself, beside the product that its sub-screens share. */
export interface PostForm {
  /** Names this one publishing or editing for the server, however often it is sent. */
  draftId: string
  isVideo: boolean
  content: string
  visibility: Visibility
  watermarks: PlacedWatermark[]
  /** Where a copy goes besides the own album. */
  teams: string[]
  teamLabel: { id: string; name: string }
  /** Only one of the editors asks for these. */
  facts?: { productBrand: string; productUnit: string; years: string; season: Season | '' }
}

export const emptyForm = (isVideo: boolean): PostForm => ({
  draftId: '',
  isVideo,
  content: '',
  visibility: everybody,
  watermarks: [],
  teams: [],
  teamLabel: { id: '', name: '' },
})

export const newProduct = () => emptyDraft(postColumns, true)

/** The product of a post that is edited, or copied: the copy has a stock of its own. */
export function readProduct(record: PostEditRecord, edits: boolean): ProductDraft {
  const { productName: name, productCode: article_number, weight: zhonglinag, remarks } = record
  const stock: ProductDraft['stock'] = {}
  for (const { color, size, sizeType, skuStock: count, skuId } of record.skuStockList) {
    const cell: StockCell = edits ? { count, loaded: { skuId, count } } : { count }
    const row = keyOf({ size, type: sizeType === '2' ? 2 : 1 })
    stock[row] = { ...stock[row], [color]: cell }
  }
  return {
    ...newProduct(),
    info: [name, article_number, zhonglinag, remarks].some(Boolean)
      ? { name, article_number, zhonglinag, remark: remarks }
      : undefined,
    categories: record.labelIdList.map((id, at) => ({ id, name: record.labelNameList[at]! })),
    colours: record.colorList,
    sizes: record.sizeList2,
    customName: record.customName,
    prices: { ...readPrices(record), purchase: record.theTakePrice },
    sizePrices: Object.fromEntries(
      record.skuPriceList.map((row) => [
        keyOf({ size: row.size, type: row.sizeType === '2' ? 2 : 1 }),
        readPrices(row),
      ]),
    ),
    stock,
  }
}

/** What is sent of a post: the same rows that its tables show. */
export function buildPostForm(
  variant: 'new' | 'edit' | 'copy',
  form: PostForm,
  media: PostMedia,
  product: ProductDraft,
) {
  const { info, prices } = product
  const { retailPrice, ...typed } = sentPrices(prices)
  return {
    draftId: form.draftId,
    content: form.content,
    type: form.isVideo ? ('1' as const) : ('0' as const),
    images: media.images,
    video: media.video,
    taskId: media.taskId,
    watermarkList: form.isVideo ? [] : form.watermarks,
    labelList: product.categories.map(({ id }) => id),
    ...sentVisibility(form.visibility),
    productName: info?.name,
    productCode: info?.article_number,
    weight: info?.zhonglinag,
    remarks: info?.remark,
    ...form.facts,
    theTakePrice: sentAmount(prices.purchase),
    customName: product.customName ?? '',
    ...typed,
    // A copy's discounted price is that of its sizes alone.
    ...(variant !== 'copy' && { retailPrice }),
    skuPriceList: priceRows(product).map(({ size, type, totle, prices }) => ({
      size,
      sizeType: type,
      sizeTotal: totle,
      ...sentPrices(prices),
    })),
    skuStockList: sentStock(product),
  }
}
