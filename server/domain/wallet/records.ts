import { and, desc, eq, gt, lt } from 'drizzle-orm'
import type { BalanceRecord } from '@contract/families/moneyApi'
import { yuan } from '@contract/rules/money'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, balanceRecord } from '../../db/schema'
import { found } from '../../refusal'

const record = (row: typeof balanceRecord.$inferSelect): BalanceRecord => ({
  id: row.id,
  title: row.title,
  type: row.cents > 0 ? '1' : '2',
  price: yuan(Math.abs(row.cents)),
  createTime: timeText(row.createTime),
  category: row.category,
  orderId: row.orderId,
  remark: row.remark,
})

export async function balanceRecords(
  db: Db,
  userId: string,
  type: BalanceRecord['type'],
  { limit = 15, offset = 1 }: PageWish,
) {
  const rows = await db
    .select()
    .from(balanceRecord)
    .where(
      and(
        eq(balanceRecord.userId, userId),
        type === '1' ? gt(balanceRecord.cents, 0) : lt(balanceRecord.cents, 0),
      ),
    )
    .orderBy(desc(balanceRecord.createTime), desc(balanceRecord.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(record)
}

export async function balanceRecordOf(db: Db, userId: string, id: string) {
  const [row] = await db
    .select({ record: balanceRecord, shopName: account.name })
    .from(balanceRecord)
    .leftJoin(account, eq(account.id, balanceRecord.partnerId))
    .where(and(eq(balanceRecord.id, id), eq(balanceRecord.userId, userId)))
  const { record: own, shopName } = found(row, '记录不存在')
  return { obj: record(own), shopName: shopName ?? '' }
}
