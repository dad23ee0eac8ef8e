import { oneOf, type RouteRow } from '@/shell/rows'

export const storesRoutes = {
  'pages/shopMall/chatwith/report': {
    title: '我的门店',
    buttons: [{ text: '提交', finishes: true }],
  },
  'pages/shopMall/chatwith/reports': { title: '门店信息', buttons: [{ text: '分享' }] },
  'pages/my/payonline/index': {
    /** 1 a sole trader, 2 a company. */
    query: { type: oneOf(1, 2) },
    title: '商户认证',
  },
  'pages/my/payonline/through': { title: '商户认证' },
  'pages/my/payonline/loading': {},
  'pages/my/report/reportHome': { title: '线下门店', buttons: [{ text: '新增门店' }] },
  'pages/my/report/report': { title: '我的门店', buttons: [{ text: '提交', finishes: true }] },
  'pages/my/agency/agency': { title: '代理商' },
  'pages/my/agency/agencyRecord': { title: '申请记录' },
  'pages/my/agency/agencyDetail': { title: '详情' },
  'pages/my/agency/agencyApply': { title: '申请代理' },
  'pages/my/agency/agencyApplyList': { title: '代理商申请' },
} satisfies Record<string, RouteRow>
