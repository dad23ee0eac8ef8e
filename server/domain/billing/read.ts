/*
 * Reads saved bills for the list, the detail page, the shared link and the sheet. The kept rows
 * are joined with payments, today's product names and the customer's present level, and billRecord
 * turns them into the contract's form. The detail is the fullest view: it resolves the lines
 * first, because prices and sizes are looked up by the products these now belong to. The shared
 * note is cut down from that same detail, so both show the same sums.
 */
import { and, asc, count, desc, eq, getTableColumns, inArray, sql } from 'drizzle-orm'
import type {
  BillDetail,
  BilledGoods,
  BillOwed,
  BillNote,
  SalesBill,
  SharedBill,
} from '@contract/families/billRecords'
import type { Sheet } from '@contract/operation'
import { billLocks, everywhere, yesNoCodes } from '@contract/rules/bill'
import { toCents, yuan } from '@contract/rules/money'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, placeOf, whole, wholeList, type Days, type PageWish } from '../../db/lists'
import { account, billCustomer, salesBill, salesBillLine, sku, warehouse } from '../../db/schema'
import { found } from '../../refusal'
import { contentProduct as content, isContent, listedProduct as listed } from '../products/products'
import { foundBy } from './book'
import { withLevels } from './customers'
import { billableSizes, sizeName } from './goods'
import { paidByBill, paidFor } from './revenue'
import { agreedOn, colourOf, factsOf, type Bill, type Facts, type Line } from './terms'
import { isOnePlace } from './warehouses'

/**
 * Colours and sizes are called what they are called today, and stand under the product as it is listed today: a
 * partner may have taken it off and on again. What has left the shop keeps its names on the bill, or follows the
 * other sizes of its colour.
 */
export async function linesOf(db: Db, bill: Pick<Bill, 'id' | 'shopId'>): Promise<Line[]> {
  const lines = await db
    .select()
    .from(salesBillLine)
    .where(eq(salesBillLine.billId, bill.id))
    .orderBy(asc(salesBillLine.place))
  const ids = lines.map(({ skuId }) => skuId)
  // Sizes that have left the shop are missing here, and the two steps below decide what their
  // lines are called.
  const sizes = await billableSizes(db, bill.shopId, ids)
  // The key is the colour as the line was written, the value any of its sizes that is still there.
  // If M of a red shirt is now called wine red and S is gone, both lines become wine red, while S
  // keeps its size name.
  const colours = new Map(
    lines.flatMap((line) => {
      const size = sizes.get(line.skuId)
      return size ? [[colourOf(line), size] as const] : []
    }),
  )
  return lines.map((line) => {
    const { productId, color } = colours.get(colourOf(line)) ?? line
    return { ...line, productId, color, size: sizes.get(line.skuId)?.size ?? line.size }
  })
}

/**
 * Sums are kept in cents and go out in yuan. Goods of 13600 and freight of 1500 with 10000 paid
 * leave 5100 owed; paying too much makes it negative. The price key is left empty, since it
 * belongs to the customer and only billDetail knows it.
 */
const billRecord = (row: Bill, warehouseName: string, paid = 0): SalesBill => ({
  id: row.id,
  version: row.version,
  orderCode: row.code,
  shareKey: row.shareKey,
  createTime: timeText(row.billTime),
  buyId: row.customerId,
  buyName: row.customerName,
  region: row.region,
  priceKey: '',
  staffName: row.staffName,
  staffCode: row.staffCode,
  remark: row.remark,
  address: row.address,
  warehouseName,
  ckId: row.warehouseId || everywhere,
  freightMethod: row.freightMethod,
  freight: yuan(row.freight),
  num: row.pieces,

  logisticsName: row.logisticsName,
  logisticsNumber: row.logisticsNumber,
  goodsPrice: yuan(row.goods),
  orderPrice: yuan(row.goods + row.freight),
  owed: yuan(row.goods + row.freight - paid),
  isDeliverGoods: yesNoCodes[row.deliverable ? 'yes' : 'no'],

  lock: billLocks[row.locked ? 'locked' : 'open'],
  orderPrint: yesNoCodes[row.printed ? 'yes' : 'no'],
})

export interface BillsWish extends PageWish, Days {
  customerId: string
  /**
   * Filters only if it names one single warehouse.
   */
  warehouseId?: string
  queryKey: string
}

/**
 * Shared by the count and the page, so that the total belongs to the list. Bills that were begun
 * but never saved stay out.
 */
const matching = (shopId: string, wish: BillsWish) => {
  const { customerId, warehouseId, queryKey } = wish
  return and(
    eq(salesBill.shopId, shopId),
    // In the text, because only then the index of saved bills serves.
    sql`${salesBill.saved}`,
    customerId ? eq(salesBill.customerId, customerId) : undefined,
    isOnePlace(warehouseId) ? eq(salesBill.warehouseId, warehouseId) : undefined,
    madeBetween(salesBill.billTime, wish),
    foundBy(salesBill, shopId, queryKey),
  )
}

async function page(db: Db, shopId: string, wish: BillsWish) {
  const { limit, skipped } = placeOf(wish, 50)
  // The warehouse is joined from the left, or bills without one would vanish. The id settles the
  // order of bills with the same time, so that pages do not overlap.
  const rows = await db
    .select({ bill: salesBill, place: warehouse.name })
    .from(salesBill)
    .leftJoin(warehouse, eq(warehouse.id, salesBill.warehouseId))
    .where(matching(shopId, wish))
    .orderBy(desc(salesBill.billTime), desc(salesBill.id))
    .limit(limit)
    .offset(skipped)
  const codes = rows.map(({ bill }) => bill.code)
  // One query for all bills of the page. A bill without payments is not in the map, and billRecord
  // then counts 0.
  const paid = await paidByBill(db, shopId, codes)
  return rows.map(({ bill, place }) => billRecord(bill, place ?? '', paid.get(bill.code)))
}

export async function listBills(db: Db, shopId: string, wish: BillsWish) {
  const [total] = await db.select({ count: count() }).from(salesBill).where(matching(shopId, wish))
  return { orderList: await page(db, shopId, wish), orderTotal: total!.count }
}

/** Who owes how much of the bill with this number. While it is being typed there is none. */
export async function owedFor(db: Db, shopId: string, code: string): Promise<BillOwed> {
  const [bill] = await db
    .select()
    .from(salesBill)
    .where(and(eq(salesBill.shopId, shopId), eq(salesBill.code, code.trim()), salesBill.saved))
  if (!bill) return { buyId: '', buyName: '', owed: '' }
  const paid = await paidByBill(db, shopId, [bill.code])
  // Going through billRecord keeps the sum owed the same as in the list.
  const { buyId, buyName, owed } = billRecord(bill, '', paid.get(bill.code))
  return { buyId, buyName, owed }
}

type BilledSize = Pick<Line, 'skuId' | 'size' | 'num' | 'price' | 'weight' | 'pieces'>

/**
 * The sizes that the billed colours have by now, in their order: whoever changes a bill may want one
 * more of them. Those without pieces cost what their colour does; those that have left the shop come last.
 */
async function withAllSizes(db: Db, lines: Line[]) {
  const ids = [...new Set(lines.map(({ productId }) => productId))]
  // The listed id comes after the sku's columns and so replaces their productId. Lines carry the
  // listed one as well, and only so do the colours match below.
  const sizes = await db
    .select({ ...getTableColumns(sku), productId: listed.id, weight: content.weight })
    .from(listed)
    .innerJoin(content, isContent)
    .innerJoin(sku, eq(sku.productId, content.id))
    .where(inArray(listed.id, ids))
    .orderBy(asc(sku.colorPlace), asc(sku.sizeType), asc(sku.sizePlace))
  // The sizes of all products are read once, and this function then picks those of one colour. It
  // needs at least one billed line, whose price the unbilled sizes take over.
  return (billed: Line[]): BilledSize[] => {
    const [{ price, ...colour }] = billed as [Line]
    const today = sizes.filter((size) => colourOf(size) === colourOf(colour))
    const all = today.map((size): BilledSize => {
      const none = { num: 0, price, weight: size.weight, pieces: size.sizeTotal }
      // A billed size keeps its own line, with number and price. If M 3 and a vanished XL 1 were
      // billed and S, M, L exist today, the result is S 0, M 3, L 0, XL 1.
      const line = billed.find(({ skuId }) => skuId === size.id)
      return line ?? { skuId: size.id, size: sizeName(size), ...none }
    })
    return [...all, ...billed.filter(({ skuId }) => !today.some(({ id }) => id === skuId))]
  }
}

/** The goods of a bill by product and colour; of one that can still be changed, with all their sizes. */
async function goodsOf(db: Db, lines: Line[], facts: Facts, isOpen: boolean) {
  const sizesOf = isOpen ? await withAllSizes(db, lines) : (billed: Line[]) => billed
  // A Map keeps the order of entry, so colours stand in the order of their first lines.
  const colours = new Map<string, Line[]>()
  for (const line of lines)
    colours.set(colourOf(line), [...(colours.get(colourOf(line)) ?? []), line])
  return [...colours.values()].map((billed): BilledGoods => {
    // Code, image, tag price and typed price are shown once for a colour, and come from its first
    // line.
    const line = billed[0]!
    return {
      productId: line.productId,
      productCode: line.code,
      ...facts(line.productId),
      mainImage: line.image,
      color: line.color,
      typedPrice: line.typed ? yuan(line.price) : null,
      sizeList: sizesOf(billed).map(({ skuId, size, num, price, weight, pieces }) => ({
        size,
        sizeName: size,
        num,
        price: yuan(price),
        skuId,
        weight,
        pieces,
      })),
      tagPrice: yuan(line.tagPrice),
      retailPrice: yuan(line.tagPrice),
    }
  })
}

export async function billDetail(db: Db, shopId: string, id: string): Promise<BillDetail> {
  // Left joins, because a bill may have no warehouse, and its customer may be gone.
  const [row] = await db
    .select({ bill: salesBill, customer: billCustomer, place: warehouse.name })
    .from(salesBill)
    .leftJoin(warehouse, eq(warehouse.id, salesBill.warehouseId))
    .leftJoin(billCustomer, eq(billCustomer.id, salesBill.customerId))
    .where(and(eq(salesBill.id, id), eq(salesBill.shopId, shopId), salesBill.saved))
  const { bill, customer: known, place } = found(row, '单据不存在')
  // The level name is brought up to date as in the customer list. Without a customer the phone and
  // price stay empty and the bill's address serves.
  const [customer] = known ? await withLevels(db, shopId, [known]) : []
  const { phone = '', address = bill.address, priceKey = '', priceType = '' } = customer ?? {}
  // These lines have to come first: the facts are looked up by the products under which they stand
  // today.
  const lines = await linesOf(db, bill)
  const facts = await factsOf(db, shopId, lines)
  const revenueRecord = await paidFor(db, shopId, bill.code)
  // Without a payment nothing counts as paid.
  const paid = toCents(revenueRecord?.amountCollected, 0)
  return {
    order: { ...billRecord(bill, place ?? '', paid), priceKey },
    customer: { name: bill.customerName, phone, address, priceKey, priceType },
    goodsList: await goodsOf(db, lines, facts, !bill.locked),
    revenueRecord,
    typedFreight: bill.typedFreight,
    agreed: agreedOn(bill, lines),
  }
}

/** A bill as its customer may see it, without anything else that the seller knows. */
const noteOf = ({ order, customer, goodsList, revenueRecord: paid }: BillDetail): BillNote => ({
  order: {
    orderCode: order.orderCode,
    createTime: order.createTime,
    logisticsName: order.logisticsName,
    freightMethod: order.freightMethod,
    freight: order.freight,
    goodsPrice: order.goodsPrice,
    orderPrice: order.orderPrice,
    num: order.num,
    remark: order.remark,
  },
  customer: { name: customer.name, phone: customer.phone, address: customer.address },
  goodsList: goodsList.map(({ productId, productCode, color, sizeList }) => ({
    productId,
    productCode,
    color,
    sizeList: sizeList
      .filter(({ num }) => num)
      .map(({ skuId, size, num, price }) => ({ skuId, size, num, price })),
  })),
  revenueRecord: paid && {
    paymentMethod: paid.paymentMethod,
    statementDate: paid.statementDate,
    amountCollected: paid.amountCollected,
  },
})

/** The bill for people who were sent its link. */
export async function sharedBill(db: Db, id: string, key: string): Promise<SharedBill> {
  // No caller's shop is known here, so id and key must both fit, and the shop is taken from the
  // bill.
  const [row] = await db
    .select({ shopId: salesBill.shopId, shopName: account.name, shopHead: account.head })
    .from(salesBill)
    .innerJoin(account, eq(account.id, salesBill.shopId))
    .where(and(eq(salesBill.id, id), eq(salesBill.shareKey, key)))
  // The shop's id is split off, so that only its name and head go out with the note.
  const { shopId, ...shop } = found(row, '单据不存在')
  const bill = await billDetail(db, shopId, id)
  // While a bill is open, billDetail adds sizes with a number of 0; noteOf leaves them out again.
  return { ...noteOf(bill), ...shop, owed: bill.order.owed }
}

/**
 * The cells in billSheet follow this order, so both have to change together.
 */
const heads = [
  '单号',
  '日期',
  '区域',
  '客户',
  '总数',
  '总额',
  '运费',
  '实际金额',
  '运费方式',
  '物流',
  '物流单号',
  '销售人',
  '可以发货',
  '备注',
]

export async function billSheet(db: Db, shopId: string, wish: BillsWish): Promise<Sheet> {
  // The same query as the list, so the sheet has its filters and order.
  const rows = whole(await page(db, shopId, wholeList(wish)))
  // The time is cut to its day, and the three sums become numbers, so that a spreadsheet can add
  // them up.
  return {
    name: '出库单',
    rows: [
      heads,
      ...rows.map((row) => [
        row.orderCode,
        row.createTime.slice(0, 10),
        row.region,
        row.buyName,
        row.num,
        ...[row.goodsPrice, row.freight, row.orderPrice].map(Number),
        row.freightMethod,
        row.logisticsName,
        row.logisticsNumber,
        row.staffName,
        row.isDeliverGoods === yesNoCodes.yes ? '是' : '否',
        row.remark,
      ]),
    ],
  }
}
