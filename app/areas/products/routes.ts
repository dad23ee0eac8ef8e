/*
 * Ties page addresses to the product screens: goods details, the mall editor with its sub-screens
 * for colours, sizes, prices and stock, and the seller's own lists. A screen is loaded by a
 * dynamic import when its row's `screen` is called. Where a row has a `query`, it tells how the
 * parameters are read, and `maybe` marks those that can be left out.
 */
import { priceTypes } from '@contract/rules/priceTypes'
import { maybe, oneOf, record, text, word, type RouteRow } from '@/shell/rows'

/**
 * `satisfies` checks the rows against RouteRow but keeps their exact keys and query types, which a
 * plain type annotation would widen.
 */
export const productsRoutes = {
  'pages/essay/essayShop': {
    screen: () => import('./screens/ProductInfo.vue'),
    query: { type: maybe(oneOf(1, 2)), proposal: maybe(text) },
    title: '商品信息',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/essay/essayColor': {
    screen: () => import('./screens/Colours.vue'),
    title: '颜色',
    shape: 'chips',
  },
  'pages/essay/essaySize': {
    screen: () => import('./screens/Sizes.vue'),
    title: '尺码',
    shape: 'chips',
  },
  'pages/essay/essayGuige': {
    // The mall editor sends the seller here when new goods would be published without stock.
    screen: () => import('./screens/Stock.vue'),
    title: '设置库存',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/cheap/pro_detail': {
    screen: () => import('./screens/ProductDetail.vue'),
    query: { id: text },
    title: '商品详情',
    shape: 'product',
    buttons: [{ text: '转发' }],
  },
  'pages/shopMall/creatpro/creatproduct': {
    // Without `id` the editor publishes new goods; with one it loads those goods and changes them.
    // A missing `productType` counts as 'regular' there.
    screen: () => import('./screens/MallEditor.vue'),
    /** New goods begin in the `category` that was open. */
    query: {
      id: maybe(text),
      productType: maybe(word(priceTypes)),
      spaceAlbumId: maybe(text),
      category: maybe(record<{ id: string; name: string }>()),
    },
    title: '发布商品',
    shape: 'form',
  },
  'pages/shopMall/creatpro/sizetemplate': {
    // The two numbers are also those of templateKind, where 1 is a size chart and 2 an after-sale
    // statement.
    screen: () => import('./screens/SizeCharts.vue'),
    query: { type: maybe(oneOf(1, 2)) },
    title: '尺码对照表',
    shape: 'grid',
    buttons: [{ text: '添加模板' }],
  },
  'pages/shopMall/creatpro/addtemplate': {
    screen: () => import('./screens/SizeChartEditor.vue'),
    query: { type: maybe(oneOf(1, 2)) },
    title: '尺码对照表',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/creatpro/setprice': {
    screen: () => import('./screens/Prices.vue'),
    title: '价格设置',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/undercarriage/index': {
    screen: () => import('./screens/OwnProducts.vue'),
    title: '商品管理',
    shape: 'products',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/stock/index': {
    screen: () => import('./screens/ProductStockList.vue'),
    title: '库存',
    shape: 'products',
  },
  'pages/shopMall/person/stock/kucunDet': {
    screen: () => import('./screens/ProductStock.vue'),
    query: { ids: text },
    shape: 'product',
    title: '库存管理',
    buttons: [{ text: '保存', finishes: true }],
  },
} satisfies Record<string, RouteRow>
