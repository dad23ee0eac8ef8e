import { createHash } from 'node:crypto'
import { and, eq, inArray, sql } from 'drizzle-orm'
import type { ChosenFan, VisibilityGroup } from '@contract/families/productAlbumApi'
import { relationKinds } from '@contract/rules/relation'
import { audiences, namesPeople } from '@contract/rules/shelf'
import { wordOf } from '@contract/rules/steps'
import type { Db } from '../../db/connection'
import { account, audience, audienceDay, friendGroup, shop } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { defaultGroupNames } from './relations'

export interface Choice {
  /** A code of `audiences`. */
  kind: string
  groups: string[]
  people: string[]
}

export const everybody: Choice = { kind: audiences.everybody, groups: [], people: [] }
export const ownerAlone: Choice = { kind: audiences.nobody, groups: [], people: [] }

/** The audience of a choice; the same choice has the same one. */
export async function audienceOf(db: Db, ownerId: string, choice: Choice) {
  const { kind } = choice
  const chosen = namesPeople[wordOf(audiences, kind) ?? 'everybody']
  const groups = chosen ? [...new Set(choice.groups)] : []
  // A group that has gone meanwhile would open the post to the people who were in it.
  const known = await groupsWith(db, ownerId, groups)
  if (known.length < groups.length) refuse('分组已变化，请重新选择谁可以看')
  const members = [...groups, ...(chosen ? new Set(choice.people) : [])].toSorted()
  const hash = createHash('sha256')
    .update([kind, ...members].join())
    .digest('hex')
  const [row] = await db
    .insert(audience)
    .values({ id: newId(), ownerId, kind, members, hash })
    .onConflictDoUpdate({ target: [audience.ownerId, audience.hash], set: { hash } })
    .returning({ id: audience.id })
  return row!.id
}

/** The groups of fans among these ids, the default one included. */
async function groupsWith(db: Db, ownerId: string, ids: string[]) {
  const rows = ids.length
    ? await db
        .select({ groupId: friendGroup.id, groupName: friendGroup.name })
        .from(friendGroup)
        .where(
          and(
            eq(friendGroup.ownerId, ownerId),
            eq(friendGroup.kind, relationKinds.fans),
            inArray(friendGroup.id, ids),
          ),
        )
    : []
  const others = rows.filter(({ groupId }) => groupId !== ownerId)
  const first = { groupId: ownerId, groupName: defaultGroupNames.fans }
  return ids.includes(ownerId) ? [first, ...others] : others
}

interface ChosenAudience {
  kind: string
  groups: VisibilityGroup[]
  people: ChosenFan[]
}

/** A choice with names, for its owner alone. */
export async function chosenBy(db: Db, audienceId: string): Promise<ChosenAudience | undefined> {
  const [row] = await db.select().from(audience).where(eq(audience.id, audienceId))
  if (!row) return undefined
  const { kind, members, ownerId } = row
  const groups = await groupsWith(db, ownerId, members)
  const type = kind === audiences.some ? '1' : '2'
  const people = members.length
    ? await db
        .select({ userId: account.id, name: account.name, head: account.head })
        .from(account)
        .where(and(inArray(account.id, members), sql`${account.id} <> ${ownerId}`))
    : []
  return { kind, groups: groups.map((group) => ({ ...group, type })), people }
}

export async function lastChoice(db: Db, userId: string) {
  const [last] = await db
    .select({ id: shop.lastAudienceId })
    .from(shop)
    .where(eq(shop.userId, userId))
  return last?.id ? chosenBy(db, last.id) : undefined
}

/**
 * Takes a group that goes out of all choices. Where it was kept from seeing a post, its people stand there one by
 * one; else they see what the default group does from now on.
 */
export async function dissolveIn(db: Db, ownerId: string, groupId: string, people: string[]) {
  await db
    .update(audience)
    .set({
      members: sql`array_remove(${audience.members}, ${groupId})
        || case when ${audience.kind} = ${audiences.others} then ${sql.param(people)}::text[] else '{}' end`,
      // No longer what this choice is looked up by.
      hash: sql`${audience.id}`,
    })
    .where(and(eq(audience.ownerId, ownerId), sql`${groupId} = any(${audience.members})`))
}

/** The days for which a post is new. */
export const newDays = 30

export const lately = (since: unknown) => sql`(
  select coalesce(sum(${audienceDay.posts}), 0) from ${audienceDay}
  where ${audienceDay.audienceId} = ${audience.id} and ${audienceDay.day} >= ${since})`
