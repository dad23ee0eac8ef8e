import { and, desc, eq, gte, ilike, isNull, or, sql, type SQL } from 'drizzle-orm'
import type { FriendEntry, FriendList } from '@contract/families/friendsApi'
import { now, thisMonth, timeText, today } from '../../clock'
import type { Db } from '../../db/connection'
import { containing } from '../../db/lists'
import { account, follow, product } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { onErase } from '../accounts/leaving'
import { isOnShelf, listed, newFor } from '../products/products'

type Kind = 'fans' | 'follows'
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
  const products = (more?: SQL) =>
    sql<number>`(select count(*)::int from ${product} "listed"
      where ${and(eq(listed.ownerId, account.id), isOnShelf(listed), more)})`
  const rows = await db
    .select({
      followUserId: account.id,
      head: account.head,
      name: account.name,
      newTop: products(gte(listed.createTime, new Date(+now() - newFor))),
      total: products(),
      createTime: follow.createTime,
      isFollow: sql<boolean>`exists (select 1 from ${follow} "back"
        where "back"."follower_id" = ${follow.followedId}
        and "back"."followed_id" = ${follow.followerId})`,
    })
    .from(follow)
    .innerJoin(account, eq(account.id, other))
    .where(and(eq(mine, userId), condition))
    .orderBy(desc(follow.createTime))
    .limit(2000)
  return rows.map((row): FriendEntry => ({ ...row, createTime: timeText(row.createTime) }))
}

const named = (name: string) => (name ? ilike(account.name, containing(name)) : undefined)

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
  const since = (time: Date) =>
    sql<number>`count(*) filter (where ${gte(follow.createTime, time)})::int`
  const [counts] = await db
    .select({
      fans: sql<number>`count(*)::int`,
      day: since(today()),
      week: since(thisWeek()),
      mon: since(thisMonth()),
    })
    .from(follow)
    .where(eq(follow.followedId, userId))
  const { fans, ...periods } = counts!
  const group = { groupId: userId, groupName: defaultGroup[kind], list }
  return { list: [group], friendTotal: kind === 'fans' ? fans : list.length, ...periods }
}

onErase('friends', {
  erase: (db, userId) =>
    db.delete(follow).where(or(eq(follow.followerId, userId), eq(follow.followedId, userId))),
})

seeds('people', ['accounts'], () => import('./demo'))
