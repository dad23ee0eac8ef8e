import type { SentTo } from '@contract/api'
import type {
  OfferedCoupon,
  OrderCoupon,
  PushCouponTemplate,
  ShopPushCoupon,
  UserCoupon,
} from '@contract/families/couponApi'
import type { HomeCouponSetting } from '@contract/families/shoppingMall/marketing'
import {
  couponTypes,
  heldStates,
  pushTargets,
  sentStates,
  templateStates,
  type SentKindCode,
} from '@contract/rules/coupon'
import type { PageAsked } from '@/server/pagedList'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

const couponOf = (coupon: UserCoupon) =>
  inWords(coupon, { couponType: couponTypes, state: heldStates })
/** A coupon that somebody holds. */
export type Coupon = ReturnType<typeof couponOf>

/** The own coupons of one shop, or of all. */
export const readMyCoupons = async (
  shopUserId: string | undefined,
  page: PageAsked,
  options?: RequestOptions,
) =>
  translatedRows(
    await request.get('/api/couponApi/doGetMyCoupon', { ...page, shopUserId }, options),
    couponOf,
  )

/** The own coupons of the shops that sell an order. */
export const readCouponsFor = async (orderId: string, page: PageAsked) =>
  translatedRows(
    await request.get('/api/couponApi/doGetMyCouponByOrderId', { orderId, ...page }),
    ({ saves, ...coupon }: OrderCoupon) => ({ ...couponOf(coupon), usable: saves !== '0' }),
  )

const offerOf = ({ coupon, ...offer }: OfferedCoupon) => ({ ...offer, coupon: couponOf(coupon) })

/** The coupon behind a link. */
export const readOffer = async (
  link: SentTo<'/api/couponApi/doGetOfferedCoupon'>,
  options?: RequestOptions,
) => translated(await request.get('/api/couponApi/doGetOfferedCoupon', link, options), offerOf)

const templateOf = (template: PushCouponTemplate) => inWords(template, { state: templateStates })
/** A coupon that the own shop can send out. */
export type CouponTemplate = ReturnType<typeof templateOf>

export const readTemplates = async (type: SentKindCode) =>
  translatedRows(await request.get('/api/couponApi/jumpCouponManage', { type }), templateOf)

const sendingOf = (push: ShopPushCoupon) =>
  inWords(push, { state: sentStates, target: pushTargets })
/** Coupons that the own shop has sent out at one time. */
export type Sending = ReturnType<typeof sendingOf>

export const readSendings = async (type: SentKindCode, page: PageAsked) =>
  translatedRows(
    await request.get('/api/couponApi/doGetShopPushCouponList', { type, ...page }),
    sendingOf,
  )

const frontOf = ({ openCoupon, ...coupons }: HomeCouponSetting) => ({
  ...coupons,
  /** Visitors see them. */
  isOpen: openCoupon === '1',
})

/** The coupons on the own front. */
export const readFrontCoupons = async () =>
  translated(await request.get('/api/shoppingMall/jumpCouponManage'), frontOf)
