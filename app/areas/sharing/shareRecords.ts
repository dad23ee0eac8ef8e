import { inRecord } from '@contract/rules/shareLinks'

/** A product or a post on its way into the share window. */
export interface ProductShareData {
  id: string
  /** The owner of what is shared. */
  createUserId: string
  /** Where it is shared from, if not in the shop in view. */
  shopId?: string
  content: string
  /** 0 or 2 pictures, 1 or 3 a video. */
  albumType: number | string
  imageList: string[]
  video?: string
  mainImage?: string
  head?: string
  name?: string
  shopName?: string
  productName?: string
  productCode?: string
  specsOne?: string
  specsTwo?: string
  list?: { color: string; sizeList?: { size: string; skuStock: string }[] }[]
}

type SharedProduct = Omit<ProductShareData, 'createUserId' | 'albumType'> & { sourceUserId: string }

export const toShareRecord = (product: SharedProduct): ProductShareData => ({
  ...product,
  createUserId: product.sourceUserId,
  albumType: 0,
})

/** A post in a team, on its way into the share window of whoever has a copy of it. */
export interface TeamShareData {
  content: string
  albumType: number | string
  imageList: string[]
  video?: string
  /** The own copy, which is what goes out. */
  newProductId: string
}

/** A shop, an album or a category on its way into a share window. */
export interface ShopShareData {
  userId: string
  userName: string
  oneLabel: string
  twoLabel: string
  labelname?: string
  head: string
  newNum: number
  popularity: number
  /** Main pictures and texts of up to four products, as `inRecord` joins them. */
  image: string
  content: string
  /** "2" a shop or an album, "3" a category. */
  shareType: '2' | '3'
  version?: 2
  /** The query of the shared link. */
  shareData: string
}

/** One field of the first products, for `image` and `content`. */
export const firstFour = <Field extends string>(rows: Record<Field, string>[], field: Field) =>
  inRecord(rows.slice(0, 4).map((row) => row[field]))
