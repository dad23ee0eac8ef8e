import {
  answers,
  fromBottom,
  maybe,
  number,
  ofFrame,
  oneOf,
  type PopupRow,
  record,
  type RouteRow,
  shown,
  text,
  word,
  yesNo,
} from '@/shell/rows'
import type { PostSpecDetail } from '@contract/families/productAlbumApi'
import { categoryLevels, postMedia } from '@contract/rules/album'
import { priceTypes } from '@contract/rules/priceTypes'
import { watermarkPlaces, type PlacedWatermark } from '@contract/rules/watermark'
import type { BillBuyer } from './bills/billBuyer'
import type { Visibility } from './editor/visibility'

/** `imgLink`: addresses of pictures with which it begins, comma-joined. */
const newPost = {
  type: maybe(word(postMedia)),
  teamId: maybe(text),
  spaceId: maybe(text),
  imgLink: maybe(text),
}
/** Ids of mall products, comma-joined. */
const chosenProducts = { id: text }
const placeOfWatermark = oneOf(...Object.values(watermarkPlaces))

export const albumRoutes = {
  'pages/home/gallery': {
    screen: () => import('./screens/Gallery.vue'),
    // "0" in `openShare`: these pictures may not be kept.
    query: { imgList: text, index: maybe(number), openShare: maybe(text), type: maybe(number) },
    bar: 'custom',
  },
  'pages/home/start': {
    screen: () => import('./screens/AlbumGuide.vue'),
    bar: 'transparent',
    noRebound: true,
    noBackArrow: true,
  },
  'pages/home/oneself': {
    screen: () => import('./screens/OwnAlbum.vue'),
    shape: 'posts',
    bar: 'transparent',
    buttons: [{ icon: 'share' }],
    pullDown: true,
  },
  'pages/home/others': {
    screen: () => import('./screens/OtherAlbum.vue'),
    shape: 'posts',
    /** With a `type` its owner was found among the own fans. */
    query: { id: text, type: maybe(text) },
    bar: 'transparent',
    buttons: [{ icon: 'settings' }],
    pullDown: true,
  },
  'pages/home/detail': {
    screen: () => import('./screens/PostDetail.vue'),
    /** `now` opens the buying sheet at once. */
    query: { id: text, buy: maybe(word({ later: 0, now: 1 })) },
    title: '详情',
    shape: 'posts',
  },
  'pages/home/classify': {
    screen: () => import('./screens/CategoryPosts.vue'),
    shape: 'posts',
    /** `name` tells a group of categories, or a category; `lid` is its id, or a list of ids as JSON. */
    query: {
      id: text,
      name: text,
      type: maybe(word(categoryLevels)),
      lid: maybe(text),
    },
    buttons: [{ text: '分享' }],
    pullDown: true,
  },
  'pages/home/complain': {
    screen: () => import('./screens/Complaint.vue'),
    query: { type: maybe(word({ aboutSeller: 2 })), sellerId: maybe(text) },
    title: '反馈',
  },
  'pages/home/photos': { screen: () => import('./screens/AlbumPictures.vue'), title: '图集' },
  'pages/home/photo': {
    screen: () => import('./screens/ShopPictures.vue'),
    query: { productType: maybe(word(priceTypes)), spaceAlbumId: maybe(text) },
    title: '图集',
  },
  'pages/home/tutorialMessage': {
    screen: () => import('./screens/Tutorial.vue'),
    /** The number of the course, "2.1"; without one all of them are shown. */
    query: { ids: maybe(text) },
    title: '教程',
    buttons: [{ icon: 'share' }],
  },
  'pages/home/batch/batchHome': {
    screen: () => import('./screens/BatchHome.vue'),
    title: '批量管理',
    shape: 'posts',
  },
  'pages/home/batch/batch0': {
    screen: () => import('./screens/BatchCategories.vue'),
    query: chosenProducts,
    title: '批量修改分类',
    shape: 'chips',
  },
  'pages/home/batch/batch1': {
    screen: () => import('./screens/BatchPrices.vue'),
    query: chosenProducts,
    title: '批量修改价格',
    shape: 'form',
  },
  'pages/home/batch/batch2': {
    screen: () => import('./screens/BatchVariants.vue'),
    query: chosenProducts,
    title: '批量修改规格',
    shape: 'chips',
  },
  'pages/home/batch/batch3': {
    screen: () => import('./screens/BatchText.vue'),
    query: chosenProducts,
    title: '批量修改文案',
    shape: 'form',
  },
  'pages/home/batch/batch4': {
    screen: () => import('./screens/BatchVisibility.vue'),
    query: chosenProducts,
    title: '批量修改可见',
    shape: 'people',
  },
  'pages/home/batch/skuAdd': {
    screen: () => import('./screens/NewVariantName.vue'),
    query: { type: word({ colour: 1, size: 2 }) },
    title: '添加规格',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/essay/essayRelease': {
    screen: () => import('./screens/NewPost.vue'),
    query: newPost,
    title: '发布',
    shape: 'form',
  },
  'pages/essay/essayReleases': {
    screen: () => import('./screens/NewPost.vue'),
    query: newPost,
    title: '发布',
    shape: 'form',
  },
  'pages/essay/essayRules': {
    screen: () => import('./screens/PostVisibility.vue'),
    query: { chosen: maybe(record<Visibility>()) },
    answers: answers<Visibility>(),
    title: '谁可以看',
    shape: 'people',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/essay/essaySku': {
    screen: () => import('./screens/OlderSpecs.vue'),
    title: '选择规格',
    shape: 'chips',
    buttons: [{ text: '编辑' }],
  },
  'pages/essay/essayTable': {
    screen: () => import('./screens/PostPrices.vue'),
    title: '设置价格',
    shape: 'form',
  },
  'pages/essay/essayTeam': {
    screen: () => import('./screens/TeamChooser.vue'),
    /** Ids of the teams that are chosen; a `list` of products goes into one at once. */
    query: {
      chosen: maybe(record<string[]>()),
      list: maybe(record<string[]>()),
      price: maybe(yesNo),
    },
    answers: answers<string[]>(),
    title: '团队素材同步',
    shape: 'people',
    buttons: [{ text: '说明' }],
  },
  'pages/essay/essayTeamLabel': {
    screen: () => import('./screens/TeamCategories.vue'),
    /** Of a team; `chosen` is one of its categories. */
    query: { id: text, chosen: maybe(text) },
    answers: answers<{ id: string; name: string }>(),
    title: '团队分类标签',
    shape: 'lines',
  },
  'pages/essay/redactEssay': {
    screen: () => import('./screens/PostEditing.vue'),
    query: {
      id: text,
      /** Own posts are edited, others copied. */
      isMe: yesNo,
      /** Yuan on top of the prices of a copy; one that has them, if only 0, can be shared at once. */
      raise: maybe(number),
      /** The copy is for everybody. */
      share: maybe(yesNo),
      /** The copy goes to teams. */
      isTeam: maybe(oneOf(1)),
      /** An edit leads back at once, or on to the mall; otherwise it stays open. */
      types: maybe(word({ back: 'fenlei', backToCards: 'bj', mall: 'upstore' })),
    },
    title: '编辑',
    shape: 'form',
  },
  'pages/essay/eassyTeamDet': {
    screen: () => import('./screens/TeamSyncNote.vue'),
    title: '说明',
    buttons: [{ icon: 'share' }],
  },
  /** An empty page, for old links. */
  'pages/essay/setGroup': { screen: () => Promise.resolve({ default: () => [] }) },
  'pages/essay/watermark/watermark': {
    screen: () => import('./screens/WatermarkPlaces.vue'),
    /** The first picture, and what was placed on it so far. */
    query: { src: text, placed: maybe(record<PlacedWatermark[]>()) },
    answers: answers<PlacedWatermark[]>(),
    title: '添加水印',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/essay/watermark/watermarkAdd': {
    screen: () => import('./screens/WatermarkLibrary.vue'),
    query: { type: placeOfWatermark },
    answers: answers<PlacedWatermark>(),
    title: '添加水印',
    shape: 'grid',
  },
  'pages/essay/watermark/watermarkAddText': {
    screen: () => import('./screens/WatermarkText.vue'),
    /** `px`: the place to which it goes at once; without one it is kept in the library. */
    query: { px: maybe(placeOfWatermark) },
    answers: answers<PlacedWatermark>(),
    title: '添加文字',
    buttons: [{ text: '保存', finishes: true }],
    noRebound: true,
  },
  'pages/essay/watermark/demo': {
    screen: () => import('./screens/InlinePost.vue'),
    query: newPost,
    shape: 'form',
  },
  'pages/kucun/kucun': {
    screen: () => import('./screens/StockList.vue'),
    title: '库存',
    shape: 'products',
  },
  'pages/kucun/kucunImport': { screen: () => import('./screens/StockImport.vue'), title: '导入' },
  'pages/kucun/kucunDet': {
    screen: () => import('./screens/PostStock.vue'),
    query: { ids: text },
    title: '库存管理',
    shape: 'product',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/my/collect/collect': {
    screen: () => import('./screens/Favourites.vue'),
    shape: 'posts',
    title: '我的收藏',
    buttons: [{ text: '批量分享' }],
  },
  'pages/shopMall/stock/index': {
    screen: () => import('./screens/Shelving.vue'),
    /** Categories by which the posts can be filtered. */
    query: { group_list: maybe(record<{ labelId: string; labelName: string }[]>()) },
    title: '选择商品',
    shape: 'posts',
  },
  'pages/shopMall/person/collection/index': {
    screen: () => shown(import('./screens/Favourites.vue'), { mall: true }),
    shape: 'posts',
    title: '我的收藏',
    buttons: [{ text: '批量分享' }],
  },
  'pages/my/soldOut/soldOut': {
    screen: () => import('./screens/RemovedPosts.vue'),
    shape: 'posts',
    title: '下架商品管理',
  },
  'pages/order/billing/billing': {
    screen: () => import('./screens/Bill.vue'),
    /** An order that is billed again. */
    query: { id: maybe(text) },
    title: '开单',
    shape: 'form',
    buttons: [{ text: '通讯录选择' }],
  },
  'pages/order/billing/billingUser': {
    screen: () => import('./screens/BillBuyers.vue'),
    answers: answers<BillBuyer>(),
    title: '选择用户',
    shape: 'people',
  },
  'pages/order/billing/billingGoods': {
    screen: () => import('./screens/BillGoods.vue'),
    title: '选择商品',
    shape: 'lines',
  },
} satisfies Record<string, RouteRow>

/** As high as its choices. */
const filter = {
  screen: () => import('./popups/Filter.vue'),
  at: 'bottom',
  width: '100%',
  height: 'auto',
} satisfies PopupRow

export const albumPopups = {
  'pages/home/subnvue/popup': {
    screen: () => import('./popups/BuyWindow.vue'),
    ...fromBottom(1200),
  },
  'pages/home/subnvue/classify': {
    screen: () => import('./popups/Categories.vue'),
    ...fromBottom(772),
  },
  'pages/home/subnvue/filter': filter,
  'pages/home/subnvue/filterOthers': filter,
  'pages/order/billing/subnvue/popup': {
    screen: () => import('./popups/BillCounter.vue'),
    at: 'bottom',
    width: '100%',
    height: ({ specs }: { specs: PostSpecDetail }) => (specs.attrType === 1 ? '380px' : '580px'),
  },
  'pages/home/subnvue/raise': {
    screen: () => import('./popups/Raise.vue'),
    at: 'centre',
    width: '90%',
    height: ofFrame(700),
    transparent: true,
  },
} satisfies Record<string, PopupRow>
