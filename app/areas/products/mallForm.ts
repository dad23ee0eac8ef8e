import type { SentTo } from '@contract/api'
import type { MallEditCell, MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import type { PriceType } from '@contract/rules/price'
import { keyOf, priceRows, sentStock, type ProductDraft, type SizeEntry } from './draft'
import { mallColumns, priceTypeOf, readPrices, sentPrices } from './mallPrices'
import type { ProductMedia } from './useProductMedia'

export const units = ['个', '件', '双', '只', '把', '台', '片', '瓶', '张']

/** What the editor asks for itself, beside the product that its sub-screens share. */
export interface MallForm {
  /** Names this one publishing or editing for the server, however often it is sent. */
  draftId: string
  /** The product under edit, once it is loaded. */
  id: string
  content: string
  hide: boolean
  unit: string
  spaceAlbumId: string
}

/** A product as its editor opens it. */
export function readProduct(record: MallProductEditRecord): ProductDraft {
  const cells = record.skuStockList2.flatMap(({ list }) => list)
  const sizes = record.skuStockList2.map(({ size }): SizeEntry => ({ size, totle: 1, type: 1 }))
  const bySize = <Cells>(read: (list: MallEditCell[]) => Cells) =>
    Object.fromEntries(record.skuStockList2.map(({ list }, at) => [keyOf(sizes[at]!), read(list)]))
  return {
    columns: mallColumns(Number(record.priceType) as PriceType),
    packs: false,
    info: {
      name: record.productName,
      article_number: record.productCode,
      zhonglinag: record.weight,
      remark: record.remarks,
    },
    categories: record.labelList.map(({ id, labelName: name }) => ({ id, name })),
    specs: record.specs,
    statement: record.statement,
    colours: [...new Set(cells.map(({ color }) => color))],
    sizes,
    prices: readPrices(record),
    sizePrices: bySize(([first]) => readPrices(first!)),
    stock: bySize((list) =>
      Object.fromEntries(
        list.map(({ color, skuId, skuStock: count }) => [
          color,
          { count, loaded: { skuId, count } },
        ]),
      ),
    ),
  }
}

/** What is sent of a product, new or old: the same rows that its tables show. */
export function sentProduct(form: MallForm, media: ProductMedia, product: ProductDraft) {
  const { info } = product
  return {
    draftId: form.draftId,
    spaceAlbumId: form.spaceAlbumId,
    hide: form.hide ? 1 : 0,
    content: form.content,
    images: media.images.join(','),
    type: 0,
    video: media.video,
    taskId: media.taskId,
    mainImage: media.images[0] ?? '',
    moreImage: media.moreImages.join(','),
    productName: info?.name ?? '',
    productCode: info?.article_number ?? '',
    weight: info?.zhonglinag ?? '',
    productUnit: form.unit,
    specs: product.specs,
    statement: product.statement,
    labelList: product.categories.map(({ id }) => id),
    colors: product.colours.join(','),
    sizes: product.sizes.map(({ size }) => size),
    ...sentPrices(product.prices),
    skuPriceList: priceRows(product).map(({ size, type, prices }) => ({
      size,
      sizeType: type,
      ...sentPrices(prices),
    })),
    skuStockList: sentStock(product),
  }
}

export function newProduct(
  ...parts: Parameters<typeof sentProduct>
): SentTo<'/api/shoppingMall/addProduct'> {
  const { price, ...sent } = sentProduct(...parts)
  const priceType = priceTypeOf(parts[2])
  return { ...sent, priceType, discountPrice: priceType === 2 ? price : sent.marketPrice }
}
