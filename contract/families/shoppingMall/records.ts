/** A mall product as a row of a list. Prices are those that the viewer may see. */
export interface MallProduct {
  shopProductId: string
  productName: string
  productCode: string
  content: string
  mainImage: string
  images: string[]
  /** "1" a video product, "0" pictures. */
  albumType: string
  /** "0" off the shelf, "1" on it, "2" pinned. */
  state: string
  /** "1": prices are hidden from this viewer. */
  isHide: string
  /** "1" regular, "2" special offer. */
  priceType: string
  tagPrice: string
  /** 折后价; on an offer the price before it. */
  marketPrice: string
  price: string
  distributionPrice: string
  lowerPrice: string
  commission: string
  isLike: string
  isSync: string
  /** The shop that a partner's product comes from. */
  head: string
  name: string
  shopName: string
  sourceUserId: string
  stock: number
  salesNum: number
  createTime: string
}
