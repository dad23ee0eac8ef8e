import { sentKinds } from '@contract/rules/coupon'
import { pointRecords } from '@contract/rules/points'
import { maybe, oneOf, text, word, type RouteRow } from '@/shell/rows'

export const marketingRoutes = {
  'pages/home/luckDraw/luckDraw': {
    screen: () => import('./screens/PointsLottery.vue'),
    title: '签到抽奖',
  },
  'pages/home/luckDraw/luckDrawRecord': {
    screen: () => import('./screens/PointsRecords.vue'),
    query: { sta: maybe(word(pointRecords)) },
    title: '积分记录',
    shape: 'lines',
  },
  'pages/shopMall/redPacket': {
    screen: () => import('./screens/TeamPacket.vue'),
    query: { teamActivityId: maybe(text) },
    title: '组队抢红包',
  },
  'pages/shopMall/couplist': {
    screen: () => import('./screens/ShopCoupons.vue'),
    query: { id: text, couponId: maybe(text) },
    title: '优惠券列表',
  },
  'pages/shopMall/person/coupon': {
    screen: () => import('./screens/MyCoupons.vue'),
    title: '我的优惠券',
  },
  /** A friend's coupon, or what a shop has sent out. */
  'pages/share/coupon': {
    screen: () => import('./screens/OfferedCoupon.vue'),
    query: { couponId: maybe(text), pushId: maybe(text) },
    title: '优惠券',
  },
  'pages/shopMall/person/raffleSetting': {
    screen: () => import('./screens/RaffleBoxes.vue'),
    shape: 'form',
    title: '抽奖设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/couponSetting': {
    screen: () => import('./screens/TeamTerms.vue'),
    shape: 'form',
    title: '裂变优惠券设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/chooseCoupon': {
    screen: () => import('./screens/CouponChooser.vue'),
    query: { id: text },
    title: '我的优惠券',
  },
  'pages/shopMall/person/sendCoupon/index': {
    screen: () => import('./screens/SendCoupons.vue'),
    title: '发放优惠券',
  },
  'pages/shopMall/person/sendCoupon/history': {
    screen: () => import('./screens/SentCoupons.vue'),
    query: { type: oneOf(sentKinds.always, sentKinds.fromAmount) },
    title: '发放记录',
  },
  'pages/shopMall/person/sendCoupon/setting': {
    screen: () => import('./screens/CouponBatch.vue'),
    shape: 'form',
    title: '优惠券条件设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/sendCoupon/lookcoupon': {
    screen: () => import('./screens/CouponTakers.vue'),
    query: { id: text },
    title: '发放记录',
  },
  'pages/shopMall/person/coupon/index': {
    screen: () => import('./screens/FrontCoupons.vue'),
    title: '优惠券',
    shape: 'form',
  },
} satisfies Record<string, RouteRow>
