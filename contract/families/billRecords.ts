import type { Page } from '../reply'
import { flag, id, list, optional, paging, text } from '../fields'
import type { Agreed, FreightTerms, LevelPrices, RuleThere, Typed } from '../rules/billSums'

/**
 * The records of both families that keep a book of bills, `openOrderApi` for a seller alone and
 * `dravikApi` for a company and its staff. `contract/rules/dravikNames.ts` says what the second one calls them.
 */

/** Which saving of a record was read; its editor sends it back. */
interface Versioned {
  version: string
}

/** Whose bill it is, and what they owe; all "" where there is none with that number. */
export type BillOwed = Pick<SalesBill, 'buyId' | 'buyName' | 'owed'>

export interface BillCustomer extends Versioned {
  id: string
  khId: string
  lwdwId: string
  accountType: string
  region: string
  name: string
  simplify: string
  /** The name and the key, "1" to "4", of the prices at which they buy. */
  priceType: string
  priceKey: string
  address: string
  contactName: string
  phone: string
  createUserName: string
  createTime: string
  /** For the province where they are; null where the shop has none. */
  rule: FreightTerms | null
}

/** A number that nobody else gets, and the id of what is to be saved under it. */
export interface NewBill {
  orderCode: string
  /** For a link to it. */
  shareKey: string
  id: string
}

export interface SalesBill extends NewBill, Versioned {
  createTime: string
  /** "" for a name that was only typed. */
  buyId: string
  buyName: string
  region: string
  staffName: string
  staffCode: string
  remark: string
  /** Of somebody whose name was only typed. */
  address: string
  /** "50" is all places together. */
  ckId: string
  warehouseName: string
  /** The name of a method is its id too. */
  freightMethod: string
  logisticsName: string
  logisticsNumber: string
  isDeliverGoods: '0' | '1'
  num: number
  /** Without the freight; `orderPrice` is with it. */
  goodsPrice: string
  freight: string
  orderPrice: string
  /** What is left of it to be paid; below 0 where more was paid. */
  owed: string
  lock: '0' | '1'
  orderPrint: '0' | '1'
  priceKey: string
}

interface BilledSize {
  size: string
  sizeName: string
  num: number
  price: string
  skuId: string
  /** Of a piece in kilograms, and the pieces of a pack. */
  weight: string
  pieces: number
}

/** One colour of a product on a bill. */
export interface BilledGoods extends LevelPrices {
  productId: string
  productCode: string
  brand: string
  type: string
  mainImage: string
  color: string
  tagPrice: string
  retailPrice: string
  typedPrice: Typed
  sizeList: BilledSize[]
}

export interface BillDetail {
  order: SalesBill
  customer: Pick<BillCustomer, 'name' | 'phone' | 'address' | 'priceKey' | 'priceType'>
  goodsList: BilledGoods[]
  /** The last payment that names the bill. */
  revenueRecord?: RevenueRecord
  typedFreight: Typed
  agreed: Agreed
}

/** A bill as the paper that goes along with the goods. */
export interface BillNote {
  order: Pick<
    SalesBill,
    | ('orderCode' | 'createTime' | 'logisticsName' | 'freightMethod')
    | ('freight' | 'goodsPrice' | 'orderPrice' | 'num' | 'remark')
  >
  customer: Pick<BillCustomer, 'name' | 'phone' | 'address'>
  goodsList: (Pick<BilledGoods, 'productId' | 'productCode' | 'color'> & {
    sizeList: Pick<BilledSize, 'skuId' | 'size' | 'num' | 'price'>[]
  })[]
  revenueRecord?: Pick<RevenueRecord, 'paymentMethod' | 'statementDate' | 'amountCollected'>
}

/** The note for people who were sent its link: they learn whose it is, and what is still to be paid. */
export interface SharedBill extends BillNote {
  shopName: string
  shopHead: string
  owed: string
}

export interface FoundProduct {
  id: string
  productId: string
  productCode: string
}

export interface BillProduct extends FoundProduct, LevelPrices {
  productName: string
  brand: string
  type: string
  mainImage: string
  tagPrice: string
  retailPrice: string
  marketPrice: string
  /** At which it is offered to a customer without a level. */
  price: string
}

export interface StockColour {
  colorName: string
  sizeList: {
    sizeName: string
    stock: number
    skuId: string
    weight: string
    pieces: number
  }[]
}

/** What a bill is reckoned with today. */
export interface BillTerms {
  customer: Pick<BillCustomer, 'priceKey' | 'priceType'> & RuleThere
  /** Those that the shop still has. */
  goods: (LevelPrices & { skuId: string; weight: string; pieces: number })[]
}

export interface NewRecord {
  id: string
  recordCode: string
}

export interface RevenueRecord extends NewRecord, Versioned {
  orderCode: string
  buyId: string
  buyName: string
  statementDate: string
  expenseItem: string
  paymentMethod: string
  amountCollected: string
  moneyRemark: string
  ourAccount: string
  otherAccount: string
  createUserName: string
  createTime: string
  examineSign: '0' | '1'
  examineUserName: string
  examineTime: string
  writeOffAmount: string
  writeOffSign: '0' | '1'
  writeOffUserName: string
  writeOffTime: string
}

/** Payments with what they come to in all, and how much of it came today. */
export interface RevenuePage extends Page<RevenueRecord> {
  amount: string
  today: string
}
export interface CustomerPage {
  customerList: BillCustomer[]
  customerTotal: number
}
export interface BillPage {
  orderList: SalesBill[]
  orderTotal: number
}

export const searched = { queryKey: text(60), ...paging }
/** All customers that match, or one of them. */
export const searchedCustomers = { ...searched, id: optional(id) }
/** Of a customer, or of whoever is at an address. */
export const termsAsked = { buyId: text(40), address: text(200), list: list(id, 5000) }
/** Of a payment that may be one too many: false asks back, and nobody who says nothing is asked. */
export const confirming = { confirmed: optional(flag) }
