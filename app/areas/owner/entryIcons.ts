import type { Component } from 'vue'
import Album from '~icons/mingcute/photo-album-line'
import Apply from '~icons/mingcute/user-add-line'
import Back from '~icons/mingcute/home-4-line'
import Batch from '~icons/mingcute/multiselect-line'
import Certificate from '~icons/mingcute/certificate-line'
import Coupon from '~icons/mingcute/coupon-line'
import Customers from '~icons/mingcute/group-3-line'
import Expert from '~icons/mingcute/star-line'
import Feedback from '~icons/mingcute/quill-pen-line'
import Fission from '~icons/mingcute/red-packet-line'
import FrontCoupon from '~icons/mingcute/ticket-line'
import Freight from '~icons/mingcute/truck-line'
import Goods from '~icons/mingcute/shopping-bag-1-line'
import Help from '~icons/mingcute/question-line'
import Invite from '~icons/mingcute/invite-line'
import Layout from '~icons/mingcute/layout-line'
import Liked from '~icons/mingcute/heart-line'
import Map from '~icons/mingcute/map-line'
import Notices from '~icons/mingcute/notification-line'
import Offers from '~icons/mingcute/sale-line'
import Orders from '~icons/mingcute/task-line'
import Parcels from '~icons/mingcute/package-line'
import Partners from '~icons/mingcute/group-2-line'
import Price from '~icons/mingcute/tag-line'
import QrCode from '~icons/mingcute/qrcode-line'
import Raffle from '~icons/mingcute/gift-line'
import Ranking from '~icons/mingcute/chart-bar-line'
import Settings from '~icons/mingcute/settings-3-line'
import SignIn from '~icons/mingcute/calendar-day-line'
import Staff from '~icons/mingcute/idcard-line'
import Stock from '~icons/mingcute/storage-line'
import Stores from '~icons/mingcute/store-2-line'
import Superior from '~icons/mingcute/sitemap-line'
import Threshold from '~icons/mingcute/safe-lock-line'
import TopUp from '~icons/mingcute/wallet-4-line'

/** By the label of an entry. */
export const entryIcons: Record<string, Component> = {
  合伙人设置: Settings,
  合伙人管理: Partners,
  合伙人订单: Orders,
  合伙人申请: Apply,
  合伙人门槛金设置: Threshold,
  合伙人货款充值: TopUp,
  我分销的店铺: Stores,
  我邀请的: Customers,
  达人设置: Expert,
  邀请达人: Invite,
  我邀请的客户: Customers,
  邀请客户: Invite,
  下级店铺管理: Stores,
  员工管理: Staff,
  邀请下级: Invite,
  新客户申请: Apply,
  商品管理: Goods,
  库存管理: Stock,
  活动区: Offers,
  我的收藏: Liked,
  批量管理: Batch,
  产品相册: Album,
  返回我的店铺: Back,
  订单消息: Notices,
  推广二维码: QrCode,
  查件码: Parcels,
  运费设置: Freight,
  店铺布局: Layout,
  人气排行: Ranking,
  控货系统: Map,
  资质证照: Certificate,
  价格设置: Price,
  优惠券设置: Coupon,
  首页优惠券: FrontCoupon,
  抽奖设置: Raffle,
  裂变优惠券设置: Fission,
  我的优惠券: Coupon,
  签到抽奖: SignIn,
  本店充值: TopUp,
  意见反馈: Feedback,
  帮助中心: Help,
  我的上级: Superior,
}
