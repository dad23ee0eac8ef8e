import type { SentTo } from '@contract/api'
import type { DraftStock, MallPriceRow, ProductInfo } from '@contract/rules/draft'
import { sizePrices, type MallPriceTexts } from '@contract/rules/mallPriceTable'
import type { PriceType } from '@contract/rules/price'

export const units = ['个', '件', '双', '只', '把', '台', '片', '瓶', '张']

export interface MallDraft {
  content: string
  hide: boolean
  unit: string
  priceType: PriceType
  spaceAlbumId: string
  images: string[]
  moreImages: string[]
  video: string
  taskId: string
  specs: string
  statement: string
  info: ProductInfo | undefined
  categories: string[]
  stock: DraftStock
  priceRows: MallPriceRow[]
  prices: MallPriceTexts
}

function shared(draft: MallDraft) {
  const { stock, prices, priceType } = draft
  const sizes = [...stock.sizeList, ...stock.sizeListlm]
  const rows = stock.eassyShopkucun.filter((row) => stock.colorList.includes(row.color))
  const unset = stock.colorList.flatMap((color) =>
    sizes.map(({ size }) => ({ color, size, skuStock: '0', sizeType: 1 as const, sizeTotal: 1 })),
  )
  return {
    hide: draft.hide ? 1 : 0,
    content: draft.content,
    images: draft.images.join(','),
    type: 0,
    video: draft.video,
    taskId: draft.taskId,
    mainImage: draft.images[0] ?? '',
    productName: draft.info?.name ?? '',
    productCode: draft.info?.article_number ?? '',
    weight: draft.info?.zhonglinag ?? '',
    tagPrice: prices.tagPrice,
    marketPrice: prices.marketPrice,
    partnerPrice: prices.partnerPrice,
    colors: stock.colorList.join(','),
    sizes: sizes.map(({ size }) => size),
    labelList: draft.categories,
    skuPriceList: sizePrices(draft.priceRows, priceType, prices),
    skuStockList: rows.length ? rows : unset,
    spaceAlbumId: draft.spaceAlbumId,
    productUnit: draft.unit,
    specs: draft.specs,
    statement: draft.statement,
    moreImage: draft.moreImages.join(','),
  }
}

export const newForm = (
  draft: MallDraft,
  draftId: string,
): SentTo<'/api/shoppingMall/addProduct'> => ({
  ...shared(draft),
  priceType: draft.priceType,
  discountPrice: draft.priceType === 2 ? draft.prices.price : draft.prices.marketPrice,
  draftId,
})

export const editForm = (
  draft: MallDraft,
  id: string,
): SentTo<'/api/shoppingMall/editProduct'> => ({ ...shared(draft), id, price: draft.prices.price })
