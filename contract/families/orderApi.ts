import type { AlbumOrderStatus } from '../rules/albumOrder'
import {
  flag,
  id,
  ids,
  int,
  list,
  me,
  mobile,
  money,
  needed,
  ofDays,
  oneOf,
  optional,
  paging,
  scrolling,
  phone,
  record,
  text,
  time,
  unspaced,
} from '../fields'
import { answers, get, post, postJson, sheet } from '../operation'
import { albumPayments, albumStates, clearings, deliveryMethods } from '../rules/albumOrder'
import type { RuleThere } from '../rules/billSums'
import type { PaymentStart, TrackingResult } from './mallOrderApi'
import type { AlbumOrderPreview } from './shopCarApi'

export interface CourierCompany {
  name: string
  logisticsCode: string
}

/** Ordered of one size: `num` single pieces, or packs of `sizeTotal`. */
export interface AlbumOrderSize {
  color: string
  size: string
  sizeType: string
  /** Of one piece. */
  onePrice: string
  sizeTotal: number
  num: number
}

/** One colour of a post in an order. */
export interface AlbumOrderGoods {
  productId: string
  mainImage: string
  productName: string
  productCode: string
  color: string
  /** All sizes in one text. */
  sizes: string
  /** One count under two names. */
  num: number
  total: number
  amountAfterDiscount: string
  goodsAmount: string
  list: AlbumOrderSize[]
}

/** An order of posts of one album, as both sides see it. Amounts are yuan. */
export interface AlbumOrder {
  orderId: string
  orderStatus: AlbumOrderStatus
  /** The buyer ordered it: no bill of the seller's. Of older orders nobody knows. */
  byBuyer: boolean
  /** "0" settled between the parties, "1" Alipay, "2" WeChat, "3" mini program, "4" wallet; "" not paid yet. */
  paymentMethod: string
  /** Nobody paid real money: the server only plays the providers. */
  isPlayed: boolean
  /** "-1" for a customer without an account. */
  buyId: string
  buyName: string
  buyHead: string
  sellerId: string
  sellerName: string
  sellerHead: string
  shipperName: string
  shipperPhone: string
  receivingName: string
  receivingPhone: string
  receivingAddress: string
  list: AlbumOrderGoods[]
  total: number
  goodsTotalAmount: string
  /** One amount under two names; "0" for none. */
  discount: string
  discountAmount: string
  freight: string
  orderTotalAmount: string
  remark: string
  logisticsCompany: string
  logisticsCode: string
  logisticsNumber: string
  createTime: string
  payTime: string
  deliveryTime: string
  /** The goods left before they were paid, and their courier didn't bring them; told of a single order. */
  cameBack?: boolean
  /** Opens it to a customer without an account; "" once somebody's account has it. */
  shareKey: string
}

/** A parcel as whoever waits for it finds it. */
export interface AwaitedParcel {
  logisticsCompany: string
  logisticsNumber: string
  state: string
}

/** The facts of an order that was just made. */
export interface AlbumOrderMade {
  /** 1 ordered by its buyer, 2 written as a bill by its seller. */
  type: 1 | 2
  orderId: string
  /** The other side; "未登录" for a customer without an account. */
  userName: string
  userHead: string
  mainImage: string
  /** The person whose contact card helps to settle the payment. */
  sellerId: string
  /** As the order has it. */
  shareKey: string
}

/** One size in the bill that a seller is writing. */
export interface BillSkuLine extends Omit<AlbumOrderSize, 'onePrice'> {
  sellerId: string
  productId: string
  /** Of one piece. */
  price: string
}

export interface PendingBillProduct {
  productId: string
  mainImage: string
  productName: string
  productCode: string
  price: string
  num: number
  /** Of one piece, in kilograms. */
  weight: string
  list: BillSkuLine[]
}

/** A post of the seller's own that can be billed. */
export interface BillableProduct {
  productId: string
  mainImage: string
  productName: string
  productCode: string
  /** "" while it has none. */
  price: string
  /** Its place in the list: a page begins behind the last one. */
  place: string
}
export interface BilledProduct extends Omit<BillableProduct, 'place'> {
  num: number
  goodsTotalPrice: string
}

/** To whom an earlier order went, for another one. */
export interface BilledBuyer {
  buyId: string
  buyName: string
  receivingId: string
  receivingName: string
  receivingPhone: string
  receivingAddress: string
}

/** The earnings of an album's seller, and the orders that wait. Amounts are yuan. */
export interface AlbumSalesHome {
  name: string
  mon: string
  week: string
  day: string
  dayOrderNum: number
  toBeCollectedNum: number
  toBeDeliveredNum: number
  hangUpNum: number
  /** 1: posts may be sold beyond their stock. */
  stock: 0 | 1
}

export interface AlbumDelivery {
  shipperName: string
  shipperPhone: string
  receivingId: string
  receivingName: string
  receivingPhone: string
  /** The names of the region, its codes, and what stands behind them. */
  address: string
  province: string
  city: string
  region: string
  receivingAddress: string
  freight: string
}

const page = { userId: me, queryStatus: optional(int(0, 6)), queryKey: text(60), ...scrolling }
const ofOrder = { userId: me, orderId: id }
/** While no address was picked, the one that the buyer usually has. */
export const albumReceiver = { receivingId: optional(id) }
/** A size of a colour; a single piece and a pack may bear the same name. */
export const albumSize = {
  productId: id,
  color: text(50),
  size: text(50),
  sizeType: optional(oneOf('1', '2')),
}
/** Of a link. */
const key = text(40)
/** Goods that left before they were paid are here again, and can be sold. */
const goodsBack = flag
const label = {
  logisticsCompany: text(60),
  logisticsCode: text(40),
  logisticsNumber: unspaced(60),
}

export const orderApi = {
  doGetLogisticsCompany: get({}, answers<{ list: CourierCompany[] }>(), { open: true }),

  doGetMySalesOrderList: get(page, answers<{ list: AlbumOrder[] }>()),
  doGetMyPurchaseOrderList: get(page, answers<{ list: AlbumOrder[] }>()),
  doGetOrderDetail: get(ofOrder, answers<AlbumOrder>()),
  /** `seen`: the state under which the button stood. */
  closeMyOrder: post({
    ...ofOrder,
    goodsBack,
    seen: optional(oneOf(...Object.values(albumStates))),
  }),
  /**
   * An order that somebody was sent, by the key of its link; they need no account. It is among the
   * purchases of whoever is signed in with its phone from then on.
   */
  doGetSharedOrder: get({ orderId: id, key }, answers<AlbumOrder>(), { open: true, writes: true }),
  /** Pays it. Only then it belongs to an account, if whoever pays has one. */
  paySharedOrder: post(
    {
      userId: me,
      orderId: id,
      key,
      paymentMethod: oneOf(albumPayments.alipay, albumPayments.wechat),
      orderTotalAmount: money,
    },
    answers<PaymentStart>(),
    { open: true },
  ),
  /** The parcels that a shop has sent to a phone, for whoever got the code there. */
  findParcels: post(
    { sellerId: id, phone: mobile, code: needed(6, '请输入验证码') },
    answers<{ list: AwaitedParcel[] }>(),
    { open: true, hourly: 60 },
  ),
  /** The seller has the money, outside the app. */
  confirmCollectionOrder: post(ofOrder),
  /** `state` 1: the seller's balance is short, and nothing was changed. */
  orderRefund: post(ofOrder, answers<{ state: 0 | 1 }>()),
  /** Sets an unpaid order aside. */
  pendingOrders: post(ofOrder),
  recoveryOrders: post(ofOrder),
  /** An empty amount stays as it is. */
  updateOrderAmountV2: post(
    { ...ofOrder, freight: optional(money), goodsPrice: optional(money) },
    answers<{ orderId: string }>(),
  ),
  /** `orderTotalAmount` is what is left of the goods' price after the discount. */
  updateOrderAmount: post({
    ...ofOrder,
    type: oneOf('1'),
    discountAmount: text(20),
    orderTotalAmount: money,
  }),
  /** 0 takes the size off the order. */
  updateOrderDetailSku: post({
    ...ofOrder,
    ...albumSize,
    num: int(0, 100_000),
    goodsBack,
  }),
  updateLogistics: post({ ...ofOrder, ...label }),
  /** Without a code the courier stays that was named before. */
  deliverGoodsOrder: post({ ...ofOrder, ...label }),
  confirmReceipt: post(ofOrder),
  /** Takes orders off the seller's list. */
  deletedOrder: post({
    userId: me,
    type: oneOf(...Object.values(clearings)),
    orderIds: ids(),
    ...ofDays,
  }),
  /** Today's price of the goods of an earlier order. */
  anotherOrderByBuy: post({ orderId: id, ...albumReceiver }, answers<AlbumOrderPreview>(), {
    reads: true,
  }),
  /** What can't be bought any more of an earlier order, by name; the rest lies in the album's cart then. */
  putOrderInCart: post({ orderId: id }, answers<{ lacking: string[] }>()),

  doGetLogisticsList: get({ orderId: id }, answers<TrackingResult>()),
  doGetOrderDetailByDelivery: get({ orderId: id }, answers<AlbumDelivery>()),
  updateOrderDetail: post(
    {
      ...ofOrder,
      receivingId: text(40),
      shipperName: text(50),
      shipperPhone: text(30),
      receivingName: text(50),
      receivingPhone: phone(text(30)),
      /** The whole address; `address` is the street alone. */
      receivingAddress: text(300),
      address: text(200),
      provinceId: text(6),
      cityId: text(6),
      regionId: text(6),
      freight: optional(money),
    },
    undefined,
    { edits: 'doGetOrderDetailByDelivery' },
  ),

  /** The buyer says where a bill goes that was written without an address. */
  chooseReceiver: post({ ...ofOrder, receivingId: id }),

  jumpCreateOrderHome: get({ userId: me }, answers<AlbumSalesHome>()),
  /** `type` 1 what was sold, 2 what was bought; `orderStatus` the place among `exportedTabs`. */
  exportOrder: sheet({
    userId: me,
    type: oneOf('1', '2'),
    orderStatus: int(0, 4),
    startTime: time,
    endTime: time,
  }),

  /** The own posts: `list1` those of the pending bill, `list2` a page of the others. */
  doGetMyProductAndOrderProduct: get(
    { userId: me, queryKey: text(60), albumType: text(1), after: text(40), ...paging },
    answers<{ list1: BilledProduct[]; list2: BillableProduct[] }>(),
  ),
  /** Counts take the place of those that stood there; 0 takes a size off. */
  addOrderProductSku: postJson({
    list: list(record({ ...albumSize, num: int(0, 100_000), price: money }), 500),
  }),
  addOrderProductSkuDelete: post({ sellerId: me, productId: id }),
  /** 0 takes the size off the bill. */
  addOrderProductSkuUpdate: post({ sellerId: me, ...albumSize, num: int(0, 100_000) }),
  doGetCreateOrderProductSkuList: get({ userId: me }, answers<{ list: PendingBillProduct[] }>()),
  doGetCreateOrderFreightRule: get({ address: text(300) }, answers<RuleThere>()),
  /** The freight of the pending bill to the address of an earlier order. */
  doGetCreateOrderProductFreight: get(
    { userId: me, receivingId: id },
    answers<{ freight: string }>(),
  ),
  /** The goods of an earlier order into the pending bill. */
  anotherOrderBySeller: post({ orderId: id }, answers<BilledBuyer>()),
  /** The pending bill becomes an order. */
  sellerCreateOrder: postJson(
    {
      userId: me,
      /** "-1": a customer without an account. */
      buyId: id,
      deliveryMethod: oneOf(...Object.values(deliveryMethods)),
      receivingId: text(40),
      receivingName: text(50),
      receivingPhone: phone(text(30)),
      receivingAddress: text(300),
      freight: optional(money),
      /** It stays when the seller changes the pieces later, as one does that was typed. */
      freightFixed: optional(flag),
      remark: text(2000),
      shipperName: text(50),
      shipperPhone: text(30),
      isPay: flag,
      isDeliver: flag,
      ...label,
      orderTotalAmount: optional(money),
    },
    answers<AlbumOrderMade>(),
    { once: true },
  ),
}
