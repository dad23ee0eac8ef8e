import { and, desc, eq } from 'drizzle-orm'
import type { PriceApplication } from '@contract/families/companyApi'
import type { answerTo, ApplicationState } from '@contract/rules/application'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, type Days, type PageWish } from '../../db/lists'
import { forgetWishes } from '../../db/once'
import { priceApplication } from '../../db/schema'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { readAccount } from '../accounts/accounts'
import { takeStep } from '../steps'
import { levelOf } from './levels'
import { priceSteps } from './prices'

interface Wish extends PageWish, Days {
  state: ApplicationState
}

export async function priceApplications(
  db: Db,
  companyId: string,
  { state, limit = 10, offset = 1, ...days }: Wish,
): Promise<PriceApplication[]> {
  const rows = await db
    .select()
    .from(priceApplication)
    .where(
      and(
        eq(priceApplication.companyId, companyId),
        eq(priceApplication.state, state),
        madeBetween(priceApplication.createTime, days),
      ),
    )
    .orderBy(desc(priceApplication.createTime), desc(priceApplication.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ id, name, phone, address, message, levelCode, ...row }) => {
    const createTime = timeText(row.createTime)
    const mon = Number(createTime.slice(5, 7))
    return { id, name, phone, address, message, levelCode, createTime, mon }
  })
}

/** Lets somebody see and pay the prices of a level, or no longer. */
export async function grantLevel(
  db: Db,
  companyId: string,
  { id, answer, levelCode }: { id: string; answer: ReturnType<typeof answerTo>; levelCode: string },
) {
  const [row] = await db
    .select()
    .from(priceApplication)
    .where(and(eq(priceApplication.id, id), eq(priceApplication.companyId, companyId)))
  const application = found(row, '申请不存在')
  if (answer === 'grant') await levelOf(db, companyId, 'customers', levelCode)
  // The same answer once more is no news to the customer.
  if (answer === 'grant' && application.state === 'granted' && application.levelCode === levelCode)
    refuse(priceSteps.stands.granted)
  await takeStep(db, priceSteps, [application], answer, { levelCode })
  if (answer === 'refuse')
    await forgetWishes(db, application.userId, ['companyApi/applyToViewThePurchasePrice'])
  const { name } = await readAccount(db, companyId)
  const said = answer === 'grant' ? '已通过您的客户申请，商品按您的价格显示' : '未通过您的客户申请'
  await notify(db, application.userId, 'news', '客户申请', {
    aboutId: companyId,
    message: name + said,
  })
}
