import { inArray } from 'drizzle-orm'
import { accountOf, type AccountCodes } from '@contract/rules/account'
import type { Db } from '../../db/connection'
import { account } from '../../db/schema'
import { accountCodes } from '../../sessions'

type Person = { id: string } & Partial<AccountCodes>

/** Staff are credited only where their company sells, and nobody else who belongs to it. */
export function isStaffOfSeller(person: Person | undefined, sellerId: string) {
  if (!person) return false
  const { kind, shopId } = accountOf({ ...person, userId: person.id })
  return kind === 'staff' && shopId === sellerId
}

/** Nobody makes a friend an expert by naming them, nor the expert of another shop. */
export const isExpertOf = (person: Person | undefined, shops: string[]) =>
  !!person?.isExpert && [person.id, person.jumpShopId].some((id) => id && shops.includes(id))

/** A buyer names the shop in which they are: answers for which staff or expert it counts there. */
export async function creditedAt(db: Db, shopIds: string[]) {
  const ids = shopIds.filter(Boolean)
  const people = ids.length
    ? await db
        .select({ id: account.id, ...accountCodes })
        .from(account)
        .where(inArray(account.id, ids))
    : []
  const person = (shopId: string) => people.find(({ id }) => id === shopId)
  return {
    staffIn: (shopId: string, sellerId: string) =>
      isStaffOfSeller(person(shopId), sellerId) ? shopId : '',
    expertIn: (shopId: string, shops: string[]) =>
      isExpertOf(person(shopId), shops) ? shopId : '',
  }
}
