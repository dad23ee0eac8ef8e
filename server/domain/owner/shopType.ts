import { and, count, desc, eq, inArray, isNull, ne, or } from 'drizzle-orm'
import { may } from '@contract/rules/account'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, parcel, partnership, product } from '../../db/schema'
import { refuse } from '../../refusal'
import { changeAccount } from '../accounts/accounts'
import { deleteProducts } from '../products/shelf'

/**
 * Turns a shop with products of its own into a partner's, or back. What it lists goes; partnerships
 * and the goods money in them stay. False: there are orders that nobody has ended yet.
 */
export async function switchShopType(db: Db, caller: Caller, shopType: '1' | '2') {
  const { userId, kind } = caller
  if (kind !== 'seller' && kind !== 'partner') refuse('您当前的身份不能切换')
  if (may(kind, 'resell') === (shopType === '2')) refuse('您的店铺已经是该类型')
  // Two switches at once take turns.
  await db.select({ id: account.id }).from(account).where(eq(account.id, userId)).for('update')
  const [open] = await db
    .select({ num: count() })
    .from(parcel)
    .where(
      and(
        or(eq(parcel.supplierId, userId), eq(parcel.distributorId, userId)),
        eq(parcel.side, 'mall'),
        inArray(parcel.state, ['unpaid', 'suspended', 'paid', 'shipped']),
      ),
    )
  if (open!.num) return false

  const listed = await db
    .select({ id: product.id })
    .from(product)
    .where(
      and(
        ...[eq(product.ownerId, userId), eq(product.spaceId, ''), ne(product.state, '')],
        isNull(product.deletedTime),
      ),
    )
  const ids = listed.map(({ id }) => id)
  if (ids.length) await deleteProducts(db, caller, ids)
  const [supplier] =
    shopType === '2'
      ? await db
          .select({ jumpShopId: account.id, companyId: account.companyId })
          .from(partnership)
          .innerJoin(account, eq(account.id, partnership.supplierId))
          .where(and(eq(partnership.partnerId, userId), eq(partnership.state, 'granted')))
          .orderBy(desc(partnership.createTime))
          .limit(1)
      : []
  const above = supplier ?? { jumpShopId: '', companyId: '' }
  await changeAccount(db, userId, { shopType, ...above })
  return true
}
