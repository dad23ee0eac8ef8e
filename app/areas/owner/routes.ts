import { maybe, oneOf, type RouteRow } from '@/shell/rows'

export const ownerRoutes = {
  'pages/shopMall/person/index': {
    screen: () => import('./screens/OwnerCentre.vue'),
    query: { guidetype: maybe(oneOf('home', 'setting', 'last')) },
    buttons: [{ text: '设置' }],
  },
  'pages/shopMall/person/contorl': { title: '店铺布局' },
  'pages/shopMall/person/statistics': { title: '销售统计' },
  'pages/shopMall/person/mystatistics': { title: '我的销售统计' },
  'pages/shopMall/person/setting': {
    screen: () => import('./screens/Settings.vue'),
    query: { guidetype: maybe(oneOf('setting')) },
    title: '设置',
    shape: 'form',
  },
  'pages/shopMall/person/Income/index': { title: '收益统计' },
  'pages/order/orderAdmin': {
    screen: () => import('./screens/AlbumSalesHome.vue'),
    title: '开单',
    shape: 'form',
    buttons: [{ text: '教程' }],
    pullDown: true,
  },
  'pages/my/my': {
    screen: () => import('./screens/AlbumCentre.vue'),
    title: '个人中心',
    shape: 'form',
  },
  'pages/my/dataStatistics': { title: '数据统计' },
} satisfies Record<string, RouteRow>
