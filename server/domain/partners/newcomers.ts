import { and, eq, isNull, or } from 'drizzle-orm'
import { may, refusalOf, type Account } from '@contract/rules/account'
import type { Db } from '../../db/connection'
import { billCustomer, orderParcel, partnership, product, salesBill } from '../../db/schema'
import { moneyOfOthers } from '../wallet/ahead'
import { keptAhead } from '../wallet/claims'

type Joining = 'join' | 'joinExperts' | 'work'

/** Staff write in their company's book, and wouldn't find these any more. */
const hasBills = async (db: Db, userId: string) =>
  (await db.$count(salesBill, eq(salesBill.shopId, userId))) +
    (await db.$count(billCustomer, eq(billCustomer.shopId, userId))) >
  0

/**
 * Nothing is listed in the shop, nobody has ordered there or keeps money there. Experts and staff sell for no
 * supplier either and couldn't spend the goods money that is left with a former one, and staff have no bills.
 */
async function isUntouched(db: Db, userId: string, right: Joining) {
  const [listed] = await db
    .select({ id: product.id })
    .from(product)
    .where(and(eq(product.ownerId, userId), isNull(product.deletedTime)))
    .limit(1)
  const [ordered] = await db
    .select({ id: orderParcel.id })
    .from(orderParcel)
    .where(or(eq(orderParcel.supplierId, userId), eq(orderParcel.distributorId, userId)))
    .limit(1)
  if (listed || ordered || (await moneyOfOthers(db, userId))) return false
  if (right === 'join') return true
  if (right === 'work' && (await hasBills(db, userId))) return false
  const sells = and(eq(partnership.partnerId, userId), eq(partnership.state, 'granted'))
  const kept = await keptAhead(db, { owner: userId })
  return !(await db.$count(partnership, sells)) && !kept('goodsMoney') && !kept('agencyFee')
}

/**
 * The reason why somebody can't become a partner, an expert or one of the staff; "" where they can. A registration brings
 * a shop: those who came by an invitation haven't chosen it, and lose nothing with it.
 */
export async function refusalToJoin(db: Db, { userId, kind }: Account, right: Joining) {
  const refusal = refusalOf(kind, right)
  if (!refusal || !may(kind, 'becomeOther')) return refusal
  return (await isUntouched(db, userId, right)) ? '' : refusal
}
