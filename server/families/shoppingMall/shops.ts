/*
 * Answers requests about a shop's front, such as its header, figures, friend shops and contacts.
 * Domain functions do most of the work, while the activity time and the WeChat account are handled
 * on the tables directly. updateWechatShow and doGetUserWechatAccount share the wechatDeclined
 * rows: the first writes one for a shop and caller, the second reads it to decide whether the
 * account is to be shown.
 */
import { and, eq } from 'drizzle-orm'
import { shops } from '@contract/families/shoppingMall/shops'
import { answer } from '../../answer'
import { now } from '../../clock'
import { account, wechatDeclined } from '../../db/schema'
import { collectCoupon } from '../../domain/marketing/gifts'
import { ownPayTrouble } from '../../domain/orders/payable'
import { storesOf } from '../../domain/stores/stores'
import { friendShops } from '../../domain/storefront/friendShops'
import { shopFigures, shopHeader } from '../../domain/storefront/shops'

export default answer(shops, {
  doGetShopTop: ({ shopUserId }, { caller, db }) => shopHeader(db, caller, shopUserId),
  async doGetShopNewTop({ userId }, { caller, db }) {
    // The id counts as own if it is the caller's user id or shop id. For other ids payTrouble is
    // '' and isn't looked up.
    const isOwn = [caller.userId, caller.shopId].includes(userId)
    return {
      ...(await shopFigures(db, userId)),
      payTrouble: isOwn ? await ownPayTrouble(db, caller) : '',
    }
  },
  async doGetMyFriendShopList(page, { caller, db }) {
    return { list: await friendShops(db, caller.userId, page) }
  },
  async addUserActivity(_, { caller, db }) {
    await db.update(account).set({ activeTime: now() }).where(eq(account.id, caller.userId))
  },
  async doGetUserWechatAccount({ shopId }, { caller, db }) {
    const [owner] = await db
      .select({ wechat: account.wechat })
      .from(account)
      .where(eq(account.id, shopId))
    const declined = await db
      .select()
      .from(wechatDeclined)
      .where(and(eq(wechatDeclined.shopId, shopId), eq(wechatDeclined.userId, caller.userId)))
    // A missing account row and an empty wechat column both end as '', which makes show false.
    // With an account present, a declined row turns show false too, though wechatAccount is still
    // returned.
    const wechatAccount = owner?.wechat ?? ''
    return { wechatAccount, show: wechatAccount !== '' && declined.length === 0 }
  },
  doGetContact: async ({ shopUserId }, { db }) => ({ list: await storesOf(db, shopUserId) }),
  async updateWechatShow({ shopId }, { caller, db }) {
    // Declining a second time meets the existing row and changes nothing, so repeating the request
    // does no harm.
    await db.insert(wechatDeclined).values({ shopId, userId: caller.userId }).onConflictDoNothing()
  },
  collectCoupons: ({ couponId }, { caller, db }) => collectCoupon(db, caller, couponId),
})
