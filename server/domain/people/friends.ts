import { and, desc, eq, gte, isNull, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { FriendEntry, FriendList } from '@contract/families/friendsApi'
import { dayText, thisMonth, timeText, today } from '../../clock'
import type { Db } from '../../db/connection'
import { holdsAll } from '../../db/lists'
import { account, follow, shopDay } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { accountOf } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { daysAgo, figuresSince } from '../storefront/figures'
import { stopFollowing } from './follows'

type Kind = 'fans' | 'follows'
/** Whoever is followed follows too. */
const back = alias(follow, 'back')
const defaultGroup = { fans: '新粉丝', follows: '默认分组' }

/** The user with this sign-in phone; "" when there is none. Somebody who leaves is gone already. */
export async function userWithPhone(db: Db, phone: string) {
  const [user] = await db
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.phone, phone), isNull(account.removalTime)))
  return user?.id ?? ''
}

/** The newest relation first. */
async function entries(db: Db, userId: string, kind: Kind, condition?: SQL) {
  const fans = kind === 'fans'
  const other = fans ? follow.followerId : follow.followedId
  const mine = fans ? follow.followedId : follow.followerId
  const products = (days: SQL) =>
    sql<number>`(select coalesce(sum(${shopDay.products}), 0)::int from ${shopDay}
      where ${and(eq(shopDay.shopId, account.id), days)})`
  const rows = await db
    .select({
      followUserId: account.id,
      head: account.head,
      name: account.name,
      newTop: products(gte(shopDay.day, daysAgo(7))),
      total: products(eq(shopDay.day, '')),
      createTime: follow.createTime,
      isFollow: sql<boolean>`${back.followerId} is not null`,
    })
    .from(follow)
    .innerJoin(account, eq(account.id, other))
    .leftJoin(
      back,
      and(eq(back.followerId, follow.followedId), eq(back.followedId, follow.followerId)),
    )
    .where(and(eq(mine, userId), condition))
    .orderBy(desc(follow.createTime))
    .limit(2000)
  return rows.map((row): FriendEntry => ({ ...row, createTime: timeText(row.createTime) }))
}

const named = (name: string) => holdsAll(account.name, name)

export async function friendsNamed(db: Db, userId: string, kind: Kind, name: string) {
  const rows = await entries(db, userId, kind, named(name))
  return rows.map((row) => ({ ...row, groupName: defaultGroup[kind] }))
}

function thisWeek() {
  const start = today()
  const daysSinceMonday = (new Date(+start + 8 * 3600_000).getUTCDay() + 6) % 7
  return new Date(+start - daysSinceMonday * 24 * 3600_000)
}

export const fansSince = (db: Db, userId: string, period?: '1' | '2') =>
  entries(
    db,
    userId,
    'fans',
    period && gte(follow.createTime, period === '1' ? today() : thisMonth()),
  )

export async function friendList(
  db: Db,
  userId: string,
  kind: Kind,
  name: string,
): Promise<FriendList> {
  const list = await entries(db, userId, kind, named(name.trim()))
  const days = { all: '', day: daysAgo(0), week: dayText(thisWeek()), mon: dayText(thisMonth()) }
  const { all, day, week, mon } = (await figuresSince(db, [userId], days))(userId)
  const group = { groupId: userId, groupName: defaultGroup[kind], list, priceList: [] }
  const friendTotal = kind === 'fans' ? all.fans : list.length
  const { head, name: meName } = await accountOf(db, userId)
  const counts = { friendTotal, day: day.fans, week: week.fans, mon: mon.fans }
  return { list: [group], ...counts, meHead: head, meName }
}

onErase('friends', {
  async erase(db, userId) {
    await stopFollowing(db, userId)
    await db.delete(follow).where(eq(follow.followedId, userId))
  },
})

seeds('people', ['accounts'], () => import('./demo'))
