/*
 * Checks that the query of a shared link leads to the right page of the app. Each link is first
 * read into its keys, and the address is built from these, so every row covers both steps at once.
 * Links name their target by a number in "share" or by a path in "page", and a target that isn't
 * known, or lacks a key it needs, ends at the page for unknown links.
 */
import { expect, test } from 'vitest'
import { linkAddress, linkKeysOf } from './shareLinks'

// Keys are parted by "&" or by "qr_qr", and both forms must open the same page. An escaped "&"
// belongs to the name and mustn't split it. Where the expected address is built with
// URLSearchParams, this is because it writes commas and blanks in its own way. For "share=3" the
// result depends on the type and on whether a label or a name is given. "constructor" stands for
// names that plain objects inherit, which mustn't pass as a known page. A broken escape such as
// "%ZZ" is kept as text and doesn't throw.
test.each([
  ['?share=4qr_qrid=11qr_qrbindId=22', '/pages/shopMall/cheap/pro_detail?in=22&id=11'],
  ['?share=4&id=11&bindId=22', '/pages/shopMall/cheap/pro_detail?in=22&id=11'],
  ['?share=6qr_qrid=22qr_qrbindId=33', '/pages/shopMall/index?in=22'],
  ['?share=6&bindId=33', '/pages/shopMall/index?in=33'],
  ['?share=7&id=11&bindId=22', '/pages/shopMall/order/orderinfo?id=11&forwarded=1'],
  ['?page=pagest/order/orderDetail&id=11&bindId=22', '/pages/order/orderDetailPurchase?id=11'],
  ['?page=pagest/order/orderDetail&id=11&key=a7', '/pages/share/order?id=11&key=a7'],
  ['?page=pagest/order/orderSearch&bindId=22', '/pages/share/parcels?id=22'],
  ['?share=8&id=11&bindId=22', '/pages/shopMall/order/aftersaleInfo_buy?id=11'],
  ['?share=1&id=11&bindId=22', '/pages/home/detail?in=22&id=11'],
  ['?share=2&bindId=22', '/pages/home/others?in=22&id=22'],
  ['?share=12qr_qrid=22qr_qrbindId=22', '/pages/shopMall/cheap/index?in=22'],
  ['?share=9&id=1&sellId=22', '/pages/shopMall/shopCar/shared?buyerId=1&sellerId=22'],
  ['?page=pages/shopCar/shopCarByShare&userId=1&sellId=22&key=a7', '/pages/shopCar/shared?key=a7'],
  [
    '?share=3&id=1&bindId=22&name=%E8%A3%A4%26%E8%A3%99&type=0&labelIds=5',
    '/pages/shopMall/categroup/catemain?in=22&id=5&name=%E8%A3%A4%26%E8%A3%99',
  ],
  [
    '?share=3&id=1&bindId=22&name=春,T恤%26裤子 50%25%231&type=0&labelIds=',
    `/pages/shopMall/categroup/catemain?in=22&${new URLSearchParams({ name: '春,T恤&裤子 50%#1' })}`,
  ],
  [
    '?share=3&id=22&bindId=1&name=外套,风衣&type=2&labelIds=5,6',
    `/pages/home/classify?in=22&${new URLSearchParams({ id: '22', name: '外套,风衣', type: '2', lid: '5,6' })}`,
  ],
  ['?share=3&id=1&bindId=22&name=&type=0&labelIds=', '/pages/shopMall/categroup/index?in=22'],
  ['?page=pagest/home/other&ids=22&groupid=5', '/pages/shopMall/index?in=22'],
  [
    '?page=pages/share/joinGroup&id=5&name=a%26b&userName=x&userId=7&key=k3',
    '/pages/share/joinGroup?id=5&key=k3',
  ],
  [
    '?page=pages/share/joinGroup&userName=x&userHead=h&userId=7&teamId=5&key=k3',
    '/pages/share/joinGroup?id=5&key=k3',
  ],
  ['?share=11qr_qrid=5qr_qruserId=7qr_qrkey=k3', '/pages/share/joinTeam?id=5&key=k3'],
  // Of a card without a key, the screen says that it has ended.
  ['?page=pages/share/joinTeam&id=5&userId=7', '/pages/share/joinTeam?id=5'],
  [
    '?page=pagesnew/likeShare&shareId=5&name=林夕&type=1',
    `/pages/share/list?${new URLSearchParams({ id: '5', name: '林夕' })}`,
  ],
  ['?share=14&id=22&bindId=22', '/pages/shopMall/wantjoin?in=22&types=2'],
  [
    '?share=15&id=22&inviteUserId=7',
    '/pages/shopMall/tojoin?in=22&inviteShopUserId=22&inviteUserId=7',
  ],
  ['?share=17qr_qrid=22qr_qrpushId=5', '/pages/share/coupon?pushId=5'],
  ['?share=18&id=7&couponId=5', '/pages/share/coupon?couponId=5'],
  ['?share=13&id=5', '/pages/share/unknown'],
  ['?share=4&bindId=5', '/pages/share/unknown'],
  ['?page=constructor&id=5', '/pages/share/unknown'],
  ['', '/pages/shopMall/index'],
  ['?share=6&id=%ZZ', '/pages/shopMall/index?in=%25ZZ'],
])('%s opens %s', (link, address) => {
  // The comparison is of whole strings, so the order of the keys in an address counts too.
  expect(linkAddress(linkKeysOf(link))).toBe(address)
})
