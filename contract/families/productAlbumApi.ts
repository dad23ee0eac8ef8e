import {
  flag,
  id,
  ids,
  int,
  list,
  me,
  needed,
  oneOf,
  optional,
  paging,
  picture,
  pictures,
  price,
  record,
  text,
  texts,
} from '../fields'
import { answers, get, post, postJson } from '../operation'
import {
  postTabs,
  markings,
  remarkKinds,
  shownMedia,
  shownPeriods,
  type MediaCode,
} from '../rules/album'
import { seasons } from '../rules/seasons'
import { audiences, shelfStates } from '../rules/shelf'
import { sizeKinds, type SizeKindCode } from '../rules/sizeKinds'
import { watermarkKinds, watermarkPlaces, type PlacedWatermark } from '../rules/watermark'

/** A price that the viewer may see. The tag price comes first; the last one is what they pay. */
export interface PostPriceLine {
  /** "" for a price of the seller's own kind that has no name. */
  name: string
  /** Of one piece, in yuan. */
  price: string
  /** Pieces of a whole-set pack, and what they cost together; missing for a single size. */
  num?: number
  allPrice?: string
}

/** "1" shows its values as chips, "2" as text; "3" holds the categories. */
export type AttrGroup =
  | { type: '1' | '2'; name: string; list: string[] }
  | { type: '3'; name: string; list: { id: string; labelName: string }[] }

/** A post as a row of a list, and as its own screen shows it. */
export interface ProductPost {
  id: string
  createUserId: string
  /** The viewer is its author. */
  isMe: boolean
  head: string
  name: string
  /** When it was published; `createTime` is the same, `mon` and `day` are parts of it. */
  time: string
  createTime: string
  mon: string
  day: string
  content: string
  productName: string
  productCode: string
  albumType: MediaCode
  imageList: string[]
  /** The first picture; for a video its cover. */
  mainImage: string
  video: string
  /** A code of `audiences`. */
  jurisdiction: string
  state: string
  isLike: 0 | 1
  isCollection: 0 | 1
  priceList: PostPriceLine[]
  attrList: AttrGroup[]
  /** Its place in the album: the next page begins `after` the last row's. */
  place: string
}

/** The pictures of one day; many may be spread over several rows of the same date. */
export interface GalleryDay {
  date: string
  /** `num` counts the pictures of the post. */
  list: { id: string; mainImage: string; num: number }[]
  place: string
}

export interface AlbumTopInfo {
  userId: string
  name: string
  head: string
  autograph: string
  /** Up to nine addresses, comma-joined. */
  backgroundImage: string
  /** Posts of the last 30 days and all of them, as far as the viewer sees them. */
  new: number
  all: number
  popularity: number
  isMe: boolean
  /** The owner has a mall shop. */
  openShop: boolean
  isFollow: boolean
  /** "1" a live stream is about to begin, "0" there is none. */
  liveState: '0' | '1'
}

export interface PostSize {
  size: string
  sizeType: SizeKindCode
  /** Pieces: 1, or those of a pack. */
  sizeTotal: number
  skuId: string
  /** In sizes, not in pieces. One number under two names. */
  stock: number
  skuStock: number
  priceList: PostPriceLine[]
  /** For the pieces that a screen counts into it. */
  jc: number
}

/** Colours, sizes and stock of a post, with the prices that the viewer may know. All colours have the same sizes. */
export interface PostSpecDetail {
  id: string
  productName: string
  productCode: string
  mainImage: string
  /** 1 neither colours nor sizes, 4 both. */
  attrType: number
  attrList: AttrGroup[]
  priceList: PostPriceLine[]
  marketPrice: string
  wholesalePrice: string
  packagePrice: string
  agencyPrice: string
  productNum: number
  /** May be bought beyond its stock. */
  grey: boolean
  colorList: { color: string; list: PostSize[] }[]
  /** Always empty: what has sizes has colours too. */
  list2: { color?: string; size?: string; jc: number }[]
}

interface PostBuySize {
  size: string
  sizeType: SizeKindCode
  skuStock: number
  price: string
  jc: number
}
/** A post for the buy window. */
export interface PostBuyDetail {
  productId: string
  attrType: number
  grey: boolean
  productName: string
  mainImage: string
  price: string
  list: { color: string; sizeList: PostBuySize[] }[]
  list2: PostSpecDetail['list2']
}

export interface PostComment {
  id: string
  userId: string
  head: string
  name: string
  /** The author of the comment that it answers; "" for none. */
  targetUserName: string
  content: string
  createTime: string
}

/** Fans chosen one by one, beside whole groups. */
export interface ChosenFan {
  userId: string
  name: string
  head: string
}

/** "1" may see a post, "2" may not. */
type SeenBy = '1' | '2' | ''
export interface VisibilityGroup {
  groupId: string
  groupName: string
  type: SeenBy
}

/** The audience of the last post. */
interface VisibilityHistory {
  /** "" while there was none. */
  historyJurisdiction: string
  historyGroupName: string[]
  historyGroupId: string[]
  peopleList: ChosenFan[]
}
/** The same choice for the editor of existing posts. */
export interface GroupHistory {
  jurisdiction: string
  list: VisibilityGroup[]
  peopleList: ChosenFan[]
}

/** Amounts are yuan; "" where none is set, or where it isn't the asker's to know. */
export interface PostPrices {
  marketPrice: string
  /** 折后价 */
  retailPrice: string
  agentPrice: string
  wholesalePrice: string
  packagePrice: string
  agencyPrice: string
  customPrice: string
}

interface PostSkuStock {
  color: string
  size: string
  skuStock: string
  sizeType: SizeKindCode
  sizeTotal: number
  /** Only its owner's; a copy gets new ones. */
  skuId: string
}

/**
 * A post as its editor opens it. Others get it as their copy would begin: public, in their own
 * categories, with the prices that they may see and their mark-up on those.
 */
export interface PostEditRecord extends PostPrices {
  /** With their watermarks. Sent back as they are, they stay as they are. */
  imageList: string[]
  /** The same pictures without any, and what is drawn on them; only their author is told. */
  originalList: string[]
  watermarkList: PlacedWatermark[]
  albumType: MediaCode
  content: string
  video: string
  createUserId: string
  jurisdiction: string
  /** Names of the chosen groups, comma-joined, none left out. */
  groupStr: string
  groupList: string[]
  /** Their names may hold commas. */
  groups: VisibilityGroup[]
  peopleList: ChosenFan[]
  labelNameList: string[]
  labelIdList: string[]
  productName: string
  productCode: string
  weight: string
  remarks: string
  colorList: string[]
  sizeList2: { size: string; totle: number; type: 1 | 2 }[]
  theTakePrice: string
  customName: string
  skuPriceList: ({ size: string; sizeType: SizeKindCode; sizeTotal: number } & PostPrices)[]
  skuStockList: PostSkuStock[]
}

/** People of a group who may see a post, or may not. */
export interface PermittedGroup {
  groupName: string
  list: {
    followUserId: string
    followUserHead: string
    followUserName: string
    newTop: number
    total: number
    time: string
  }[]
}

const amount = optional(price)
const prices = {
  marketPrice: amount,
  /** 折后价 */
  retailPrice: amount,
  agentPrice: amount,
  wholesalePrice: amount,
  packagePrice: amount,
  agencyPrice: amount,
  customPrice: amount,
}
const sizeKind = optional(oneOf(...Object.values(sizeKinds)))
const pieces = optional(int(1, 99_999))
/** Below 0 where more was sold than there was. */
const count = optional(int(-99_999_999, 99_999_999))

/** A field that a form leaves out stays as it was; in a new post it is empty. */
const postForm = {
  userId: me,
  content: needed(10_000, '请输入内容'),
  /** "0" pictures, "1" a video. */
  type: oneOf('0', '1'),
  images: pictures(9),
  video: picture(),
  taskId: text(100),
  /** Drawn on the pictures as they were without any; an empty list leaves all as it is. */
  watermarkList: optional(
    list(
      record({
        type: oneOf(...Object.values(watermarkKinds)),
        /** The text, the address of the picture, or what the code says. */
        content: text(1000),
        sorting: oneOf(...Object.values(watermarkPlaces)),
        color: text(10),
        size: text(10),
        shadow: text(10),
        transparency: text(10),
        rotate: text(10),
      }),
      5,
    ),
  ),
  labelList: optional(ids()),
  jurisdiction: optional(oneOf(...Object.values(audiences))),
  /** Whole groups, and fans outside of them, by whom `jurisdiction` goes. */
  groupList: optional(list(record({ groupId: id }))),
  peopleList: optional(list(record({ userId: id }), 10_000)),
  productName: optional(text(200)),
  productCode: optional(text(100)),
  weight: optional(text(20)),
  remarks: optional(text(1000)),
  productBrand: optional(text(50)),
  productUnit: optional(text(10)),
  years: optional(text(10)),
  season: optional(oneOf('', ...seasons)),
  /** 进货价, which nobody else sees. */
  theTakePrice: amount,
  customName: optional(text(20)),
  ...prices,
  /** Only where no stock rows come: names may hold commas. */
  colors: texts(),
  sizes: texts(),
  skuPriceList: optional(
    list(record({ size: text(50), sizeType: sizeKind, sizeTotal: pieces, ...prices })),
  ),
  skuStockList: optional(
    list(
      record({
        color: text(50),
        size: text(50),
        skuStock: count,
        sizeType: sizeKind,
        sizeTotal: pieces,
        /** The id that it had when the post was opened; its size may have got another name since. */
        skuId: optional(id),
        /** The count when the post was opened; an equal `skuStock` leaves the stock alone. */
        loadedStock: count,
      }),
      5000,
    ),
  ),
}

const owner = optional(id)
/** `place` of the last row that is known; the page number counts only without it. */
const after = optional(id)

export const productAlbumApi = {
  /** Posts of one album, those on top first, then the newest. Without an owner it is the caller's. */
  doGetUseProductAlbumList: get(
    {
      userId: me,
      friendUserId: owner,
      queryName: text(200),
      albumType: optional(oneOf(...Object.values(postTabs))),
      imageType: optional(oneOf(...Object.values(shownMedia))),
      queryTimeType: optional(oneOf(...Object.values(shownPeriods))),
      /** Names of a first-level and of second-level categories, the latter comma-joined. */
      oneLabel: text(200),
      twoLabel: text(2000),
      /** Any of these categories; with them names don't count. */
      labelIds: ids(),
      sizeName: text(50),
      /** As strangers see it, whoever asks: for posters and cards, which reach anybody. */
      forEverybody: flag,
      after,
      ...paging,
    },
    answers<{
      list: ProductPost[]
      userName: string
      head: string
      newNum: number
      popularity: number
    }>(),
  ),
  doGetUserImageList: get(
    { userId: me, friendId: owner, queryLabel: text(2000), labelIds: ids(), after, ...paging },
    answers<{ list: GalleryDay[] }>(),
  ),
  doGetUserAlbumTopInfo: get({ userId: me, friendUserId: owner }, answers<AlbumTopInfo>()),
  /** The caller's own posts that are off the shelf. */
  doGetRemovalOfProducts: get({ userId: me, after, ...paging }, answers<{ list: ProductPost[] }>()),

  doGetProductAlbumDetailByApp: get({ userId: me, productAlbumId: id }, answers<ProductPost>()),
  /**
   * Also of mall products, whose ids come from the same lists. Asked for the `mall`, it refuses an own
   * post that the front shows already.
   */
  doGetProductAlbumDetail2: get(
    { userId: me, productAlbumId: id, mall: flag },
    answers<PostSpecDetail>(),
  ),
  doGetProductDetail: get({ userId: me, productId: id }, answers<PostBuyDetail>()),
  /** The people to whom a post was made visible or invisible, for its author alone. */
  doGetProductJurisdictionPeopleList: get(
    { userId: me, productId: id },
    answers<{ list: PermittedGroup[] }>(),
  ),

  doGetCommentsInfoByProductId: post(
    { userId: me, productId: id, ...paging },
    answers<{ list: PostComment[] }>(),
    { reads: true },
  ),
  addCommentsInfo: post(
    {
      userId: me,
      productId: id,
      type: oneOf(...Object.values(remarkKinds)),
      content: needed(500, '请输入评论内容'),
      commentsInfoId: optional(id),
    },
    undefined,
    { once: true },
  ),
  updateProductLike: get({ userId: me, productId: id, isLike: flag }, undefined, { writes: true }),
  /** Of a post or a mall product. */
  collection: post({ userId: me, productId: id, type: oneOf(...Object.values(markings)) }),
  /** Only its author may. */
  updateAlbumState: post({ userId: me, id, state: oneOf(...Object.values(shelfStates)) }),
  deleteProductAlbum: post({ userId: me, id }, undefined, { once: true }),

  doGetGroupHistory: get({ userId: me }, answers<VisibilityHistory>()),
  doGetGroupHistory2: get({ userId: me }, answers<GroupHistory>()),
  /** `addPrice`: yuan on top of every price of somebody else's post. */
  jumpUpdateProductAlbum: get(
    { userId: me, productAlbumId: id, addPrice: optional(int(0, 10_000_000)) },
    answers<PostEditRecord>(),
    {
      writes: true,
      // Categories, groups and people are sent back by their ids.
      moving: ['skuStockList', 'head', 'name', 'labelNameList', 'groupStr', 'groupName'],
    },
  ),
  /** A new post, or a copy of one that the caller may see: `sourceProductId`. */
  addProduct: postJson(
    {
      ...postForm,
      /**
       * Names this one publishing. However often it arrives, it makes one post, and doesn't put back what
       * was sold since the first time.
       */
      draftId: optional(id),
      sourceProductId: optional(id),
      teamIds: ids(),
      teamLabelId: optional(id),
      spaceAlbumId: optional(id),
    },
    answers<{ productId: string }>(),
  ),
  editProduct: postJson({ ...postForm, id }, answers<ProductPost>(), {
    edits: 'jumpUpdateProductAlbum',
  }),
  /** An article number that the caller hasn't used yet. */
  doGetProCode: get({ userId: me }, answers<{ proCode: string }>()),
}
