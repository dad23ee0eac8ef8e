import {
  flag,
  id,
  int,
  list,
  mine,
  money,
  needed,
  ofDays,
  oneOf,
  optional,
  record,
  sharedEditing,
  text,
  time,
} from '../fields'
import { answers, get, post, postJson, sheet, type OperationOptions } from '../operation'
import { needs } from '../rules/needs'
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
  type StockColour,
} from './billRecords'

interface Warehouse {
  ckId: string
  warehouseName: string
}

const shared = { right: 'companyBusiness' } satisfies OperationOptions
const customerNeeds = needs.companyBillCustomer
const customer = {
  accountType: needed(50, customerNeeds.accountType),
  region: needed(50, customerNeeds.region),
  simplify: needed(50, customerNeeds.simplify),
  name: needed(100, customerNeeds.name),
  address: needed(200, customerNeeds.address),
  contactName: needed(50, customerNeeds.contactName),
  phone: needed(20, customerNeeds.phone),
  priceType: text(50),
  priceKey: oneOf('1', '2', '3', '4'),
}
const bill = {
  order: record({
    xsId: id,
    createTime: time,
    khId: text(40),
    name: needed(100, needs.companyBill.name),
    address: optional(text(200)),
    staffName: needed(50, needs.companyBill.staffName),
    staffCode: text(40),
    ckId: needed(40, needs.companyBill.ckId),
    remark: text(500),
    freightMethod: needed(20, needs.companyBill.freightMethod),
    freight: optional(money),
    /** Absent, a sum that the company's rules don't say is a typed one. */
    freightTyped: optional(flag),
    /** Needed unless the goods are picked up. */
    logisticsName: text(60),
    isDeliverGoods: flag,
    /** The writer of the payment that came with it. */
    createUserName: text(50),
    ...sharedEditing,
  }),
  goods: list(
    record({ spbmId: id, num: int(1, 100_000), price: money, typed: optional(flag) }),
    5000,
  ),
  revenueRecord: record({
    expenseItem: text(50),
    ourAccount: text(150),
    paymentMethod: text(50),
    amountCollected: optional(money),
    moneyRemark: text(500),
  }),
}
const listed = { ckId: text(40), khId: text(40), ...ofDays, ...searched }
const records = { state: text(2), ...ofDays, ...searched }

/** The book that a company shares with its staff. */
export const dravikApi = {
  getCustomerList: get(searchedCustomers, answers<CustomerPage>(), shared),
  addCustomer: post(customer, undefined, { ...shared, once: true }),
  updateCustomer: post({ khId: id, ...customer, ...sharedEditing }, undefined, shared),
  exportCustomerList: sheet(searched, shared),
  doGetCustomerAndRegion: get(
    {},
    answers<{
      typeList: { typeName: string; type: string }[]
      regionList: { typeName: string }[]
    }>(),
    shared,
  ),
  addRegion: get({ region: needed(50, '请输入区域') }, undefined, { ...shared, writes: true }),
  doGetPriceList: get({}, answers<{ priceList: { name: string; key: string }[] }>(), shared),

  /** Each warehouse by itself. */
  getWarehouseList: get({}, answers<{ warehouseList: Warehouse[] }>(), shared),
  getStaffList: get({}, answers<{ staffList: { name: string; code: string }[] }>(), shared),
  getSysUserList: get({}, answers<{ sysUserList: string[] }>(), shared),
  doGetLogisticsList: get({}, answers<{ logisticsList: { name: string }[] }>(), shared),
  doGetFreightMethod: get(
    {},
    answers<{ freightMethodList: { id: string; name: string }[] }>(),
    shared,
  ),
  doGetPaymentMethod: get(
    {},
    answers<{
      ourAccount: { bank: string; bankAccount: string }[]
      paymentMethod: string[]
      expenseItem: string[]
    }>(),
    shared,
  ),

  doGetProductByCode: get(
    { queryKey: text(60) },
    answers<{ productList: FoundProduct[] }>(),
    shared,
  ),
  doGetProductByBarCode: get(
    { sellerId: mine, queryKey: text(60) },
    answers<{ product?: FoundProduct }>(),
    shared,
  ),
  /** The first warehouse is all of them together. */
  doGetProductDetail: get(
    { spxxId: id },
    answers<{
      product: BillProduct
      warehouseList: { warehouseName: string; colorList: StockColour[] }[]
    }>(),
    shared,
  ),
  doGetBillTerms: postJson(termsAsked, answers<BillTerms>(), { ...shared, reads: true }),
  /** For these goods by the company's rules, whatever stands in a bill. */
  doGetGoodsFreight: postJson(
    {
      khId: text(40),
      address: optional(text(200)),
      list: list(record({ spbmId: id, num: int(1, 100_000) }), 5000),
    },
    answers<{ freight: string }>(),
    { ...shared, reads: true },
  ),

  getNewOrder: post({}, answers<NewBill>(), { ...shared, once: true }),
  submitNewOrder: postJson(bill, undefined, { ...shared, once: true }),
  updateOrder: postJson(bill, undefined, shared),
  doGetOrderList: get(listed, answers<BillPage>(), shared),
  exportOrderList: sheet(listed, shared),
  doGetOrderDetail: get({ xsId: id }, answers<BillDetail>(), shared),
  doGetOrderDetailByOrderCode: get({ orderCode: text(40) }, answers<BillOwed>(), shared),
  updateOrderDeliverGoodsState: post({ xsId: id, state: flag }, undefined, shared),

  doGetRevenueRecordsNumber: post(
    { khId: text(40), name: optional(text(100)) },
    answers<NewRecord>(),
    { ...shared, once: true },
  ),
  updateRevenueRecords: post(
    {
      ssId: id,
      orderCode: needed(40, needs.companyRevenue.orderCode),
      khId: text(40),
      ourAccount: needed(100, needs.companyRevenue.ourAccount),
      statementDate: time,
      expenseItem: needed(50, needs.companyRevenue.expenseItem),
      paymentMethod: needed(50, needs.companyRevenue.paymentMethod),
      amountCollected: money,
      moneyRemark: needed(500, needs.companyRevenue.moneyRemark),
      createUserName: needed(50, needs.companyRevenue.createUserName),
      ...confirming,
      ...sharedEditing,
    },
    undefined,
    shared,
  ),
  /** `state` "0" not looked at yet, "1" not settled, "2" settled in part. */
  doGetRevenueRecords: get(records, answers<RevenuePage>(), shared),
  exportRevenueRecords: sheet(records, shared),
  doGetRevenueRecordsDetailById: get({ ssId: id }, answers<RevenueRecord>(), shared),
}
