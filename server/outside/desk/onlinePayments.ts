/*
 * Gathers what went wrong with online payments: refunds that need help, payments not placed, and
 * differences between our books and the providers' bills. Each has a condition shared by its list
 * and by `waiting`, so the number in the menu and the tables go by the same rule. Buttons in the
 * rows send the ids back to the actions, which leave the work to the wallet's domain functions and
 * report the sum or day these return.
 */
import { asc, eq, isNull, sql } from 'drizzle-orm'
import { html } from 'hono/html'
import { yuanFixed } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { account, bookDifference, payment, paymentRefund } from '../../db/schema'
import { clearDifference, comparedUntil } from '../../domain/wallet/compareBooks'
import { placeAgain, returnUnplaced } from '../../domain/wallet/payments'
import { refundedByHand, retryRefund } from '../../domain/wallet/refunds'
import { paymentNames, paymentWays } from '../../providers/paymentWays'
import { action, amount, table, unbroken, type DeskPage } from './parts'

/**
 * Serves as the page's address and as the target of its buttons; the two have to agree for an
 * action to be found.
 */
const path = 'onlinePayments'
/**
 * Amounts are held in cents and turned into yuan only for display.
 */
const yuan = (cents: number) => amount(yuanFixed(cents))

/** Those that didn't fail for good are tried again by themselves, but may lack money in the account. */
const needsHelp = sql`${paymentRefund.state} in ('waiting', 'sent', 'failed')
  and (${paymentRefund.state} = 'failed' or ${paymentRefund.trouble} <> '')`
/** Whoever gets money back by hand has to be reached. */
const nameAndPhone = sql<string>`concat_ws(' ', ${account.name}, ${account.phone})`
const isUnplaced = eq(payment.unplaced, true)
const isUncleared = isNull(bookDifference.clearedTime)

async function troubledRefunds(db: Db) {
  // The account is joined loosely, so a refund whose payer has no account row is still listed.
  // `concat_ws` skips nulls, which leaves that payer's cell empty instead of null.
  const rows = await db
    .select({ refund: paymentRefund, provider: payment.provider, payer: nameAndPhone })
    .from(paymentRefund)
    .innerJoin(payment, eq(payment.id, paymentRefund.paymentId))
    .leftJoin(account, eq(account.id, payment.userId))
    .where(needsHelp)
    .orderBy(asc(paymentRefund.createTime))
    .limit(200)
  // Only a failed refund gets buttons. One that is waiting or sent will be tried again by itself,
  // so its row just says so beside the trouble it met.
  return table(
    ['付款人', '退款金额', '支付方式', '商户订单号', '申请时间', '原因', ''],
    rows.map(
      ({ refund: { id, cents, paymentId, createTime, trouble, state }, provider, payer }) => [
        payer,
        yuan(cents),
        paymentNames[provider],
        paymentId,
        unbroken(timeText(createTime)),
        trouble,
        state === 'failed'
          ? html`${action(path, 'retry', '重试', { id }, { main: true })}
            ${action(path, 'byHand', '已线下退款', { id })}`
          : '将自动重试',
      ],
    ),
    '没有异常的退款',
  )
}

async function unplacedPayments(db: Db) {
  // Joined loosely for the same reason as the refunds: money that can't be tied to an account must
  // not drop out of the list.
  const rows = await db
    .select({ payment, payer: nameAndPhone })
    .from(payment)
    .leftJoin(account, eq(account.id, payment.userId))
    .where(isUnplaced)
    .orderBy(asc(payment.paidTime))
    .limit(200)
  return table(
    ['付款人', '金额', '支付方式', '商户订单号', '付款时间', ''],
    rows.map(({ payment: { id, cents, provider, paidTime }, payer }) => [
      payer,
      yuan(cents),
      paymentNames[provider],
      id,
      unbroken(timeText(paidTime)),
      html`${action(path, 'place', '重新入账', { id }, { main: true })}
      ${action(path, 'giveBack', '退回付款人', { id })}`,
    ]),
    '没有未入账的款项',
  )
}

async function differences(db: Db) {
  const rows = await db
    .select()
    .from(bookDifference)
    .where(isUncleared)
    .orderBy(asc(bookDifference.day))
    .limit(200)
  // A side without an amount reads 无. With `ours` at 500 and `theirs` null, the row shows five
  // yuan for this system and 无 for the bill.
  return table(
    ['账单日期', '支付方式', '商户订单号', '退款单号', '本系统', '账单', ''],
    rows.map(({ day, provider, paymentId, refundId, ours, theirs }) => [
      unbroken(day),
      paymentNames[provider],
      paymentId,
      refundId,
      ours ? yuan(ours) : '无',
      theirs ? yuan(theirs) : '无',
      action(path, 'clear', '已核对', { paymentId, refundId }),
    ]),
    '没有对账差异',
  )
}

/** No difference means little where no bill has come. */
async function billsSeen(db: Db) {
  // The calls start together, and `Promise.all` keeps the order of `paymentWays()` however they
  // finish. A way with no day yet is named as not compared, so an empty list isn't taken for
  // matching books.
  const seen = paymentWays().map(async (way) => {
    const day = await comparedUntil(db, way)
    return `${paymentNames[way]}账单${day ? `已核对至${day}` : '尚未核对'}`
  })
  return (await Promise.all(seen)).join('，')
}

/** What providers of payments refused, took for nothing, or have other books of; what has waited longest first. */
export const onlinePayments: DeskPage = {
  path,
  title: '在线支付',
  async waiting(db) {
    // These are full counts, while each list stops at 200 rows; the menu may therefore show more
    // than the tables hold until the oldest are dealt with.
    const counts = await Promise.all([
      db.$count(paymentRefund, needsHelp),
      db.$count(payment, isUnplaced),
      db.$count(bookDifference, isUncleared),
    ])
    return sum(counts)
  },
  async show(db) {
    return html`<h2>异常退款</h2>
      ${await troubledRefunds(db)}
      <h2>未入账款项</h2>
      ${await unplacedPayments(db)}
      <h2>对账差异</h2>
      <p class="quiet">${await billsSeen(db)}</p>
      ${await differences(db)}`
  },
  actions: {
    // `retryRefund` and `refundedByHand` resolve to the cents themselves, whereas `placeAgain` and
    // `returnUnplaced` resolve to an object that holds them.
    retry: async (db, { id = '' }) => `已重新提交退款，￥${yuanFixed(await retryRefund(db, id))}`,
    byHand: async (db, { id = '' }) =>
      `已记为线下退款，￥${yuanFixed(await refundedByHand(db, id))}`,
    place: async (db, { id = '' }) => `已入账，￥${yuanFixed((await placeAgain(db, id)).cents)}`,
    giveBack: async (db, { id = '' }) =>
      `将退回付款人，￥${yuanFixed((await returnUnplaced(db, id)).cents)}`,
    // Payment and refund id together point out the difference, so the row's button sends both. The
    // answer names the refund if there is one, otherwise the payment.
    async clear(db, { paymentId = '', refundId = '' }) {
      const { day } = await clearDifference(db, paymentId, refundId)
      return `已核对${day}的差异：${refundId || paymentId}`
    },
  },
}
