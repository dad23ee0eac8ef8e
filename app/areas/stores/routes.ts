/*
 * Lists the pages for offline stores, merchant certification and agents, each with the screen to
 * load and whatever query, title, shape and buttons it has. Screens load on demand through dynamic
 * imports. `editor` holds what the two paths to the store editor share and is spread into both
 * rows.
 */
import { merchantNumbers } from '@contract/rules/merchant'
import { maybe, shown, text, word, type RouteRow } from '@/shell/rows'

/**
 * `satisfies` reports a wrong field right here and still keeps the exact type, so the rows that
 * spread this don't lose the type of their query.
 */
const editor = {
  query: { id: maybe(text) },
  title: '我的门店',
  shape: 'form',
  buttons: [{ text: '提交', finishes: true }],
} satisfies RouteRow

export const storesRoutes = {
  'pages/shopMall/chatwith/otherStore': {
    screen: () => import('./screens/StoresOfSeller.vue'),
    query: { id: maybe(text) },
    shape: 'posts',
  },
  'pages/shopMall/chatwith/index': {
    screen: () => import('./screens/ContactShop.vue'),
    title: '联系TA',
    shape: 'posts',
  },
  'pages/shopMall/chatwith/report': {
    // This path passes `wechatNeeded`, while `pages/my/report/report` opens the same editor
    // without it. The spread comes last, so a `screen` added to `editor` would replace the one
    // written here.
    screen: () => shown(import('./screens/StoreEditor.vue'), { wechatNeeded: true }),
    ...editor,
  },
  'pages/shopMall/chatwith/reports': {
    // `id` is required here, while the editor also opens without one.
    screen: () => import('./screens/StoreDetail.vue'),
    query: { id: text },
    title: '门店信息',
    shape: 'form',
    buttons: [{ text: '分享' }],
  },
  'pages/my/payonline/index': {
    // `type` can't be left out: the opener has to say which kind of merchant is meant, in a word
    // of `merchantNumbers`.
    screen: () => import('./screens/MerchantEditor.vue'),
    query: { type: word(merchantNumbers) },
    title: '商户认证',
  },
  'pages/my/payonline/through': {
    screen: () => import('./screens/MerchantDetail.vue'),
    title: '商户认证',
    shape: 'form',
  },
  'pages/my/payonline/loading': { screen: () => import('./screens/MerchantWaiting.vue') },
  'pages/my/report/reportHome': {
    screen: () => import('./screens/OwnStores.vue'),
    title: '线下门店',
    shape: 'posts',
    buttons: [{ text: '新增门店' }],
  },
  'pages/my/report/report': { screen: () => import('./screens/StoreEditor.vue'), ...editor },
  'pages/my/agency/agency': {
    screen: () => import('./screens/Agents.vue'),
    title: '代理商',
    shape: 'people',
  },
  'pages/my/agency/agencyRecord': {
    screen: () => import('./screens/AgentRecords.vue'),
    title: '申请记录',
    shape: 'orders',
  },
  'pages/my/agency/agencyDetail': {
    screen: () => import('./screens/AgentDetail.vue'),
    query: { id: text },
    title: '详情',
    shape: 'form',
  },
  'pages/my/agency/agencyApply': {
    screen: () => import('./screens/AgentForm.vue'),
    /** The seller. */
    query: { id: text },
    title: '申请代理',
    shape: 'form',
  },
  'pages/my/agency/agencyApplyList': {
    screen: () => import('./screens/AgentRequests.vue'),
    title: '代理商申请',
    shape: 'orders',
  },
} satisfies Record<string, RouteRow>
