/*
 * Keeps the follow rows and, with them, the daily figures of fans and buying fans of the followed
 * account. Each change writes the row first and counts only what the database returns as changed,
 * so that repeated calls count nothing twice. All counts go to the day on which the follow began,
 * which lets a later end cancel them exactly.
 */
import { and, eq, isNotNull, sql } from 'drizzle-orm'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { account, follow, orderParcel, shopOrder } from '../../db/schema'
import { found } from '../../refusal'
import { countUp } from '../figures'
import { placeInDirectory } from './directory'

/**
 * One paid parcel is enough; an order without any doesn't make a buyer.
 */
async function hasBought(db: Db, buyerId: string, shopId: string) {
  const [order] = await db
    .select({ id: shopOrder.id })
    .from(shopOrder)
    .innerJoin(
      orderParcel,
      and(eq(orderParcel.orderId, shopOrder.id), isNotNull(orderParcel.payTime)),
    )
    .where(and(eq(shopOrder.buyerId, buyerId), eq(shopOrder.sellerId, shopId)))
    .limit(1)
  return Boolean(order)
}

/** Begins to follow; for somebody who does already nothing changes. */
export async function startFollowing(
  db: Db,
  followerId: string,
  followedId: string,
  createTime = now(),
) {
  const [row] = await db.select().from(account).where(eq(account.id, followedId))
  const bought = await hasBought(db, followerId, followedId)
  const place = placeInDirectory(found(row, '账号不存在'))
  const [began] = await db
    .insert(follow)
    .values({ followerId, followedId, place, hasBought: bought, createTime })
    .onConflictDoNothing()
    .returning()
  // On a conflict the insert returns no row, so the existing follow keeps its time and isn't
  // counted again.
  if (!began) return
  const change = { shopId: followedId, day: dayText(createTime), fans: 1 }
  await countUp(db, [{ ...change, buyingFans: Number(bought) }])
}

/** Stops following a shop, or everybody. */
export async function stopFollowing(db: Db, followerId: string, followedId?: string) {
  // Without followedId its condition falls away, and all follows of this follower end.
  const ended = await db
    .delete(follow)
    .where(
      and(
        eq(follow.followerId, followerId),
        followedId ? eq(follow.followedId, followedId) : undefined,
      ),
    )
    .returning()
  // A fan of 3 May who bought and leaves on 9 May takes one fan and one buying fan off 3 May; 9
  // May stays as it is.
  await countUp(
    db,
    ended.map((row) => ({
      shopId: row.followedId,
      day: dayText(row.createTime),
      fans: -1,
      buyingFans: -Number(row.hasBought),
    })),
  )
}

/** Notes a fan's first payment in a shop. */
export async function noteBuyer(db: Db, shopId: string, buyerId: string) {
  // A fan already marked matches no row, so a second payment adds nothing; neither does a buyer
  // who doesn't follow.
  const [fan] = await db
    .update(follow)
    .set({ hasBought: true })
    .where(
      and(
        eq(follow.followerId, buyerId),
        eq(follow.followedId, shopId),
        sql`not ${follow.hasBought}`,
      ),
    )
    .returning()
  if (fan) await countUp(db, [{ shopId, day: dayText(fan.createTime), buyingFans: 1 }])
}
