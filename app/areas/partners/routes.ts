import { maybe, oneOf, text, type RouteRow } from '@/shell/rows'

export const partnersRoutes = {
  'pages/shopMall/sharefenxiao': { title: '邀请好友成为合伙人' },
  'pages/shopMall/sharebill': { title: '生成招募合伙人海报' },
  'pages/shopMall/invitejoin': { title: '邀请好友成为合伙人' },
  'pages/shopMall/wantjoin': { query: { types: maybe(oneOf(1)) }, title: '合伙人申请' },
  'pages/shopMall/joinpartner': { bar: 'custom' },
  'pages/shopMall/joinpay': { title: '支付' },
  'pages/shopMall/joinIntroduce': {},
  'pages/shopMall/tojoin': {
    /** The shop to join, and who brought the user to it. */
    query: { inviteShopUserId: text, inviteUserId: text },
    title: '申请合伙人进度',
    pullDown: true,
  },
  'pages/shopMall/subsuccess': { title: '提交申请' },
  'pages/shopMall/investPay': { title: '支付' },
  'pages/shopMall/person/upLevel': { title: '我的上级' },
  'pages/shopMall/person/parterView': {
    title: '合伙人管理',
  },
  'pages/shopMall/person/parterSetting': {
    refusal: { of: 'needsPartnerFee' },
    title: '合伙人门槛金设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/loan': { title: '货款使用记录' },
  'pages/shopMall/person/loanDetail': { title: '交易详情' },
  'pages/shopMall/person/invite': { title: '我邀请的' },
  'pages/shopMall/person/paymentforgoods': { title: '合伙人货款充值' },
  'pages/shopMall/person/paymentforgoodshistory': { title: '合伙人货款充值记录' },
  'pages/shopMall/person/intelligent/setting': {
    title: '达人门槛金设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/intelligent/intelligentView': { title: '达人管理' },
  'pages/shopMall/person/intelligent/intelligentList': {
    title: '达人管理',
    buttons: [{ text: '充值记录' }],
  },
  'pages/shopMall/person/intelligent/intelligentRecharge': { title: '充值记录' },
  'pages/shopMall/person/intelligent/intelligentOrder': { title: '达人订单' },
  'pages/shopMall/person/intelligent/intelligentInvite': {
    title: '我邀请的',
    buttons: [{ text: '邀请记录' }],
  },
  'pages/shopMall/person/intelligent/inviteList': { title: '邀请记录' },
  'pages/shopMall/person/intelligent/joinpartner': { bar: 'custom' },
  'pages/shopMall/person/intelligent/joinpay': { title: '支付' },
  'pages/shopMall/person/intelligent/joinIntroduce': {},
  'pages/shopMall/person/distribution/index': { title: '管理合伙人申请' },
  'pages/shopMall/person/distribution/apply': {
    query: { id: maybe(text) },
    title: '我收到的合伙人申请',
  },
  'pages/shopMall/person/distribution/order': { title: '合伙人订单' },
  'pages/shopMall/person/distribution/setting': { title: '合伙人设置' },
  'pages/shopMall/person/distribution/settings': {
    title: '设置佣金',
    buttons: [{ text: '保存', finishes: true }],
  },
} satisfies Record<string, RouteRow>
