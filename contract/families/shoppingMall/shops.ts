import { id, me, optional, paging } from '../../fields'
import { answers, get, post } from '../../operation'
import type { OfflineStore } from '../userInfoApi'
import type { ShopHeader } from './records'

export interface FriendShop {
  /** Also the shop's id. */
  userId: string
  name: string
  head: string
  popularity: number
  productNum: number
}

/** Of /api/shoppingMall/…: the shop in view: its header, its visits, its settings seen by visitors. */
export const shops = {
  doGetShopTop: get({ userId: me, shopUserId: id }, answers<ShopHeader>()),
  /** How many products are new and how many there are, with whose shop it is. */
  doGetShopNewTop: post(
    { userId: id },
    answers<{
      head: string
      name: string
      new: number
      all: number
      shopSysLevel: string
      shopCompanyId: string
      isExpert: boolean
      /** Why nobody can buy there yet; only its own people are told. */
      payTrouble: string
    }>(),
    { reads: true },
  ),
  /** Shops of people whom the user follows, in the order of a directory from A to Z. */
  doGetMyFriendShopList: get({ userId: me, ...paging }, answers<{ list: FriendShop[] }>()),
  /** Once each time the app is started. */
  addUserActivity: post({ userId: me }),
  /** The owner's WeChat account; `show` until the visitor declines it. */
  doGetUserWechatAccount: get(
    { userId: me, shopId: id },
    answers<{ wechatAccount: string; show: boolean }>(),
  ),
  /** The shop's stores in streets. */
  doGetContact: get({ userId: me, shopUserId: id }, answers<{ list: OfflineStore[] }>()),
  updateWechatShow: post({ userId: me, shopId: id }),
  collectCoupons: post({ userId: me, shopUserId: optional(id), couponId: id }, undefined, {
    once: true,
  }),
}
