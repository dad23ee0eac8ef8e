import type { SentTo } from '@contract/api'
import type { MallEditCell, MallProductEditRecord } from '@contract/families/shoppingMall/editor'
import { priceTypes, readPriceType } from '@contract/rules/priceTypes'
import { factsIn, type Facts } from '@/server/merging'
import { keyOf, priceRows, sentStock, type ProductDraft, type SizeEntry } from './draft'
import { mallColumns, priceTypeOf, readPrices, sentPrices } from './mallPrices'
import type { ProductMedia } from './useProductMedia'

export const units = ['个', '件', '双', '只', '把', '台', '片', '瓶', '张']

/** The fields of the editor itself, beside the product that its sub-screens share. */
export interface MallForm {
  /** Names this one publishing for the server, however often it is sent. */
  draftId: string
  /** The product under edit, once it is loaded. */
  id: string
  content: string
  hide: boolean
  unit: string
  spaceAlbumId: string
}

export const newForm = (spaceAlbumId: string): MallForm => ({
  draftId: '',
  id: '',
  content: '',
  hide: false,
  unit: units[0]!,
  spaceAlbumId,
})

/** The form of a product that is there already. */
export function mallFormOf(record: MallProductEditRecord, before: MallForm): MallForm {
  const unit = record.productUnit || units[0]!
  return {
    draftId: before.draftId,
    spaceAlbumId: before.spaceAlbumId,
    id: record.id,
    content: record.content,
    hide: record.hide === '1',
    unit: units.includes(unit) ? unit : '',
  }
}

/** A product as its editor opens it. */
export function draftOfProduct(record: MallProductEditRecord): ProductDraft {
  const cells = record.skuStockList2.flatMap(({ list }) => list)
  const sizes = record.skuStockList2.map(({ size }): SizeEntry => ({ size, totle: 1, type: 1 }))
  const bySize = <Cells>(read: (list: MallEditCell[]) => Cells) =>
    Object.fromEntries(record.skuStockList2.map(({ list }, at) => [keyOf(sizes[at]!), read(list)]))
  return {
    columns: mallColumns(readPriceType(record.priceType)),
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

/** All that editing can send: a field that is left out here would be typed and never saved. */
type SentProduct = Required<Omit<SentTo<'/api/shoppingMall/editProduct'>, 'userId' | 'id'>>

/** A product as it is sent, new or old: the same rows that its tables show. */
export function sentProduct(form: MallForm, media: ProductMedia, product: ProductDraft) {
  const { info } = product
  return {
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
  } satisfies SentProduct
}

/** A product in words, its prices and stock by size. */
export const productFacts = (record: MallProductEditRecord): Facts => ({
  ...factsIn(record, {
    content: '商品描述',
    images: '图片',
    moreImage: '更多图片',
    productName: '商品名称',
    productCode: '货号',
    weight: '重量',
    productUnit: '单位',
    specs: '尺码表',
    statement: '售后说明',
    tagPrice: '吊牌价',
    marketPrice: '折后价',
    price: '优惠价',
    partnerPrice: '合伙人价',
  }),
  分类: record.labelList.map(({ labelName }) => labelName).join('、'),
  ...Object.fromEntries(
    record.skuStockList2.flatMap(({ size, list }) =>
      list.flatMap(({ color, marketPrice, skuStock }) => [
        [`${color} ${size}`, marketPrice],
        [`${color} ${size} 库存`, `${skuStock}件`],
      ]),
    ),
  ),
})

export function sentNewProduct(
  ...parts: Parameters<typeof sentProduct>
): SentTo<'/api/shoppingMall/addProduct'> {
  const { price, ...sent } = sentProduct(...parts)
  const priceType = priceTypeOf(parts[2])
  return {
    ...sent,
    draftId: parts[0].draftId,
    priceType: priceTypes[priceType],
    discountPrice: priceType === 'offer' ? price : sent.marketPrice,
  }
}
