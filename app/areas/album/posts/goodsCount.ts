import type { PostBuyDetail, PostPriceLine } from '@contract/families/productAlbumApi'
import { isPack, sizeKinds, type SizeKind, type SizeKindCode } from '@contract/rules/sizeKinds'
import type { Specs } from './reads'

export interface CountedSize {
  size: string
  sizeType: SizeKind
  stock: number
  /** The price for the viewer; none where that isn't told. */
  price?: PostPriceLine
  /** The prices that the viewer may know. */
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

export const countedGoods = (specs: Specs): CountedGoods => ({
  id: specs.id,
  name: specs.productName,
  picture: specs.mainImage,
  beyondStock: specs.grey,
  colours: specs.colorList.map(({ color, list }) => ({
    color,
    sizes: list.map(({ size, sizeType, stock, priceList }) => ({
      size,
      sizeType,
      stock,
      price: priceList.at(-1),
      prices: priceList,
    })),
  })),
})

/** The record of the buying window has the prices that are paid, and no others. */
export const goodsOfDetail = (detail: PostBuyDetail): CountedGoods => ({
  id: detail.productId,
  name: detail.productName,
  picture: detail.mainImage,
  beyondStock: detail.grey,
  colours: detail.list.map(({ color, sizeList }) => ({
    color,
    sizes: sizeList.map((one) => ({
      size: one.size,
      sizeType: isPack(one) ? 'pack' : 'single',
      stock: one.skuStock,
      price: one.price ? { name: '', price: one.price } : undefined,
    })),
  })),
})

/** A pack may bear the name of a single size. */
export const countKey = (
  color: string,
  { size, sizeType }: Pick<CountedSize, 'size' | 'sizeType'>,
) => JSON.stringify([color, sizeType, size])

export interface AlbumCartLine {
  productId: string
  color: string
  size: string
  sizeType: SizeKindCode
  num: number
}

/**
 * A line for each size of which there is any, or was before, in the order of the colours and then of the
 * sizes.
 */
export const cartLines = (
  { id, colours }: CountedGoods,
  counts: Record<string, number>,
  before: Record<string, number> = {},
): AlbumCartLine[] =>
  colours.flatMap(({ color, sizes }) =>
    sizes
      .filter((one) => counts[countKey(color, one)] || before[countKey(color, one)])
      .map((one) => ({
        productId: id,
        color,
        size: one.size,
        sizeType: sizeKinds[one.sizeType],
        num: counts[countKey(color, one)] ?? 0,
      })),
  )
