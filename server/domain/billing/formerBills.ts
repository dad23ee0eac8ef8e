import { and, eq, exists, isNull, ne, or, sql } from 'drizzle-orm'
import { billSums, offeredPrice } from '@contract/rules/billSums'
import { toCents, yuan } from '@contract/rules/money'
import type { Db } from '../../db/connection'
import { account, billCustomer, revenueRecord, salesBill, salesBillLine } from '../../db/schema'
import { freightRules } from '../orders/freight'
import { billableSizes } from './goods'
import { linesOf } from './read'
import { followCustomer } from './revenue'
import { factsOf, type Bill } from './terms'

/**
 * Earlier versions kept the sums of a bill, and not what somebody had typed for them: a sum that the shop's rules say
 * today is theirs, and any other was typed.
 */
export async function agreeOnFormerBills(db: Db) {
  const isFormer = and(salesBill.saved, isNull(salesBill.terms))
  const shops = await db
    .selectDistinct({ shopId: salesBill.shopId, level: account.sysLevel })
    .from(salesBill)
    .leftJoin(account, eq(account.id, salesBill.shopId))
    .where(isFormer)
  for (const { shopId, level } of shops) {
    const ruleTo = await freightRules(db, shopId)
    const customers = await db.select().from(billCustomer).where(eq(billCustomer.shopId, shopId))
    const bills = await db
      .select()
      .from(salesBill)
      .where(and(isFormer, eq(salesBill.shopId, shopId)))
    for (const bill of bills) {
      const customer = customers.find(({ id }) => id === bill.customerId)
      const terms = {
        of: bill.customerId || bill.address.trim(),
        priceKey: customer?.priceKey ?? '',
        rule: ruleTo(customer ?? bill).rule,
      }
      await agreeOn(db, bill, { byLevel: level === '0', terms })
    }
  }
}

/** They left a payment with the customer that its bill had when it was noted. */
export async function followFormerCustomers(db: Db) {
  const strayed = db
    .select({ id: revenueRecord.id })
    .from(revenueRecord)
    .where(
      and(
        eq(revenueRecord.shopId, salesBill.shopId),
        eq(revenueRecord.billCode, salesBill.code),
        or(
          ne(revenueRecord.customerId, salesBill.customerId),
          ne(revenueRecord.customerName, salesBill.customerName),
        ),
      ),
    )
  const bills = await db
    .select()
    .from(salesBill)
    .where(and(salesBill.saved, exists(strayed)))
  for (const bill of bills) await followCustomer(db, bill, bill)
}

async function agreeOn(db: Db, bill: Bill, buying: Parameters<typeof offeredPrice>[0]) {
  const lines = await linesOf(db, bill)
  const facts = await factsOf(db, bill.shopId, lines)
  const ids = lines.map(({ skuId }) => skuId)
  const sizes = await billableSizes(db, bill.shopId, ids)
  const goods = lines.map(({ place, skuId, num, price, productId }) => {
    const { weight = '', pieces = 1 } = sizes.get(skuId) ?? {}
    const colour = { sizes: [], price: null, prices: facts(productId) }
    const typed = price !== toCents(offeredPrice(buying, colour), 0)
    return { ...colour, place, skuId, num, weight, pieces, typed }
  })
  const { freightMethod } = bill
  const { freight } = billSums({ ...buying, freightMethod, freight: null, goods })
  await db
    .update(salesBill)
    .set({
      terms: buying.terms,
      typedFreight: freight === bill.freight ? null : yuan(bill.freight),
    })
    .where(eq(salesBill.id, bill.id))
  const known = JSON.stringify(goods)
  await db.execute(sql`
    update ${salesBillLine} set typed = known.typed, weight = known.weight, pieces = known.pieces
    from jsonb_to_recordset(${known}::jsonb) as known(place int, typed boolean, weight text, pieces int)
    where ${salesBillLine.billId} = ${bill.id} and ${salesBillLine.place} = known.place`)
}
