/*
 * Keeps the balance in cents that a partner holds with a supplier, on their partnership row, with
 * a record of each movement. Balance changes here go through moveGoodsMoney, which checks and
 * changes in one step. A top-up is stored unpaid before the WeChat payment starts; once that is
 * paid, the handler marks it, raises the partner's balance and credits the supplier's wallet with
 * the same sum.
 */
import { and, eq, gte, sql } from 'drizzle-orm'
import { now } from '../clock'
import type { Db } from '../db/connection'
import { goodsMoneyRecord, goodsMoneyTopUp, mallPackage, partnership } from '../db/schema'
import { newId } from '../ids'
import { found, refuse } from '../refusal'
import { moveMoney, onPaid, startPayment } from './wallet'

interface Movement {
  partnerId: string
  supplierId: string
  /** Above 0 is paid in or given back, below 0 is used. */
  cents: number
  /**
   * 201 marks money paid in; goodsMoneyOf nets the other categories into what was used.
   */
  category: 201 | 202 | 203
  title: string
  orderId: string
}

/** Changes what a partner keeps with a supplier, with its record; never below 0. */
export async function moveGoodsMoney(db: Db, movement: Movement) {
  const { partnerId, supplierId, cents } = movement
  if (cents === 0) return
  // The check sits in the update itself, so two uses at once can't both spend the same money. With
  // cents at -500 the row matches only if it holds 500 or more; a positive sum passes for any
  // balance that isn't negative.
  const [covered] = await db
    .update(partnership)
    .set({ goodsMoney: sql`${partnership.goodsMoney} + ${cents}` })
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        eq(partnership.supplierId, supplierId),
        gte(partnership.goodsMoney, -cents),
      ),
    )
    .returning()
  // No partnership between the two ends here as well, with the same words.
  if (!covered) refuse('货款余额不足')
  await db.insert(goodsMoneyRecord).values({ ...movement, id: newId(), createTime: now() })
}

/** Whose goods an order holds; goods money pays only orders of one supplier. */
export async function supplierOf(db: Db, orderId: string) {
  const rows = await db
    .select({ supplierId: mallPackage.supplierId })
    .from(mallPackage)
    .where(eq(mallPackage.orderId, orderId))
  // An order without packages, or with more than one, has no single supplier to name.
  return rows.length === 1 ? rows[0]!.supplierId : undefined
}

/** Paid in, used and left; with one supplier, or with all of them. */
export async function goodsMoneyOf(db: Db, partnerId: string, supplierId?: string) {
  const [left] = await db
    .select({ cents: sql<number>`coalesce(sum(${partnership.goodsMoney}), 0)::int` })
    .from(partnership)
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        supplierId === undefined ? undefined : eq(partnership.supplierId, supplierId),
      ),
    )
  // Uses are stored below 0 and what is given back above 0, so the negated sum is the net use:
  // -500 and +200 make 300.
  const [used] = await db
    .select({ cents: sql<number>`coalesce(-sum(${goodsMoneyRecord.cents}), 0)::int` })
    .from(goodsMoneyRecord)
    .where(
      and(
        eq(goodsMoneyRecord.partnerId, partnerId),
        supplierId === undefined ? undefined : eq(goodsMoneyRecord.supplierId, supplierId),
        sql`${goodsMoneyRecord.category} <> 201`,
      ),
    )
  // Paid in is derived, not read from the 201 records: 700 left and 300 used make 1000.
  return { left: left!.cents, used: used!.cents, paidIn: left!.cents + used!.cents }
}

/** What all partners together keep with a supplier. */
export async function goodsMoneyHeldBy(db: Db, supplierId: string) {
  const [held] = await db
    .select({ cents: sql<number>`coalesce(sum(${partnership.goodsMoney}), 0)::int` })
    .from(partnership)
    .where(eq(partnership.supplierId, supplierId))
  return held!.cents
}

/** Begins to pay in what an order lacks, by WeChat. */
export async function topUpGoodsMoney(
  db: Db,
  { partnerId, orderId, cents }: { partnerId: string; orderId: string; cents: number },
) {
  const supplierId = await supplierOf(db, orderId)
  const [partner] = await db
    .select()
    .from(partnership)
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        eq(partnership.supplierId, supplierId ?? ''),
        eq(partnership.state, '3'),
      ),
    )
  if (!supplierId || !partner) return refuse('您还不是该店铺的合伙人')
  const id = newId()
  // Stored before the payment starts, as its id is the refId by which the paid handler finds it.
  await db
    .insert(goodsMoneyTopUp)
    .values({ id, partnerId, supplierId, orderId, cents, createTime: now() })
  const wxpay = await startPayment(db, {
    provider: 'wechat',
    purpose: 'goodsMoney',
    refId: id,
    cents,
    userId: partnerId,
  })
  return { payId: id, wxpay }
}

/** The supplier has the money from now on: orders paid from it bring nothing more. */
onPaid('goodsMoney', async (db, payment) => {
  const [topUp] = await db
    .update(goodsMoneyTopUp)
    .set({ paidTime: now() })
    .where(eq(goodsMoneyTopUp.id, payment.refId))
    .returning()
  // Partner, supplier and sum come from the stored top-up, not from the payment.
  const { partnerId, supplierId, orderId, cents } = found(topUp)
  await moveGoodsMoney(db, {
    partnerId,
    supplierId,
    cents,
    category: 201,
    title: '货款充值',
    orderId,
  })
  await moveMoney(db, {
    userId: supplierId,
    cents,
    category: 29,
    title: '合伙人货款充值',
    orderId,
    partnerId,
  })
})

export async function isToppedUp(db: Db, partnerId: string, id: string) {
  const [row] = await db
    .select()
    .from(goodsMoneyTopUp)
    .where(and(eq(goodsMoneyTopUp.id, id), eq(goodsMoneyTopUp.partnerId, partnerId)))
  // Somebody else's top-up counts as not found, not as unpaid.
  return !!found(row).paidTime
}
