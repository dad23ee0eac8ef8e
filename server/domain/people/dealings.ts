import { eq, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { PartnerRates } from '@contract/rules/price'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, prepared, preparedSql } from '../../db/prepared'
import { account, partnerTerms, shop } from '../../db/schema'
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
  /** Of the seller, for all partners. */
  rates: PartnerRates
}

const viewer = alias(account, 'viewer')

interface Settled {
  sellerId: string
  sells: boolean
  isStore: boolean
  tenths: string
  rates: PartnerRates
}

const settledWith = preparedSql<Settled>(sql`
  select ${account.id} as "sellerId",
    -- An expert sells what the shop above sells.
    ${isPartnerOf(account.id, given('frontId'))} as sells,
    exists (select from ${account} ${viewer}
      where ${viewer.id} = ${given('userId')} and ${isStoreOf(account.id, viewer)}) as "isStore",
    ${levelDiscount(account.id, given('userId'))} as tenths,
    json_build_object('regular', coalesce(${partnerTerms.commissionRateOne}, ''),
      'offer', coalesce(${partnerTerms.commissionRateTwo}, '')) as rates
  from ${account} left join ${partnerTerms} on ${partnerTerms.shopId} = ${account.id} where ${account.id} = any(${given('sellers')})`)

const programmeOf = prepared((db) =>
  db
    .select({ percent: shop.expertPercent })
    .from(shop)
    .where(eq(shop.userId, given('frontId'))),
)

export async function dealingsWith(db: Db, caller: Caller, sellerIds: string[]) {
  const sellers = [...new Set(sellerIds)]
  const [above] = caller.kind === 'expert' ? await programmeOf(db, { ...caller }) : []
  const expertPercent = above?.percent ?? '0'
  const rates = { regular: '', offer: '' }
  const stranger = { insider: false, partner: false, tenths: '', expertPercent, rates }
  const rows = sellers.length ? await settledWith(db, { ...caller, sellers }) : []
  const dealings = new Map(
    rows.map(({ sellerId, sells, isStore, tenths, ...row }): [string, Dealings] => {
      if (sellerId === caller.shopId) return [sellerId, { ...stranger, ...row, insider: true }]
      // Somebody whose level is no longer in use is a passer-by again.
      const insider = sells || isStore || !!tenths || sellerId === caller.frontId
      const partner = sells && caller.kind !== 'expert'
      return [sellerId, { insider, partner, tenths, expertPercent, ...row }]
    }),
  )
  return (sellerId: string) => dealings.get(sellerId) ?? stranger
}
