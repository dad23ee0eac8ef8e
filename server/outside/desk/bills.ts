import { and, asc, desc, eq } from 'drizzle-orm'
import { html } from 'hono/html'
import { yuanFixed } from '@contract/rules/money'
import { dayText } from '../../clock'
import { account, salesBill } from '../../db/schema'
import { markBill } from '../../domain/billing/bills'
import { foundIn, longList } from './list'
import { action, amount, table, type DeskPage } from './parts'

type Act = NonNullable<DeskPage['actions']>[string]
const mark =
  (kind: 'locked' | 'printed', on: boolean, said: string): Act =>
  async (db, { id = '' }) =>
    `${said}：${await markBill(db, id, kind, on)}`

/** Stands for the back office of those who write bills. */
export const bills: DeskPage = {
  path: 'bills',
  title: '出库单',
  show: (db, query) =>
    longList(query, {
      searched: '单号、客户、店铺或其手机号',
      read: ({ search, limit, offset }) =>
        db
          .select({ bill: salesBill, name: account.name })
          .from(salesBill)
          .innerJoin(account, eq(account.id, salesBill.shopId))
          .where(
            and(
              eq(salesBill.saved, true),
              foundIn(
                [salesBill.code, salesBill.customerName, account.name, account.phone],
                search,
              ),
            ),
          )
          .orderBy(asc(salesBill.printed), desc(salesBill.billTime), desc(salesBill.id))
          .limit(limit)
          .offset(offset),
      show: (rows) =>
        table(
          ['单号', '店铺', '客户', '日期', '金额', '状态', ''],
          rows.map(({ bill: { id, locked, printed, ...bill }, name }) => [
            bill.code,
            name,
            bill.customerName,
            dayText(bill.billTime),
            amount(yuanFixed(bill.goods + bill.freight)),
            [locked && '已锁单', printed && '已打单'].filter(Boolean).join('，'),
            html`${action('bills', locked ? 'unlock' : 'lock', locked ? '解锁' : '锁单', { id })}
            ${printed ? '' : action('bills', 'print', '已打单', { id })}`,
          ]),
          '还没有出库单',
        ),
    }),
  actions: {
    lock: mark('locked', true, '已锁单'),
    unlock: mark('locked', false, '已解锁'),
    print: mark('printed', true, '已打单'),
  },
}
