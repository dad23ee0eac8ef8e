import { and, eq, gt } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { balance, partnerTerms } from '../../db/schema'
import { lockBalances, transfer } from './ledger'

const leftOf = prepared((db) =>
  db
    .select({ single: partnerTerms.single })
    .from(balance)
    .innerJoin(partnerTerms, eq(partnerTerms.shopId, balance.at))
    .where(
      and(
        eq(balance.owner, given('partnerId')),
        eq(balance.kind, 'agencyFee'),
        eq(balance.at, given('supplierId')),
        gt(balance.cents, 0),
      ),
    ),
)

/**
 * Once the goods money is used up, a part of the agency fee comes back with every piece that a partner
 * sells. The supplier pays it out of the wallet, where the money of the sale has just come in.
 */
export async function returnAgencyFee(
  db: Db,
  { partnerId, supplierId, pieces }: { partnerId: string; supplierId: string; pieces: number },
  orderId: string,
) {
  const [terms] = await leftOf(db, { partnerId, supplierId })
  if (!terms) return
  const fee = { kind: 'agencyFee' as const, owner: partnerId, at: supplierId }
  const goods = { ...fee, kind: 'goodsMoney' as const }
  const purse = { kind: 'wallet' as const, owner: supplierId }
  const there = await lockBalances(db, [fee, goods, purse, { ...purse, owner: partnerId }])
  if (there(goods)) return
  const cents = Math.min(pieces * terms.single, there(fee), there(purse))
  await transfer(db, orderId, [
    { ...fee, cents: -cents, category: 103, title: '品牌代理金返还' },
    { kind: 'issued', owner: supplierId, cents },
    { ...purse, cents: -cents, category: 102, title: '返还合伙人品牌代理金', partnerId },
    { ...purse, owner: partnerId, cents, category: 103, title: '品牌代理金返还' },
  ])
}
