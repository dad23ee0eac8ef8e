import { and, eq } from 'drizzle-orm'
import { mallSteps } from '@contract/rules/mallOrder'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel } from '../../db/schema'
import { keptAhead } from './claims'

/** A customer's money at a shop, and the bonus on top; undefined for none. */
export async function storedValueAtShop(db: Db, memberId: string, shopId: string) {
  const left = await keptAhead(db, { owner: memberId, at: shopId })
  const [stored, bonus] = [left('storedValue'), left('bonus')]
  return stored + bonus ? { shopId, stored, bonus, left: stored + bonus } : undefined
}

/**
 * A customer's money at the shop whose order it is. Only a shop
 * that sells its own goods there without others can be paid so: it has the money already, and
 * nobody else would get any.
 */
export async function storedValueFor(db: Db, memberId: string, orderId: string) {
  const [only, ...others] = await db
    .select()
    .from(orderParcel)
    .where(and(eq(orderParcel.orderId, orderId), isOneOf(orderParcel.state, mallSteps.pay.from)))
  if (!only || others.length || only.distributorId || only.side !== 'mall') return undefined
  return storedValueAtShop(db, memberId, only.supplierId)
}
