import { and, asc, count, desc, eq, inArray, sql } from 'drizzle-orm'
import type { FriendGroupRow } from '@contract/families/friendsApi'
import {
  codesIn,
  permissionsOf,
  postPrices,
  priceNamesOf,
  type PostPriceField,
} from '@contract/rules/postPrices'
import { relationKinds, relationOf, type RelationKind } from '@contract/rules/relation'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { account, follow, friendGroup, relation } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { figuresSince } from '../figures'
import { dissolveIn } from './audiences'
import { columnsOf, defaultGroupNames, inGroup } from './relations'

/** The default group sees these prices of posts, until its owner says otherwise. */
const firstCodes = [1]

interface Group {
  id: string
  name: string
  codes: number[]
}

/** The groups of a kind; the default one comes first and bears the owner's id. */
export async function friendGroupsOf(
  db: Db,
  ownerId: string,
  kind: RelationKind,
): Promise<Group[]> {
  const rows = await db
    .select()
    .from(friendGroup)
    .where(and(eq(friendGroup.ownerId, ownerId), eq(friendGroup.kind, relationKinds[kind])))
    .orderBy(asc(friendGroup.id))
  const first = rows.find(({ id }) => id === ownerId)
  const codes = kind === 'fans' ? (first?.codes ?? firstCodes) : []
  return [
    { id: ownerId, name: defaultGroupNames[kind], codes },
    ...rows.filter((row) => row !== first),
  ]
}

const shownHeads = 6

/** The number of people in each group that was made, and the latest of them. */
function membersOf(db: Db, ownerId: string, kind: RelationKind) {
  const { owner, other, group } = columnsOf[kind]
  const latest = sql`array_agg(${account.head} order by ${follow.createTime} desc)`
  return db
    .select({
      groupId: group,
      num: count(),
      heads: sql<string[]>`(${latest})[1:${sql.raw(String(shownHeads))}]`,
    })
    .from(relation)
    .innerJoin(follow, and(eq(owner, relation.ownerId), eq(other, relation.userId)))
    .innerJoin(account, eq(account.id, relation.userId))
    .where(and(eq(relation.ownerId, ownerId), sql`${group} <> ''`))
    .groupBy(group)
}

/** Everybody else stands in the default group: there may be very many, so only the latest are read. */
async function latestUngrouped(db: Db, ownerId: string, kind: RelationKind) {
  const { owner, other, group } = columnsOf[kind]
  const rows = await db
    .select({ head: account.head })
    .from(follow)
    .innerJoin(account, eq(account.id, other))
    .leftJoin(relation, and(eq(relation.ownerId, owner), eq(relation.userId, other)))
    .where(and(eq(owner, ownerId), sql`coalesce(${group}, '') = ''`))
    .orderBy(desc(follow.createTime))
    .limit(shownHeads)
  return rows.map(({ head }) => head)
}

async function totalOf(db: Db, ownerId: string, kind: RelationKind) {
  if (kind === 'follows') return db.$count(follow, eq(follow.followerId, ownerId))
  return (await figuresSince(db, [ownerId], { all: '' }))(ownerId).all.fans
}

/** The groups without their people; `friendId` names somebody whose group is marked. */
export async function groupRows(
  db: Db,
  ownerId: string,
  kind: RelationKind,
  friendId = '',
): Promise<FriendGroupRow[]> {
  const groups = await friendGroupsOf(db, ownerId, kind)
  const made = await membersOf(db, ownerId, kind)
  const grouped = sum(made, ({ num }) => num)
  const ungrouped = {
    groupId: '',
    num: (await totalOf(db, ownerId, kind)) - grouped,
    heads: await latestUngrouped(db, ownerId, kind),
  }
  const members = new Map([ungrouped, ...made].map((row) => [row.groupId, row]))
  const [friend] = await db
    .select({ groupId: columnsOf[kind].group })
    .from(relation)
    .where(and(eq(relation.ownerId, ownerId), eq(relation.userId, friendId)))
  return groups.map(({ id, name, codes }) => {
    const stored = id === ownerId ? '' : id
    const { num = 0, heads = [] } = members.get(stored) ?? {}
    const shows = (code: number) => codes.includes(code)
    return {
      groupId: id,
      groupName: name,
      peopleNum: num,
      headList: heads,
      pricePermissions: kind === 'fans' ? permissionsOf(codes) : '',
      pricePermissions2: priceNamesOf(codes).join('、'),
      marketPrice: shows(1),
      wholesalePrice: shows(2),
      packagePrice: shows(3),
      agencyPrice: shows(4),
      agentPrice: shows(5),
      select: Boolean(friendId) && (friend?.groupId ?? '') === stored,
    }
  })
}

/** A group that was made by its owner, not the default one. */
async function madeGroup(db: Db, ownerId: string, id: string) {
  if (id === ownerId) refuse('默认分组不能修改')
  const [row] = await db
    .select()
    .from(friendGroup)
    .where(and(eq(friendGroup.id, id), eq(friendGroup.ownerId, ownerId)))
    .for('update')
  return relationOf(found(row, '该分组已被删除').kind)
}

export interface GroupForm {
  groupName: string
  friendIds: string[]
  /** "" leaves the prices as they are. */
  pricePermissions: string
}

export async function addGroup(db: Db, ownerId: string, kind: RelationKind, form: GroupForm) {
  const { groupName, friendIds, pricePermissions } = form
  if (kind === 'fans' && !pricePermissions) refuse('请设置可见价格')
  const id = newId()
  await db.insert(friendGroup).values({
    id,
    ownerId,
    kind: relationKinds[kind],
    name: groupName.trim(),
    codes: kind === 'fans' ? codesIn(pricePermissions) : [],
  })
  await setMembers(db, ownerId, kind, id, friendIds)
}

export async function changeFriendGroup(db: Db, ownerId: string, id: string, form: GroupForm) {
  const { groupName, friendIds, pricePermissions } = form
  if (pricePermissions) await showPrices(db, ownerId, id, codesIn(pricePermissions))
  if (id === ownerId) return
  await renameGroup(db, ownerId, id, groupName)
  await changeMembers(db, ownerId, id, friendIds)
}

export async function renameGroup(db: Db, ownerId: string, id: string, name: string) {
  await madeGroup(db, ownerId, id)
  await db.update(friendGroup).set({ name: name.trim() }).where(eq(friendGroup.id, id))
}

/** Lets the members of a group of fans see these prices, from their next look on. */
export async function showPrices(db: Db, ownerId: string, id: string, codes: number[]) {
  if (id !== ownerId && (await madeGroup(db, ownerId, id)) !== 'fans') return
  await db
    .insert(friendGroup)
    .values({ id, ownerId, kind: relationKinds.fans, name: defaultGroupNames.fans, codes })
    .onConflictDoUpdate({ target: friendGroup.id, set: { codes } })
}

export const flaggedCodes = (flags: Partial<Record<PostPriceField, boolean>>) =>
  postPrices.filter(({ field }) => flags[field]).map(({ code }) => code as number)

export async function deleteGroup(db: Db, ownerId: string, id: string) {
  const kind = await madeGroup(db, ownerId, id)
  const left = await db
    .update(relation)
    .set(inGroup(kind, ''))
    .where(and(eq(relation.ownerId, ownerId), eq(columnsOf[kind].group, id)))
    .returning({ userId: relation.userId })
  if (kind === 'fans') {
    const people = left.map(({ userId }) => userId)
    await dissolveIn(db, ownerId, id, people)
  }
  await db.delete(friendGroup).where(eq(friendGroup.id, id))
}

/** Puts people into a group, wherever they stand now; `''` is the default one. */
async function putInto(
  db: Db,
  ownerId: string,
  kind: RelationKind,
  groupId: string,
  people: string[],
) {
  const place = inGroup(kind, groupId)
  if (people.length)
    await db
      .insert(relation)
      .values(people.map((userId) => ({ ownerId, userId, ...place })))
      .onConflictDoUpdate({ target: [relation.ownerId, relation.userId], set: place })
}

/** Puts one person into a group, also somebody who doesn't follow yet. */
export async function moveToGroup(
  db: Db,
  ownerId: string,
  kind: RelationKind,
  id: string,
  friendId: string,
) {
  if (id === '0') refuse('请选择分组')
  if (id !== ownerId && (await madeGroup(db, ownerId, id)) !== kind) refuse('请选择分组')
  const [person] = await db.select().from(account).where(eq(account.id, friendId))
  found(person, '账号不存在')
  await putInto(db, ownerId, kind, id === ownerId ? '' : id, [friendId])
}

export async function changeMembers(db: Db, ownerId: string, id: string, friendIds: string[]) {
  if (id === ownerId) return
  const kind = await madeGroup(db, ownerId, id)
  await setMembers(db, ownerId, kind, id, friendIds)
}

/**
 * Makes these people the members of a group. Whoever has stopped following isn't in any list, and
 * keeps the place for a return.
 */
async function setMembers(
  db: Db,
  ownerId: string,
  kind: RelationKind,
  groupId: string,
  friendIds: string[],
) {
  const { owner, other, group } = columnsOf[kind]
  const here = db.select({ id: other }).from(follow).where(eq(owner, ownerId))
  await db
    .update(relation)
    .set(inGroup(kind, ''))
    .where(and(eq(relation.ownerId, ownerId), eq(group, groupId), inArray(relation.userId, here)))
  if (!friendIds.length) return
  const wanted = await db
    .select({ id: other })
    .from(follow)
    .where(and(eq(owner, ownerId), inArray(other, friendIds)))
  const people = wanted.map(({ id }) => id)
  await putInto(db, ownerId, kind, groupId, people)
}

type Settled = Partial<Omit<typeof relation.$inferInsert, 'ownerId' | 'userId'>>

/** Notes what somebody has settled about another person. */
export async function settle(db: Db, ownerId: string, userId: string, settled: Settled) {
  const [person] = await db.select().from(account).where(eq(account.id, userId))
  found(person, '账号不存在')
  await db
    .insert(relation)
    .values({ ownerId, userId, ...settled })
    .onConflictDoUpdate({ target: [relation.ownerId, relation.userId], set: settled })
}

export async function settledWith(db: Db, ownerId: string, userId: string) {
  const [row] = await db
    .select()
    .from(relation)
    .where(and(eq(relation.ownerId, ownerId), eq(relation.userId, userId)))
  return row
}
