import { maybe, oneOf, text, type RouteRow } from '@/shell/rows'

export const spacesRoutes = {
  'pages/home/space': {
    screen: () => import('./screens/OwnSpaces.vue'),
    title: '空间',
    shape: 'grid',
    buttons: [{ text: '保存排序', finishes: true, side: 'left' }, { text: '新建相册' }],
  },
  'pages/home/addSpace': {
    screen: () => import('./screens/SpaceEditor.vue'),
    /** The space to be changed; without one a new one is made. */
    query: { ids: maybe(text) },
    title: '新建相册',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/home/spaceDet': {
    screen: () => import('./screens/SpaceDetail.vue'),
    query: { ids: text },
    title: '空间',
    shape: 'posts',
    /** The buttons wait until it is known whose space it is. */
    buttons: [
      { text: '编辑', hidden: true },
      { text: '分享', hidden: true },
    ],
    pullDown: true,
  },
  'pages/home/editSpaceDet': {
    screen: () => import('./screens/GoodsEditor.vue'),
    query: { ids: text },
    title: '编辑',
    shape: 'products',
  },
  'pages/home/removeShop': {
    screen: () => import('./screens/GoodsImport.vue'),
    query: { ids: text },
    title: '添加',
    shape: 'products',
  },
  'pages/home/otherSpace': {
    screen: () => import('./screens/OtherSpaces.vue'),
    /** `share` opens the space `photoid` at once, as a tap on it would. */
    query: { id: text, share: maybe(oneOf(1)), photoid: maybe(text) },
    refusal: { of: 'asksQuestion', button: '去回答' },
    title: '空间',
    shape: 'grid',
  },
  'pages/home/visitorMana': {
    screen: () => import('./screens/SpaceVisitors.vue'),
    query: { id: text },
    title: '访客管理',
    shape: 'people',
    pullDown: true,
  },
} satisfies Record<string, RouteRow>
