/*
 * Lists the screens and popup windows for sharing by path, each with a loader that imports its
 * component when called. A row also says what its query must hold and how the screen is framed.
 * Several paths may lead to one component, so a change to it shows under all of them.
 */
import type { SharedGoods } from '@contract/families/shareApi'
import { fromBottom, maybe, type PopupRow, record, type RouteRow, shown, text } from '@/shell/rows'
import type { ProductShareData } from './shareRecords'
import type { ShopPosterInfo } from './useShopPoster'

/**
 * `satisfies` checks the rows yet keeps their exact paths and query types, which `typeof routes`
 * passes on to the shell.
 */
export const sharingRoutes = {
  /** A shared link for guests, or one of its goods. */
  'pages/share/look': {
    screen: () => import('./screens/SharedLook.vue'),
    /** `link`: the address of what was shared. */
    query: {
      goods: maybe(record<Pick<SharedGoods, 'id' | 'isMall' | 'ownerId'>>()),
      link: maybe(text),
    },
    shape: 'product',
    bar: 'custom',
  },
  'pages/share/list': {
    // `sharedBy` looks up this path and those of the two invitations word for word and reads `id`
    // from their query, so both places must change together.
    screen: () => import('./screens/SharedList.vue'),
    /** `name`: of who shared it. */
    query: { id: text, name: maybe(text) },
    title: '收藏列表',
    shape: 'grid',
  },
  'pages/share/joinGroup': {
    // Groups and teams share one component; `form` tells it which of the two it shows.
    screen: () => shown(import('./GroupInvitation.vue'), { form: 'group' }),
    /** The group, and what lets one in. */
    query: { id: text, key: maybe(text) },
    title: '群聊邀请',
  },
  'pages/share/joinTeam': {
    // `key` may be missing; `sharedBy` then sends an empty one.
    screen: () => shown(import('./GroupInvitation.vue'), { form: 'team' }),
    query: { id: text, key: maybe(text) },
    title: '团队邀请',
  },
  'pages/home/shareImage': {
    screen: () => import('./screens/SharedPicture.vue'),
    query: { id: text },
    title: '图片分享',
  },
  'pages/shopMall/canvasindex': {
    screen: () => import('./screens/MallPoster.vue'),
    query: { info: record<ShopPosterInfo>() },
    title: '店铺海报',
  },
  'pages/shopMall/canvaspro': {
    screen: () => import('./screens/ShopPoster.vue'),
    query: { product: record<ProductShareData>() },
    title: '商品海报',
  },
  'pages/canvas': {
    // The same screen, query and title as 'pages/shopMall/canvaspro', under a second path.
    screen: () => import('./screens/ShopPoster.vue'),
    query: { product: record<ProductShareData>() },
    title: '商品海报',
  },
  'pages/procanvas': {
    screen: () => import('./screens/ProductPoster.vue'),
    query: { product: record<ProductShareData>() },
    title: '魔力推广卡',
  },
  'pages/share/qrcode': { screen: () => import('./screens/ShopCodes.vue'), title: '二维码' },
  'pages/share/myCode': {
    screen: () => import('./screens/AlbumCode.vue'),
    title: '我的相册二维码',
    buttons: [{ text: '分享' }],
  },
  'pages/share/wxCode': {
    screen: () => import('./screens/CodeCard.vue'),
    query: { name: text, head: text, code: text },
    title: '我的小程序二维码',
    buttons: [{ text: '分享' }],
  },
} satisfies Record<string, RouteRow>

/**
 * Three of these paths open `ShopShare.vue`, and all rise from the bottom with the same 200.
 */
export const sharingPopups = {
  'popups/share': { screen: () => import('./popups/Share.vue'), ...fromBottom(200) },
  'popups/shareNew': { screen: () => import('./popups/ShopShare.vue'), ...fromBottom(200) },
  'popups/sharehome': { screen: () => import('./popups/ShopShare.vue'), ...fromBottom(200) },
  'popups/shareTeam': { screen: () => import('./popups/TeamShare.vue'), ...fromBottom(200) },
  'popups/classifyShareNew': {
    screen: () => import('./popups/ShopShare.vue'),
    ...fromBottom(200),
  },
} satisfies Record<string, PopupRow>
