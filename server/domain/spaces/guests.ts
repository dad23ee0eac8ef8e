import { and, desc, eq, isNotNull } from 'drizzle-orm'
import type { SpaceVisitor } from '@contract/families/spaceAlbumApi'
import { spaceKinds } from '@contract/rules/space'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, space, spaceGuest } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { countTry, forgetTries } from '../accounts/tries'
import { postsSeen } from '../album/counts'
import { figuresSince } from '../figures'

type Noted = Partial<Omit<typeof spaceGuest.$inferInsert, 'spaceId' | 'userId'>>

/** Writes down what is known of somebody who came to a space. */
export const noteGuest = (db: Db, spaceId: string, userId: string, noted: Noted) =>
  db
    .insert(spaceGuest)
    .values({ spaceId, userId, ...noted })
    .onConflictDoUpdate({ target: [spaceGuest.spaceId, spaceGuest.userId], set: noted })

async function guestAt(db: Db, spaceId: string, { userId, shopId }: Caller) {
  const [row] = await db
    .select({ space, passed: spaceGuest.passed, black: spaceGuest.black })
    .from(space)
    .leftJoin(spaceGuest, and(eq(spaceGuest.spaceId, space.id), eq(spaceGuest.userId, userId)))
    .where(eq(space.id, spaceId))
  const guest = found(row, '该相册已被删除')
  const { ownerId, jurisdiction, answer } = guest.space
  const isGuarded = jurisdiction === spaceKinds.guarded
  if (ownerId === shopId) return { mayEnter: true, answer }
  if (guest.black || jurisdiction === spaceKinds.private) refuse('您暂无权限访问该相册')
  return { mayEnter: !isGuarded || Boolean(guest.passed), answer }
}

export const hasPassed = async (db: Db, caller: Caller, spaceId: string) =>
  (await guestAt(db, spaceId, caller)).mayEnter

/** Blanks and capitals don't make an answer wrong. */
const plain = (answer: string) => answer.replace(/\s/g, '').toLowerCase()

/** Answers are short, and nobody may try them all. */
export async function tryAnswer(db: Db, caller: Caller, spaceId: string, given: string) {
  const { answer } = await guestAt(db, spaceId, caller)
  const { userId } = caller
  const aim = `space ${spaceId} ${userId}`
  await countTry(db, aim, { most: 10 })
  if (plain(given) !== plain(answer)) return false
  await forgetTries(db, aim)
  await noteGuest(db, spaceId, userId, { passed: true })
  return true
}

/** The people who were in a space, the last one first, or those who may not come any more. */
export async function guestsOf(
  db: Db,
  { userId: viewerId }: Caller,
  spaceId: string,
  onlyBlack: boolean,
  { limit = 20, offset = 1 }: PageWish,
): Promise<SpaceVisitor[]> {
  const rows = await db
    .select({
      userId: account.id,
      head: account.head,
      name: account.name,
      time: spaceGuest.time,
      black: spaceGuest.black,
    })
    .from(spaceGuest)
    .innerJoin(account, eq(account.id, spaceGuest.userId))
    .where(
      and(
        eq(spaceGuest.spaceId, spaceId),
        isNotNull(spaceGuest.time),
        onlyBlack ? spaceGuest.black : undefined,
      ),
    )
    .orderBy(desc(spaceGuest.time), desc(spaceGuest.userId))
    .limit(limit)
    .offset((offset - 1) * limit)
  const people = rows.map(({ userId }) => userId)
  const figures = await figuresSince(db, people, { all: '' })
  const posts = await postsSeen(db, viewerId, people)
  return rows.map(({ time, black, ...row }) => ({
    ...row,
    newTop: posts(row.userId).new,
    popularity: figures(row.userId).all.albumVisits + figures(row.userId).all.mallVisits,
    time: timeText(time),
    isEnter: black ? 1 : 0,
  }))
}
