import { and, eq, isNull } from 'drizzle-orm'
import { minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { payment } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { newId } from '../../ids'
import { logError } from '../../log'
import { paymentProviders } from '../../providers'
import { Declined, type Start, type Wish } from '../../providers/paymentProvider'
import { askForPayment, inTurns, isPaymentOpen } from './hearPayment'
import { hasBeenPaid, newPaymentKey, paymentByKey, type Payment } from './payments'

type Payer = Pick<Wish, 'place' | 'from' | 'openId' | 'back'>

/** As the provider's page and the payer's own list of payments name them. */
const subjects: Record<string, string> = {
  order: '购买商品',
  wallet: '余额充值',
  recharge: '店铺储值',
  goodsMoney: '货款充值',
  partnerFee: '合伙人款项',
  expertFee: '达人门槛金',
}

/** Payments that the payer left are closed before another one begins; one of them may have been paid. */
async function closeTriesBefore(database: Db, { wishId }: Payment) {
  const left = and(eq(payment.wishId, wishId), eq(payment.state, 'cancelled'), isPaymentOpen)
  await inTurns(await database.select().from(payment).where(left), (before) =>
    askForPayment(database, before).catch((error) => logError(`payment ${before.id}`, error)),
  )
}

/** WeChat takes a number for one payer at one place, Alipay for all. */
const placeOf = ({ provider }: Payment, { place, from, openId }: Payer) =>
  provider === 'alipay' ? 'anywhere' : [place, place === 'phone' ? from : openId].join(' ')

/** The payment goes on under a new number; the old one, which is closed, keeps what may still come. */
const renew = (database: Db, { id, key }: Payment) =>
  transaction(database, async (db) => {
    const [old] = await db
      .update(payment)
      .set({ key: newPaymentKey(), state: 'cancelled' })
      .where(and(eq(payment.id, id), eq(payment.key, key), eq(payment.state, 'waiting')))
      .returning()
    if (!old) return
    const { provider, purpose, refId, userId, agreed, at, wishId, cents, until } = old
    const same = { provider, purpose, refId, userId, agreed, at, wishId, cents, until }
    await db.insert(payment).values({ ...same, id: newId(), key, createTime: now() })
  })

/**
 * Lets a payer go on to the provider, from wherever the payment is opened. `over`: it was given up or
 * its time has passed.
 */
export async function openPayment(
  database: Db,
  key: string,
  payer: Payer,
): Promise<Start | 'paid' | 'over'> {
  const first = await paymentByKey(database, key)
  if (first?.state === 'waiting') await closeTriesBefore(database, first)
  if (first && (await hasBeenPaid(database, first))) return 'paid'
  for (let tries = 0; tries < 4; tries++) {
    const row = await paymentByKey(database, key)
    if (row?.state === 'paid') return 'paid'
    const provider = row && paymentProviders()[row.provider]
    // Providers want a minute at least.
    const until = row?.until ?? now()
    if (!provider || row.state !== 'waiting' || +until - +now() < 1.2 * minute) return 'over'
    const place = placeOf(row, payer)
    if (!row.openedAt) {
      const isMine = and(
        eq(payment.id, row.id),
        eq(payment.openedAt, ''),
        isNull(payment.closedTime),
      )
      await database.update(payment).set({ openedAt: place }).where(isMine)
    } else if (row.openedAt === place && !row.closedTime)
      try {
        const { id, cents, purpose } = row
        const subject = subjects[purpose] ?? 'Velvora'
        return await provider.start({ ...payer, id, cents, subject, until })
      } catch (error) {
        if (!(error instanceof Declined && error.reason === 'used')) throw error
        if ((await askForPayment(database, row, true)) === 'paid') return 'paid'
        await renew(database, row)
      }
    else {
      if ((await askForPayment(database, row, true)) === 'paid') return 'paid'
      await renew(database, row)
    }
  }
  throw new Error(`payment ${first?.id} can't be opened`)
}
