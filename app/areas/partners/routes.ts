import { maybe, number, oneOf, shown, text, word, type RouteRow } from '@/shell/rows'

/** The shop to join, and the one who brought the user to it. */
const road = { inviteShopUserId: text, inviteUserId: text }
const applicant = { name: text, phone: text, wechat: text, address: text }

export const partnersRoutes = {
  'pages/shopMall/sharefenxiao': {
    screen: () => import('./screens/PartnerInvitation.vue'),
    title: '邀请好友成为合伙人',
  },
  'pages/shopMall/sharebill': {
    screen: () => import('./screens/RecruitPoster.vue'),
    title: '生成招募合伙人海报',
  },
  'pages/shopMall/invitejoin': {
    screen: () => import('./screens/InvitePartners.vue'),
    title: '邀请好友成为合伙人',
  },
  'pages/shopMall/wantjoin': {
    screen: () => import('./screens/Programme.vue'),
    /** The own programme, or the one of the shop in view, which has invited somebody. */
    query: { types: maybe(word({ own: 1, invited: 2 })), inviteUserId: maybe(text) },
    title: '合伙人申请',
    shape: 'form',
  },
  'pages/shopMall/joinpartner': {
    screen: () => import('./screens/JoinForm.vue'),
    query: road,
    buttons: [{ text: '取消', side: 'left' }],
    noBackArrow: true,
    shape: 'form',
  },
  'pages/shopMall/joinpay': {
    screen: () => import('./screens/JoinPayment.vue'),
    /** With the terms of the price, as they were shown. */
    query: { ...road, ...applicant, agencyFee: maybe(text), single: maybe(text) },
    title: '支付',
  },
  'pages/shopMall/joinIntroduce': {
    screen: () => import('./screens/JoinOffer.vue'),
    query: { ...road, ...applicant },
  },
  'pages/shopMall/tojoin': {
    screen: () => import('./screens/JoinProgress.vue'),
    query: road,
    title: '申请合伙人进度',
    pullDown: true,
  },
  'pages/shopMall/subsuccess': {
    screen: () => import('./screens/Submitted.vue'),
    title: '提交申请',
  },
  'pages/shopMall/investPay': {
    screen: () => shown(import('./screens/JoinPayment.vue'), { kind: 'customer' }),
    /** The offer of the shop in view, as it was shown. */
    query: { rechargePrice: text, givePrice: text },
    title: '支付',
  },
  'pages/shopMall/person/upLevel': {
    screen: () => import('./screens/UpperShop.vue'),
    title: '我的上级',
    shape: 'people',
  },
  'pages/shopMall/person/apply': {
    screen: () => import('./screens/AppliedShops.vue'),
    query: { tabIndex: maybe(oneOf(0, 1, 2)) },
    title: '申请分销的店铺',
    shape: 'people',
  },
  'pages/shopMall/person/priceSetting': {
    screen: () => import('./screens/PriceSettings.vue'),
    title: '价格设置',
    shape: 'form',
  },
  'pages/shopMall/person/parterView': {
    screen: () => import('./screens/PartnerMenu.vue'),
    query: { distributionApplicationNum: maybe(number) },
    title: '合伙人管理',
  },
  'pages/shopMall/person/parterSetting': {
    screen: () => import('./screens/PartnerFee.vue'),
    shape: 'form',
    refusal: { of: 'needsPartnerFee' },
    title: '合伙人门槛金设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/invite': {
    screen: () => import('./screens/InvitedPartners.vue'),
    title: '我邀请的',
    shape: 'people',
  },
  'pages/shopMall/person/paymentforgoods': {
    screen: () => import('./screens/GoodsRecharges.vue'),
    title: '合伙人货款充值',
    shape: 'people',
  },
  'pages/shopMall/person/paymentforgoodshistory': {
    screen: () => import('./screens/RechargeHistory.vue'),
    /** The partner who paid in. */
    query: { userId: text, name: text },
    title: '合伙人货款充值记录',
  },
  'pages/shopMall/person/intelligent/setting': {
    screen: () => import('./screens/ExpertSettings.vue'),
    title: '达人门槛金设置',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/intelligent/intelligentView': {
    screen: () => import('./screens/ExpertMenu.vue'),
    title: '达人管理',
  },
  'pages/shopMall/person/intelligent/intelligentList': {
    screen: () => import('./screens/Experts.vue'),
    shape: 'people',
    title: '达人管理',
    buttons: [{ text: '充值记录' }],
  },
  'pages/shopMall/person/intelligent/intelligentRecharge': {
    screen: () => import('./screens/ExpertFees.vue'),
    shape: 'people',
    title: '充值记录',
  },
  'pages/shopMall/person/intelligent/intelligentOrder': {
    screen: () => import('./screens/ExpertOrders.vue'),
    shape: 'people',
    title: '达人订单',
  },
  'pages/shopMall/person/intelligent/intelligentInvite': {
    screen: () => import('./screens/InviteExperts.vue'),
    title: '我邀请的',
    buttons: [{ text: '邀请记录' }],
  },
  'pages/shopMall/person/intelligent/inviteList': {
    screen: () => import('./screens/InvitedExperts.vue'),
    shape: 'people',
    title: '邀请记录',
  },
  'pages/shopMall/person/intelligent/joinpartner': {
    screen: () => shown(import('./screens/JoinForm.vue'), { kind: 'expert' }),
    query: road,
    buttons: [{ text: '取消', side: 'left' }],
    noBackArrow: true,
    shape: 'form',
  },
  'pages/shopMall/person/intelligent/joinpay': {
    screen: () => shown(import('./screens/JoinPayment.vue'), { kind: 'expert' }),
    query: { ...road, ...applicant, wechat: maybe(text) },
    title: '支付',
  },
  'pages/shopMall/person/intelligent/joinIntroduce': {
    screen: () => import('./screens/ExpertOffer.vue'),
    query: { ...road, ...applicant, wechat: maybe(text) },
  },
  'pages/shopMall/person/distribution/index': {
    screen: () => import('./screens/Partners.vue'),
    title: '管理合伙人申请',
    shape: 'people',
  },
  'pages/shopMall/person/distribution/apply': {
    screen: () => import('./screens/ReceivedApplications.vue'),
    query: { id: maybe(text) },
    title: '我收到的合伙人申请',
  },
  'pages/shopMall/person/distribution/order': {
    screen: () => import('./screens/PartnerOrders.vue'),
    title: '合伙人订单',
    shape: 'people',
  },
  'pages/shopMall/person/distribution/setting': {
    screen: () => import('./screens/PartnerSettings.vue'),
    title: '合伙人设置',
    shape: 'form',
  },
  'pages/shopMall/person/distribution/settings': {
    screen: () => import('./screens/CommissionRates.vue'),
    shape: 'form',
    title: '设置佣金',
    buttons: [{ text: '保存', finishes: true }],
  },
} satisfies Record<string, RouteRow>
