import { and, eq, or, sum } from 'drizzle-orm'
import { may } from '@contract/rules/account'
import type { AheadKind } from '@contract/rules/wallet'
import { mallSteps } from '@contract/rules/mallOrder'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { account, entry, orderParcel, partnership } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { isPartnerOf } from '../people/belonging'
import { returnAdvance, takesMoneyAhead } from './ahead'
import { isGivenAhead, keptAhead, newClaim } from './claims'
import { transfer } from './ledger'
import { keptWith, settleAhead } from './settling'
import { onPaid, startPayment } from './payments'

/**
 * The supplier whose goods money can pay an order of a partner: the only one of its goods. Where
 * another partner earns on the sale it can't, because the supplier has had that money already.
 */
export async function goodsMoneySupplier(db: Db, partnerId: string, orderId: string) {
  const [only, ...others] = await db
    .select()
    .from(orderParcel)
    .where(and(eq(orderParcel.orderId, orderId), isOneOf(orderParcel.state, mallSteps.pay.from)))
  if (!only || others.length || !['', partnerId].includes(only.distributorId)) return undefined
  const { supplierId } = only
  const [pays] = await db
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.id, supplierId), isPartnerOf(supplierId, partnerId)))
  return pays?.id
}

/** Sums of goods money or of the agency fee, with one supplier or with all of them. */
export async function goodsMoneyOf(
  db: Db,
  partnerId: string,
  supplierId?: string,
  kind: AheadKind = 'goodsMoney',
) {
  const left = (await keptAhead(db, { owner: partnerId, at: supplierId }))(kind)
  const [came] = await db
    .select({ cents: sum(entry.cents).mapWith(Number) })
    .from(entry)
    .where(
      and(
        eq(entry.owner, partnerId),
        eq(entry.kind, kind),
        supplierId === undefined ? undefined : eq(entry.at, supplierId),
        isGivenAhead,
      ),
    )
  const paidIn = came?.cents ?? 0
  return { left, paidIn, used: paidIn - left }
}

/** The goods money that can pay an order, also of who sells goods of their own by now and has some left. */
export async function goodsMoneyFor(db: Db, { userId, kind }: Caller, orderId: string) {
  const supplierId = await goodsMoneySupplier(db, userId, orderId)
  if (!supplierId) return undefined
  const { left } = await goodsMoneyOf(db, userId, supplierId)
  return left || may(kind, 'resell') ? { supplierId, left } : undefined
}

export const noGoodsMoney = '该订单不支持货款支付，请选择其他支付方式'

/** Begins a payment by WeChat of the goods money that an order lacks. */
export async function topUpGoodsMoney(
  db: Db,
  { partnerId, orderId, cents }: { partnerId: string; orderId: string; cents: number },
) {
  const supplierId = await goodsMoneySupplier(db, partnerId, orderId)
  if (!supplierId || !(await takesMoneyAhead(db, supplierId))) return refuse(noGoodsMoney)
  const agreed: TopUp = { supplierId, orderId }
  const payId = newId()
  const wxpay = await startPayment(db, {
    provider: 'wechat',
    purpose: 'goodsMoney',
    refId: payId,
    agreed,
    at: orderId,
    cents,
    userId: partnerId,
  })
  return { payId, wxpay }
}

interface TopUp {
  supplierId: string
  orderId: string
}

interface Between {
  partnerId: string
  supplierId: string
}

/** A supplier that was given money owes its worth in goods. */
export const owed = (
  db: Db,
  kind: AheadKind,
  { partnerId, supplierId }: Between,
  cents: number,
  title: string,
  category = 201,
) => newClaim(db, { kind, owner: partnerId, at: supplierId, cents, category, title })

/** The supplier has the money from now on: orders that are paid from it bring nothing more. */
export const creditGoodsMoney = async (
  db: Db,
  { partnerId, supplierId, cents }: Between & { cents: number },
  orderId = '',
) =>
  transfer(db, orderId, [
    { kind: 'provider', owner: 'wechat', cents: -cents },
    {
      kind: 'wallet',
      owner: supplierId,
      cents,
      category: 29,
      title: '合伙人货款充值',
      partnerId,
    },
    ...(await owed(db, 'goodsMoney', { partnerId, supplierId }, cents, '货款充值')),
  ])

onPaid<TopUp>('goodsMoney', async (db, payment, { supplierId, orderId }) => {
  if (!(await takesMoneyAhead(db, supplierId))) return returnAdvance(db, payment, '货款充值')
  const { userId: partnerId, cents } = payment
  await creditGoodsMoney(db, { partnerId, supplierId, cents }, orderId)
})

onErase('partnerships', {
  forgo: (db, userId) => settleAhead(db, userId, 'account'),
  tie: async (db, userId) =>
    (await keptWith(db, userId)).length ? '您还有货款或储值未结清，请结清后再注销' : '',
  erase: (db, userId) =>
    db
      .delete(partnership)
      .where(or(eq(partnership.partnerId, userId), eq(partnership.supplierId, userId))),
})
