import type { SentTo } from '@contract/api'
import type {
  PostBuyDetail,
  PostPriceLine,
  PostSize,
  PostSpecDetail,
} from '@contract/families/productAlbumApi'

export interface CountedSize {
  size: string
  sizeType: PostSize['sizeType']
  stock: number
  /** What the viewer pays; nothing where that isn't told. */
  price?: PostPriceLine
  /** All that the viewer may know. */
  prices?: PostPriceLine[]
}
/** A post whose pieces and packs are being counted for the cart. */
export interface CountedGoods {
  id: string
  name: string
  picture: string
  /** May be ordered before it is there. */
  beyondStock: boolean
  colours: { color: string; sizes: CountedSize[] }[]
}

export const goodsOf = (specs: PostSpecDetail): CountedGoods => ({
  id: specs.id,
  name: specs.productName,
  picture: specs.mainImage,
  beyondStock: specs.grey,
  colours: specs.colorList.map(({ color, list }) => ({
    color,
    sizes: list.map(({ size, sizeType, stock, priceList }) => {
      return { size, sizeType, stock, price: priceList.at(-1), prices: priceList }
    }),
  })),
})

/** The same of what feeds the buying window. */
export const goodsOfDetail = (detail: PostBuyDetail): CountedGoods => ({
  id: detail.productId,
  name: detail.productName,
  picture: detail.mainImage,
  beyondStock: detail.grey,
  colours: detail.list.map(({ color, sizeList }) => ({
    color,
    sizes: sizeList.map(({ size, sizeType, skuStock: stock, price }) => {
      return { size, sizeType, stock, price: price ? { name: '', price } : undefined }
    }),
  })),
})

/** A pack may bear the name of a single size. */
export const keyOf = (color: string, { size, sizeType }: CountedSize) =>
  JSON.stringify([color, sizeType, size])

export type AlbumCartLine = SentTo<'/api/shopCarApi/insertShopCar'>['list'][number]

/** A line for each size of which there is any, in the order of the colours and then of the sizes. */
export const cartLines = (
  { id, colours }: CountedGoods,
  counts: Record<string, number>,
): AlbumCartLine[] =>
  colours.flatMap(({ color, sizes }) =>
    sizes.flatMap((one) => {
      const num = counts[keyOf(color, one)] ?? 0
      return num > 0 ? { productId: id, color, size: one.size, sizeType: one.sizeType, num } : []
    }),
  )
