/*
 * Maps the page paths of the company area to their screens, with the query, title, shape and
 * buttons of those that have them. Each screen is imported inside a function, so its code is asked
 * for when that function is called and not when the table is loaded.
 */
import { number, shown, text, type RouteRow } from '@/shell/rows'

/**
 * Checked with satisfies instead of a type annotation: every row must fit RouteRow, while the
 * exact paths and query types stay known to whoever uses the table.
 */
export const companyRoutes = {
  'pages/shopMall/person/storelower/index': {
    screen: () => import('./screens/LowerStores.vue'),
    /** The place of the level among those that are in use, from 0. */
    query: { index: number },
    shape: 'people',
    title: '下级店铺管理',
    buttons: [{ text: '设置' }, { text: '添加' }],
  },
  'pages/shopMall/person/storelower/storeLevel': {
    // Three paths bear this title, so the title can't tell their screens apart; the path does.
    screen: () => import('./screens/StoreLevels.vue'),
    shape: 'lines',
    title: '下级店铺管理',
    buttons: [{ text: '设置' }, { text: '添加' }],
  },
  'pages/shopMall/person/storelower/add': {
    screen: () => import('./screens/AddStore.vue'),
    title: '新增下级店铺',
    shape: 'form',
  },
  'pages/shopMall/person/storelower/setting': {
    // One component serves both ladders. The side given here, and 'customers' at
    // newCustomer/setting, tells it which one it is for, so a change to LevelSettings.vue shows at
    // both paths.
    screen: () => shown(import('./screens/LevelSettings.vue'), { side: 'stores' }),
    title: '下级店铺设置',
    shape: 'form',
  },
  'pages/shopMall/person/storelower/invite': {
    screen: () => import('./screens/InviteStore.vue'),
    title: '邀请下级店铺',
    shape: 'form',
  },
  'pages/share/joinStore': {
    screen: () => import('./screens/JoinCompany.vue'),
    /** Of the invitation. */
    query: { code: text },
    title: '下级店铺邀请',
  },
  'pages/shopMall/person/staff/staff': {
    screen: () => import('./screens/Staff.vue'),
    title: '员工管理',
    buttons: [{ text: '设置' }, { text: '添加' }],
  },
  'pages/shopMall/person/staff/add': {
    screen: () => import('./screens/AddStaff.vue'),
    title: '员工新增',
  },
  'pages/shopMall/person/staff/setting': {
    screen: () => import('./screens/StaffSettings.vue'),
    title: '员工管理',
    shape: 'people',
  },
  'pages/shopMall/person/staff/detail': {
    screen: () => import('./screens/StaffPerformance.vue'),
    query: { id: text },
    title: '员工业绩',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/staff/staffstore': {
    screen: () => import('./screens/BroughtStores.vue'),
    title: '我邀请的下级店铺',
    shape: 'people',
  },
  'pages/shopMall/person/newCustomer/index': {
    screen: () => import('./screens/PriceApplications.vue'),
    shape: 'people',
    title: '新客户申请',
    buttons: [{ text: '可见价格设置' }],
  },
  'pages/shopMall/person/newCustomer/setting': {
    screen: () => shown(import('./screens/LevelSettings.vue'), { side: 'customers' }),
    title: '可见价格设置',
    shape: 'form',
  },
  'pages/shopMall/person/downStore/index': {
    screen: () => import('./screens/LowerShops.vue'),
    title: '下级店铺管理',
    shape: 'people',
  },
  'pages/shopMall/person/downStore/detail': {
    // The one row without a title; the store's name comes in the query.
    screen: () => import('./screens/LowerOrders.vue'),
    /** `num`: how many products the store has put on sale. */
    query: { id: text, num: number, name: text },
    shape: 'lines',
  },
} satisfies Record<string, RouteRow>
