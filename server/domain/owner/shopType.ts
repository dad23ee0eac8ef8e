import { and, count, eq, isNull, or } from 'drizzle-orm'
import { may, refusalOf, shopTypes, type ShopTypeCode } from '@contract/rules/account'
import { daysToClaim } from '@contract/rules/afterSale'
import { mallStates } from '@contract/rules/mallOrder'
import { statesIn } from '@contract/rules/orderStages'
import { wordOf } from '@contract/rules/steps'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { account, orderParcel, product } from '../../db/schema'
import { askFirst, refuse } from '../../refusal'
import { lockedPerson } from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { deleteProducts } from '../products/shelf'
import { takeOut } from '../spaces/goods'
import { moneyOfOthers } from '../wallet/ahead'
import { settleAhead } from '../wallet/settling'

/**
 * Turns a shop with products of its own into a partner's, or back. What it lists goes, from its spaces
 * too, and it sells for nobody any more; the goods money that it keeps with others stays. The way back is never
 * closed by money. False: there are orders that nobody has ended yet.
 */
export async function switchShopType(
  db: Db,
  caller: Caller,
  shopType: ShopTypeCode,
  agreed?: string,
) {
  const { userId } = caller
  const { kind } = await lockedPerson(db, userId)
  const refusal = refusalOf(kind, 'switchType')
  if (refusal) refuse(refusal)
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
  const resells = shopType === shopTypes.partner
  if (resells) await giveUpGoods(db, userId, agreed)
  else await become(db, userId, 'seller')
  await emptyShop(db, caller)
  return true
}

/**
 * What others have paid ahead could buy nothing there any more: it is paid back. `agreed` as in the contract;
 * an app that asks nobody doesn't say so.
 */
async function giveUpGoods(db: Db, userId: string, agreed?: string) {
  await become(db, userId, 'partner')
  const paysBack = await settleAhead(db, userId, 'ownGoods')
  if (await moneyOfOthers(db, userId))
    refuse(`您的店铺有用储值或货款支付的订单，在收货${daysToClaim}天后才能切换为分销店铺`)
  if (!paysBack) return
  if (agreed === undefined) refuse('您的店铺还有客户的储值或合伙人的货款未结清，不能切换为分销店铺')
  const question = `${paysBack}确定切换吗？`
  if (question !== agreed) askFirst(question)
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
  await db.update(account).set({ accountType }).where(eq(account.id, caller.userId))
  // Nothing else would ever open the shop of somebody who chose neither.
  if (kind === 'buyer')
    return become(db, caller.userId, wordOf(shopTypes, shopType ?? '') ?? 'seller')
  const changes = shopType && may(kind, 'resell') !== (shopType === shopTypes.partner)
  if (changes && !(await switchShopType(db, caller, shopType)))
    refuse('您的商城仍有未完成的订单，请完成订单后再试。')
}
