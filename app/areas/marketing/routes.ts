import { maybe, oneOf, text, type RouteRow } from '@/shell/rows'

export const marketingRoutes = {
  'pages/home/luckDraw/luckDraw': {
    screen: () => import('./screens/PointsLottery.vue'),
    title: '签到抽奖',
  },
  'pages/home/luckDraw/luckDrawRecord': {
    screen: () => import('./screens/PointsRecords.vue'),
    /** 1 what points were exchanged for, 2 what came and went. */
    query: { sta: maybe(oneOf(1, 2)) },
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
  'pages/shopMall/person/coupon': { title: '我的优惠券' },
  'pages/shopMall/person/savings': { title: '客户储蓄' },
  'pages/shopMall/person/raffleSetting': {
    title: '抽奖设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/couponSetting': {
    title: '裂变优惠券设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/chooseCoupon': {
    screen: () => import('./screens/CouponChooser.vue'),
    query: { id: text, price: text },
    title: '我的优惠券',
  },
  'pages/shopMall/person/investSetting': { title: '充值设置' },
  'pages/shopMall/person/investPrice': { title: '充值' },
  'pages/shopMall/person/sendCoupon/index': { title: '发放优惠券' },
  'pages/shopMall/person/sendCoupon/history': { title: '发放记录' },
  'pages/shopMall/person/sendCoupon/setting': {
    title: '优惠券条件设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/sendCoupon/lookcoupon': { title: '发放记录' },
  'pages/shopMall/person/coupon/index': { title: '优惠券' },
} satisfies Record<string, RouteRow>
