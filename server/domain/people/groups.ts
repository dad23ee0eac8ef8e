import { and, asc, count, desc, eq, inArray, sql } from 'drizzle-orm'
import type { FriendGroupRow } from '@contract/families/friendsApi'
import {
  codesIn,
  permissionsOf,
  postPrices,
  priceNamesOf,
  type PostPriceField,
} from '@contract/rules/postPrices'
import type { Db } from '../../db/connection'
import { account, follow, friendGroup, relation } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { dissolveIn } from './audiences'
import { figuresSince } from '../figures'

/** "1" those whom somebody follows, "2" the fans. */
export type Kind = '1' | '2'
export const defaultGroup = { fans: '新粉丝', follows: '默认分组' }
/** Whoever stands in no other group sees these prices of posts. */
const firstCodes = [1]

interface Group {
  id: string
  name: string
  codes: number[]
}

/** The groups of a kind; the default one comes first and bears the owner's id. */
export async function groupsOf(db: Db, ownerId: string, kind: Kind): Promise<Group[]> {
  const rows = await db
    .select()
    .from(friendGroup)
    .where(and(eq(friendGroup.ownerId, ownerId), eq(friendGroup.kind, kind)))
    .orderBy(asc(friendGroup.id))
  const first = rows.find(({ id }) => id === ownerId)
  const name = kind === '2' ? defaultGroup.fans : defaultGroup.follows
  const codes = kind === '2' ? (first?.codes ?? firstCodes) : []
  return [{ id: ownerId, name, codes }, ...rows.filter((row) => row !== first)]
}

/** Where a relation says that somebody stands, for each kind. */
export const groupOf = { '1': relation.followGroupId, '2': relation.fanGroupId }

/** Whose relation it is, and to whom. */
export const sidesOf = (kind: Kind) =>
  kind === '2'
    ? ([follow.followedId, follow.followerId] as const)
    : ([follow.followerId, follow.followedId] as const)

const shownHeads = 6

/** How many people stand in the groups that were made, and the latest of them. */
function membersOf(db: Db, ownerId: string, kind: Kind) {
  const [owner, other] = sidesOf(kind)
  const group = groupOf[kind]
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
async function latestUngrouped(db: Db, ownerId: string, kind: Kind) {
  const [owner, other] = sidesOf(kind)
  const rows = await db
    .select({ head: account.head })
    .from(follow)
    .innerJoin(account, eq(account.id, other))
    .leftJoin(relation, and(eq(relation.ownerId, owner), eq(relation.userId, other)))
    .where(and(eq(owner, ownerId), sql`coalesce(${groupOf[kind]}, '') = ''`))
    .orderBy(desc(follow.createTime))
    .limit(shownHeads)
  return rows.map(({ head }) => head)
}

async function totalOf(db: Db, ownerId: string, kind: Kind) {
  if (kind === '1') return db.$count(follow, eq(follow.followerId, ownerId))
  return (await figuresSince(db, [ownerId], { all: '' }))(ownerId).all.fans
}

/** The groups without their people; `friendId` names somebody whose group is marked. */
export async function groupRows(
  db: Db,
  ownerId: string,
  kind: Kind,
  friendId = '',
): Promise<FriendGroupRow[]> {
  const groups = await groupsOf(db, ownerId, kind)
  const made = await membersOf(db, ownerId, kind)
  const grouped = made.reduce((total, { num }) => total + num, 0)
  const ungrouped = {
    groupId: '',
    num: (await totalOf(db, ownerId, kind)) - grouped,
    heads: await latestUngrouped(db, ownerId, kind),
  }
  const members = new Map([ungrouped, ...made].map((row) => [row.groupId, row]))
  const [friend] = await db
    .select({ groupId: groupOf[kind] })
    .from(relation)
    .where(and(eq(relation.ownerId, ownerId), eq(relation.userId, friendId)))
  return groups.map(({ id, name, codes }) => {
    const stored = id === ownerId ? '' : id
    const own = members.get(stored)
    const shown = (code: number) => codes.includes(code)
    return {
      groupId: id,
      groupName: name,
      peopleNum: own?.num ?? 0,
      headList: own?.heads ?? [],
      pricePermissions: kind === '2' ? permissionsOf(codes) : '',
      pricePermissions2: priceNamesOf(codes).join('、'),
      marketPrice: shown(1),
      wholesalePrice: shown(2),
      packagePrice: shown(3),
      agencyPrice: shown(4),
      agentPrice: shown(5),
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
  return found(row, '该分组已被删除')
}

export interface GroupForm {
  groupName: string
  friendIds: string[]
  /** "" leaves the prices as they are. */
  pricePermissions: string
}

export async function addGroup(db: Db, ownerId: string, kind: Kind, form: GroupForm) {
  const { groupName, friendIds, pricePermissions } = form
  if (kind === '2' && !pricePermissions) refuse('请设置可见价格')
  const codes = kind === '2' ? codesIn(pricePermissions) : []
  const id = newId()
  await db.insert(friendGroup).values({ id, ownerId, kind, name: groupName.trim(), codes })
  await setMembers(db, ownerId, kind, id, friendIds)
}

export async function changeGroup(db: Db, ownerId: string, id: string, form: GroupForm) {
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

/** What the members of a group of fans see, from their next look on. */
export async function showPrices(db: Db, ownerId: string, id: string, codes: number[]) {
  if (id !== ownerId && (await madeGroup(db, ownerId, id)).kind !== '2') return
  const first = { id, ownerId, kind: '2' as const, name: defaultGroup.fans, codes }
  await db
    .insert(friendGroup)
    .values(first)
    .onConflictDoUpdate({ target: friendGroup.id, set: { codes } })
}

export const flaggedCodes = (flags: Partial<Record<PostPriceField, boolean>>) =>
  postPrices.filter(({ field }) => flags[field]).map(({ code }) => code as number)

export async function deleteGroup(db: Db, ownerId: string, id: string) {
  const { kind } = await madeGroup(db, ownerId, id)
  const left = await db
    .update(relation)
    .set(kind === '2' ? { fanGroupId: '' } : { followGroupId: '' })
    .where(and(eq(relation.ownerId, ownerId), eq(groupOf[kind], id)))
    .returning({ userId: relation.userId })
  if (kind === '2') {
    const people = left.map(({ userId }) => userId)
    await dissolveIn(db, ownerId, id, people)
  }
  await db.delete(friendGroup).where(eq(friendGroup.id, id))
}

/** Puts people into a group, whom they stand in now; `''` is the default one. */
async function putInto(db: Db, ownerId: string, kind: Kind, groupId: string, people: string[]) {
  const group = kind === '2' ? { fanGroupId: groupId } : { followGroupId: groupId }
  if (people.length)
    await db
      .insert(relation)
      .values(people.map((userId) => ({ ownerId, userId, ...group })))
      .onConflictDoUpdate({ target: [relation.ownerId, relation.userId], set: group })
}

/** Puts one person into a group, also somebody who doesn't follow yet. */
export async function moveTo(db: Db, ownerId: string, kind: Kind, id: string, friendId: string) {
  if (id === '0') refuse('请选择分组')
  if (id !== ownerId && (await madeGroup(db, ownerId, id)).kind !== kind) refuse('请选择分组')
  const [person] = await db.select().from(account).where(eq(account.id, friendId))
  found(person, '账号不存在')
  await putInto(db, ownerId, kind, id === ownerId ? '' : id, [friendId])
}

export async function changeMembers(db: Db, ownerId: string, id: string, friendIds: string[]) {
  if (id === ownerId) return
  const { kind } = await madeGroup(db, ownerId, id)
  await setMembers(db, ownerId, kind, id, friendIds)
}

/**
 * Makes these people the members of a group. Whoever has stopped following isn't in any list, and
 * keeps the place for a return.
 */
async function setMembers(
  db: Db,
  ownerId: string,
  kind: Kind,
  groupId: string,
  friendIds: string[],
) {
  const fans = kind === '2'
  const [owner, other] = sidesOf(kind)
  const here = db.select({ id: other }).from(follow).where(eq(owner, ownerId))
  await db
    .update(relation)
    .set(fans ? { fanGroupId: '' } : { followGroupId: '' })
    .where(
      and(
        eq(relation.ownerId, ownerId),
        eq(groupOf[kind], groupId),
        inArray(relation.userId, here),
      ),
    )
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
