/*
 * Lists the payments noted for bills and moves a record through two steps, examined and then
 * settled. The rows come from saved records joined to the account of their shop, and nextStep ends
 * each row with the button that fits the times on the record, or with a word once it is settled.
 * The buttons name the entries of actions below, which get the record's id from the form and leave
 * the change itself to examineRecord and settleRecord. Amounts are in cents in the records and in
 * yuan on the page.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import { html } from 'hono/html'
import { toCents, yuan, yuanFixed } from '@contract/rules/money'
import { dayText } from '../../clock'
import { account, revenueRecord } from '../../db/schema'
import { examineRecord, settleRecord } from '../../domain/billing/revenue'
import { foundIn, longList } from './list'
import { action, amount, table, type DeskPage } from './parts'

type Revenue = typeof revenueRecord.$inferSelect

/**
 * The sum in the field is a suggestion that the operator may overwrite; what settle receives is
 * the typed text, not the sum computed here.
 */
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

/**
 * The order of the tests matters: an examined record that is also written off must read as
 * settled. With an amount of 5000 and 2000 written off, the form proposes the yuan for 3000 cents.
 */
function nextStep({ id, writeOffTime, examineTime, ...record }: Revenue) {
  if (writeOffTime) return '已销账'
  if (examineTime) return settling(id, record.amount - record.writeOffAmount)
  return action('payments', 'examine', '审核', { id })
}

/** Payments that were noted for bills: they are looked at, then settled. */
export const payments: DeskPage = {
  path: 'payments',
  title: '实收账',
  show: (db, query) =>
    longList(query, {
      searched: '编号、单号、客户、店铺或其手机号',
      // Records not yet written off come first, because false sorts before true. The id breaks
      // ties between equal statement times, so that limit and offset cut steady pages.
      read: ({ search, limit, offset }) =>
        db
          .select({ record: revenueRecord, name: account.name })
          .from(revenueRecord)
          .innerJoin(account, eq(account.id, revenueRecord.shopId))
          .where(
            and(
              eq(revenueRecord.saved, true),
              foundIn(
                [
                  revenueRecord.code,
                  revenueRecord.billCode,
                  revenueRecord.customerName,
                  account.name,
                  account.phone,
                ],
                search,
              ),
            ),
          )
          .orderBy(
            sql`${revenueRecord.writeOffTime} is not null`,
            desc(revenueRecord.statementTime),
            desc(revenueRecord.id),
          )
          .limit(limit)
          .offset(offset),
      show: (rows) =>
        table(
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
        ),
    }),
  actions: {
    examine: async (db, { id = '' }) => `已审核：${await examineRecord(db, id)}`,
    // The typed yuan are turned into cents before they reach settleRecord; the field is renamed
    // here because amount is already the name of an imported helper.
    settle: async (db, { id = '', amount: yuanSettled = '' }) =>
      `已销账：${await settleRecord(db, id, toCents(yuanSettled, 0))}`,
  },
}
