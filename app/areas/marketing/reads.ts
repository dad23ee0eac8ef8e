import type { SentTo } from '@contract/api'
import type { OfferedCoupon, UserCoupon } from '@contract/families/couponApi'
import type { HomeCouponSetting } from '@contract/families/shoppingMall/marketing'
import { couponTypes, heldStates } from '@contract/rules/coupon'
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

/** The own coupons of the shop that sells an order. */
export const readCouponsFor = async (orderId: string, page: PageAsked, options?: RequestOptions) =>
  translatedRows(
    await request.get('/api/couponApi/doGetMyCouponByOrderId', { orderId, ...page }, options),
    couponOf,
  )

const offerOf = ({ coupon, ...offer }: OfferedCoupon) => ({ ...offer, coupon: couponOf(coupon) })

/** The coupon behind a link. */
export const readOffer = async (
  link: SentTo<'/api/couponApi/doGetOfferedCoupon'>,
  options?: RequestOptions,
) => translated(await request.get('/api/couponApi/doGetOfferedCoupon', link, options), offerOf)

const frontOf = ({ openCoupon, ...coupons }: HomeCouponSetting) => ({
  ...coupons,
  /** Visitors see them. */
  isOpen: openCoupon === '1',
})

/** The coupons on the own front. */
export const readFrontCoupons = async () =>
  translated(await request.get('/api/shoppingMall/jumpCouponManage'), frontOf)
