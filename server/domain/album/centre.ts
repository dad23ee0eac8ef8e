import { yuan } from '@contract/rules/money'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { figuresSince } from '../storefront/figures'
import { moneyOnItsWay } from '../wallet/shares'
import { balanceOf } from '../wallet/wallet'

/** What the album's own centre shows beside the personal record. */
export async function albumCentre(db: Db, { userId }: Caller) {
  const { all } = (await figuresSince(db, [userId], { all: '' }))(userId)
  return {
    balance: yuan(await balanceOf(db, userId)),
    upcomingAmount: yuan(await moneyOnItsWay(db, userId)),
    all: 0,
    popularity: all.albumVisits,
    // Nobody can order from an album yet.
    orderNum: 0,
    dayOrderNum: 0,
    toBeCollectedNum: 0,
    toBeDeliveredNum: 0,
    hangUpNum: 0,
    firstEnter: false,
    onlineCollectionState: '0',
    stock: '0',
  }
}
