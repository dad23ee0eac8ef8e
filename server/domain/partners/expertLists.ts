import { and, desc, eq, isNull, sum, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { ExpertRow } from '@contract/families/expertApi'
import { yuan } from '@contract/rules/money'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { madeBetween, type Days, type PageWish } from '../../db/lists'
import { account, expert } from '../../db/schema'

const inviter = alias(account, 'inviter')

/** Experts with their accounts and the names of those who brought them, the latest first. */
const experts = (db: Db, which: SQL | undefined, { limit = 10, offset = 1 }: PageWish) =>
  db
    .select({ own: expert, head: account.head, name: account.name, inviteName: inviter.name })
    .from(expert)
    .innerJoin(account, eq(account.id, expert.userId))
    .leftJoin(inviter, eq(inviter.id, expert.inviterId))
    .where(which)
    .orderBy(desc(expert.createTime), expert.userId)
    .limit(limit)
    .offset((offset - 1) * limit)

/** The experts of a shop; for an expert the ones they brought, without their contact. */
export async function expertsOf(
  db: Db,
  { kind, userId }: Caller,
  page: PageWish,
): Promise<ExpertRow[]> {
  const brought = kind === 'expert'
  const which = eq(brought ? expert.inviterId : expert.shopId, userId)
  const rows = await experts(db, and(which, isNull(expert.endTime)), page)
  return rows.map(({ own: { userId: id, phone, address, price, createTime, name }, ...row }) => ({
    id,
    name,
    price: yuan(price),
    createTime: timeText(createTime),
    phone: brought ? '' : phone,
    address: brought ? '' : address,
    inviteName: row.inviteName ?? '',
  }))
}

/** The fees that experts have paid to a shop, and their sum. */
export async function expertFees(db: Db, shopId: string, page: PageWish) {
  const which = eq(expert.shopId, shopId)
  const rows = await experts(db, which, page)
  const [all] = await db
    .select({ cents: sum(expert.price).mapWith(Number) })
    .from(expert)
    .where(which)
  return {
    totalPrice: yuan(all?.cents ?? 0),
    list: rows.map(({ own, head, name }) => ({
      id: own.userId,
      head,
      name,
      price: yuan(own.price),
      createTime: timeText(own.createTime),
    })),
  }
}

/** The experts whom somebody has brought in a period, and the rewards for them. */
export async function invitedExperts(db: Db, inviterId: string, wish: PageWish & Days) {
  const which = and(eq(expert.inviterId, inviterId), madeBetween(expert.createTime, wish))
  const rows = await experts(db, which, wish)
  const [all] = await db
    .select({ cents: sum(expert.reward).mapWith(Number) })
    .from(expert)
    .where(which)
  return {
    total: await db.$count(expert, which),
    totalPrice: yuan(all?.cents ?? 0),
    list: rows.map(({ own, head, name }) => ({
      id: own.userId,
      head,
      name,
      inviteReward: yuan(own.reward),
      createTime: timeText(own.createTime),
    })),
  }
}
