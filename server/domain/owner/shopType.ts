import { and, count, eq, isNull, or } from 'drizzle-orm'
import { may, shopTypes, type ShopTypeCode } from '@contract/rules/account'
import { mallStates } from '@contract/rules/mallOrder'
import { statesIn } from '@contract/rules/orderStages'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel, product } from '../../db/schema'
import { refuse } from '../../refusal'
import { changeAccount, lockedPerson } from '../accounts/accounts'
import { settleEnd } from '../accounts/leaving'
import { nobodyAbove, shopAbove } from '../partners/applications'
import { deleteProducts } from '../products/shelf'
import { takeOut } from '../spaces/goods'

/**
 * Turns a shop with products of its own into a partner's, or back. What it lists goes, from its spaces
 * too; partnerships and the goods money in them stay. The way back is never closed by money. False: there
 * are orders that nobody has ended yet.
 */
export async function switchShopType(db: Db, caller: Caller, shopType: ShopTypeCode) {
  const { userId } = caller
  const { kind } = await lockedPerson(db, userId)
  if (kind !== 'seller' && kind !== 'partner') refuse('您当前的身份不能切换')
  if (may(kind, 'resell') === (shopType === shopTypes.partner)) refuse('您的店铺已经是该类型')
  const [open] = await db
    .select({ num: count() })
    .from(orderParcel)
    .where(
      and(
        or(eq(orderParcel.supplierId, userId), eq(orderParcel.distributorId, userId)),
        eq(orderParcel.side, 'mall'),
        isOneOf(orderParcel.state, statesIn(mallStates, 'unpaid', 'unsent', 'travelling')),
      ),
    )
  if (open!.num) return false
  if (shopType === shopTypes.partner) await settleEnd(db, 'ownGoods', userId)
  await emptyShop(db, caller)
  const above = shopType === shopTypes.partner ? await shopAbove(db, userId) : nobodyAbove
  await changeAccount(db, userId, { shopType, ...above })
  return true
}

/** First the front: what stands nowhere else goes with its space, and a post that was moved there returns. */
async function emptyShop(db: Db, caller: Caller) {
  const listed = await db
    .select({ id: product.id, spaceId: product.spaceId, state: product.state })
    .from(product)
    .where(and(eq(product.ownerId, caller.userId), isNull(product.deletedTime)))
  const front = listed.filter(({ spaceId, state }) => !spaceId && state)
  const placed = listed.filter(({ spaceId }) => spaceId)
  const idsOf = (rows: typeof listed) => rows.map(({ id }) => id)
  if (front.length) await deleteProducts(db, caller, idsOf(front))
  await takeOut(db, idsOf(placed))
}

/**
 * After a registration this chooses the type of the shop; a shop that has one changes as everywhere.
 */
export async function chooseShopType(
  db: Db,
  caller: Caller,
  { accountType, shopType }: { accountType: string; shopType?: ShopTypeCode },
) {
  const { kind } = await lockedPerson(db, caller.userId)
  // Nothing else would ever open the shop of somebody who chose neither.
  if (kind === 'buyer')
    return changeAccount(db, caller.userId, { accountType, shopType: shopType || shopTypes.seller })
  const changes = shopType && may(kind, 'resell') !== (shopType === shopTypes.partner)
  if (changes && !(await switchShopType(db, caller, shopType)))
    refuse('您的商城仍有未完成的订单，请完成订单后再试。')
  await changeAccount(db, caller.userId, { accountType })
}
