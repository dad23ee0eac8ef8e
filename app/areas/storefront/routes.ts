import type { RouteRow } from '@/shell/routeTypes'
import { fromBottom, ofFrame } from '@/shell/popupSize'

export const storefrontRoutes = {
  'pages/home/home': {
    screen: () => import('./screens/Start.vue'),
    buttons: [
      { side: 'left' },
      { icon: 'search', side: 'left' },
      { icon: 'scan' },
      { icon: 'share' },
      { text: '教程' },
    ],
    pullDown: true,
    popups: [
      fromBottom('buyGoods', 'pages/home/subnvue/popup', 1200),
      fromBottom('homeShare', 'popups/share', 200),
      {
        id: 'shareRaise',
        screen: 'pages/home/subnvue/raise',
        at: 'centre',
        width: '90%',
        height: ofFrame(700),
      },
      fromBottom('homeFilter', 'pages/home/subnvue/filter', 548),
      fromBottom('homeClassify', 'pages/home/subnvue/classify', 772),
      fromBottom('homeShareNew', 'popups/sharehome', 200),
    ],
  },
  'pages/home/piliang': {
    screen: () => import('./screens/BatchForwarding.vue'),
    title: '批量转发',
    buttons: [{ icon: 'tutorial', text: '教程' }],
    pullDown: true,
  },
  'pages/essay/label/label': {
    screen: () => import('./screens/CategoryChooser.vue'),
    title: '选择分类',
    buttons: [{ text: '设置' }],
  },
  'pages/essay/label/labelAdd': {
    screen: () => import('./screens/AlbumCategoryEditor.vue'),
    title: '添加分类',
    buttons: [{ text: '完成' }],
  },
  'pages/essay/label/labelSet': {
    screen: () => import('./screens/AlbumCategoryManager.vue'),
    title: '管理分类',
    buttons: [{ text: '排序' }, { text: '完成' }],
  },
  'pages/essay/label/labelsort': {
    screen: () => import('./screens/AlbumCategorySorter.vue'),
    title: '分类排序',
  },
  'pages/shopMall/batchHome': {
    screen: () => import('./screens/BatchSync.vue'),
    title: '批量同步',
  },
  'pages/shopMall/index': {
    builtIn: true,
    bar: 'custom',
    pullDown: true,
    popups: [fromBottom('homeShare', 'popups/share', 200)],
  },
  'pages/shopMall/friendShop': {
    screen: () => import('./screens/FriendShops.vue'),
    title: '去好友商城逛逛',
  },
  'pages/shopMall/categroup/index': {
    screen: () => import('./screens/Categories.vue'),
    title: '分类',
    buttons: [
      { text: '  设置', side: 'left' },
      { text: '多选   ' },
      { text: '确定   ', hidden: true },
      { text: '取消   ', hidden: true },
    ],
  },
  'pages/shopMall/categroup/labelSet': {
    screen: () => import('./screens/MallCategoryManager.vue'),
    title: '管理分类',
    buttons: [{ text: '排序' }],
  },
  'pages/shopMall/categroup/labelsort': {
    screen: () => import('./screens/MallCategorySorter.vue'),
    title: '分类排序',
  },
  'pages/shopMall/categroup/labelAdd': {
    screen: () => import('./screens/MallCategoryEditor.vue'),
    title: '添加分类',
    buttons: [{ text: '完成' }],
  },
  'pages/shopMall/categroup/catemain': {
    screen: () => import('./screens/Category.vue'),
    buttons: [{ text: '分享' }],
    popups: [
      fromBottom('classifyShareNew', 'popups/classifyShareNew', 200),
      fromBottom('homeShare', 'popups/share', 200),
    ],
  },
  'pages/shopMall/cheap/index': {
    screen: () => import('./screens/Offers.vue'),
    title: '活动区',
    buttons: [{ text: '转发   ' }, { text: '移到首页' }],
    popups: [fromBottom('cheapShare', 'popups/share', 200)],
  },
  'pages/shopMall/cheap/addpro': {
    screen: () => import('./screens/OfferAdding.vue'),
    title: '添加商品',
  },
  'pages/shopMall/person/cheatsetting/index': { title: '活动区设置' },
} satisfies Record<string, RouteRow>
