import { and, asc, desc, eq, gte, isNull, or, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { FriendEntry, FriendList } from '@contract/families/friendsApi'
import { permissionsOf, priceNamesOf } from '@contract/rules/postPrices'
import { dayText, now, startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { holdsAll } from '../../db/lists'
import { account, follow, friendGroup, relation } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { found } from '../../refusal'
import { accountOf } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { figuresSince, periods } from '../figures'
import { publicPosts } from './audiences'
import { stopFollowing } from './follows'
import { defaultGroup, groupsOf } from './groups'

type Kind = 'fans' | 'follows'
/** Whoever is followed follows too. */
const back = alias(follow, 'back')
/** More than anybody reads, and no fewer than the largest shops sort into groups. */
const most = 10_000

/** The user with this sign-in phone; "" when there is none. Somebody who leaves is gone already. */
export async function userWithPhone(db: Db, phone: string) {
  const [user] = await db
    .select({ id: account.id })
    .from(account)
    .where(and(eq(account.phone, phone), isNull(account.removalTime)))
  return user?.id ?? ''
}

/** What is told of somebody: their posts, what the owner of the list has marked, and a birthday of today. */
const entryColumns = () => ({
  followUserId: account.id,
  head: account.head,
  name: account.name,
  ...publicPosts(account.id),
  createTime: follow.createTime,
  isFollow: sql<boolean>`${back.followerId} is not null`,
  isBlack: sql<boolean>`coalesce(${relation.black}, false)`,
  birthday: sql<string>`case when right(${account.birthday}, 5) = right(${dayText(now())}, 5)
    then ${dayText(now())} else '' end`,
})

/** The newest relation first, each with the group in which it stands. */
async function entries(db: Db, userId: string, kind: Kind, condition?: SQL) {
  const fans = kind === 'fans'
  const other = fans ? follow.followerId : follow.followedId
  const mine = fans ? follow.followedId : follow.followerId
  const group = fans ? relation.fanGroupId : relation.followGroupId
  const rows = await db
    .select({
      ...entryColumns(),
      groupId: sql<string>`coalesce(nullif(${group}, ''), ${mine})`,
    })
    .from(follow)
    .innerJoin(account, eq(account.id, other))
    .leftJoin(relation, and(eq(relation.ownerId, mine), eq(relation.userId, other)))
    .leftJoin(
      back,
      and(eq(back.followerId, follow.followedId), eq(back.followedId, follow.followerId)),
    )
    .where(and(eq(mine, userId), condition))
    .orderBy(desc(follow.createTime))
    .limit(most)
  return rows.map(({ groupId, createTime, ...row }) => {
    const entry: FriendEntry = { ...row, createTime: timeText(createTime) }
    return { groupId, entry }
  })
}

/** Whom somebody has put on the blacklist, whether they follow or not. */
async function blacklisted(db: Db, userId: string, kind: Kind): Promise<FriendEntry[]> {
  const follower = kind === 'fans' ? relation.userId : relation.ownerId
  const followed = kind === 'fans' ? relation.ownerId : relation.userId
  const rows = await db
    .select(entryColumns())
    .from(relation)
    .innerJoin(account, eq(account.id, relation.userId))
    .leftJoin(follow, and(eq(follow.followerId, follower), eq(follow.followedId, followed)))
    .leftJoin(back, and(eq(back.followerId, followed), eq(back.followedId, follower)))
    .where(and(eq(relation.ownerId, userId), relation.black))
    .orderBy(asc(account.name), asc(account.id))
    .limit(most)
  return rows.map((row) => ({ ...row, createTime: timeText(row.createTime) }))
}

const named = (name: string) => holdsAll(account.name, name)

export async function friendsNamed(db: Db, userId: string, kind: Kind, name: string) {
  const rows = await entries(db, userId, kind, named(name))
  const groups = await groupsOf(db, userId, kind === 'fans' ? '2' : '1')
  const names = new Map(groups.map((group) => [group.id, group.name]))
  return rows.map(({ groupId, entry }) => ({
    ...entry,
    groupName: names.get(groupId) ?? defaultGroup[kind],
  }))
}

export async function fansSince(db: Db, userId: string, period?: '1' | '2') {
  const since = period && gte(follow.createTime, startOf(period === '1' ? 'day' : 'month'))
  return (await entries(db, userId, 'fans', since)).map(({ entry }) => entry)
}

export async function friendList(
  db: Db,
  userId: string,
  kind: Kind,
  name: string,
): Promise<FriendList> {
  const rows = await entries(db, userId, kind, named(name.trim()))
  const groups = await groupsOf(db, userId, kind === 'fans' ? '2' : '1')
  const { all, day, week, mon } = (await figuresSince(db, [userId], periods()))(userId)
  const { head, name: meName } = await accountOf(db, userId)
  return {
    list: groups.map((group) => ({
      groupId: group.id,
      groupName: group.name,
      list: rows.flatMap(({ groupId, entry }) => (groupId === group.id ? entry : [])),
      priceList: priceNamesOf(group.codes),
    })),
    blacklist: await blacklisted(db, userId, kind),
    friendTotal: kind === 'fans' ? all.fans : rows.length,
    day: day.fans,
    week: week.fans,
    mon: mon.fans,
    meHead: head,
    meName,
  }
}

/** A group with its people, as its editor opens it. */
export async function groupSetting(db: Db, userId: string, groupId: string, kind: '1' | '2' = '2') {
  const groups = await groupsOf(db, userId, kind)
  const group = found(
    groups.find(({ id }) => id === groupId),
    '该分组已被删除',
  )
  const rows = await entries(db, userId, kind === '2' ? 'fans' : 'follows')
  return {
    groupName: group.name,
    list: rows.flatMap((row) => (row.groupId === groupId ? row.entry : [])),
    pricePermissions: kind === '2' ? permissionsOf(group.codes) : '',
  }
}

onErase('friends', {
  async erase(db, userId) {
    await stopFollowing(db, userId)
    await db.delete(follow).where(eq(follow.followedId, userId))
    await db.delete(relation).where(or(eq(relation.ownerId, userId), eq(relation.userId, userId)))
    await db.delete(friendGroup).where(eq(friendGroup.ownerId, userId))
  },
})

seeds('people', ['accounts'], () => import('./demo'))
