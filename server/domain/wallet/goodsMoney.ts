import { and, eq, gt, gte, or, sql, sum } from 'drizzle-orm'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { goodsMoneyRecord, goodsMoneyTopUp, mallPackage, partnership } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { moveMoney, onPaid, startPayment } from './wallet'

interface Movement {
  partnerId: string
  supplierId: string
  /** Above 0 is paid in or given back, below 0 is used. */
  cents: number
  category: 201 | 202 | 203
  title: string
  orderId: string
}

/** Changes what a partner keeps with a supplier, with its record; never below 0. */
export async function moveGoodsMoney(db: Db, movement: Movement) {
  const { partnerId, supplierId, cents } = movement
  if (cents === 0) return
  const goodsMoney = sql`${partnership.goodsMoney} + ${cents}`
  if (cents > 0)
    // Money that comes in counts even where the two have parted.
    await db
      .insert(partnership)
      .values({ partnerId, supplierId, state: '2', goodsMoney: cents, createTime: now() })
      .onConflictDoUpdate({
        target: [partnership.partnerId, partnership.supplierId],
        set: { goodsMoney },
      })
  else {
    const [covered] = await db
      .update(partnership)
      .set({ goodsMoney })
      .where(and(between(partnerId, supplierId), gte(partnership.goodsMoney, -cents)))
      .returning()
    if (!covered) refuse('货款余额不足')
  }
  await db.insert(goodsMoneyRecord).values({ ...movement, id: newId(), createTime: now() })
}

const between = (partnerId: string, supplierId: string) =>
  and(eq(partnership.partnerId, partnerId), eq(partnership.supplierId, supplierId))

/**
 * The supplier whose goods money can pay an order of a partner: the only one of its goods. Where
 * another partner earns on the sale it can't, because the supplier has had that money already.
 */
export async function goodsMoneySupplier(db: Db, partnerId: string, orderId: string) {
  const [pack, ...others] = await db
    .select()
    .from(mallPackage)
    .where(eq(mallPackage.orderId, orderId))
  if (!pack || others.length || !['', partnerId].includes(pack.distributorId)) return undefined
  const [settled] = await db
    .select()
    .from(partnership)
    .where(and(between(partnerId, pack.supplierId), eq(partnership.state, '3')))
  return settled?.supplierId
}

/** Paid in, used and left; with one supplier, or with all of them. */
export async function goodsMoneyOf(db: Db, partnerId: string, supplierId?: string) {
  const [left] = await db
    .select({ cents: sum(partnership.goodsMoney).mapWith(Number) })
    .from(partnership)
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        supplierId === undefined ? undefined : eq(partnership.supplierId, supplierId),
      ),
    )
  const [used] = await db
    .select({ cents: sum(goodsMoneyRecord.cents).mapWith(Number) })
    .from(goodsMoneyRecord)
    .where(
      and(
        eq(goodsMoneyRecord.partnerId, partnerId),
        supplierId === undefined ? undefined : eq(goodsMoneyRecord.supplierId, supplierId),
        sql`${goodsMoneyRecord.category} <> 201`,
      ),
    )
  const rest = left?.cents ?? 0
  const spent = 0 - (used?.cents ?? 0)
  return { left: rest, used: spent, paidIn: rest + spent }
}

/** What all partners together keep with a supplier. */
export async function goodsMoneyHeldBy(db: Db, supplierId: string) {
  const [held] = await db
    .select({ cents: sum(partnership.goodsMoney).mapWith(Number) })
    .from(partnership)
    .where(eq(partnership.supplierId, supplierId))
  return held?.cents ?? 0
}

export const noGoodsMoney = '该订单不支持货款支付，请选择其他支付方式'

/** Begins to pay in what an order lacks, by WeChat. */
export async function topUpGoodsMoney(
  db: Db,
  { partnerId, orderId, cents }: { partnerId: string; orderId: string; cents: number },
) {
  const supplierId = await goodsMoneySupplier(db, partnerId, orderId)
  if (!supplierId) return refuse(noGoodsMoney)
  const id = newId()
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
  return !!found(row).paidTime
}

const partnershipsOf = (userId: string) =>
  or(eq(partnership.partnerId, userId), eq(partnership.supplierId, userId))

onErase('partnerships', {
  async tie(db, userId) {
    const [kept] = await db
      .select({ goodsMoney: partnership.goodsMoney })
      .from(partnership)
      .where(and(partnershipsOf(userId), gt(partnership.goodsMoney, 0)))
      .limit(1)
    return kept ? '您与合作店铺之间还有货款未结清，请结清后再注销' : ''
  },
  erase: (db, userId) => db.delete(partnership).where(partnershipsOf(userId)),
})
