import { desc, eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { toCents, yuan, yuanFixed } from '@contract/rules/money'
import { dayText } from '../../clock'
import { account, revenueRecord } from '../../db/schema'
import { examineRecord, settleRecord } from '../../domain/billing/revenue'
import { action, amount, table, type DeskPage } from './parts'

/** Payments that were noted for bills: they are looked at, then settled. */
export const payments: DeskPage = {
  path: 'payments',
  title: '实收账',
  async show(db) {
    const rows = await db
      .select({ record: revenueRecord, name: account.name })
      .from(revenueRecord)
      .innerJoin(account, eq(account.id, revenueRecord.shopId))
      .where(eq(revenueRecord.saved, true))
      .orderBy(desc(revenueRecord.statementTime), desc(revenueRecord.id))
      .limit(200)
    const settling = (id: string, left: number) =>
      action(
        'payments',
        'settle',
        '销账',
        { id },
        {
          main: true,
          inside: html`<input
            name="amount"
            inputmode="decimal"
            aria-label="金额"
            value="${yuan(left)}"
          />`,
        },
      )
    const nextStep = (record: typeof revenueRecord.$inferSelect) => {
      if (record.writeOffTime) return '已销账'
      if (record.examineTime) return settling(record.id, record.amount - record.writeOffAmount)
      return action('payments', 'examine', '审核', { id: record.id })
    }
    return table(
      ['编号', '店铺', '客户', '日期', '金额', '已销账', ''],
      rows.map(({ record, name }) => [
        record.code,
        name,
        record.customerName,
        dayText(record.statementTime),
        amount(yuanFixed(record.amount)),
        amount(yuanFixed(record.writeOffAmount)),
        nextStep(record),
      ]),
      '还没有实收账',
    )
  },
  actions: {
    examine: async (db, { id = '' }) => `已审核：${await examineRecord(db, id)}`,
    settle: async (db, { id = '', amount: yuanSettled = '' }) =>
      `已销账：${await settleRecord(db, id, toCents(yuanSettled, 0))}`,
  },
}
