import { and, eq, gte, inArray, isNull, or, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { FriendEntry, FriendList } from '@contract/families/friendsApi'
import { permissionsOf, priceNamesOf } from '@contract/rules/postPrices'
import type { RelationKind } from '@contract/rules/relation'
import { dayText, now, startOf } from '../../clock'
import { readRows, type Db } from '../../db/connection'
import { containing, holds, holdsAll, partsOf } from '../../db/lists'
import { account, follow, friendGroup, recipient, relation } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { found } from '../../refusal'
import { readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { figuresSince, periods } from '../figures'
import { stopFollowing } from './follows'
import { friendGroupsOf } from './groups'
import { onParcel } from './phones'
import { columnsOf, defaultGroupNames } from './relations'

/** The same relation the other way round. */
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

/**
 * Whoever has registered without a word is called after the phone. A shop knows its customers by its own
 * note, or by the name on a parcel that it has sent; nobody else is told either.
 */
const calledBy = (kind: RelationKind, userId: string) =>
  kind === 'follows'
    ? sql`${account.name}`
    : sql`case when ${relation.note} <> '' then ${relation.note}
        when ${follow.hasBought} and ${account.name} ~ '^用户[0-9]{4}$'
          then coalesce(${onParcel('name', userId)}, ${account.name})
        else ${account.name} end`

/** Lists may hold thousands of people, so that each row comes from the database as it is sent. */
const entryColumns = (kind: RelationKind, userId: string) => {
  const today = dayText(now())
  return sql`${account.id} as "followUserId", ${account.head}, ${calledBy(kind, userId)} as name,
    coalesce(to_char(${follow.createTime} at time zone 'Asia/Shanghai', 'YYYY-MM-DD HH24:MI:SS'), '') as "createTime",
    ${back.followerId} is not null as "isFollow", coalesce(${relation.black}, false) as "isBlack",
    case when right(${account.birthday}, 5) = ${today.slice(5)} then ${today} else '' end as birthday`
}

/** The people in a list of somebody's, the newest relation first. */
function listed(columns: SQL, userId: string, kind: RelationKind, condition?: SQL) {
  const { owner, other } = columnsOf[kind]
  return sql`select ${columns} from ${follow}
    join ${account} on ${account.id} = ${other}
    left join ${relation} on ${relation.ownerId} = ${owner} and ${relation.userId} = ${other}
    left join ${follow} back
      on ${back.followerId} = ${follow.followedId} and ${back.followedId} = ${follow.followerId}
    where ${and(eq(owner, userId), condition)}
    order by ${follow.createTime} desc limit ${most}`
}

type Counts = Record<'all' | 'new', number>
type CountPosts = (db: Db, userId: string, owners: string[]) => Promise<(ownerId: string) => Counts>
let countPosts: CountPosts
/** Albums know which posts of others somebody sees. */
export const countPostsBy = (count: CountPosts) => void (countPosts = count)

type Uncounted = Omit<FriendEntry, 'newTop' | 'total'>

/** Entries as they are sent, each with the posts that the user sees of this person. */
async function readEntries<More>(db: Db, userId: string, query: SQL) {
  const rows = await readRows<Uncounted & More>(db, query)
  const people = rows.map(({ followUserId }) => followUserId)
  const countsOf = await countPosts(db, userId, people)
  return rows.map((row) => {
    const { new: newTop, all: total } = countsOf(row.followUserId)
    return { ...row, newTop, total }
  })
}

const entries = (db: Db, userId: string, kind: RelationKind, condition?: SQL) =>
  readEntries(db, userId, listed(entryColumns(kind, userId), userId, kind, condition))

/** The same people, each with the group in which they stand. */
async function groupedEntries(db: Db, userId: string, kind: RelationKind, condition?: SQL) {
  const columns = sql`${entryColumns(kind, userId)}, coalesce(${columnsOf[kind].group}, '') as "groupId"`
  const query = listed(columns, userId, kind, condition)
  const rows = await readEntries<{ groupId: string }>(db, userId, query)
  return rows.map(({ groupId, ...entry }) => ({ groupId: groupId || userId, entry }))
}

/** Friends and fans whom a search finds by the name that they have here. */
async function entriesNamed(db: Db, userId: string, kind: RelationKind, search: string) {
  const byOwnName = holdsAll(account.name, search)
  if (!byOwnName || kind === 'follows') return groupedEntries(db, userId, kind, byOwnName)
  const parts = sql.param(partsOf(search).map(containing))
  const isCalledSo = holds(calledBy(kind, userId), parts)
  // Few have a name that was written down here; all others are found by the index of names.
  const byNameHere = sql`not ${holds(account.name, parts)} and ${follow.followerId} in (
    select ${relation.userId} from ${relation}
      where ${relation.ownerId} = ${userId} and ${holds(relation.note, parts)}
    union all select ${recipient.buyerId} from ${recipient}
      where ${recipient.shopId} = ${userId} and ${holds(recipient.name, parts)})`
  const both = [
    ...(await groupedEntries(db, userId, kind, and(byOwnName, isCalledSo))),
    ...(await groupedEntries(db, userId, kind, and(byNameHere, isCalledSo))),
  ]
  return both.sort((a, b) => b.entry.createTime.localeCompare(a.entry.createTime))
}

/** The people on somebody's blacklist, whether they follow or not. */
function blacklisted(db: Db, userId: string, kind: RelationKind) {
  const sides = [relation.userId, relation.ownerId]
  const [follower, followed] = kind === 'fans' ? sides : sides.toReversed()
  return readEntries(
    db,
    userId,
    sql`select ${entryColumns(kind, userId)} from ${relation}
      join ${account} on ${account.id} = ${relation.userId}
      left join ${follow} on ${follow.followerId} = ${follower} and ${follow.followedId} = ${followed}
      left join ${follow} back on ${back.followerId} = ${followed} and ${back.followedId} = ${follower}
      where ${relation.ownerId} = ${userId} and ${relation.black}
      order by ${account.name}, ${account.id} limit ${most}`,
  )
}

export async function friendsNamed(db: Db, userId: string, kind: RelationKind, name: string) {
  const rows = await entriesNamed(db, userId, kind, name)
  const groups = await friendGroupsOf(db, userId, kind)
  const names = new Map(groups.map((group) => [group.id, group.name]))
  return rows.map(({ groupId, entry }) => ({
    ...entry,
    groupName: names.get(groupId) ?? defaultGroupNames[kind],
  }))
}

export const fansSince = (db: Db, userId: string, period?: '1' | '2') =>
  entries(
    db,
    userId,
    'fans',
    period && gte(follow.createTime, startOf(period === '1' ? 'day' : 'month')),
  )

export async function friendList(
  db: Db,
  userId: string,
  kind: RelationKind,
  name: string,
): Promise<FriendList> {
  const rows = await entriesNamed(db, userId, kind, name.trim())
  const groups = await friendGroupsOf(db, userId, kind)
  const { all, day, week, mon } = (await figuresSince(db, [userId], periods()))(userId)
  const { head, name: meName } = await readAccount(db, userId)
  return {
    list: groups.map((group) => ({
      groupId: group.id,
      groupName: group.name,
      list: rows.filter(({ groupId }) => groupId === group.id).map(({ entry }) => entry),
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

/**
 * Conditions for the members of a group. Nobody can guess how many they are; inside `coalesce` the database
 * doesn't try.
 */
function membership(userId: string, kind: RelationKind, groupId: string) {
  const { group } = columnsOf[kind]
  return groupId === userId
    ? { is: sql`coalesce(${group} = '', true)`, isNot: sql`${group} <> ''` }
    : { is: eq(group, groupId), isNot: sql`coalesce(${group} <> ${groupId}, true)` }
}

/** A group with its people, as its editor opens it. */
export async function groupSetting(db: Db, userId: string, groupId: string, kind: RelationKind) {
  const groups = await friendGroupsOf(db, userId, kind)
  const group = found(
    groups.find(({ id }) => id === groupId),
    '该分组已被删除',
  )
  return {
    groupName: group.name,
    isDefault: groupId === userId,
    list: await entries(db, userId, kind, membership(userId, kind, groupId).is),
    pricePermissions: kind === 'fans' ? permissionsOf(group.codes) : '',
  }
}

/** The fans that a choice names: groups of them, and single ones out of other groups. */
export async function chosenFans(db: Db, userId: string, members: string[]) {
  const groups = (await friendGroupsOf(db, userId, 'fans')).filter(({ id }) => members.includes(id))
  const whole = groups.map(async ({ id, name }) => ({
    groupName: name,
    list: await entries(db, userId, 'fans', membership(userId, 'fans', id).is),
  }))
  const named = await groupedEntries(db, userId, 'fans', inArray(follow.followerId, members))
  const single = named.filter(({ groupId }) => !members.includes(groupId))
  const lists = await Promise.all(whole)
  if (single.length) lists.push({ groupName: '指定粉丝', list: single.map(({ entry }) => entry) })
  return lists
}

const personColumns = (kind: RelationKind, userId: string) =>
  sql`${account.id} as "userId", ${account.head}, ${calledBy(kind, userId)} as name`
type Person = Record<'userId' | 'head' | 'name', string>

/** The fans in a group, by name alone. */
export const fansIn = (db: Db, userId: string, groupId: string) =>
  readRows<Person>(
    db,
    listed(personColumns('fans', userId), userId, 'fans', membership(userId, 'fans', groupId).is),
  )

/** All fans, or all whom somebody follows, with a mark on the members of a group; the oldest relation first. */
export function candidates(db: Db, userId: string, kind: RelationKind, groupId: string) {
  const { is, isNot } = membership(userId, kind, groupId)
  // The members come in any case: whoever is missing here would be taken out of the group.
  const part = (marked: 'true' | 'false', which: SQL) =>
    listed(
      sql`${personColumns(kind, userId)}, ${sql.raw(marked)} as "select", ${follow.createTime} as time`,
      userId,
      kind,
      which,
    )
  return readRows<Person & { select: boolean }>(
    db,
    sql`select "userId", head, name, "select" from (
      (${part('true', is)}) union all (${part('false', isNot)})) one order by time`,
  )
}

onErase('friends', {
  async erase(db, userId) {
    await stopFollowing(db, userId)
    await db.delete(follow).where(eq(follow.followedId, userId))
    await db.delete(relation).where(or(eq(relation.ownerId, userId), eq(relation.userId, userId)))
    await db.delete(friendGroup).where(eq(friendGroup.ownerId, userId))
    await db
      .delete(recipient)
      .where(or(eq(recipient.shopId, userId), eq(recipient.buyerId, userId)))
  },
})

seeds('people', ['accounts'], () => import('./demo'))
