import type { PostEditRecord } from '@contract/families/productAlbumApi'
import { postMedia } from '@contract/rules/album'
import type { Season } from '@contract/rules/seasons'
import { isPack } from '@contract/rules/sizeKinds'
import type { PlacedWatermark } from '@contract/rules/watermark'
import {
  emptyDraft,
  keyOf,
  priceRows,
  sentStock,
  type ProductDraft,
  type ProductInfo,
  type StockCell,
} from '@/areas/products/draft'
import { factsIn, type Facts } from '@/server/merging'
import { postColumns, readPostPrices, sentAmount, sentPostPrices } from './postColumns'
import type { PostMedia } from './usePostMedia'
import { everybody, readVisibility, sentVisibility, type Visibility } from './visibility'

/** The fields of the editor itself, beside the product that its sub-screens share. */
export interface PostForm {
  /** Names this one publishing for the server, however often it is sent. */
  draftId: string
  isVideo: boolean
  content: string
  visibility: Visibility
  watermarks: PlacedWatermark[]
  /** Ids of the teams to which a copy goes, besides the own album. */
  teams: string[]
  teamLabel: { id: string; name: string }
  /** Only one of the editors asks for these. */
  facts?: { productBrand: string; productUnit: string; years: string; season: Season | '' }
}

export const emptyPostForm = (isVideo: boolean): PostForm => ({
  draftId: '',
  isVideo,
  content: '',
  visibility: everybody,
  watermarks: [],
  teams: [],
  teamLabel: { id: '', name: '' },
})

/** The form of an old post. Where it goes, and what else was asked for, isn't part of the record. */
export const postFormOf = (record: PostEditRecord, before: PostForm): PostForm => ({
  draftId: before.draftId,
  isVideo: record.albumType === postMedia.film,
  content: record.content,
  visibility: readVisibility({
    kind: record.jurisdiction,
    groups: record.groups,
    people: record.peopleList,
  }),
  watermarks: record.watermarkList,
  teams: before.teams,
  teamLabel: before.teamLabel,
  facts: before.facts,
})

export const newProduct = () => emptyDraft(postColumns, true)

/** The product of a post that is edited, or copied: the copy has a stock of its own. */
export function draftOfPost(record: PostEditRecord, edits: boolean): ProductDraft {
  const { productName: name, productCode: article_number, weight: zhonglinag, remarks } = record
  const stock: ProductDraft['stock'] = {}
  for (const { color, size, sizeType, skuStock: count, skuId } of record.skuStockList) {
    const cell: StockCell = edits ? { count, loaded: { skuId, count } } : { count }
    const row = keyOf({ size, type: isPack({ sizeType }) ? 2 : 1 })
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
    prices: { ...readPostPrices(record), purchase: record.theTakePrice },
    sizePrices: Object.fromEntries(
      record.skuPriceList.map((row) => [
        keyOf({ size: row.size, type: isPack(row) ? 2 : 1 }),
        readPostPrices(row),
      ]),
    ),
    stock,
  }
}

/** A post in words, with the stock of its sizes. */
export const postFacts = (record: PostEditRecord): Facts => ({
  ...factsIn(record, {
    content: '内容',
    imageList: '图片',
    productName: '商品名称',
    productCode: '货号',
    weight: '重量',
    remarks: '备注',
    marketPrice: '吊牌价',
    retailPrice: '折后价',
    labelNameList: '分类',
  }),
  ...Object.fromEntries(
    record.skuStockList.map((row) => [`${row.color} ${row.size} 库存`, `${row.skuStock}件`]),
  ),
})

/**
 * The fields of a post as the server takes them, with the same rows that its tables show. A field that
 * is new in the form, and forgotten here, is an error of types.
 */
export function buildPostForm(
  variant: 'new' | 'edit' | 'copy',
  form: PostForm,
  media: PostMedia,
  product: ProductDraft,
) {
  const { info, prices } = product
  const { retailPrice, ...typed } = sentPostPrices(prices)
  // Teams are chosen for a copy, and sent beside it.
  const { draftId, isVideo, content, visibility, watermarks, facts, teams, teamLabel, ...rest } =
    form
  rest satisfies Record<string, never>
  const {
    name: productName,
    article_number: productCode,
    zhonglinag: weight,
    remark: remarks,
    ...moreInfo
  }: Partial<ProductInfo> = info ?? {}
  moreInfo satisfies Record<string, never>
  return {
    content,
    type: isVideo ? postMedia.film : postMedia.pictures,
    images: media.images,
    video: media.video,
    taskId: media.taskId,
    watermarkList: isVideo ? [] : watermarks,
    labelList: product.categories.map(({ id }) => id),
    ...sentVisibility(visibility),
    productName,
    productCode,
    weight,
    remarks,
    ...facts,
    theTakePrice: sentAmount(prices.purchase),
    customName: product.customName ?? '',
    ...typed,
    // A copy's discounted price is that of its sizes alone.
    ...(variant !== 'copy' && { retailPrice }),
    skuPriceList: priceRows(product).map((row) => ({
      size: row.size,
      sizeType: row.type,
      sizeTotal: row.totle,
      ...sentPostPrices(row.prices),
    })),
    skuStockList: sentStock(product),
  }
}
