/*
 * Serves the caller's personal area: profile, addresses, the orders of shops below, favourites and
 * notices. Most handlers pass caller.userId to a domain function, so people read and change their
 * own data. Where a request names another user, the handler or its domain function has to settle
 * what the caller may see: order queries first run checkBelow, and address lists are decided case
 * by case in doGetReceivingList.
 */
import { noticeLists } from '@contract/rules/notices'
import { person } from '@contract/families/userInfoApi/person'
import { eq } from 'drizzle-orm'
import { lowerOrderPeriods } from '@contract/rules/company'
import { statesOfQuery } from '@contract/rules/mallOrder'
import { needs } from '@contract/rules/needs'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../../answer'
import { whole, wholeList } from '../../db/lists'
import { shop } from '../../db/schema'
import { readAccount, changeAccount } from '../../domain/accounts/accounts'
import {
  addAddress,
  addressOf,
  addressRecord,
  changeAddress,
  deleteAddress,
  listAddresses,
  setDefaultAddress,
} from '../../domain/addresses/addresses'
import { certificateOf, handInPapers } from '../../domain/storefront/papers'
import { changeBanners } from '../../domain/storefront/shops'
import { albumCartCount } from '../../domain/album/cart'
import { albumCentre } from '../../domain/owner/albumCentre'
import { favouritesOf } from '../../domain/album/favourites'
import { orderCountsOfStore, ordersOfStore } from '../../domain/company/orders'
import { allLowerOrders, checkBelow, lowerShops } from '../../domain/company/stores'
import { headsOf, noticesOf, readNotice } from '../../domain/chat/centre'
import { unreadOf } from '../../domain/chat/inbox'
import { followAddress } from '../../domain/orders/prepare'
import { refuse } from '../../refusal'
import { settings } from '../../settings'

export default answer(person, {
  // Account fields are renamed for the client, wechat becoming wechatAccount. The album centre is
  // spread last, so its fields would win over equal names above.
  async doGetMyInfo(_, { caller, db }) {
    const user = await readAccount(db, caller.userId)
    return {
      userId: user.id,
      head: user.head,
      name: user.name,
      autograph: user.autograph,
      phone: user.phone,
      telephone: user.telephone,
      wechatAccount: user.wechat,
      wechatImage: user.wechatImage,
      ...(await albumCentre(db, caller)),
    }
  },
  async doGetUserContactInformation({ userId }, { db }) {
    const { id, telephone, wechat, wechatImage } = await readAccount(db, userId)
    // The phone given to others is the account's telephone, not its phone, which only doGetMyInfo
    // returns to the owner.
    return { userId: id, phone: telephone, wechat, wechatImage }
  },
  doGetCertificatesDetail: ({ userId }, { caller, db }) => certificateOf(db, caller, userId),
  // shopId is discarded and the papers are filed under the caller. bankCar and userPhone are the
  // contract's spellings, renamed to bankCard and usualPhone for the domain.
  openCertificates: (
    { shopId: _, bankCar: bankCard, userPhone: usualPhone, ...papers },
    { caller, db },
  ) => handInPapers(db, caller.userId, { ...papers, bankCard, usualPhone }),
  updateUserBackgroundImage: ({ backgroundImage }, { caller, db }) =>
    changeBanners(db, caller, backgroundImage),
  async doGetUserHtmlQRCode(_, { caller }) {
    // Both codes share one address and differ in `of`: for user 7 the first is
    // /api/shareApi/shopCode?userId=7&of=front, the second ends in of=album.
    const code = `/api/shareApi/shopCode?userId=${caller.userId}`
    return { wxQrcode: `${code}&of=front`, qrcodeHtml: `${code}&of=album` }
  },
  async getCompanyInformation() {
    return settings.support
  },

  async updateSwitchStock({ isStock: beyondStock }, { caller, db }) {
    // Matches on the caller's user id, so a caller without a shop row changes nothing and gets no
    // error.
    await db.update(shop).set({ beyondStock }).where(eq(shop.userId, caller.userId))
  },
  async updateUserHead({ head }, { caller, db }) {
    await changeAccount(db, caller.userId, { head })
  },
  async updateUserName({ name }, { caller, db }) {
    await changeAccount(db, caller.userId, { name })
  },
  async updateUserAutograph({ autograph }, { caller, db }) {
    await changeAccount(db, caller.userId, { autograph })
  },
  async updateUserTelephone({ telephone }, { caller, db }) {
    await changeAccount(db, caller.userId, { telephone })
    // Saving a telephone also notes on the shop that the phone was asked for. This follows the
    // account change, so a failure there leaves phoneAsked as it was.
    await db.update(shop).set({ phoneAsked: true }).where(eq(shop.userId, caller.userId))
  },
  async updateMyWechat({ wechatAccount, wechatImage }, { caller, db }) {
    // One of the two is enough; only when both are empty is the change refused, before anything is
    // written.
    if (!wechatAccount && !wechatImage) refuse(needs.wechat.any)
    await changeAccount(db, caller.userId, { wechat: wechatAccount, wechatImage })
  },

  async doGetReceivingList({ userId, type, ...search }, { caller, db }) {
    // Staff choose among the company's where goods come back to.
    const isShops = userId === caller.shopId && type === '1'
    if (userId === caller.userId || isShops) return listAddresses(db, userId, type, search)
    // Another person's addresses can be asked for only as type '1'; the other types are refused
    // outright.
    if (type !== '1') refuse('您没有权限查看这些地址')
    // The extra shop id narrows the list to what that shop may see. A buyer's address shows up for
    // it once it has shipped an order there, and until then the list is empty, not an error.
    return listAddresses(db, userId, type, search, caller.shopId)
  },
  async exportReceivingList({ type }, { caller, db }) {
    // The export asks for the whole list instead of a page, and the message given to whole tells
    // people to delete unused addresses before exporting.
    const { list } = await listAddresses(db, caller.userId, type, wholeList({}))
    const rows = whole(list, '请删除不再使用的地址后再导出').map((row) => [
      row.name,
      row.phone,
      row.allAddress,
      row.createTime,
    ])
    const name = type === '3' ? '客户' : '地址'
    // The heading row's order must match the columns mapped above. Without addresses only that row
    // is returned, and the request ends in 404 instead of a file.
    return { name, rows: [['姓名', '电话', '地址', '添加时间'], ...rows] }
  },
  async doGetReceivingDetail({ id }, { caller, db }) {
    // Looked up by the caller's id as well as the address id, so a foreign id doesn't open someone
    // else's address.
    return { detail: addressRecord(await addressOf(db, caller.userId, id)) }
  },
  async addReceiving(values, { caller, db }) {
    await addAddress(db, caller.userId, values)
  },
  async updateReceiving({ id, ...values }, { caller, db }) {
    await changeAddress(db, caller.userId, id, values)
    // followAddress gets only the id, not the new values, so it has to run after the address has
    // been changed.
    await followAddress(db, caller, id)
  },
  async deleteReceiving({ id }, { caller, db }) {
    await deleteAddress(db, caller.userId, id)
  },
  async updateReceivingDefault({ id, isDefault }, { caller, db }) {
    await setDefaultAddress(db, caller.userId, id, isDefault)
  },

  doGetMyLower: (wish, { caller, db }) => lowerShops(db, caller.userId, wish),
  async doGetMyLowerOrderNum(_, { caller, db }) {
    return { orderNum: await allLowerOrders(db, caller.userId) }
  },
  async doGetUserOrderList({ userId, queryState, queryTimeType, ...page }, { caller, db }) {
    // Must come before the orders are read: ordersOfStore isn't told who is asking, so this is
    // where the caller's right to the store is checked. The counts below need it for the same
    // reason.
    await checkBelow(db, caller.userId, userId)
    // queryState arrives as text and is made a number, then widened to the set of order states it
    // stands for.
    const states = statesOfQuery(Number(queryState))
    const period = wordOf(lowerOrderPeriods, queryTimeType)!
    return ordersOfStore(db, userId, { ...page, states, period })
  },
  async doGetUserOrderNumByAllState({ userId }, { caller, db }) {
    await checkBelow(db, caller.userId, userId)
    return orderCountsOfStore(db, userId)
  },

  async doGetMyCollection(page, { caller, db }) {
    // No side is named here, whereas the mall's collectionList passes 'mall' to the same function.
    return { list: await favouritesOf(db, caller, page) }
  },
  async doGetMyNumberOfNotifications(_, { caller, db }) {
    // The two counts don't depend on each other and are read together; if either fails, the whole
    // request fails.
    const [{ all: messageNum }, shopCarNum] = await Promise.all([
      unreadOf(db, caller),
      albumCartCount(db, caller.userId),
    ])
    return { messageNum, shopCarNum }
  },
  async doGetSystemMessageRead2(_, { caller, db }) {
    const { talks, groups, mass, news } = await unreadOf(db, caller)
    // Private talks and groups are added into one chat number: 2 talks and 3 groups give chatNum
    // 5. Mass messages and news stay separate.
    return { chatNum: talks + groups, groupMessageNum: mass, systemMessageNum: news }
  },
  doGetSystemMessageRead: (_, { caller, db }) => headsOf(db, caller),
  async doGetSystemMessageList({ type, ...page }, { caller, db }) {
    // Only noticeLists.orders selects the order notices; another type gives the other list.
    return { list: await noticesOf(db, caller, type === noticeLists.orders, page) }
  },
  doGetSystemMessageDetail: ({ messageId }, { caller, db }) => readNotice(db, caller, messageId),
})
