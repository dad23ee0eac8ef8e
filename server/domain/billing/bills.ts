import { randomBytes } from 'node:crypto'
import { and, asc, count, desc, eq, sql } from 'drizzle-orm'
import type { BillDetail, BilledGoods, SalesBill, SharedBill } from '@contract/families/billRecords'
import type { Sheet } from '@contract/operation'
import { billLocks, everywhere, yesNo } from '@contract/rules/bill'
import { yuan } from '@contract/rules/money'
import { needs } from '@contract/rules/needs'
import { dayText, momentOf, now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, placeOf, type Days, type PageWish } from '../../db/lists'
import { account, billCustomer, salesBill, salesBillLine, warehouse } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { sum } from '../orders/order'
import { contentProduct as content, isContent, listedProduct as listed } from '../products/products'
import { moveStock, type StockChange } from '../products/stock'
import { findable, foundBy, most, nextNumber, priceLevels } from './book'
import { customerOf, withLevels } from './customers'
import { billableSizes, goodsColumns, levelPrices } from './goods'
import { paidFor } from './revenue'
import { isOnePlace, moveIn, warehouseOf } from './warehouses'

type Bill = typeof salesBill.$inferSelect
type Line = typeof salesBillLine.$inferSelect

/** A hundred billion yuan; more is a slip of the finger. */
const mostCents = 10 ** 13

export interface BillForm {
  id: string
  /** The day that stands on it. */
  createTime: string
  customerId: string
  customerName: string
  /** As the company's pickers name it; all of them together, or none, for a seller's own book. */
  warehouseId?: string
  staffName: string
  staffCode?: string
  remark: string
  freightMethod: string
  freight?: number
  logisticsName: string
  logisticsNumber?: string
  deliverable: boolean
  goods: { skuId: string; num: number; price: number }[]
}

export async function newBill(db: Db, shopId: string) {
  const [id, code] = [newId(), await nextNumber(db, shopId, 'bills')]
  const shareKey = randomBytes(9).toString('base64url')
  await db.insert(salesBill).values({ id, shopId, code, shareKey, billTime: now() })
  return { orderCode: code, id, xsId: id, shareKey }
}

async function openBill(db: Db, shopId: string, id: string) {
  const [row] = await db
    .select()
    .from(salesBill)
    .where(and(eq(salesBill.id, id), eq(salesBill.shopId, shopId)))
    .for('update')
  const bill = found(row, '单据不存在')
  if (bill.locked) refuse('该单据已锁定，不能修改')
  return bill
}

const linesOf = (db: Db, billId: string) =>
  db
    .select()
    .from(salesBillLine)
    .where(eq(salesBillLine.billId, billId))
    .orderBy(asc(salesBillLine.place))

/** Goods that are gone from the shop stay on a bill as they stood there. */
async function writtenLines(db: Db, bill: Bill, before: Line[], goods: BillForm['goods']) {
  const ids = goods.map(({ skuId }) => skuId)
  const sizes = await billableSizes(db, bill.shopId, ids)
  return goods.map(({ skuId, num, price }, place) => {
    const known = before.find((line) => line.skuId === skuId) ?? sizes.get(skuId)
    const size = found(known, '商品规格已变化，请重新录入')
    return {
      billId: bill.id,
      place,
      skuId,
      num,
      price,
      productId: size.productId,
      code: size.code,
      image: size.image,
      color: size.color,
      size: size.size,
      tagPrice: size.tagPrice,
      stocked: size.stocked,
    }
  })
}

/** The pieces of these lines that come back to the stock, or have to leave it. */
const stockOf = (lines: Line[], sign: 1 | -1) =>
  lines.filter(({ stocked }) => stocked).map(({ skuId, num }) => ({ skuId, delta: sign * num }))

/** The changes of a bill that was written anew: each size once, and none that stays as it was. */
function netOf(changes: StockChange[]) {
  const sums = new Map<string, number>()
  for (const { skuId, delta } of changes) sums.set(skuId, (sums.get(skuId) ?? 0) + delta)
  return [...sums].map(([skuId, delta]) => ({ skuId, delta })).filter(({ delta }) => delta)
}

/** Keeps the moment of a bill that stays on its day; one of today is written now. */
function billTimeFor(bill: Bill, day: string) {
  if (bill.saved && day === dayText(bill.billTime)) return bill.billTime
  return day === dayText(now()) ? now() : momentOf(day)
}

/**
 * Saves a bill, for the first time or again: its sums are those of its lines, and the stock follows
 * by the difference. So the same bill sent twice changes nothing. Answers whether it is new.
 */
export async function saveBill(db: Db, shopId: string, { goods, ...form }: BillForm) {
  const bill = await openBill(db, shopId, form.id)
  const customer = form.customerId ? await customerOf(db, shopId, form.customerId) : undefined
  const warehouseId = await warehouseOf(db, shopId, form.warehouseId)
  const before = await linesOf(db, bill.id)
  const lines = await writtenLines(db, bill, before, goods)
  const amount = sum(lines, ({ num, price }) => num * price)
  const { freight = 0 } = form
  if (!(amount + freight)) refuse(needs.ownBill.total)
  if (amount + freight > mostCents) refuse(needs.ownBill.totalIsSound)

  await db.delete(salesBillLine).where(eq(salesBillLine.billId, bill.id))
  if (lines.length) await db.insert(salesBillLine).values(lines)
  await db
    .update(salesBill)
    .set({
      saved: true,
      warehouseId,
      billTime: billTimeFor(bill, form.createTime.slice(0, 10)),
      customerId: form.customerId,
      customerName: form.customerName,
      region: customer?.region ?? '',
      staffName: form.staffName,
      staffCode: form.staffCode ?? '',
      remark: form.remark,
      freightMethod: form.freightMethod,
      logisticsName: form.logisticsName,
      logisticsNumber: form.logisticsNumber ?? '',
      deliverable: form.deliverable,
      freight,
      goods: amount,
      pieces: sum(lines, ({ num }) => num),
      ...findable(
        shopId,
        lines.map(({ code }) => code),
      ),
    })
    .where(eq(salesBill.id, bill.id))
  // A wholesaler writes down what has long left the house.
  const about = { reason: 'bill', orderId: bill.id, belowZero: true }
  const [back, out] = [stockOf(before, 1), stockOf(lines, -1)]
  await moveStock(db, netOf([...back, ...out]), about)
  await moveIn(db, bill.warehouseId, netOf(back))
  await moveIn(db, warehouseId, netOf(out))
  return { bill, isNew: !bill.saved }
}

export async function setDeliverable(db: Db, shopId: string, id: string, deliverable: boolean) {
  await openBill(db, shopId, id)
  await db.update(salesBill).set({ deliverable }).where(eq(salesBill.id, id))
}

/** A back office locks bills, and marks those that were printed. */
export async function markBill(db: Db, id: string, mark: 'locked' | 'printed', on: boolean) {
  const [bill] = await db
    .update(salesBill)
    .set({ [mark]: on })
    .where(and(eq(salesBill.id, id), salesBill.saved))
    .returning({ code: salesBill.code })
  return found(bill, '单据不存在').code
}

const billRecord = (row: Bill, warehouseName = ''): SalesBill => ({
  id: row.id,
  xsId: row.id,
  orderCode: row.code,
  shareKey: row.shareKey,
  createTime: timeText(row.billTime),
  buyId: row.customerId,
  khId: row.customerId,
  lwdwId: row.customerId,
  buyName: row.customerName,
  name: row.customerName,
  region: row.region,
  priceKey: '',
  staffName: row.staffName,
  staffCode: row.staffCode,
  remark: row.remark,
  warehouseName,
  ckId: row.warehouseId || everywhere,
  freightMethod: row.freightMethod,
  freight: yuan(row.freight),
  num: row.pieces,

  logisticsName: row.logisticsName,
  logisticsNumber: row.logisticsNumber,
  goodsPrice: yuan(row.goods),
  orderPrice: yuan(row.goods + row.freight),
  isDeliverGoods: yesNo[row.deliverable ? 'yes' : 'no'],

  lock: billLocks[row.locked ? 'locked' : 'open'],
  orderPrint: yesNo[row.printed ? 'yes' : 'no'],
})

export interface BillsWish extends PageWish, Days {
  customerId: string
  warehouseId?: string
  queryKey: string
}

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
  const rows = await db
    .select({ bill: salesBill, place: warehouse.name })
    .from(salesBill)
    .leftJoin(warehouse, eq(warehouse.id, salesBill.warehouseId))
    .where(matching(shopId, wish))
    .orderBy(desc(salesBill.billTime), desc(salesBill.id))
    .limit(limit)
    .offset(skipped)
  return rows.map(({ bill, place }) => billRecord(bill, place ?? ''))
}

export async function listBills(db: Db, shopId: string, wish: BillsWish) {
  const [total] = await db.select({ count: count() }).from(salesBill).where(matching(shopId, wish))
  return { orderList: await page(db, shopId, wish), orderTotal: total!.count }
}

/** The customer of the bill with this number. While it is being typed there is none. */
export async function buyerOfBill(db: Db, shopId: string, code: string) {
  const [row] = await db
    .select({ id: salesBill.customerId, name: salesBill.customerName })
    .from(salesBill)
    .where(and(eq(salesBill.shopId, shopId), eq(salesBill.code, code.trim()), salesBill.saved))
  const { id, name } = row ?? { id: '', name: '' }
  return { buyId: id, khId: id, lwdwId: id, buyName: name, name }
}

/** Today's prices of these products, with their brands and kinds. */
async function factsOf(db: Db, shopId: string, lines: Line[]) {
  const ids = [...new Set(lines.map(({ productId }) => productId))]
  if (!ids.length) return () => undefined
  const levels = await priceLevels(db, shopId)
  const rows = await db
    .select({ ...goodsColumns, id: listed.id })
    .from(listed)
    .innerJoin(content, isContent)
    .innerJoin(account, eq(account.id, content.ownerId))
    .where(sql`${listed.id} = any(${sql.param(ids)})`)
  const facts = new Map(
    rows.map(({ id, brand, type, content: goods }) => {
      return [id, { brand, type, ...levelPrices(levels, goods) }]
    }),
  )
  return (id: string) => facts.get(id)
}

/** The goods of a bill by product and colour. Unlisted ones keep the price that stands on the bill. */
async function goodsOf(db: Db, shopId: string, lines: Line[]) {
  const facts = await factsOf(db, shopId, lines)
  const rows = new Map<string, BilledGoods>()
  for (const line of lines) {
    const key = JSON.stringify([line.productId, line.color])
    const price = yuan(line.price)
    const billed = { priceOne: price, priceTwo: price, priceThree: price, priceFour: price }
    const row = rows.get(key) ?? {
      productId: line.productId,
      spxxId: line.productId,
      productCode: line.code,
      brand: '',
      type: '',
      ...billed,
      ...facts(line.productId),
      mainImage: line.image,
      color: line.color,
      sizeList: [],
      tagPrice: yuan(line.tagPrice),
      retailPrice: yuan(line.tagPrice),
    }
    const { skuId, size, num } = line
    row.sizeList.push({ size, sizeName: size, num, price, skuId, spbmId: skuId })
    rows.set(key, row)
  }
  return [...rows.values()]
}

export async function billDetail(db: Db, shopId: string, id: string): Promise<BillDetail> {
  const [row] = await db
    .select({ bill: salesBill, customer: billCustomer, place: warehouse.name })
    .from(salesBill)
    .leftJoin(warehouse, eq(warehouse.id, salesBill.warehouseId))
    .leftJoin(billCustomer, eq(billCustomer.id, salesBill.customerId))
    .where(and(eq(salesBill.id, id), eq(salesBill.shopId, shopId), salesBill.saved))
  const { bill, customer: known, place } = found(row, '单据不存在')
  const [customer] = known ? await withLevels(db, shopId, [known]) : []
  const { phone = '', address = '', priceKey = '', priceType = '' } = customer ?? {}
  return {
    order: { ...billRecord(bill, place ?? ''), priceKey },
    customer: { name: bill.customerName, phone, address, priceKey, priceType },
    goodsList: await goodsOf(db, shopId, await linesOf(db, id)),
    revenueRecord: await paidFor(db, shopId, bill.code),
  }
}

/** The bill for people who were sent its link. */
export async function sharedBill(db: Db, id: string, key: string): Promise<SharedBill> {
  const [row] = await db
    .select({ shopId: salesBill.shopId, shopName: account.name })
    .from(salesBill)
    .innerJoin(account, eq(account.id, salesBill.shopId))
    .where(and(eq(salesBill.id, id), eq(salesBill.shareKey, key)))
  const { shopId, shopName } = found(row, '单据不存在')
  return { ...(await billDetail(db, shopId, id)), shopName }
}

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
  const rows = await page(db, shopId, { ...wish, limit: wish.limit ?? most })
  return {
    name: '出库单',
    rows: [
      heads,
      ...rows.map((row) => [
        row.orderCode,
        row.createTime.slice(0, 10),
        row.region,
        row.name,
        row.num,
        ...[row.goodsPrice, row.freight, row.orderPrice].map(Number),
        row.freightMethod,
        row.logisticsName,
        row.logisticsNumber,
        row.staffName,
        row.isDeliverGoods === yesNo.yes ? '是' : '否',
        row.remark,
      ]),
    ],
  }
}
