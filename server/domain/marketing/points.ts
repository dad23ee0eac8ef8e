/*
 * Keeps people's points in two places: one balance row for each person, and a log with one move
 * for each gain or cost. Signing in and drawing write both, so that the moves add up to the
 * balance; whoever adds another way to gain or spend must do the same. Charges and gains are
 * computed inside SQL, not from a value read earlier, so calls at the same moment don't overwrite
 * each other.
 */
import { randomInt } from 'node:crypto'
import { and, asc, desc, eq, gte, sql } from 'drizzle-orm'
import type { PointsRecord, SignInState } from '@contract/families/taskRewardApi'
import { sum } from '@contract/rules/sum'
import { dayText, now, startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { pointBalance, pointMove, pointPrize } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'

const forSigningIn = 5
const drawCosts = 10
/** The points that somebody needs to draw. */
const drawFrom = 30

type Prize = Omit<typeof pointPrize.$inferSelect, 'id' | 'place'>

/** Until the operator sets others. */
const usual: Prize[] = [
  { name: '谢谢惠顾', points: 0, weight: 30 },
  { name: '谢谢惠顾', points: 0, weight: 30 },
  { name: '积分20分', points: 20, weight: 8 },
  { name: '谢谢惠顾', points: 0, weight: 20 },
  { name: '奖励30积分', points: 30, weight: 3 },
  { name: '奖励10积分', points: 10, weight: 12 },
  { name: '奖励么么哒一个', points: 0, weight: 20 },
  { name: '奖励积分100分', points: 100, weight: 1 },
]

/** In the order of the wheel's cells. */
export async function pointPrizes(db: Db) {
  const set = await db.select().from(pointPrize).orderBy(asc(pointPrize.place))
  return set.length ? set : usual.map((prize, n) => ({ ...prize, place: n, id: `usual-${n}` }))
}

/**
 * Replaces the whole list; the position in the array becomes the place. Some weight must be above
 * 0, because the draw calls randomInt with the sum of the weights, and that throws for 0.
 */
export async function setPointPrizes(db: Db, prizes: Prize[]) {
  if (!prizes.some(({ weight }) => weight > 0)) refuse('至少一个奖品的中奖权重要大于0')
  await db.delete(pointPrize)
  await db
    .insert(pointPrize)
    .values(prizes.map((prize, place) => ({ ...prize, place, id: newId() })))
}

type Move = Pick<typeof pointMove.$inferInsert, 'userId' | 'kind' | 'points' | 'name'>

/**
 * Changes the balance only, creating the row at the first gain; the caller logs the move.
 */
async function addPoints(db: Db, { userId, points }: Move) {
  await db
    .insert(pointBalance)
    .values({ userId, points })
    .onConflictDoUpdate({
      target: pointBalance.userId,
      set: { points: sql`${pointBalance.points} + ${points}` },
    })
}
const moveOf = (move: Move) => ({ ...move, id: newId(), day: dayText(now()), time: now() })

/** Once a day. */
export async function signInForPoints(db: Db, userId: string) {
  const move = { userId, kind: 'signIn', points: forSigningIn, name: '签到' } as const
  // The insert is itself the test for a second sign-in: on a conflict no row comes back. Points
  // follow only after it succeeded.
  const [first] = await db
    .insert(pointMove)
    .values(moveOf(move))
    .onConflictDoNothing()
    .returning({ id: pointMove.id })
  if (!first) refuse('今日已经签到过了哦')
  await addPoints(db, move)
}

export async function drawForPoints(db: Db, userId: string) {
  // Test and payment are one statement, so two draws can't both spend the same points. A missing
  // balance row matches nothing and is refused like a low one. After paying, at least 20 are left.
  const [paid] = await db
    .update(pointBalance)
    .set({ points: sql`${pointBalance.points} - ${drawCosts}` })
    .where(and(eq(pointBalance.userId, userId), gte(pointBalance.points, drawFrom)))
    .returning()
  if (!paid) refuse(`积分不足，满${drawFrom}积分可参与抽奖`)
  const prizes = await pointPrizes(db)
  // A number from 0 to the sum less 1 walks down the weights. With the usual prizes (sum 124) 65
  // goes to 35, 5 and -3, which picks the third. Weight 0 can't turn it negative, so such a prize
  // isn't drawn.
  let left = randomInt(sum(prizes, ({ weight }) => weight))
  const { id, name, points } = prizes.find(({ weight }) => (left -= weight) < 0)!
  // Cost and win are separate moves: a prize of 20 logs -10 and +20.
  await db.insert(pointMove).values(moveOf({ userId, kind: 'draw', points: -drawCosts, name }))
  if (points) {
    const won = { userId, kind: 'prize', points, name } as const
    await db.insert(pointMove).values(moveOf(won))
    await addPoints(db, won)
  }
  return { id, name }
}

export async function signInState(db: Db, userId: string): Promise<SignInState> {
  const [balance] = await db.select().from(pointBalance).where(eq(pointBalance.userId, userId))
  const days = await db
    .select({ day: pointMove.day })
    .from(pointMove)
    .where(
      and(
        eq(pointMove.userId, userId),
        eq(pointMove.kind, 'signIn'),
        gte(pointMove.day, dayText(startOf('month'))),
      ),
    )
  const today = dayText(now())
  return {
    cumulative: days.length,
    signIn: days.some(({ day }) => day === today),
    integral: balance?.points ?? 0,
  }
}

export async function pointRecords(
  db: Db,
  userId: string,
  { limit = 300, offset = 1 }: PageWish,
): Promise<PointsRecord[]> {
  // Pages count from 1. The id settles the order of moves with the same time, so that pages don't
  // overlap.
  const rows = await db
    .select()
    .from(pointMove)
    .where(eq(pointMove.userId, userId))
    .orderBy(desc(pointMove.time), desc(pointMove.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ time, name: prizeName, points }) => ({
    time: timeText(time),
    prizeName,
    integral: Math.abs(points),
    gained: points > 0,
  }))
}

onErase('points', { owns: [pointBalance, pointMove] })
