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
  /** Both are counted only for lists of products in stock. */
  stock: number
  salesNum: number
  createTime: string
}

/** One size of one colour. */
export interface MallSkuRow {
  size: string
  /** One piece costs this viewer so much; "" where it is hidden. */
  price: string
  tagPrice: string
  skuStock: string
  /** One id under two names. */
  skuId: string
  shopSkuId: string
}

export interface MallProductDetail {
  id: string
  shopProductId: string
  productName: string
  productCode: string
  content: string
  mainImage: string
  imageList: string[]
  moreImageList: string[]
  /** Pictures of the size chart and of the after-sale statement. */
  specs: string
  statement: string
  video: string
  /** The seller's names for colour and size. */
  specsOne: string
  specsTwo: string
  list: { color: string; sizeList: MallSkuRow[] }[]
  priceType: string
  state: string
  isHide: string
  tagPrice: string
  marketPrice: string
  price: string
  distributionPrice: string
  lowerPrice: string
  commission: string
  /** Why the viewer couldn't pay for it, in words; "" where they can. */
  payTrouble: string
  /** "3": the viewer is an approved partner of the shop. */
  role: string
  isMe: boolean
  /** Its shop lets customers in who apply for a hidden price. */
  takesApplications: boolean
  /** The viewer may keep its pictures; the space in which it stands may forbid that. */
  mayKeep: boolean
  /** The viewer may pass it on, too. What few may see is its owner's to share. */
  mayShare: boolean
  /** Not everybody may see it. */
  forSome: boolean
  isCollection: boolean
  /** The seller. */
  productUserId: string
  /** Published it first. */
  sourceUserId: string
  /** Head and name of the seller's shop. */
  userId: string
  head: string
  name: string
  shopName: string
}

/** The head of a shop, for one viewer. */
export interface ShopHeader {
  isMe: boolean
  /** An opened mall shop; an account that only buys has none. */
  shop: boolean
  /** The viewer's own: "0" only buys, "1" sells, "2" partner. One value under two names. */
  meShopType: string
  meShopTypes: string
  /** The viewer is an expert. */
  meExpert: boolean
  /** The viewer belongs to this company. */
  meCompanyShop: boolean
  shopObj: { id: string; shopType: string; openDistribution: string }
  shopName: string
  shopHead: string
  autograph: string
  /** Banner pictures, comma-joined. */
  backgroundImage: string
  qrCode: string
  qrCodeTwo: string
  couponList: ShopCoupon[]
  openCoupon: boolean
  /** Teams can win something here at the moment. */
  hasTeamPacket: boolean
  messageNum: number
  peopleNum: number
  /** "3": the viewer is an approved partner of this shop, else "1". */
  role: string
  openDistributionEntrance: boolean
  openDiscount: boolean
  /** Something is in the special-offer zone. */
  hasOffers: boolean
  openSpace: boolean
  openBlindBox: boolean
  isFollow: boolean
  isExpert: boolean
  showVisitorPhone: boolean
  isCompany: string
  jumpShopId: string
  shopSysLevel: string
  shopCompanyId: string
  shopIsCompany: string
  staffName: string
  /** Where its owner sold until they left that company, and have had no shop since. */
  formerCompany: { id: string; name: string } | null
  /** The second level, with the group of each. */
  twoLabelList: { labelId: string; labelName: string; groupName: string }[]
}

export interface ShopCoupon {
  id: string
  minCondition: string
  coupAmount: string
}
