import { and, eq, ne, type SQL } from 'drizzle-orm'
import type { ApplicationState } from '@contract/rules/application'
import type { StepTable } from '@contract/rules/steps'
import type { Db } from '../../db/connection'
import { forgetWishes } from '../../db/once'
import { priceApplication } from '../../db/schema'
import { notify } from '../../notices'
import { readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { takeStep, type Machine } from '../steps'

/** A company may change its mind either way, and give a customer another level. */
export const priceSteps: Machine<ApplicationState> = {
  table: priceApplication,
  steps: {
    grant: { by: ['seller'], from: ['asked', 'refused', 'granted'], to: 'granted' },
    refuse: { by: ['seller'], from: ['asked', 'granted'], to: 'refused' },
  } satisfies StepTable<ApplicationState>,
  stands: { asked: '申请还未处理', granted: '该申请已通过', refused: '该申请已拒绝' },
}

/**
 * Ends a company's prices, or the wish for them, of people who haven't asked for that: they are told `why`,
 * which goes on after the company's name.
 */
export async function endPrices(db: Db, which: SQL | undefined, title: string, why: string) {
  const ended = await db.select().from(priceApplication).where(and(which)).for('update')
  if (!ended.length) return
  await takeStep(db, priceSteps, ended, 'refuse')
  for (const { userId, companyId } of ended) {
    await forgetWishes(db, userId, ['companyApi/applyToViewThePurchasePrice'])
    const { name } = await readAccount(db, companyId)
    await notify(db, userId, 'news', title, { aboutId: companyId, message: name + why })
  }
}

onErase('prices', {
  close(db, userId) {
    const given = and(eq(priceApplication.companyId, userId), ne(priceApplication.state, 'refused'))
    return endPrices(db, given, '客户价格已取消', '已注销账号')
  },
})
