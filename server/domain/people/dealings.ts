import { eq, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, prepared, preparedSql } from '../../db/prepared'
import { account, shop } from '../../db/schema'
import { isPartnerOf, isStoreOf, levelDiscount } from './belonging'

/** The terms between a viewer and a seller; they decide which prices the viewer sees and pays. */
export interface Dealings {
  /** Sees prices that are hidden from passers-by. */
  insider: boolean
  partner: boolean
  /** The discount of their level in tenths of the tag price; "" for none. */
  tenths: string
  /** An expert's part of each sale of the shop above, in per cent; "0" for anybody else. */
  expertPercent: string
}

const viewer = alias(account, 'viewer')

interface Settled {
  sellerId: string
  sells: boolean
  isStore: boolean
  tenths: string
}

const settledWith = preparedSql<Settled>(sql`
  select ${account.id} as "sellerId",
    -- An expert sells what the shop above sells.
    ${isPartnerOf(account.id, given('frontId'))} as sells,
    exists (select from ${account} ${viewer}
      where ${viewer.id} = ${given('userId')} and ${isStoreOf(account.id, viewer)}) as "isStore",
    ${levelDiscount(account.id, given('userId'))} as tenths
  from ${account} where ${account.id} = any(${given('sellers')})`)

const programmeOf = prepared((db) =>
  db
    .select({ percent: shop.expertPercent })
    .from(shop)
    .where(eq(shop.userId, given('frontId'))),
)

export async function dealingsWith(db: Db, caller: Caller, sellerIds: string[]) {
  const sellers = [...new Set(sellerIds)].filter((id) => id !== caller.shopId)
  const [above] = caller.kind === 'expert' ? await programmeOf(db, { ...caller }) : []
  const expertPercent = above?.percent ?? '0'
  const stranger = { insider: false, partner: false, tenths: '', expertPercent }
  const dealings = new Map<string, Dealings>([[caller.shopId, { ...stranger, insider: true }]])
  const rows = sellers.length ? await settledWith(db, { ...caller, sellers }) : []
  for (const { sellerId, sells, isStore, tenths } of rows)
    dealings.set(sellerId, {
      // Somebody whose level is no longer in use is a passer-by again.
      insider: sells || isStore || !!tenths || sellerId === caller.frontId,
      partner: sells && caller.kind !== 'expert',
      tenths,
      expertPercent,
    })
  return (sellerId: string) => dealings.get(sellerId) ?? stranger
}
