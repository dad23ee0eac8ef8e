import { and, eq } from 'drizzle-orm'
import { balanceRecord, withdrawal } from '../../db/schema'
import type { DemoStep } from '../../demo/world'
import { moveMoney } from './wallet'
import { applyForWithdrawal, bindPayee, moveWithdrawal } from './withdrawals'

/** Paid out some days ago, and one that waits on the operator desk. In yuan. */
const withdrawals = [
  { days: 9, yuan: 500, paidOut: true },
  { days: 0.4, yuan: 200, paidOut: false },
]

export const seed: DemoStep = async (db, { idOf, daysAgo }) => {
  const buyer = idOf('苏苏爱逛街')
  await moveMoney(db, { userId: buyer, cents: 50_000, category: 29, title: '余额充值' })
  await db
    .update(balanceRecord)
    .set({ createTime: daysAgo(8) })
    .where(and(eq(balanceRecord.userId, buyer), eq(balanceRecord.category, 29)))

  const userId = idOf('林夕女装')
  const payee = { openId: `demo-${userId}`, wechatName: '林夕' }
  await bindPayee(db, userId, payee.openId, payee.wechatName)
  for (const { days, yuan, paidOut } of withdrawals) {
    const cents = yuan * 100
    const { id } = await applyForWithdrawal(db, { userId, cents, ...payee })
    const createTime = daysAgo(days)
    if (paidOut) {
      await moveWithdrawal(db, id, 'begin')
      await moveWithdrawal(db, id, 'payOut')
      await db
        .update(withdrawal)
        .set({ endTime: daysAgo(days - 1) })
        .where(eq(withdrawal.id, id))
    }
    await db.update(withdrawal).set({ createTime }).where(eq(withdrawal.id, id))
    await db
      .update(balanceRecord)
      .set({ createTime })
      .where(and(eq(balanceRecord.userId, userId), eq(balanceRecord.cents, -cents)))
  }
}
