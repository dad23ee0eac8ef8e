import { id, ids, int, me, money, oneOf, optional, paging, text, time, unspaced } from '../fields'
import { answers, get, post } from '../operation'
import type { TrackingResult } from './mallOrderApi'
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
  /** Its sizes in one text. */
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
  orderStatus: string
  /** "0" settled between the parties, "1" Alipay, "2" WeChat, "3" mini program, "4" wallet; "" not paid yet. */
  paymentMethod: string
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
}

/** What is shown of an order that was just made. */
export interface AlbumOrderMade {
  /** 1 ordered by its buyer, 2 written as a bill by its seller. */
  type: 1 | 2
  orderId: string
  /** The other side; "未登录" for a customer without an account. */
  userName: string
  userHead: string
  mainImage: string
  /** Whose contact card helps to settle the payment. */
  sellerId: string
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

const page = { userId: me, queryStatus: optional(int(0, 6)), ...paging }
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
  closeMyOrder: post(ofOrder),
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
  }),
  updateLogistics: post({ ...ofOrder, ...label }),
  /** Without a code the courier stays that was named before. */
  deliverGoodsOrder: post({ ...ofOrder, ...label }),
  confirmReceipt: post(ofOrder),
  /** Off the seller's list: `type` 1 these orders, 2 all of some days that are out of the house. */
  deletedOrder: post({
    userId: me,
    type: oneOf('1', '2'),
    orderIds: ids(),
    delType: optional(oneOf('2')),
    startTime: optional(time),
    endTime: optional(time),
  }),
  /** What the goods of an earlier order would cost its buyer today. */
  anotherOrderByBuy: post({ orderId: id, ...albumReceiver }, answers<AlbumOrderPreview>(), {
    reads: true,
  }),

  doGetLogisticsList: get({ orderId: id }, answers<TrackingResult>()),
  doGetOrderDetailByDelivery: get({ orderId: id }, answers<AlbumDelivery>()),
  updateOrderDetail: post({
    ...ofOrder,
    receivingId: text(40),
    shipperName: text(50),
    shipperPhone: text(30),
    receivingName: text(50),
    receivingPhone: text(30),
    /** The whole address; `address` is the street alone. */
    receivingAddress: text(300),
    address: text(200),
    provinceId: text(6),
    cityId: text(6),
    regionId: text(6),
    freight: optional(money),
  }),
}
