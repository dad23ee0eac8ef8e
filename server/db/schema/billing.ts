import { sql } from 'drizzle-orm'
import {
  boolean,
  check,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
} from 'drizzle-orm/pg-core'
import type { BuyingTerms } from '@contract/rules/billSums'
import { cents, idColumn, moment } from './columns'

/** Names the last editing that was saved; see `refuseOvertaken`. */
const version = () => text().notNull().default('')

/**
 * The settings with which a shop writes bills: one book a shop, and a company's staff write in the
 * company's.
 */
export const billBook = pgTable(
  'bill_book',
  {
    shopId: idColumn().primaryKey(),
    /** How many numbers of each kind were given out on `day`. */
    day: text().notNull().default(''),
    bills: integer().notNull().default(0),
    records: integer().notNull().default(0),
    couriers: jsonb().$type<string[]>().notNull().default([]),
    staff: jsonb().$type<string[]>().notNull().default([]),
    alipayAccount: text().notNull().default(''),
    wxpayAccount: text().notNull().default(''),
    /** A company's own names of regions, beside the provinces. */
    regions: jsonb().$type<string[]>().notNull().default([]),
    /** Opens the page where a computer sends transfer orders; "" until somebody asked for it. */
    uploadKey: text().notNull().default(''),
  },
  (t) => [
    uniqueIndex('bill_book_upload')
      .on(t.uploadKey)
      .where(sql`${t.uploadKey} <> ''`),
  ],
)

/** A place where a company keeps some of its goods. */
export const warehouse = pgTable(
  'warehouse',
  { id: idColumn().primaryKey(), companyId: idColumn().notNull(), name: text().notNull() },
  (t) => [uniqueIndex('warehouse_name').on(t.companyId, t.name)],
)

/** How much of a size's stock lies there. What is in none of them lies in the company's own rooms. */
export const warehouseStock = pgTable(
  'warehouse_stock',
  {
    warehouseId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    stock: integer().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.warehouseId, t.skuId] }),
    index('warehouse_stock_sku').on(t.skuId),
  ],
)

/** Pieces that left a place for an order or a bill, and return there; "" for the own rooms. */
export const warehouseTaken = pgTable(
  'warehouse_taken',
  {
    orderId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    warehouseId: text().notNull(),
    pieces: integer().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.orderId, t.skuId, t.warehouseId] }),
    index('warehouse_taken_sku').on(t.skuId),
  ],
)

/** Somebody for whom a shop writes bills; they need no account. */
export const billCustomer = pgTable(
  'bill_customer',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    name: text().notNull(),
    /** By which a company's staff know them. */
    simplify: text().notNull().default(''),
    accountType: text().notNull().default(''),
    region: text().notNull(),
    address: text().notNull().default(''),
    contactName: text().notNull().default(''),
    phone: text().notNull().default(''),
    /** "1" to "4"; "" for none. */
    priceKey: text().notNull().default(''),
    priceType: text().notNull().default(''),
    createUserName: text().notNull(),
    createTime: moment().notNull(),
    version: version(),
    /** By what a search finds them. */
    text: text().notNull(),
    words: text().array().notNull(),
  },
  (t) => [
    index('bill_customer_shop').on(t.shopId, t.createTime, t.id),
    index('bill_customer_words').using('gin', t.words),
  ],
)

/** A delivery bill. One whose number was given out and that was never saved is in no list. */
export const salesBill = pgTable(
  'sales_bill',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    code: text().notNull(),
    saved: boolean().notNull().default(false),
    /** Stands in the links by which it is sent on: without it nobody else reads the bill. */
    shareKey: text().notNull(),
    /** The day that stands on it, and when on that day it was written. */
    billTime: moment().notNull(),
    /** "" for a name that was only typed. */
    customerId: text().notNull().default(''),
    customerName: text().notNull().default(''),
    /** Of somebody whose name was only typed; a customer has their own. */
    address: text().notNull().default(''),
    region: text().notNull().default(''),
    /** Where the goods left from; "" for no place in particular. */
    warehouseId: text().notNull().default(''),
    staffName: text().notNull().default(''),
    staffCode: text().notNull().default(''),
    remark: text().notNull().default(''),
    freightMethod: text().notNull().default(''),
    logisticsName: text().notNull().default(''),
    logisticsNumber: text().notNull().default(''),
    deliverable: boolean().notNull().default(false),
    /** The sums of its lines. */
    pieces: integer().notNull().default(0),
    goods: cents().notNull().default(0),
    freight: cents().notNull().default(0),
    /** As it was typed; null where it follows from the terms. */
    typedFreight: text(),
    /** With which it was reckoned; null until it is saved. */
    terms: jsonb().$type<BuyingTerms>(),
    /** Nobody changes it any more. */
    locked: boolean().notNull().default(false),
    printed: boolean().notNull().default(false),
    version: version(),
    /** The article numbers on it, by which a search finds it. */
    text: text().notNull().default(''),
    words: text().array().notNull().default([]),
  },
  (t) => [
    uniqueIndex('sales_bill_code').on(t.shopId, t.code),
    index('sales_bill_shop')
      .on(t.shopId, t.billTime, t.id)
      .where(sql`${t.saved}`),
    index('sales_bill_customer')
      .on(t.customerId, t.billTime)
      .where(sql`${t.customerId} <> ''`),
    index('sales_bill_words').using('gin', t.words),
  ],
)

/** One size of a colour on a bill. Names and the tag price are copies of the day. */
export const salesBillLine = pgTable(
  'sales_bill_line',
  {
    billId: idColumn().notNull(),
    place: integer().notNull(),
    skuId: idColumn().notNull(),
    /** As the shop lists it. */
    productId: idColumn().notNull(),
    code: text().notNull(),
    image: text().notNull().default(''),
    color: text().notNull(),
    size: text().notNull(),
    num: integer().notNull(),
    price: cents().notNull(),
    tagPrice: cents(),
    /** Somebody typed the price. */
    typed: boolean().notNull(),
    /** Of a piece in kilograms, and the pieces of a pack. */
    weight: text().notNull(),
    pieces: integer().notNull(),
    /** The goods left the shop's own stock; those that a partner sells lie with the supplier. */
    stocked: boolean().notNull(),
  },
  (t) => [
    primaryKey({ columns: [t.billId, t.place] }),
    check('sales_bill_line_num', sql`${t.num} > 0 and ${t.price} >= 0`),
  ],
)

/** Money that came from a customer for a bill. One whose number was only given out is in no list. */
export const revenueRecord = pgTable(
  'revenue_record',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    code: text().notNull(),
    saved: boolean().notNull().default(false),
    billCode: text().notNull().default(''),
    /** The editing with which a new bill was saved together with it; "" for one that was noted alone. */
    cameWith: text().notNull().default(''),
    customerId: text().notNull(),
    customerName: text().notNull(),
    statementTime: moment().notNull(),
    amount: cents().notNull().default(0),
    ourAccount: text().notNull().default(''),
    paymentMethod: text().notNull().default(''),
    expenseItem: text().notNull().default(''),
    remark: text().notNull().default(''),
    createUserName: text().notNull().default(''),
    createTime: moment().notNull(),
    /** Looked at, and then settled, at the operator's desk. */
    examineTime: moment(),
    writeOffAmount: cents().notNull().default(0),
    writeOffTime: moment(),
    version: version(),
    text: text().notNull().default(''),
    words: text().array().notNull().default([]),
  },
  (t) => [
    uniqueIndex('revenue_record_code').on(t.shopId, t.code),
    index('revenue_record_shop')
      // With the amount, so that a total is read from here alone.
      .on(t.shopId, t.statementTime, t.id, t.amount)
      .where(sql`${t.saved}`),
    index('revenue_record_bill').on(t.shopId, t.billCode),
    index('revenue_record_words').using('gin', t.words),
  ],
)

export interface TransferLine {
  skuId: string
  productCode: string
  color: string
  size: string
  num: number
  /** In cents, as all amounts. */
  price: number
  tagPrice: number | null
}

/** Goods on their way to a shop, out of a spreadsheet; they are in stock once it has received them. */
export const transferOrder = pgTable(
  'transfer_order',
  {
    id: idColumn().primaryKey(),
    shopId: idColumn().notNull(),
    goods: jsonb().$type<TransferLine[]>().notNull(),
    createTime: moment().notNull(),
    receivedTime: moment(),
  },
  (t) => [index('transfer_order_shop').on(t.shopId, t.createTime, t.id)],
)
