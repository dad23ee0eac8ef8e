import { and, eq, gt, inArray, sql, sum } from 'drizzle-orm'
import { readRows, type Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { balance, entry, orderParcel, partnership, partnerTerms } from '../../db/schema'
import { takesMoneyAhead } from './ahead'
import { newClaim } from './claims'
import { owe } from './debts'
import { lockBalances, transfer } from './ledger'

/**
 * The part of the fee that comes back with a piece: as the two agreed last, also where that has ended. An older
 * partnership doesn't say, and has the terms of today.
 */
const byPiece = sql<number>`coalesce(
  (select ${partnership.single} from ${partnership}
    where ${partnership.partnerId} = ${given('partnerId')}
      and ${partnership.supplierId} = ${given('supplierId')} and ${partnership.credited}
    order by ${partnership.createTime} desc limit 1),
  (select ${partnerTerms.single} from ${partnerTerms}
    where ${partnerTerms.shopId} = ${given('supplierId')}), 0)`.mapWith(Number)

const leftOf = prepared((db) =>
  db
    .select({ single: byPiece })
    .from(balance)
    .where(
      and(
        eq(balance.owner, given('partnerId')),
        eq(balance.kind, 'agencyFee'),
        eq(balance.at, given('supplierId')),
        gt(balance.cents, 0),
      ),
    ),
)

interface Sale {
  partnerId: string
  supplierId: string
  pieces: number
}

/**
 * Once the goods money is used up, a part of the agency fee comes back with every piece that a partner
 * sells. The supplier pays it out of the wallet, where the money of the sale has just come in.
 */
export async function returnAgencyFee(
  db: Db,
  { partnerId, supplierId, pieces }: Sale,
  orderId: string,
) {
  const [terms] = await leftOf(db, { partnerId, supplierId })
  if (!terms) return
  const fee = { kind: 'agencyFee' as const, owner: partnerId, at: supplierId }
  const goods = { ...fee, kind: 'goodsMoney' as const }
  const there = await lockBalances(db, [fee, goods])
  if (there(goods)) return
  const cents = Math.min(pieces * terms.single, there(fee))
  await transfer(db, orderId, [
    { ...fee, cents: -cents, category: 103, title: '品牌代理金返还' },
    { kind: 'issued', owner: supplierId, cents },
  ])
  await owe(db, { from: supplierId, to: partnerId, cents }, 'feeEarnedBack', orderId)
}

const returnedWith = prepared((db) =>
  db
    .select({ cents: sum(entry.cents).mapWith(Number), single: byPiece })
    .from(entry)
    .where(
      and(
        eq(entry.ofId, given('orderId')),
        eq(entry.kind, 'agencyFee'),
        eq(entry.owner, given('partnerId')),
        eq(entry.at, given('supplierId')),
      ),
    )
    .having(sql`count(*) > 0`),
)

/**
 * After a refund the supplier gets back what it had returned of the fee beyond the `pieces` that stay sold,
 * and owes it as before. A shop that can't be paid ahead has no use for it: then the partner keeps it, and so
 * does one who has left.
 */
export async function takeBackAgencyFee(
  db: Db,
  { partnerId, supplierId, pieces }: Sale,
  orderId: string,
) {
  const [returned] = await returnedWith(db, { partnerId, supplierId, orderId })
  if (!returned || !(await takesMoneyAhead(db, supplierId))) return
  const cents = Math.max(0, -returned.cents - pieces * returned.single)
  const fee = { kind: 'agencyFee', owner: partnerId, at: supplierId, cents } as const
  const claim = await newClaim(db, { ...fee, category: 103, title: '退货收回品牌代理金' })
  if (!claim.length) return
  await transfer(db, orderId, claim)
  await owe(db, { from: partnerId, to: supplierId, cents }, 'feeOfReturn', orderId)
}

interface Returned {
  orderId: string
  cents: number
  payTime: string
}

/** The fees that a supplier has given back with the sales of its partners: with some orders, or with all. */
export async function agencyFeesBack(db: Db, supplierId: string, orderIds?: string[]) {
  const rows = await readRows<Returned>(
    db,
    sql`
    select ${entry.ofId} as "orderId", -sum(${entry.cents})::float8 as cents,
      min(${orderParcel.payTime}) as "payTime"
    from ${entry} join ${orderParcel} on ${orderParcel.orderId} = ${entry.ofId}
      and ${orderParcel.supplierId} = ${entry.at} and ${orderParcel.distributorId} <> ''
    where ${entry.kind} = 'agencyFee' and ${entry.category} = 103 and ${entry.at} = ${supplierId}
      and ${orderIds ? inArray(entry.ofId, orderIds) : sql`true`}
    group by ${entry.ofId}`,
  )
  return rows.map(({ payTime, ...row }) => ({ ...row, payTime: new Date(payTime) }))
}
