import type { RouteRow } from '@/shell/routeTypes'

export const sharingRoutes = {
  'pages/home/shareImage': { title: '图片分享' },
  'pages/shopMall/canvasindex': {},
  'pages/shopMall/canvaspro': {},
  'pages/canvas': { screen: () => import('./screens/ShopPoster.vue') },
  'pages/procanvas': { screen: () => import('./screens/ProductPoster.vue') },
  'pages/share/qrcode': { title: '二维码' },
  'pages/share/myCode': { title: '我的相册二维码', buttons: [{ text: '分享' }] },
  'pages/share/wxCode': { title: '我的小程序二维码', buttons: [{ text: '分享' }] },
} satisfies Record<string, RouteRow>
