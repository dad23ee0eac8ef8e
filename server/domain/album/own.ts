import { and, eq, like } from 'drizzle-orm'
import type { PermittedGroup } from '@contract/families/productAlbumApi'
import { dayText, now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { audience, post } from '../../db/schema'
import { chosenFans } from '../people/friends'
import { postFor } from './posts'

/** An article number that the seller hasn't used yet: the day, and which one of it. */
export async function freeCode(db: Db, userId: string) {
  const day = dayText(now()).slice(2).replaceAll('-', '')
  const used = await db
    .select({ code: post.code })
    .from(post)
    .where(and(eq(post.ownerId, userId), like(post.code, `${day}%`)))
  const codes = new Set(used.map(({ code }) => code))
  let place = 1
  const code = () => day + String(place).padStart(2, '0')
  while (codes.has(code())) place++
  return code()
}

/** The people to whom the caller's post is shown, or who don't see it, group by group. */
export async function permittedGroups(
  db: Db,
  caller: Caller,
  id: string,
): Promise<PermittedGroup[]> {
  const { post: seen } = await postFor(db, caller, id)
  if (seen.ownerId !== caller.userId) return []
  const [chosen] = await db
    .select({ members: audience.members })
    .from(audience)
    .innerJoin(post, eq(post.audienceId, audience.id))
    .where(eq(post.id, id))
  const groups = await chosenFans(db, caller.userId, chosen!.members)
  return groups.map(({ groupName, list }) => ({
    groupName,
    list: list.map((fan) => ({
      followUserId: fan.followUserId,
      followUserHead: fan.head,
      followUserName: fan.name,
      newTop: fan.newTop,
      total: fan.total,
      time: fan.createTime,
    })),
  }))
}
