import { flag, me, needed, oneOf, optional, picture, text } from '../../fields'
import { answers, get, post } from '../../operation'

/** Of one role in orders; texts of whole numbers. */
export interface OrderCounters {
  all: string
  payNum: string
  deliverNum: string
  receivingNum: string
  saleAfterNum: string
}

/** The signed-in account as the owner centre shows it. */
export interface MallUserInfo {
  head: string
  name: string
  /** The phone to sign in with. */
  phone: string
  /** The phone that others see. */
  telephone: string
  wechat: string
  wechatImage: string
  /** Sales income in all, this month, today. */
  incomeAll: string
  incomeMon: string
  incomeDay: string
  /** Order notices that weren't read yet. */
  sysNum: string
  purchaseOrder: OrderCounters
  salesOrder?: OrderCounters
  distributionOrder?: OrderCounters
  /** Money on its way to the wallet. */
  upcomingAmount: string
  accountBalance: string
  /** "0" none yet, "1" self-operated seller, "2" partner. */
  meShopType: string
  isExpert: boolean
  /** The goods-control system is open to this shop. */
  mapOpen: boolean
  likeNum: string
  distributionApplicationNum: string
  /** Customers that a staff account has invited. */
  subordinateUserNum: string
  /** Of the shop's documents: "2" is approved. */
  certificatesState: string
}

type Flag = '0' | '1'

/** The parts of a shop's front that visitors see. */
export interface ShopLayoutSettings {
  openDiscount: Flag
  openDistributionEntrance: Flag
  openCoupon: Flag
  openNewPeople: Flag
  openBlindBox: Flag
}

/** Of /api/shoppingMall/…: the owner centre: figures, account, security. */
export const owner = {
  /** With the own shop in view. */
  doGetUserInfo: get({ userId: me }, answers<MallUserInfo>()),
  /** With another shop in view: only what the account is as a buyer. */
  doGetUserInfoByBuy: get({ userId: me }, answers<MallUserInfo>()),
  updateName: post({ userId: me, name: needed(15, '请输入商城名称') }),
  updateHead: post({ userId: me, head: picture('请选择图片') }),

  layoutSettings: get({ userId: me }, answers<ShopLayoutSettings>()),
  updateLayoutSettings: post(
    {
      userId: me,
      openDiscount: flag,
      openDistributionEntrance: flag,
      openCoupon: flag,
      openNewPeople: flag,
      openBlindBox: flag,
    },
    undefined,
    { right: 'manage', edits: 'layoutSettings' },
  ),
  /**
   * Sells own products ("1") or those of others ("2"). `state` 1: orders are still open, nothing was done.
   * What is to be paid back is asked first, and `agreed` is the question that got a yes.
   */
  shopTypeSwitch: post(
    { userId: me, shopType: oneOf('1', '2'), agreed: optional(text(500)) },
    answers<{ state: 0 | 1 }>(),
    { right: 'switchType' },
  ),

  /** Setting the pay password: a code to the account's own phone, its check, the password. */
  forgetPasswordCheckCode: post({ userId: me, phone: text(11), code: needed(6, '请输入验证码') }),
  forgetPasswordSetPassword: post({ userId: me, phone: text(11), password: text(20) }),
}
