import { eq } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, shop } from '../../db/schema'
import { figuresSince } from '../storefront/figures'
import { moneyOnItsWay } from '../wallet/shares'
import { balanceOf } from '../wallet/wallet'
import { postsSeen } from './counts'

/** What the album's own centre shows beside the personal record. */
export async function albumCentre(db: Db, { userId }: Caller) {
  const { all } = (await figuresSince(db, [userId], { all: '' }))(userId)
  const [own] = await db
    .select({ telephone: account.telephone, asked: shop.phoneAsked, beyond: shop.beyondStock })
    .from(shop)
    .innerJoin(account, eq(account.id, shop.userId))
    .where(eq(shop.userId, userId))
  return {
    balance: yuan(await balanceOf(db, userId)),
    upcomingAmount: yuan(await moneyOnItsWay(db, userId)),
    all: (await postsSeen(db, userId, userId)).all,
    popularity: all.albumVisits,
    // Nobody can order from an album yet.
    orderNum: 0,
    dayOrderNum: 0,
    toBeCollectedNum: 0,
    toBeDeliveredNum: 0,
    hangUpNum: 0,
    firstEnter: !own?.telephone && !own?.asked,
    onlineCollectionState: '0',
    stock: own?.beyond ? '1' : '0',
  }
}
