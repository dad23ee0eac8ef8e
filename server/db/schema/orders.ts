import type { MallOrderStatus, OrderKind } from '@contract/rules/mallOrder'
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

/**
 * One purchase in one mall shop. Names, prices and addresses are copies of the day. The amounts
 * are the sums of its packages'.
 */
export const mallOrder = pgTable(
  'mall_order',
  {
    id: idColumn().primaryKey(),
    buyerId: idColumn().notNull(),
    /** The shop where it was bought; the company for a staff shop. */
    sellerId: idColumn().notNull(),
    staffId: text().notNull().default(''),
    expertId: text().notNull().default(''),
    /** "1" the shop's own goods, "2" goods of suppliers, sold by a partner. */
    kind: text().$type<OrderKind>().notNull().default('1'),
    status: text().$type<MallOrderStatus>().notNull().default('1'),
    /** "" until it is paid; "5" from the start where buyer and seller settle it themselves. */
    paymentMethod: text().notNull().default(''),
    /** The provider's payment that paid it. */
    paymentId: text().notNull().default(''),
    /** What a partner's goods money paid of it. */
    goodsMoney: cents().notNull().default(0),
    refunded: cents().notNull().default(0),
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
    remark: text().notNull().default(''),
    reason: text().notNull().default(''),
    hiddenForBuyer: boolean().notNull().default(false),
    createTime: moment().notNull(),
    payTime: moment(),
    deliveryTime: moment(),
    receivingTime: moment(),
    closeTime: moment(),
  },
  (t) => [
    index('mall_order_buyer').on(t.buyerId, t.createTime),
    index('mall_order_seller').on(t.sellerId, t.createTime),
    index('mall_order_unpaid')
      .on(t.createTime)
      .where(sql`${t.status} = '1'`),
    check('mall_order_total', sql`${t.total} >= 0 and ${t.refunded} <= ${t.total}`),
  ],
)

/** The goods of one supplier in an order, sent as one parcel. Its id is the distribution record's. */
export const mallPackage = pgTable(
  'mall_package',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    supplierId: idColumn().notNull(),
    /** The partner who sold it; "" for a supplier's own sale. */
    distributorId: text().notNull().default(''),
    state: text().$type<MallOrderStatus>().notNull().default('1'),
    reason: text().notNull().default(''),
    goods: cents().notNull(),
    /** The supplier's new price of the goods; the coupon still comes off. */
    newPrice: cents(),
    coupon: cents().notNull().default(0),
    freight: cents().notNull().default(0),
    /** Typed by the supplier, so that another address doesn't change it. */
    freightFixed: boolean().notNull().default(false),
    /** What the partner gets of it. */
    rebate: cents().notNull().default(0),
    logisticsCode: text().notNull().default(''),
    logisticsCompany: text().notNull().default(''),
    logisticsNumber: text().notNull().default(''),
    deliveryTime: moment(),
    hiddenForSupplier: boolean().notNull().default(false),
    /** By the staff through whose shop it came; their company keeps it. */
    hiddenForStaff: boolean().notNull().default(false),
    hiddenForDistributor: boolean().notNull().default(false),
  },
  (t) => [
    index('mall_package_order').on(t.orderId),
    index('mall_package_supplier').on(t.supplierId),
    index('mall_package_distributor').on(t.distributorId),
  ],
)

/** One colour and size of a product in a package. */
export const mallItem = pgTable(
  'mall_item',
  {
    id: idColumn().primaryKey(),
    orderId: idColumn().notNull(),
    packageId: idColumn().notNull(),
    /** As the shop lists it; `sourceProductId` is the supplier's own record. */
    productId: idColumn().notNull(),
    sourceProductId: idColumn().notNull(),
    skuId: idColumn().notNull(),
    image: text().notNull().default(''),
    name: text().notNull(),
    code: text().notNull().default(''),
    color: text().notNull(),
    size: text().notNull(),
    num: integer().notNull(),
    /** In kg, as the product says. */
    weight: text().notNull().default(''),
    tagPrice: cents(),
    /** What anybody pays for one. */
    regularPrice: cents().notNull(),
    /** What this buyer pays for one. */
    price: cents().notNull(),
    partnerPrice: cents(),
    rebate: cents().notNull().default(0),
    /** "1" no case, "2" a case is open, "3" refunded, "4" the case was withdrawn. */
    refundState: text().notNull().default('1'),
    afterSaleId: text().notNull().default(''),
    /** Of its after-sale case: "1" refund only, "2" return and refund. */
    isReturnGoods: text().notNull().default(''),
  },
  (t) => [
    index('mall_item_order').on(t.orderId),
    index('mall_item_case')
      .on(t.packageId)
      .where(sql`${t.refundState} = '2'`),
    check('mall_item_num', sql`${t.num} > 0`),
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
    /** "1" asked, "2" approved, "3" rejected. */
    state: text().notNull().default('1'),
    createTime: moment().notNull(),
  },
  (t) => [index('address_change_order').on(t.orderId)],
)

/** Every change of the goods money that a partner keeps with a supplier. */
export const goodsMoneyRecord = pgTable(
  'goods_money_record',
  {
    id: idColumn().primaryKey(),
    partnerId: idColumn().notNull(),
    supplierId: idColumn().notNull(),
    /** Signed: what was paid in is above 0. */
    cents: cents().notNull(),
    /** 201 paid in, 202 used for an order, 203 given back. */
    category: integer().notNull(),
    title: text().notNull(),
    orderId: text().notNull().default(''),
    createTime: moment().notNull(),
  },
  (t) => [index('goods_money_record_partner').on(t.partnerId, t.createTime)],
)

/** A partner pays in as much as an order lacks. Its id names it to the app. */
export const goodsMoneyTopUp = pgTable('goods_money_top_up', {
  id: idColumn().primaryKey(),
  partnerId: idColumn().notNull(),
  supplierId: idColumn().notNull(),
  orderId: idColumn().notNull(),
  cents: cents().notNull(),
  paidTime: moment(),
  createTime: moment().notNull(),
})

/** What a seller asks for sending goods to some provinces. */
export const freightTemplate = pgTable(
  'freight_template',
  {
    id: idColumn().primaryKey(),
    userId: idColumn().notNull(),
    provinceIds: jsonb().$type<string[]>().notNull(),
    /** "1" by pieces, "2" by weight. */
    type: text().$type<'1' | '2'>().notNull(),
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
    /** 0 nothing known, 3 on its way, 6 signed for … */
    state: integer().notNull().default(0),
    /** The latest first. */
    entries: jsonb().$type<{ time: string; context: string }[]>().notNull().default([]),
    /** When the courier does something again. */
    nextTime: moment(),
  },
  (t) => [primaryKey({ columns: [t.code, t.number] })],
)
