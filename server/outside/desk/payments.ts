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
    return table(
      ['编号', '店铺', '客户', '日期', '金额', '已销账', ''],
      rows.map(({ record: row, name }) => [
        row.code,
        name,
        row.customerName,
        dayText(row.statementTime),
        amount(yuanFixed(row.amount)),
        amount(yuanFixed(row.writeOffAmount)),
        row.writeOffTime
          ? '已销账'
          : row.examineTime
            ? settling(row.id, row.amount - row.writeOffAmount)
            : action('payments', 'examine', '审核', { id: row.id }),
      ]),
      '还没有实收账',
    )
  },
  actions: {
    examine: async (db, { id = '' }) => `已审核：${await examineRecord(db, id)}`,
    settle: async (db, { id = '', amount = '' }) =>
      `已销账：${await settleRecord(db, id, toCents(amount, 0))}`,
  },
}
