import { and, eq, sql } from 'drizzle-orm'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { account, companyLevel, partnership, priceApplication, shop } from '../../db/schema'

/** What a viewer has settled with a seller; it decides which prices they see and pay. */
export interface Dealings {
  /** Sees prices that are hidden from passers-by. */
  insider: boolean
  partner: boolean
  /** The discount of their level in tenths of the tag price; "" for none. */
  tenths: string
  /** What they earn as an expert of the seller, in per cent of what is paid. */
  expertPercent: string
}

const stranger: Dealings = { insider: false, partner: false, tenths: '', expertPercent: '0' }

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

export async function dealingsWith(db: Db, caller: Caller, sellerIds: string[]) {
  const sellers = [...new Set(sellerIds)].filter((id) => id !== caller.shopId)
  const dealings = new Map<string, Dealings>([[caller.shopId, { ...stranger, insider: true }]])
  const rows = sellers.length ? await settledWith(db, { ...caller, sellers }) : []
  const recommends = caller.kind === 'expert' && sellers.includes(caller.upperId)
  const [terms] = recommends
    ? await db
        .select({ percent: shop.expertPercent })
        .from(shop)
        .where(eq(shop.userId, caller.upperId))
    : []
  for (const { sellerId, partner, passed, tenths } of rows)
    dealings.set(sellerId, {
      // Whose level is in use no more is a passer-by again.
      insider: partner || (passed && !!tenths) || sellerId === caller.companyId,
      partner,
      tenths: tenths ?? '',
      expertPercent: (sellerId === caller.upperId && terms?.percent) || '0',
    })
  return (sellerId: string) => dealings.get(sellerId) ?? stranger
}
