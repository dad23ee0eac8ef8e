import {
  flag,
  id,
  int,
  list,
  mine,
  money,
  needed,
  ofDays,
  optional,
  record,
  sharedEditing,
  text,
  texts,
  time,
} from '../fields'
import { answers, get, post, postJson, sheet } from '../operation'
import { needs } from '../rules/needs'
import type { Page } from '../reply'
import {
  confirming,
  searched,
  searchedCustomers,
  termsAsked,
  type BillDetail,
  type BillOwed,
  type BillPage,
  type BillProduct,
  type BillTerms,
  type CustomerPage,
  type FoundProduct,
  type NewBill,
  type NewRecord,
  type RevenuePage,
  type RevenueRecord,
  type SharedBill,
  type StockColour,
} from './billRecords'

export interface SellerSetting {
  logisticsNameList: string[]
  staffList: string[]
  paymentList: { name: string }[]
  alipayAccount: string
  wxpayAccount: string
}

export interface TransferOrder {
  id: string
  createTime: string
  /** Its first article numbers, by which people know it again; a process of the last version has none. */
  goods?: string
  /** The number of pieces. */
  pushNum: number
  /** The moment of their receipt; "" until then. */
  updateTime: string
  state: '0' | '1'
}

export interface TransferGoods {
  productCode: string
  color: string
  tagPrice: string
  sizeList: { size: string; num: number; price: string; skuId: string }[]
}

export interface TransferDetail extends TransferOrder {
  num: number
  price: string
  goodsList: TransferGoods[]
}

const seller = { sellerId: mine }
const customer = {
  region: needed(50, needs.ownBillCustomer.region),
  name: needed(100, needs.ownBillCustomer.name),
  address: text(200),
  contactName: text(50),
  phone: text(20),
}
/** Sums, names and codes of the goods are the server's to know. */
const bill = {
  order: record({
    id,
    createTime: time,
    buyId: text(40),
    buyName: needed(100, needs.ownBill.name),
    address: optional(text(200)),
    staffName: needed(50, needs.ownBill.staffName),
    remark: text(500),
    freightMethod: text(20),
    freight: optional(money),
    /** Absent, a sum that the shop's rules don't say is a typed one. */
    freightTyped: optional(flag),
    logisticsName: text(60),
    logisticsNumber: text(60),
    isDeliverGoods: flag,
    ...sharedEditing,
  }),
  goods: list(
    record({ skuId: id, num: int(1, 100_000), price: money, typed: optional(flag) }),
    5000,
  ),
}

/** A seller's own book of bills. */
export const openOrderApi = {
  getCustomerList: get({ ...seller, ...searchedCustomers }, answers<CustomerPage>()),
  addCustomer: post({ ...seller, ...customer }, undefined, { once: true }),
  updateCustomer: post({ ...seller, id, ...customer, ...sharedEditing }),
  exportCustomerList: sheet({ ...seller, ...searched }),

  /** The courier and salesperson names that the workbench offers, and where money arrives. */
  doGetSellerSetting: get(seller, answers<SellerSetting>()),
  updateSellerSetting: post(
    {
      ...seller,
      alipayAccount: text(100),
      wxpayAccount: text(100),
      logisticsNameList: texts(200),
      staffList: texts(200),
    },
    undefined,
    { edits: 'doGetSellerSetting' },
  ),
  doGetFreightMethod: get({}, answers<{ freightMethodList: { id: string; name: string }[] }>()),

  doGetProductByCode: get(
    { ...seller, queryKey: text(60) },
    answers<{ productList: FoundProduct[] }>(),
  ),
  doGetProductByBarCode: get(
    { ...seller, queryKey: text(60) },
    answers<{ product?: FoundProduct }>(),
  ),
  doGetProductDetail: get(
    { ...seller, productId: id },
    answers<{ product: BillProduct; colorList: StockColour[] }>(),
  ),
  doGetBillTerms: postJson(termsAsked, answers<BillTerms>(), { reads: true }),
  /** For these goods by the shop's rules, whatever stands in a bill. */
  doGetGoodsFreight: postJson(
    {
      ...seller,
      buyId: text(40),
      address: optional(text(200)),
      list: list(record({ skuId: id, num: int(1, 100_000) }), 5000),
    },
    answers<{ freight: string }>(),
    { reads: true },
  ),

  getNewOrder: post(seller, answers<NewBill>(), { once: true }),
  submitNewOrder: postJson(bill, undefined, { once: true }),
  updateOrder: postJson(bill),
  doGetOrderList: get({ ...seller, buyId: text(40), ...ofDays, ...searched }, answers<BillPage>()),
  exportOrderList: sheet({ ...seller, buyId: text(40), ...ofDays, ...searched }),
  doGetOrderDetail: get({ orderId: id }, answers<BillDetail>()),
  /** A bill of either book, for whoever was sent its link. */
  doGetSharedOrder: get({ xsId: id, key: text(40) }, answers<SharedBill>(), {
    open: true,
    hourly: 100,
  }),
  /** The customer of the bill with this number; all "" where there is none. */
  doGetOrderDetailByOrderCode: get({ ...seller, orderCode: text(40) }, answers<BillOwed>()),
  updateOrderDeliverGoodsState: post({ id, state: flag }),

  /** For a customer, or for a name that was only typed on a bill. */
  doGetRevenueRecordsNumber: post(
    { ...seller, buyId: text(40), buyName: optional(text(100)) },
    answers<NewRecord>(),
    { once: true },
  ),
  updateRevenueRecords: post({
    ...seller,
    id,
    orderCode: needed(40, needs.ownRevenue.orderCode),
    buyId: text(40),
    ourAccount: needed(100, needs.ownRevenue.ourAccount),
    statementDate: time,
    amountCollected: money,
    moneyRemark: needed(500, needs.ownRevenue.moneyRemark),
    ...confirming,
    ...sharedEditing,
  }),
  doGetRevenueRecords: get(
    { ...seller, state: text(2), ...ofDays, ...searched },
    answers<RevenuePage>(),
  ),
  exportRevenueRecords: sheet({ ...seller, ...ofDays, ...searched }),
  doGetRevenueRecordsDetailById: get({ id }, answers<RevenueRecord>()),
  deleteRevenueRecordsDetailById: post({ id }, undefined, { forgets: 'doGetRevenueRecordsNumber' }),

  doGetTransferOrderList: get(
    { ...seller, ...ofDays, ...searched },
    answers<Page<TransferOrder> & { newNum: number }>(),
  ),
  /** The page where a computer sends them. */
  doGetTransferOrderUrl: post(seller, answers<{ url: string }>()),
  /** Received goods are in stock from then on. */
  pullTransferOrder: post({ ...seller, id }),
  deleteTransferOrder: post({ id }),
  doGetTransferOrderDetail: get({ id }, answers<TransferDetail>()),
  exportTransferOrder: sheet({ ...seller, ...ofDays }),
}
