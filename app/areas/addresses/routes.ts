import type { RouteRow } from '@/shell/routeTypes'

export const addressesRoutes = {
  'pages/shopMall/person/address/index': {
    screen: () => import('./screens/MallAddresses.vue'),
    title: '地址管理',
  },
  'pages/shopMall/person/address/add': {
    screen: () => import('./screens/NewMallAddress.vue'),
    title: '收货地址',
    buttons: [{ text: '保存地址' }],
  },
  'pages/shopMall/person/address/addressEdit': {
    screen: () => import('./screens/MallAddressEditor.vue'),
    title: '编辑地址',
    buttons: [{ text: '保存' }],
  },
  'pages/my/address/address': {
    screen: () => import('./screens/ReceivingAddresses.vue'),
    title: '收货地址',
    buttons: [{ text: '新增地址' }],
  },
  'pages/my/address/addressOther': {
    screen: () => import('./screens/SendingAddresses.vue'),
    title: '发货地址',
    buttons: [{ text: '添加地址' }],
  },
  'pages/my/address/addressEdit': {
    screen: () => import('./screens/AddressEditor.vue'),
    title: '编辑地址',
    buttons: [{ text: '保存' }],
  },
} satisfies Record<string, RouteRow>
