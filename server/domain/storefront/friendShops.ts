import { and, desc, eq, inArray, ne, notExists, sql } from 'drizzle-orm'
import type { FriendShop } from '@contract/families/shoppingMall/shops'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, follow, partnership, shopOrder } from '../../db/schema'
import { keepsShop } from '../people/belonging'
import { seller } from '../products/products'
import { figuresSince } from '../figures'

const listed = {
  userId: account.id,
  name: account.name,
  head: account.head,
  sellerId: sql<string>`${seller}`,
}

/** So many records tell whom somebody deals with, however long that has been going on. */
const recent = 200

/** Shops whose partner somebody is, or where they have bought, and which they don't follow. */
async function otherShops(db: Db, userId: string) {
  const suppliers = await db
    .select({ id: partnership.supplierId })
    .from(partnership)
    .where(and(eq(partnership.partnerId, userId), eq(partnership.state, 'granted')))
    .limit(recent)
  const boughtOn = (side: 'mall' | 'album') =>
    db
      .select({ id: shopOrder.sellerId })
      .from(shopOrder)
      .where(and(eq(shopOrder.buyerId, userId), eq(shopOrder.side, side)))
      .orderBy(desc(shopOrder.createTime))
      .limit(recent)
  const all = [...suppliers, ...(await boughtOn('mall')), ...(await boughtOn('album'))]
  const follows = db
    .select({ one: sql`1` })
    .from(follow)
    .where(and(eq(follow.followerId, userId), eq(follow.followedId, account.id)))
  return db
    .select(listed)
    .from(account)
    .where(
      and(
        inArray(account.id, [...new Set(all.map(({ id }) => id))]),
        ne(account.id, userId),
        keepsShop,
        notExists(follows),
      ),
    )
}

/** A page of the shops that somebody follows, from A to Z; with the first come all others they deal with. */
export async function friendShops(
  db: Db,
  userId: string,
  { limit = 20, offset = 1 }: PageWish,
): Promise<FriendShop[]> {
  const followed = await db
    .select(listed)
    .from(follow)
    .innerJoin(account, eq(account.id, follow.followedId))
    .where(and(eq(follow.followerId, userId), sql`${follow.place} <> ''`))
    .orderBy(sql`${follow.place} collate "C"`, follow.followedId)
    .limit(limit)
    .offset((offset - 1) * limit)
  const rows = offset === 1 ? [...followed, ...(await otherShops(db, userId))] : followed
  const sellers = rows.map(({ sellerId }) => sellerId)
  const figures = await figuresSince(db, sellers, { all: '' })
  return rows.map(({ sellerId, ...row }) => {
    const { mallVisits, products } = figures(sellerId).all
    return { ...row, popularity: mallVisits, productNum: products }
  })
}
