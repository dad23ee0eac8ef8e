/*
 * Maps the paths of the owner's area to their screens, with the query that each accepts and its
 * title, shape and buttons. The screens are imported by functions, so their code loads only when a
 * route is opened.
 */
import { shopTypes } from '@contract/rules/account'
import { maybe, oneOf, text, word, type RouteRow } from '@/shell/rows'

/**
 * Entries in `ownerMatrix` lead to some of these paths, "contorl" among them, so a path must be
 * changed in both places.
 */
export const ownerRoutes = {
  'pages/shopMall/person/index': {
    screen: () => import('./screens/OwnerCentre.vue'),
    query: { guidetype: maybe(oneOf('home', 'setting', 'last')) },
    buttons: [{ text: '设置' }],
  },
  'pages/shopMall/person/contorl': {
    screen: () => import('./screens/FrontLayout.vue'),
    title: '店铺布局',
    shape: 'form',
  },
  'pages/shopMall/person/changeiden': {
    // Unlike the other queries here, this one isn't wrapped in `maybe`.
    screen: () => import('./screens/ShopType.vue'),
    /** The type that the shop has now. */
    query: { type: word(shopTypes) },
    title: '切换身份',
  },
  'pages/shopMall/person/statistics': {
    // "Income/index" below opens the same screen under another title, so a change to the screen
    // shows on both.
    screen: () => import('./screens/SalesHome.vue'),
    title: '销售统计',
    shape: 'form',
  },
  'pages/shopMall/person/mystatistics': {
    screen: () => import('./screens/OwnSales.vue'),
    /** The sums of all time, as they are shown. */
    query: {
      money: maybe(text),
      people: maybe(text),
      volume: maybe(text),
      allsale: maybe(text),
    },
    title: '我的销售统计',
    shape: 'lines',
  },
  'pages/shopMall/person/distribution': {
    // A different path from "distribution/index", to which `ownerMatrix` leads.
    screen: () => import('./screens/DistributedSales.vue'),
    query: { money: maybe(text) },
    title: '分销收益统计',
    shape: 'lines',
  },
  'pages/shopMall/person/setting': {
    screen: () => import('./screens/Settings.vue'),
    query: { guidetype: maybe(oneOf('setting')) },
    title: '设置',
    shape: 'form',
  },
  'pages/shopMall/person/Income/index': {
    screen: () => import('./screens/SalesHome.vue'),
    title: '收益统计',
    shape: 'form',
  },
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
  'pages/my/dataStatistics': {
    screen: () => import('./screens/AlbumStatistics.vue'),
    title: '数据统计',
    shape: 'lines',
  },
} satisfies Record<string, RouteRow>
