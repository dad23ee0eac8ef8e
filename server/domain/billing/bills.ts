import { randomBytes } from 'node:crypto'
import { and, eq } from 'drizzle-orm'
import type { SharedEditing } from '@contract/fields'
import { otherTotal } from '@contract/rules/bill'
import { billSums, heldTerms, priceOf, type Buying } from '@contract/rules/billSums'
import { toCents, yuan } from '@contract/rules/money'
import { needs } from '@contract/rules/needs'
import { dayText, momentOf, now } from '../../clock'
import type { Db } from '../../db/connection'
import { product, salesBill, salesBillLine, skuPieces } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse, refuseOvertaken } from '../../refusal'
import { moveStock, type StockChange } from '../products/stock'
import { findable, nextNumber } from './book'
import { customerOf } from './customers'
import { billableSizes } from './goods'
import { linesOf } from './read'
import { followCustomer } from './revenue'
import { agreedOn, colourOf, factsOf, termsOf, type Bill, type Facts, type Line } from './terms'
import { warehouseOf } from './warehouses'

/** A hundred billion yuan; more is a slip of the finger. */
const mostCents = 10 ** 13

export interface BillForm extends Partial<SharedEditing> {
  id: string
  /** The day that stands on it. */
  createTime: string
  customerId: string
  customerName: string
  /** Of somebody who isn't among the customers. */
  address?: string
  /** As the company's pickers name it; all of them together, or none, for a seller's own book. */
  warehouseId?: string
  staffName: string
  staffCode?: string
  remark: string
  freightMethod: string
  freight?: number
  /** False where it follows from the shop's rules; as for the prices below. */
  freightTyped?: boolean
  logisticsName: string
  logisticsNumber?: string
  deliverable: boolean
  goods: { skuId: string; num: number; price: number; typed?: boolean }[]
}

export async function newBill(db: Db, shopId: string) {
  const [id, code] = [newId(), await nextNumber(db, shopId, 'bills')]
  const shareKey = randomBytes(9).toString('base64url')
  await db.insert(salesBill).values({ id, shopId, code, shareKey, billTime: now() })
  return { orderCode: code, id, shareKey }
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

/** Says which size has left the shop while its bill was being written: no picker has it any more. */
async function refuseGone(db: Db, shopId: string, id: string): Promise<never> {
  const [gone] = await db
    .select({ names: skuPieces.names, name: product.name })
    .from(skuPieces)
    .innerJoin(product, eq(product.id, skuPieces.productId))
    .where(and(eq(skuPieces.skuId, id), eq(product.ownerId, shopId)))
  if (!gone) return refuse('商品规格已变化，请重新录入')
  const [colour, size] = JSON.parse(gone.names.at(-1)!)
  const named = [gone.name, colour, size].filter(Boolean).join(' ')
  return refuse(`${named}已从店铺下架，请将其数量改为0后再保存`)
}

/** Goods that are gone from the shop stay on a bill as they stood there. */
async function writtenLines(db: Db, bill: Bill, before: Line[], goods: BillForm['goods']) {
  const ids = goods.map(({ skuId }) => skuId)
  const sizes = await billableSizes(db, bill.shopId, ids)
  const sizeOf = (id: string) => before.find(({ skuId }) => skuId === id) ?? sizes.get(id)
  const gone = ids.find((id) => !sizeOf(id))
  if (gone) return refuseGone(db, bill.shopId, gone)
  return goods.map(({ skuId, num, price, typed = true }, place): Line => {
    const size = sizeOf(skuId)!
    return {
      billId: bill.id,
      place,
      skuId,
      num,
      price,
      typed,
      weight: size.weight,
      pieces: size.pieces,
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

interface Writing {
  before: Line[]
  lines: Line[]
  form: Omit<BillForm, 'goods'>
  facts: Facts
}

/** What a bill comes to by these terms, and whether its writer was told the same. */
function reckonedBy(buying: Buying, { before, lines, form, facts }: Writing) {
  const { freightMethod, freight = 0, freightTyped = true } = form
  const typedFreight = freightTyped ? yuan(form.freight) : null
  const goods = lines.map((line) => ({
    skuId: line.skuId,
    num: line.num,
    weight: line.weight,
    pieces: line.pieces,
    sizes: [...before, ...lines]
      .filter((other) => colourOf(other) === colourOf(line))
      .map(({ skuId }) => skuId),
    price: line.typed ? yuan(line.price) : null,
    prices: facts(line.productId),
  }))
  const sums = billSums({ ...buying, freightMethod, freight: typedFreight, goods })
  const prices = goods.map((row) => toCents(priceOf(buying, row), 0))
  const isTold = sums.freight === freight && lines.every(({ price }, n) => price === prices[n])
  return { ...sums, typedFreight, terms: heldTerms(buying), isTold }
}

/**
 * What follows from a bill as it was sent: the same rule tells the phone what its customer owes. Where
 * it says something else here, the shop has changed a price or a rule meanwhile, and nothing is saved.
 */
async function reckoned(db: Db, bill: Bill, byLevel: boolean, writing: Omit<Writing, 'facts'>) {
  const { before, lines, form } = writing
  const facts = await factsOf(db, bill.shopId, [...before, ...lines])
  const terms = await termsOf(db, bill.shopId, form)
  const agreed = bill.saved ? agreedOn(bill, before) : null
  const sums = reckonedBy({ byLevel, terms, agreed }, { ...writing, facts })
  if (sums.isTold) return sums
  // Its writer may not have heard yet that it was saved, and reckons as for a new one.
  const anew = reckonedBy({ byLevel, terms }, { ...writing, facts })
  if (anew.isTold) return anew
  return refuse(otherTotal(sums.total))
}

/**
 * Saves a bill, for the first time or again: its sums are those of its lines, and the stock follows
 * by the difference. So the same bill sent twice changes nothing. Answers whether it is new.
 */
export async function saveBill(
  db: Db,
  shopId: string,
  { goods, ...form }: BillForm,
  { byLevel = false } = {},
) {
  const bill = await openBill(db, shopId, form.id)
  const version = refuseOvertaken(bill.version, form)
  const customer = form.customerId ? await customerOf(db, shopId, form.customerId) : undefined
  const warehouseId = await warehouseOf(db, shopId, form.warehouseId)
  const before = await linesOf(db, bill)
  const lines = await writtenLines(db, bill, before, goods)
  const sums = await reckoned(db, bill, byLevel, { before, lines, form })
  const { freight, typedFreight, terms } = sums
  if (!bill.saved && !sums.total) refuse(needs.ownBill.total)
  if (sums.total > mostCents) refuse(needs.ownBill.totalIsSound)

  await db.delete(salesBillLine).where(eq(salesBillLine.billId, bill.id))
  if (lines.length) await db.insert(salesBillLine).values(lines)
  await db
    .update(salesBill)
    .set({
      saved: true,
      version,
      warehouseId,
      billTime: billTimeFor(bill, form.createTime.slice(0, 10)),
      customerId: form.customerId,
      customerName: form.customerName,
      address: customer ? '' : (form.address ?? ''),
      region: customer?.region ?? '',
      staffName: form.staffName,
      staffCode: form.staffCode ?? '',
      remark: form.remark,
      freightMethod: form.freightMethod,
      logisticsName: form.logisticsName,
      logisticsNumber: form.logisticsNumber ?? '',
      deliverable: form.deliverable,
      // The paper says what was agreed on before.
      printed: false,
      freight,
      typedFreight,
      terms,
      goods: sums.goods,
      pieces: sums.pieces,
      ...findable(
        shopId,
        lines.map(({ code }) => code),
      ),
    })
    .where(eq(salesBill.id, bill.id))
  const { customerId, customerName } = form
  if (bill.saved && (bill.customerId !== customerId || bill.customerName !== customerName))
    await followCustomer(db, bill, { customerId, customerName })
  // A wholesaler writes down what has long left the house.
  const about = { reason: 'bill' as const, orderId: bill.id, belowZero: true }
  const [back, out] = [stockOf(before, 1), stockOf(lines, -1)]
  const samePlace = bill.warehouseId === warehouseId
  if (!samePlace) await moveStock(db, netOf(back), { ...about, place: bill.warehouseId })
  await moveStock(db, netOf(samePlace ? [...back, ...out] : out), { ...about, place: warehouseId })
  return { bill, isNew: !bill.saved }
}

export async function setDeliverable(db: Db, shopId: string, id: string, deliverable: boolean) {
  await openBill(db, shopId, id)
  await db.update(salesBill).set({ deliverable, version: newId() }).where(eq(salesBill.id, id))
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
