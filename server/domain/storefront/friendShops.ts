import { and, eq, sql } from 'drizzle-orm'
import type { FriendShop } from '@contract/families/shoppingMall/shops'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, follow } from '../../db/schema'
import { seller } from '../products/products'
import { figuresSince } from '../figures'

/** A page of the shops that somebody follows, from A to Z. */
export async function friendShops(
  db: Db,
  userId: string,
  { limit = 20, offset = 1 }: PageWish,
): Promise<FriendShop[]> {
  const rows = await db
    .select({
      userId: account.id,
      name: account.name,
      head: account.head,
      sellerId: sql<string>`${seller}`,
    })
    .from(follow)
    .innerJoin(account, eq(account.id, follow.followedId))
    .where(and(eq(follow.followerId, userId), sql`${follow.place} <> ''`))
    .orderBy(sql`${follow.place} collate "C"`, follow.followedId)
    .limit(limit)
    .offset((offset - 1) * limit)
  const sellers = rows.map(({ sellerId }) => sellerId)
  const figures = await figuresSince(db, sellers, { all: '' })
  return rows.map(({ sellerId, ...row }) => {
    const { mallVisits, products } = figures(sellerId).all
    return { ...row, popularity: mallVisits, productNum: products }
  })
}
