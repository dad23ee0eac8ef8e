import { eq } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, shop } from '../../db/schema'
import { countAlbumSales } from '../orders/album/read'
import { moneyOnItsWay } from '../wallet/shares'
import { collectionState } from '../stores/merchants'
import { balanceOf } from '../wallet/wallet'
import { postsSeen } from '../album/counts'

/** The figures of the album's centre beside the personal record. */
export async function albumCentre(db: Db, caller: Caller) {
  const { userId } = caller
  const { figures, ...orders } = await countAlbumSales(db, caller)
  const [own] = await db
    .select({ telephone: account.telephone, asked: shop.phoneAsked, beyond: shop.beyondStock })
    .from(shop)
    .innerJoin(account, eq(account.id, shop.userId))
    .where(eq(shop.userId, userId))
  return {
    balance: yuan(await balanceOf(db, userId)),
    upcomingAmount: yuan(await moneyOnItsWay(db, userId)),
    all: (await postsSeen(db, userId, [userId]))(userId).all,
    popularity: figures.all.albumVisits,
    ...orders,
    firstEnter: !own?.telephone && !own?.asked,
    onlineCollectionState: await collectionState(db, userId),
    stock: own?.beyond ? '1' : '0',
  }
}
