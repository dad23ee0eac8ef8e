import { and, eq, ne, sql } from 'drizzle-orm'
import type { FriendShop } from '@contract/families/shoppingMall/shops'
import { byInitial } from '@contract/rules/pinyin'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { account, follow, product, visit } from '../../db/schema'
import { isListed, listed, seller } from '../products/products'

/** The whole directory is put in order before it is cut into pages: no database sorts by pinyin. */
export async function friendShops(
  db: Db,
  userId: string,
  { limit = 20, offset = 1 }: PageWish,
): Promise<FriendShop[]> {
  const followed = await db
    .select({
      userId: account.id,
      name: account.name,
      head: account.head,
      popularity: sql<number>`(select count(*)::int from ${visit}
        where ${and(eq(visit.shopId, seller), eq(visit.side, '2'))})`,
      productNum: sql<number>`(select count(*)::int from ${product} "listed"
        where ${and(eq(listed.ownerId, seller), isListed)})`,
    })
    .from(follow)
    .innerJoin(account, eq(account.id, follow.followedId))
    .where(and(eq(follow.followerId, userId), ne(account.shopType, '0')))
  const directory = byInitial(followed, ({ name }) => name).flatMap(({ list }) => list)
  return directory.slice((offset - 1) * limit, offset * limit)
}
