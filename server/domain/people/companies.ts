/*
 * Keeps a company's price levels and the applications of those who want its prices.
 * `applyForPrices` checks a wish, stores it as one row for each company and person, and then has
 * `tellWaiting` send the new number of waiting ones to the company. That number is counted afresh
 * from the table each time, so the row must be saved before anybody is told. On loading, the
 * module also registers with `onErase` what an account's erasure has to consider here.
 */
import { and, asc, eq, isNull, ne, or, sql } from 'drizzle-orm'
import type { CompanyLevel } from '@contract/families/companyApi'
import { may } from '@contract/rules/account'
import type { ApplicationState } from '@contract/rules/application'
import { frameTypes } from '@contract/rules/frames'
import { isMobile } from '@contract/rules/mobile'
import { missing } from '@contract/rules/needs'
import { levelSides, type LevelSide } from '@contract/rules/price'
import { now } from '../../clock'
import { personOf, type Context } from '../../context'
import type { Db } from '../../db/connection'
import { account, companyLevel, priceApplication } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { isStaffOf, isStoreOf } from './belonging'

/** The levels in use of one side, or of both, lower stores before customers. */
export async function levelsOf(
  db: Db,
  companyId: string,
  only?: LevelSide,
): Promise<CompanyLevel[]> {
  // A level with an empty discount is not in use and is left out. Without `only` the last
  // condition is undefined, which `and` ignores, so both sides come back. Codes sort as text:
  // '1.1' before '2.1'.
  const levels = await db
    .select({
      name: companyLevel.name,
      discount: companyLevel.discount,
      side: companyLevel.side,
      levelCode: companyLevel.levelCode,
    })
    .from(companyLevel)
    .where(
      and(
        eq(companyLevel.companyId, companyId),
        ne(companyLevel.discount, ''),
        only && eq(companyLevel.side, only),
      ),
    )
    .orderBy(asc(companyLevel.levelCode))
  return levels.map(({ side, ...level }) => ({ ...level, type: levelSides[side] }))
}

export async function applicationCounts(db: Db, companyId: string) {
  const counted = (state: ApplicationState) =>
    sql<number>`count(*) filter (where ${eq(priceApplication.state, state)})::int`
  // An aggregate without grouping gives one row even if nobody applied, with zeros in it, so
  // `counts!` holds. The cast to int matters because Postgres counts in bigint.
  const [counts] = await db
    .select({ waitNum: counted('asked'), passNum: counted('granted'), failNum: counted('refused') })
    .from(priceApplication)
    .where(eq(priceApplication.companyId, companyId))
  return counts!
}

/** All phones of a company learn how many wait for its answer. */
export async function tellWaiting({ db, tell }: Pick<Context, 'db' | 'tell'>, companyId: string) {
  const { waitNum } = await applicationCounts(db, companyId)
  tell(companyId, { jsonType: frameTypes.applicants, applicantNum: waitNum })
}

type Application = Pick<
  typeof priceApplication.$inferInsert,
  'companyId' | 'name' | 'phone' | 'address' | 'message'
>

/** Applies for a company's prices, also through its staff: once, and again after a refusal. */
export async function applyForPrices(
  { db, caller, tell }: Pick<Context, 'db' | 'caller' | 'tell'>,
  application: Application,
) {
  const lacking = missing('priceApplication', {
    ...application,
    isMobile: isMobile(application.phone),
  })
  if (lacking) refuse(lacking)
  const [asked] = await db.select().from(account).where(eq(account.id, application.companyId))
  // The account asked may be a member of staff; from here on the shop they act for is the company,
  // and `renewed` puts its id over the one that was sent.
  const { kind, shopId: companyId } = personOf(found(asked, '店铺不存在'))
  if (companyId === caller.shopId) refuse('这是您自己的店铺')
  // Other shops have no place where applications are decided.
  if (!may(kind, 'companyBusiness')) refuse('该店铺不需要申请，请直接联系卖家')
  const renewed = { ...application, companyId, state: 'asked' as const, createTime: now() }
  // A second wish overwrites the waiting or refused row with the new details and time, and keeps
  // its id. A granted row fails `setWhere`, so nothing is written or returned, and the empty
  // result below means that access exists already.
  const saved = await db
    .insert(priceApplication)
    .values({ id: newId(), userId: caller.userId, ...renewed })
    .onConflictDoUpdate({
      target: [priceApplication.companyId, priceApplication.userId],
      set: renewed,
      setWhere: ne(priceApplication.state, 'granted'),
    })
    .returning({ id: priceApplication.id })
  if (saved.length === 0) refuse('您的申请已通过，可直接查看价格')
  await tellWaiting({ db, tell }, companyId)
}

onErase('companies', {
  owns: [priceApplication],
  // Gives a reason while staff or lower stores are still tied to this account, and an empty string
  // otherwise. Accounts with a removal time no longer count.
  async tie(db, userId) {
    const [member] = await db
      .select({ id: account.id })
      .from(account)
      .where(and(or(isStaffOf(userId), isStoreOf(userId)), isNull(account.removalTime)))
      .limit(1)
    return member ? '您的公司还有员工或下级店铺，请先移除后再注销' : ''
  },
})
