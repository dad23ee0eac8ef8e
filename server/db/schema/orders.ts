import type { ApplicationState } from '@contract/rules/application'
import type { AfterSaleKind, AfterSaleState, Silence } from '@contract/rules/afterSale'
import type { FreightCode } from '@contract/rules/freight'
import type { paymentCodes } from '@contract/rules/mallOrder'
import type { OrderState } from '@contract/rules/orderStages'
import {
  boolean,
  check,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
} from 'drizzle-orm/pg-core'
import { sql } from 'drizzle-orm'
import { cents, idColumn, moment } from './columns'
import type { Side } from './shops'

/**
 * One purchase in one shop, from its mall or its album. Names, heads, prices and addresses are copies
 * of the day. `status` and the amounts follow from its parcels; `followParcels` alone writes them.
 */
export const shopOrder = pgTable(
  'shop_order',
  {
    id: idColumn().primaryKey(),
    side: text().$type<Side>().notNull().default('mall'),
    /** "" for a customer without an account. */
    buyerId: text().notNull(),
    buyerName: text().notNull().default(''),
    buyerHead: text().notNull().default(''),
    /** The shop where it was bought; the company for a staff shop. */
    sellerId: idColumn().notNull(),
    sellerName: text().notNull().default(''),
    sellerHead: text().notNull().default(''),
    /** Who brought it; the first one, where items were brought by different people. */
    expertId: text().notNull().default(''),
    /** What the shop gave its experts when this was ordered. Null for older orders: as it says now. */
    expertPercent: text(),
    /** Goods of suppliers, sold by a partner. */
    distributed: boolean().notNull().default(false),
    status: text().$type<OrderState>().notNull().default('unpaid'),
    /** Buyer and seller settle the money between themselves. */
    offline: boolean().notNull().default(false),
    /** Its sellers were told that its buyer settles it so. */
    sellersTold: boolean().notNull().default(false),
    /** "" until it is paid in the app. */
    paidBy: text().$type<keyof typeof paymentCodes | ''>().notNull().default(''),
    goods: cents().notNull(),
    couponId: text().notNull().default(''),
    coupon: cents().notNull().default(0),
    freight: cents().notNull().default(0),
    total: cents().notNull(),
    priceChanged: boolean().notNull().default(false),
    receivingId: text().notNull().default(''),
    receivingName: text().notNull().default(''),
    receivingPhone: text().notNull().default(''),
    receivingAddress: text().notNull().default(''),
    provinceId: text().notNull().default(''),
    cityId: text().notNull().default(''),
    regionId: text().notNull().default(''),
    /** The rest of the address, after province, city and district. */
    street: text().notNull().default(''),
    /** The sender's name, where the seller wants another one on the parcel. */
    shipperName: text().notNull().default(''),
    shipperPhone: text().notNull().default(''),
    /** "1" by courier, "2" by freight, "3" fetched by the buyer. */
    deliveryMethod: text().notNull().default('1'),
    remark: text().notNull().default(''),
    /** Off the buyer's list of the mall; among the closed ones of albums. */
    hiddenForBuyer: boolean().notNull().default(false),
    /**
     * An order of an album that its buyer made. A bill that the seller wrote isn't one, nor what may be
     * one, from before this was noted.
     */
    byBuyer: boolean().notNull().default(false),
    /** Opens it to whoever was sent its link; it is told only while nobody's account has it. */
    shareKey: text()
      .notNull()
      .default(sql`gen_random_uuid()::text`),
    createTime: moment().notNull(),
    /** When somebody last did something about it. */
    changeTime: moment().notNull().defaultNow(),
  },
  (t) => [
    index('shop_order_buyer').on(t.buyerId, t.side, t.createTime),
    index('shop_order_receiving')
      .on(t.receivingId, t.sellerId, t.createTime)
      .where(sql`side = 'album' and receiving_id <> ''`),
    index('shop_order_phone')
      .on(t.receivingPhone, t.createTime)
      .where(sql`${t.receivingPhone} <> ''`),
    index('shop_order_partner')
      .on(t.sellerId, t.createTime)
      .where(sql`${t.distributed}`),
    index('shop_order_expert')
      .on(t.expertId, t.createTime)
      .where(sql`${t.expertId} <> ''`),
    // Few at a time, whatever was bought and sold before.
    index('shop_order_open_bought')
      .on(t.buyerId, t.status)
      .where(sql`${t.status} in ('unpaid', 'suspended', 'paid', 'shipped', 'refunded')`),
    index('shop_order_open_partner')
      .on(t.sellerId, t.status)
      .where(sql`${t.distributed} and ${t.status} in ('unpaid', 'paid', 'shipped')`),
    index('shop_order_unpaid')
      .on(t.createTime)
      .where(sql`${t.status} = 'unpaid'`),
    check('shop_order_total', sql`${t.total} >= 0`),
  ],
)

/**
 * One supplier's part of an order. It lives by itself: what may be done with its goods follows from
 * its own state. Its id is also that of the distribution record.
 */
export const orderParcel = pgTable(
  'parcel',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    side: text().$type<Side>().notNull().default('mall'),
    supplierId: idColumn().notNull(),
    supplierName: text().notNull().default(''),
    /** The partner who sold it; "" for a supplier's own sale. */
    distributorId: text().notNull().default(''),
    distributorName: text().notNull().default(''),
    /** The staff account through whose shop it was bought. */
    staffId: text().notNull().default(''),
    /** Names and article numbers of its goods, and by what a search in a shop's orders finds them. */
    text: text().notNull().default(''),
    words: text().array().notNull().default([]),
    state: text().$type<OrderState>().notNull().default('unpaid'),
    /** Why it was cancelled or closed. */
    reason: text().notNull().default(''),
    goods: cents().notNull(),
    /** The supplier's new price of the goods; the coupon still comes off. */
    newPrice: cents(),
    /** What the goods cost then: with more or fewer of them the new price holds for each piece. */
    priced: cents(),
    coupon: cents().notNull().default(0),
    freight: cents().notNull().default(0),
    /** Typed by the supplier, so that another address doesn't change it. */
    freightFixed: boolean().notNull().default(false),
    logisticsCode: text().notNull().default(''),
    logisticsCompany: text().notNull().default(''),
    logisticsNumber: text().notNull().default(''),
    createTime: moment().notNull(),
    payTime: moment(),
    deliveryTime: moment(),
    /** Its seller has said that it left, and nothing did: the days to send it began anew, which they do once. */
    numberFailed: boolean().notNull().default(false),
    /** When the courier had it signed for. */
    signedTime: moment(),
    receivingTime: moment(),
    closeTime: moment(),
    /** Paid and not sent by then, it ends by itself: what was paid in the app comes back. */
    refundTime: moment(),
    /** When people are reminded of that next. */
    remindTime: moment(),
    hiddenForSupplier: boolean().notNull().default(false),
    /** By the staff through whose shop it came; their company keeps it. */
    hiddenForStaff: boolean().notNull().default(false),
    hiddenForDistributor: boolean().notNull().default(false),
  },
  (t) => [
    index('parcel_order').on(t.orderId),
    index('parcel_words').using('gin', t.words),
    index('parcel_supplier').on(t.supplierId, t.side, t.createTime),
    index('parcel_staff')
      .on(t.staffId, t.side, t.createTime)
      .where(sql`${t.staffId} <> ''`),
    index('parcel_distributor')
      .on(t.distributorId, t.createTime)
      .where(sql`${t.distributorId} <> ''`),
    index('parcel_paid')
      .on(t.supplierId, t.payTime)
      .where(sql`${t.payTime} is not null`),
    index('parcel_paid_staff')
      .on(t.staffId, t.payTime)
      .where(sql`${t.payTime} is not null and ${t.staffId} <> ''`),
    index('parcel_paid_distributor')
      .on(t.distributorId, t.payTime)
      .where(sql`${t.payTime} is not null and ${t.distributorId} <> ''`),
    index('parcel_open')
      .on(t.supplierId, t.state, t.createTime)
      .where(sql`${t.state} in ('unpaid', 'suspended', 'paid', 'shipped', 'refunded')`),
    index('parcel_unsent')
      .on(t.refundTime)
      .where(sql`${t.state} = 'paid' and ${t.refundTime} is not null`),
    index('parcel_sent')
      .on(t.logisticsCode, t.logisticsNumber)
      .where(
        sql`${t.state} in ('unpaid', 'suspended', 'paid', 'shipped') and ${t.deliveryTime} is not null`,
      ),
  ],
)

/** One colour and size of a product in a parcel. */
export const orderItem = pgTable(
  'order_item',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    parcelId: idColumn().notNull(),
    /** As the shop lists it; `sourceProductId` is the supplier's own record. */
    productId: idColumn().notNull(),
    sourceProductId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    /** The expert who brought it, "" for none, where that isn't the same for the whole order. */
    expertId: text(),
    /** The staff who sold it, in the same way. */
    staffId: text(),
    image: text().notNull().default(''),
    name: text().notNull(),
    code: text().notNull().default(''),
    color: text().notNull(),
    size: text().notNull(),
    num: integer().notNull(),
    /** In one unit: 1, or those of a pack. Prices are those of one piece. */
    pieces: integer().notNull().default(1),
    /** In kg, as the product says. */
    weight: text().notNull().default(''),
    tagPrice: cents(),
    /** The usual price of one piece. */
    regularPrice: cents().notNull(),
    /** This buyer's price of one piece. */
    price: cents().notNull(),
    /** The partner's share of the line, as listed; the share that was really paid is `commission`. */
    rebate: cents().notNull().default(0),
    /** Written once, at the payment. */
    paid: cents().notNull().default(0),
    commission: cents().notNull().default(0),
    refunded: cents().notNull().default(0),
    /** The goods are back in stock. */
    restocked: boolean().notNull().default(false),
  },
  (t) => [
    index('order_item_order').on(t.orderId),
    index('order_item_expert')
      .on(t.expertId)
      .where(sql`${t.expertId} <> ''`),
    check('order_item_num', sql`${t.num} > 0 and ${t.pieces} > 0`),
    check('order_item_refunded', sql`${t.refunded} between 0 and ${t.paid}`),
  ],
)

/** A seller's choice for the next bill, in sizes and packs. */
export const billLine = pgTable(
  'bill_line',
  {
    userId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    postId: idColumn().notNull(),
    num: integer().notNull(),
    /** Of one piece, in the kind of price that was chosen for it. */
    price: cents().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [primaryKey({ columns: [t.userId, t.skuId] }), check('bill_line_num', sql`${t.num} > 0`)],
)

/** A buyer's wish to have the money for an item back; of each item one can be open. */
export const afterSale = pgTable(
  'after_sale',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    parcelId: idColumn().notNull(),
    itemId: idColumn().notNull(),
    buyerId: idColumn().notNull(),
    supplierId: idColumn().notNull(),
    /** The staff account through whose shop it was bought. */
    staffId: text().notNull().default(''),
    distributorId: text().notNull().default(''),
    kind: text().$type<AfterSaleKind>().notNull(),
    state: text().$type<AfterSaleState>().notNull().default('applied'),
    /** What the silence of its seller means, as it was when the wish was made. */
    silence: text().$type<Silence>().notNull().default('holds'),
    reason: text().notNull(),
    explanation: text().notNull().default(''),
    images: jsonb().$type<string[]>().notNull().default([]),
    examineRemark: text().notNull().default(''),
    /** Where the goods go back to: a copy of the day. */
    returnName: text().notNull().default(''),
    returnPhone: text().notNull().default(''),
    returnAddress: text().notNull().default(''),
    logisticsCode: text().notNull().default(''),
    logisticsCompany: text().notNull().default(''),
    logisticsNumber: text().notNull().default(''),
    createTime: moment().notNull(),
    examineTime: moment(),
    postTime: moment(),
    endTime: moment(),
    /** The money that came back, the freight of a parcel that was never sent among it. */
    returned: cents(),
    hiddenForSupplier: boolean().notNull().default(false),
    hiddenForStaff: boolean().notNull().default(false),
  },
  (t) => [
    index('after_sale_order').on(t.orderId),
    index('after_sale_buyer').on(t.buyerId, t.createTime),
    index('after_sale_supplier').on(t.supplierId, t.createTime),
    index('after_sale_distributor')
      .on(t.distributorId, t.createTime)
      .where(sql`${t.distributorId} <> ''`),
    index('after_sale_open')
      .on(t.supplierId, t.state)
      .where(sql`${t.state} in ('applied', 'approved', 'posted', 'owed')`),
  ],
)

/** A buyer's wish for another address; the latest one counts. */
export const addressChange = pgTable(
  'address_change',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    address: text().notNull(),
    provinceId: text().notNull(),
    state: text().$type<ApplicationState>().notNull().default('asked'),
    createTime: moment().notNull(),
  },
  (t) => [index('address_change_order').on(t.orderId)],
)

/** A seller's price for sending goods to some provinces. */
export const freightTemplate = pgTable(
  'freight_template',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    provinceIds: jsonb().$type<string[]>().notNull(),
    type: text().$type<FreightCode>().notNull(),
    /** Hundredths of a kilogram, or of a piece. */
    firstNum: integer().notNull(),
    firstFreight: cents().notNull(),
    continuousNum: integer().notNull(),
    continuousFreight: cents().notNull(),
    createTime: moment().notNull(),
  },
  (t) => [index('freight_template_user').on(t.userId)],
)

/** Where a parcel has been. */
export const courierTrace = pgTable(
  'courier_trace',
  {
    code: text().notNull(),
    number: text().notNull(),
    /**
     * "played" by the stand-in. Else a service tells of it: "new" until that has agreed to, "followed"
     * until its first word, then "told"; and "asked", where its silence was too long.
     */
    stage: text()
      .$type<'played' | 'new' | 'followed' | 'told' | 'asked'>()
      .notNull()
      .default('played'),
    /** The receiver's or the sender's, without which some couriers tell nothing. */
    phone: text().notNull().default(''),
    /** How often its stage was asked for in vain. */
    tries: integer().notNull().default(0),
    /** How often the service has begun to follow it. */
    rounds: integer().notNull().default(0),
    /** The service has looked for it and given it up, and no courier knew it. */
    unseen: boolean().notNull().default(false),
    /** 0 nothing known, 3 on its way, 6 signed for … */
    state: integer().notNull().default(0),
    /** The latest first. */
    entries: jsonb().$type<{ time: string; context: string }[]>().notNull().default([]),
    /** When the stand-in moves it on, or the service is asked. */
    nextTime: moment(),
  },
  (t) => [
    primaryKey({ columns: [t.code, t.number] }),
    index('courier_trace_next')
      .on(t.nextTime)
      .where(sql`${t.nextTime} is not null`),
  ],
)
