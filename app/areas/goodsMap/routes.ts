/*
 * Maps the paths of the goods map to their screens, each imported only when its function is
 * called, and declares the query that a screen takes. Rows must fit RouteRow, yet keep their exact
 * types through satisfies.
 */
import { maybe, oneOf, text, word, type RouteRow } from '@/shell/rows'

export const goodsMapRoutes = {
  'pages/shopMall/map/index': {
    // The only row with a bar of its own, and it has no title.
    screen: () => import('./screens/GoodsMap.vue'),
    bar: 'custom',
    noRebound: true,
  },
  'pages/shopMall/map/setting': {
    screen: () => import('./screens/MapSettings.vue'),
    title: '设置',
    shape: 'lines',
  },
  'pages/shopMall/map/people': {
    screen: () => import('./screens/QueryPeople.vue'),
    title: '授予查询人员',
    buttons: [{ text: '新增' }],
    shape: 'people',
  },
  'pages/shopMall/map/addPeople': {
    screen: () => import('./screens/PersonEditor.vue'),
    query: { type: maybe(oneOf('update')), id: maybe(text) },
    title: '新增授予查询人员',
    shape: 'form',
  },
  'pages/shopMall/map/condition': {
    screen: () => import('./screens/RankConditions.vue'),
    title: '控货条件设置',
    shape: 'lines',
  },
  'pages/shopMall/map/password': {
    screen: () => import('./screens/MapPassword.vue'),
    title: '设置登录密码',
    shape: 'form',
  },
  'pages/shopMall/map/peopleList': {
    screen: () => import('./screens/Roster.vue'),
    title: '名单',
    buttons: [{ text: '新增' }],
    shape: 'people',
  },
  'pages/shopMall/map/peopleDetail': {
    // Ties the word store to 0 and person to 1; the pairs must stay as they are for existing links
    // to keep their meaning.
    screen: () => import('./screens/EntryDetail.vue'),
    query: { id: text, type: word({ store: 0, person: 1 }) },
    title: '客户信息',
    buttons: [{ text: '修改' }],
    shape: 'lines',
  },
  'pages/shopMall/map/addSettingPeople': {
    // Serves adding and changing alike, so no fixed title would fit both.
    screen: () => import('./screens/StoreEditor.vue'),
    query: { type: oneOf('add', 'update'), id: maybe(text) },
    shape: 'form',
  },
} satisfies Record<string, RouteRow>
