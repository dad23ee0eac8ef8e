import { and, eq, sql } from 'drizzle-orm'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { account, companyLevel, partnership, priceApplication, shop } from '../../db/schema'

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

const settledWith = prepared((db) =>
  db
    .select({
      sellerId: account.id,
      partner: sql<boolean>`${partnership.state} is not null`,
      passed: sql<boolean>`${priceApplication.state} is not null`,
      tenths: companyLevel.discount,
    })
    .from(account)
    .leftJoin(
      partnership,
      and(
        eq(partnership.partnerId, given('shopId')),
        eq(partnership.supplierId, account.id),
        eq(partnership.state, 'granted'),
      ),
    )
    .leftJoin(
      priceApplication,
      and(
        eq(priceApplication.companyId, account.id),
        eq(priceApplication.userId, given('userId')),
        eq(priceApplication.state, 'granted'),
      ),
    )
    .leftJoin(
      companyLevel,
      and(
        eq(companyLevel.companyId, account.id),
        eq(
          companyLevel.levelCode,
          sql`case when ${account.id} = ${given('companyId')} then ${given('level')}
            else ${priceApplication.levelCode} end`,
        ),
      ),
    )
    .where(sql`${account.id} = any(${given('sellers')})`),
)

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
  for (const { sellerId, partner, passed, tenths } of rows)
    dealings.set(sellerId, {
      // Somebody whose level is no longer in use is a passer-by again.
      insider: partner || (passed && !!tenths) || sellerId === caller.companyId,
      partner,
      tenths: tenths ?? '',
      expertPercent,
    })
  return (sellerId: string) => dealings.get(sellerId) ?? stranger
}
