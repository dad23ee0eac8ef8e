/*
 * Fills in what saved bills from earlier lack: the terms, and which prices and freight were typed.
 * It goes shop by shop and in packs, works out each sum anew by today's rules and compares it with
 * the one that was kept. A separate pass moves payments to the customer who now stands on their
 * bill. Results go back as JSON that one statement joins to its table, instead of a statement for
 * each row.
 */
import { and, eq, inArray, isNull, ne, or, sql } from 'drizzle-orm'
import { billSums, offeredPrice } from '@contract/rules/billSums'
import { toCents, yuan } from '@contract/rules/money'
import type { Db } from '../../db/connection'
import { account, billCustomer, revenueRecord, salesBill, salesBillLine } from '../../db/schema'
import { freightRules } from '../orders/freight'
import { billableSizes } from './goods'
import { payerOf } from './revenue'
import { factsOn, factsToday, type Bill } from './terms'

/** As many bills as are read and written at once. */
const pack = 1000

/**
 * Earlier versions kept the sums of a bill, and not what somebody had typed for them: a sum that the shop's rules say
 * today is theirs, and any other was typed.
 */
export async function agreeOnFormerBills(db: Db) {
  // Missing terms mark a bill that is still to be done. Once they are written, another run passes
  // it by.
  const isFormer = and(salesBill.saved, isNull(salesBill.terms))
  const shops = await db
    .selectDistinct({ shopId: salesBill.shopId, level: account.sysLevel })
    .from(salesBill)
    .leftJoin(account, eq(account.id, salesBill.shopId))
    .where(isFormer)
  // The account is joined from the left, so a shop without one still has its bills done, with null
  // as its level.
  for (const { shopId, level } of shops) {
    const ruleTo = await freightRules(db, shopId)
    const rows = await db.select().from(billCustomer).where(eq(billCustomer.shopId, shopId))
    const customers = new Map(rows.map((customer) => [customer.id, customer]))
    const bills = await db
      .select()
      .from(salesBill)
      .where(and(isFormer, eq(salesBill.shopId, shopId)))
    const agreed = bills.map((bill) => {
      // There may be no such customer, or none on the bill. Then the price key is empty and the
      // freight rule is found from the bill itself; without a customer id, the trimmed address
      // says whom the terms are for.
      const customer = customers.get(bill.customerId)
      const terms = {
        of: bill.customerId || bill.address.trim(),
        priceKey: customer?.priceKey ?? '',
        rule: ruleTo(customer ?? bill).rule,
      }
      return { bill, buying: { byLevel: level === '0', terms } }
    })
    // 2500 bills make packs of 1000, 1000 and 500.
    for (let at = 0; at < agreed.length; at += pack)
      await agreeOn(db, shopId, agreed.slice(at, at + pack))
  }
}

/** They left a payment with the customer that its bill had when it was noted. */
export async function followFormerCustomers(db: Db) {
  // A payment knows its bill only by the number, so the shop has to match too. A different name is
  // reason enough, even under the same customer id.
  const strayed = await db
    .select({ payment: revenueRecord, bill: salesBill })
    .from(revenueRecord)
    .innerJoin(
      salesBill,
      and(eq(salesBill.shopId, revenueRecord.shopId), eq(salesBill.code, revenueRecord.billCode)),
    )
    .where(
      and(
        salesBill.saved,
        or(
          ne(revenueRecord.customerId, salesBill.customerId),
          ne(revenueRecord.customerName, salesBill.customerName),
        ),
      ),
    )
  const known = strayed.map(({ payment, bill }) => ({ id: payment.id, ...payerOf(bill, payment) }))
  // The keys of each object must be spelled as in the column list below, or the column would be
  // read as null.
  for (let at = 0; at < known.length; at += pack)
    await db.execute(sql`
      update ${revenueRecord} set customer_id = known."customerId", customer_name = known."customerName",
        text = known.text, words = known.words
      from jsonb_to_recordset(${JSON.stringify(known.slice(at, at + pack))}::jsonb)
        as known(id text, "customerId" text, "customerName" text, text text, words text[])
      where ${revenueRecord.id} = known.id`)
}

interface FormerBill {
  bill: Bill
  buying: Parameters<typeof offeredPrice>[0]
}

async function agreeOn(db: Db, shopId: string, bills: FormerBill[]) {
  const ids = bills.map(({ bill }) => bill.id)
  const lines = await db
    .select()
    .from(salesBillLine)
    .where(inArray(salesBillLine.billId, ids))
    .orderBy(salesBillLine.place)
  // Every bill gets a list, even an empty one, so a bill without lines still receives its terms.
  const linesOf = new Map(bills.map(({ bill }) => [bill.id, [] as typeof lines]))
  for (const line of lines) linesOf.get(line.billId)!.push(line)
  const productIds = lines.map(({ productId }) => productId)
  // Prices and sizes are read once for the pack, not for each bill.
  const today = await factsToday(db, shopId, productIds)
  const skuIds = [...new Set(lines.map(({ skuId }) => skuId))]
  const sizes = await billableSizes(db, shopId, skuIds)
  const known = bills.map(({ bill, buying }) => {
    const own = linesOf.get(bill.id)!
    const facts = factsOn(today, own)
    const goods = own.map(({ place, skuId, num, price, productId }) => {
      // A size that the shop can no longer bill counts as one piece without a weight.
      const { weight = '', pieces = 1 } = sizes.get(skuId) ?? {}
      const colour = { sizes: [], price: null, prices: facts(productId) }
      // With an offered price of 68 yuan, a line at 6800 cents follows the rules and one at 6500
      // was typed.
      const typed = price !== toCents(offeredPrice(buying, colour), 0)
      return { ...colour, billId: bill.id, place, skuId, num, weight, pieces, typed }
    })
    const { freightMethod } = bill
    // Null stands for a freight that nobody typed, so the sum comes from the rule. If it equals
    // the kept one, null is stored; otherwise the kept one is stored as typed.
    const { freight } = billSums({ ...buying, freightMethod, freight: null, goods })
    const typedFreight = freight === bill.freight ? null : yuan(bill.freight)
    return { id: bill.id, terms: buying.terms, typedFreight, goods }
  })
  await db.execute(sql`
    update ${salesBill} set terms = known.terms, typed_freight = known."typedFreight"
    from jsonb_to_recordset(${JSON.stringify(known)}::jsonb) as known(id text, terms jsonb, "typedFreight" text)
    where ${salesBill.id} = known.id`)
  // Lines are found again by bill and place. The objects carry more keys than the statement names,
  // and those are ignored.
  const goods = JSON.stringify(known.flatMap((one) => one.goods))
  await db.execute(sql`
    update ${salesBillLine} set typed = known.typed, weight = known.weight, pieces = known.pieces
    from jsonb_to_recordset(${goods}::jsonb)
      as known("billId" text, place int, typed boolean, weight text, pieces int)
    where ${salesBillLine.billId} = known."billId" and ${salesBillLine.place} = known.place`)
}
