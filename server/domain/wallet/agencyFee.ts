import { and, eq, gt, inArray, sql, sum } from 'drizzle-orm'
import { readRows, type Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { balance, entry, orderParcel, partnership, partnerTerms } from '../../db/schema'
import { leftAmong } from '../accounts/accounts'
import { takesMoneyAhead } from './ahead'
import { tellOfDebt } from './debts'
import { lockBalances, transfer, type Leg } from './ledger'
import { heldForReturns } from './returns'

/** The partnership of a partner and a supplier. */
const agreed = and(
  eq(partnership.partnerId, given('partnerId')),
  eq(partnership.supplierId, given('supplierId')),
  sql`${partnership.state} = 'granted'`,
)
/** As they agreed; an older partnership doesn't say, and has the terms of today. */
const byPiece = sql<number>`coalesce(${partnership.single}, ${partnerTerms.single}, 0)`.mapWith(
  Number,
)

const leftOf = prepared((db) =>
  db
    .select({ single: byPiece })
    .from(balance)
    .innerJoin(partnership, agreed)
    .leftJoin(partnerTerms, eq(partnerTerms.shopId, balance.at))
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
 * sells. The supplier pays it out of the wallet, where the money of the sale has just come in; where that
 * came outside the app, what is missing is owed to the partner.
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
  const purse = { kind: 'wallet' as const, owner: supplierId }
  const there = await lockBalances(db, [fee, goods, purse, { ...purse, owner: partnerId }])
  if (there(goods)) return
  const title = '品牌代理金返还'
  const cents = Math.min(pieces * terms.single, there(fee))
  const free = Math.max(0, there(purse) - (await heldForReturns(db, supplierId)))
  const paid = Math.min(cents, free)
  const owed = cents - paid
  await transfer(db, orderId, [
    { ...fee, cents: -cents, category: 103, title },
    { kind: 'issued', owner: supplierId, cents },
    { ...purse, cents: -paid, category: 102, title: '返还合伙人品牌代理金', partnerId },
    { ...purse, owner: partnerId, cents: paid, category: 103, title },
    { kind: 'feeDebt', owner: supplierId, at: partnerId, cents: owed },
    { kind: 'issued', owner: partnerId, cents: -owed },
  ])
  if (owed)
    await tellOfDebt(db, { owner: supplierId, at: partnerId, cents: owed }, '品牌代理金返还款')
}

const returnedWith = prepared((db) =>
  db
    .select({ cents: sum(entry.cents).mapWith(Number), single: byPiece })
    .from(entry)
    .innerJoin(partnership, agreed)
    .leftJoin(partnerTerms, eq(partnerTerms.shopId, entry.at))
    .where(
      and(
        eq(entry.ofId, given('orderId')),
        eq(entry.kind, 'agencyFee'),
        eq(entry.owner, given('partnerId')),
        eq(entry.at, given('supplierId')),
      ),
    )
    .groupBy(partnership.single, partnerTerms.single),
)

/**
 * After a refund the supplier gets back what it had returned of the fee beyond the `pieces` that stay sold,
 * and owes it as before. What the partner hasn't had of it yet isn't due any more, and what is spent is owed.
 * A shop that can't be paid ahead has no use for it: then the partner keeps it, and so does one who has left.
 */
export async function takeBackAgencyFee(
  db: Db,
  { partnerId, supplierId, pieces }: Sale,
  orderId: string,
) {
  const [returned] = await returnedWith(db, { partnerId, supplierId, orderId })
  if (!returned || !(await takesMoneyAhead(db, supplierId))) return
  if ((await leftAmong(db, [partnerId])).length) return
  const cents = Math.max(0, -returned.cents - pieces * returned.single)
  const purse = { kind: 'wallet' as const, owner: partnerId }
  const debt = { kind: 'debt' as const, owner: partnerId, at: supplierId }
  const due = { kind: 'feeDebt' as const, owner: supplierId, at: partnerId }
  const there = await lockBalances(db, [purse, { ...purse, owner: supplierId }, debt, due])
  const unpaid = Math.min(cents, there(due))
  const taken = Math.min(cents - unpaid, there(purse))
  const spent = cents - unpaid - taken
  const title = '退货收回品牌代理金'
  const legs: Leg[] = [
    { kind: 'agencyFee', owner: partnerId, at: supplierId, cents, category: 103, title },
    { ...due, cents: -unpaid },
    { kind: 'issued', owner: partnerId, cents: unpaid },
    { ...debt, cents: spent },
    { kind: 'issued', owner: supplierId, cents: -cents - spent },
    { ...purse, cents: -taken, category: 102, title },
    { ...purse, owner: supplierId, cents: taken, category: 103, title, partnerId },
  ]
  await transfer(db, orderId, legs, { isRefund: true })
  if (spent) await tellOfDebt(db, { ...debt, cents: spent }, '退货品牌代理金')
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
