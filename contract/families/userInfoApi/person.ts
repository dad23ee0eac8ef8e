import {
  flag,
  id,
  me,
  needed,
  oneOf,
  optional,
  paging,
  paper,
  phone,
  picture,
  pictures,
  text,
} from '../../fields'
import { answers, get, post, sheet } from '../../operation'
import type { Page } from '../../reply'
import { noticeLists } from '../../rules/notices'
import { needs } from '../../rules/needs'

/** How to reach somebody: what they publish, never the phone they sign in with. */
export interface ContactCard {
  userId: string
  phone: string
  wechat: string
  wechatImage: string
}

/** The personal record of the signed-in user. */
export interface MyInfo {
  userId: string
  head: string
  name: string
  autograph: string
  /** The phone to sign in with. */
  phone: string
  /** The phone that others see. */
  telephone: string
  wechatAccount: string
  wechatImage: string
}

/** The same with what the album's own centre shows. */
export interface MyHome extends MyInfo {
  /** In the wallet and on its way there, in yuan. */
  balance: string
  upcomingAmount: string
  /** Posts in the own album, and visits to it. */
  all: number
  popularity: number
  /** Orders from the own album, all of them and those of today, and what waits for the seller. */
  orderNum: number
  dayOrderNum: number
  toBeCollectedNum: number
  toBeDeliveredNum: number
  hangUpNum: number
  /** Nobody has been asked yet whether the sign-in phone may be shown. */
  firstEnter: boolean
  /** "0" none, "1" in review, "2" opened. */
  onlineCollectionState: string
  /** "1": posts may be sold beyond their stock. */
  stock: string
}

export interface ReceivingAddress {
  id: string
  userId: string
  /** "1" receiving, "2" sending, "3" a customer of the own bills. */
  type: string
  name: string
  phone: string
  /** Codes of province, city and district. */
  province: string
  city: string
  region: string
  /** Street, building, room. */
  address: string
  /** The whole address in one line. */
  allAddress: string
  isDefault: '0' | '1'
  createTime: string
}

interface CompanyContact {
  phone: string
  qrcode: string
  wxAccount: string
}

/** A post or mall product among the favourites. */
export interface CollectedPost {
  /** One id under two names. */
  productId: string
  id: string
  createUserId: string
  head: string
  name: string
  /** When it was published. */
  createTime: string
  content: string
  albumType: 0 | 1
  /** Its pictures, under two names. */
  strings: string[]
  imageList: string[]
  /** The cover, under two names. */
  images: string
  mainImage: string
  video: string
  /** 1: it is gone for ever. */
  productDeleted: 0 | 1
  /** "0": its owner has taken it down, or no longer shows it to the user. */
  state: string
  /** It stands on a mall front, not in an album. */
  isMall: boolean
  /** False: its pictures stay in the space where it was found. */
  mayKeep: boolean
  /** False also where not everybody may see it. */
  mayShare: boolean
}

/** Unread messages by where they wait. */
export interface MessageCounts {
  /** In talks and group chats. */
  chatNum: number
  /** In the talks that began with a message to many. */
  groupMessageNum: number
  systemMessageNum: number
}

/** A way into one kind of notices: 0 orders, 1 the system's, 2 messages to many. */
export interface MessageCentreHead {
  name: string
  /** Of the newest, in milliseconds; 0 when there is none. */
  time: number
  text: string
  num: number
}

/** A notice, of an order or of the system. */
export interface SystemMessage {
  id: string
  /** "12" a partner's application, "13" and "14" the answers to an own one: approved, refused; "15" an agent's. */
  category: string
  isRead: 0 | 1
  title: string
  /** In milliseconds. */
  createTime: number
  /** Of whom it speaks. */
  userId: string
  orderId: string
  buyName: string
  message: string
  image: string
}

/** A store below the company, with what it sells. */
export interface LowerShop {
  id: string
  name: string
  phone: string
  orderNum: number
  upNum: number
}

/** An order that a lower store sends. */
export interface LowerOrder {
  id: string
  name: string
  proName: string
  createTime: string
  payTime: string
  deliveryTime: string
  receivingTime: string
}

/** A page with what there is in all, and whether there is another one. */
interface Counted<Row> {
  list: Row[]
  count: number
  nextPage: boolean
}

const addressType = oneOf('1', '2', '3')
const addressFields = {
  userId: me,
  type: addressType,
  name: needed(50, needs.receiver.name),
  phone: phone(needed(30, needs.receiver.phone)),
  province: needed(6, needs.receiver.region),
  city: needed(6, needs.receiver.region),
  region: needed(6, needs.receiver.region),
  address: needed(200, needs.receiver.address),
  /** Comes with every save and changes nothing: only `updateReceivingDefault` does. */
  isDefault: flag,
}

/** Papers that prove who runs a shop. */
export interface ShopCertificate {
  realName: string
  businessLicense: string
  cardFront: string
  cardBack: string
  bankCar: string
  /** The phone that the bank knows, and the usual one. */
  bankPhone: string
  userPhone: string
  /** "0" none, "1" in review, "2" approved, "3" refused. */
  certificatesState: string
}

export const person = {
  doGetMyInfo: get({ userId: me }, answers<MyHome>()),
  doGetMyCollection: get({ userId: me, ...paging }, answers<{ list: CollectedPost[] }>()),
  /** Unread messages, and what lies in the album's cart. */
  doGetMyNumberOfNotifications: get(
    { userId: me },
    answers<{ messageNum: number; shopCarNum: number }>(),
  ),
  doGetSystemMessageRead2: get({ userId: me }, answers<MessageCounts>()),
  /** `groupNum`: what is unread in group chats. */
  doGetSystemMessageRead: get(
    { userId: me },
    answers<{ list: MessageCentreHead[]; groupNum: number }>(),
  ),
  doGetSystemMessageList: get(
    { userId: me, type: oneOf(...Object.values(noticeLists)), ...paging },
    answers<{ list: SystemMessage[] }>(),
    { writes: true },
  ),
  doGetSystemMessageDetail: get({ messageId: id }, answers<SystemMessage>(), { writes: true }),
  doGetUserContactInformation: get({ userId: id }, answers<ContactCard>(), { moving: ['phone'] }),
  /** Others see the name and the licence once they are approved, and never the identity card. */
  doGetCertificatesDetail: get({ userId: id }, answers<ShopCertificate>()),
  /** Hands them in, the first time or anew. */
  openCertificates: post(
    {
      shopId: me,
      realName: needed(50, needs.papers.realName),
      businessLicense: picture(needs.papers.businessLicense),
      cardFront: paper(needs.papers.cardFront),
      cardBack: paper(needs.papers.cardBack),
      bankCar: paper(needs.papers.bankCar),
      bankPhone: needed(11, needs.papers.bankPhone),
      userPhone: needed(11, needs.papers.userPhone),
    },
    undefined,
    { right: 'manage' },
  ),
  /** The banner pictures of the own shop, all of them. */
  updateUserBackgroundImage: post({ userId: me, backgroundImage: pictures(9) }),
  /** Pictures of the own codes: one leads to the mall front, the other to the album. */
  doGetUserHtmlQRCode: get({ userId: me }, answers<{ wxQrcode: string; qrcodeHtml: string }>()),
  /** How to reach who runs this server. */
  getCompanyInformation: get({}, answers<CompanyContact>(), { open: true }),

  /** Whether posts may be sold beyond their stock. */
  updateSwitchStock: post({ userId: me, isStock: flag }),
  updateUserHead: post({ userId: me, head: picture('请选择图片') }),
  updateUserName: post({ userId: me, name: needed(15, '请输入内容') }),
  updateUserAutograph: post({ userId: me, autograph: needed(50, '请输入内容') }),
  updateUserTelephone: post({ userId: me, telephone: text(11) }),
  updateMyWechat: post({ userId: me, wechatAccount: text(50), wechatImage: picture() }, undefined, {
    edits: 'doGetUserContactInformation',
  }),

  /** `userId` may name a buyer: a shop sees the addresses to which it has sent something. */
  doGetReceivingList: get(
    { userId: id, type: addressType, queryKey: text(50), ...paging },
    answers<Page<ReceivingAddress>>(),
  ),
  exportReceivingList: sheet({ userId: me, type: addressType }),
  doGetReceivingDetail: get({ id, type: text(1) }, answers<{ detail: ReceivingAddress }>()),
  addReceiving: post({ ...addressFields, id: text(40) }, undefined, { once: true }),
  updateReceiving: post({ ...addressFields, id }, undefined, { edits: 'doGetReceivingDetail' }),
  deleteReceiving: post({ id }, undefined, { forgets: 'addReceiving' }),
  updateReceivingDefault: post({ id, type: optional(addressType), isDefault: flag }),

  /** The stores below the caller's company, and the orders of them all. */
  doGetMyLower: get({ userId: me, queryKey: text(50), ...paging }, answers<Counted<LowerShop>>(), {
    right: 'company',
  }),
  doGetMyLowerOrderNum: get({ userId: me }, answers<{ orderNum: number }>(), { right: 'company' }),
  /**
   * What one of them sends. `queryTimeType`: "1" today, "2" this week, "3" this month, "4" this quarter,
   * "5" all.
   */
  doGetUserOrderList: get(
    {
      userId: id,
      queryState: oneOf('1', '2', '3', '5'),
      queryTimeType: oneOf('1', '2', '3', '4', '5'),
      ...paging,
    },
    answers<Counted<LowerOrder>>(),
    { right: 'company' },
  ),
  doGetUserOrderNumByAllState: get(
    { userId: id },
    answers<{
      notPayNum: number
      notDeliveryNum: number
      notReceivingNum: number
      completeNum: number
    }>(),
    { right: 'company' },
  ),
}
