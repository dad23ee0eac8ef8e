import { sql } from 'drizzle-orm'
import { standingShares } from '@contract/rules/payment'
import { isOneOf } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { orderParcel, share, staffMember } from '../../db/schema'

interface DayOfSales {
  /** "2027-01-31", when it was paid. */
  day: string
  cents: number
  pieces: number
  earned: number
}

/** Each item once: it may have been paid in several ways, and each share of it names its pieces. */
const items = sql`
  select to_char(min(${share.time}) at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day,
    sum(${share.cents}) as cents, max(${share.pieces}) as pieces,
    max(${share.staffEarnings}) as earned
  from ${orderParcel} join ${share} on ${share.ofId} = ${orderParcel.orderId}
    and ${share.parcelId} = ${orderParcel.id} and ${isOneOf(share.state, standingShares)}
  where ${orderParcel.staffId} <> '' and ${orderParcel.side} = 'mall'
    and ${orderParcel.supplierId} = ${given('companyId')}
    and ${orderParcel.staffId} in (select ${staffMember.userId} from ${staffMember}
      where ${staffMember.companyId} = ${given('companyId')}
        and ${staffMember.userId} <> all(${given('staffIds')}))
  group by ${orderParcel.id}, ${share.itemId}`

/**
 * The sales of those who aren't among a company's staff any more, by days. They are read from the
 * payments: these people's own figures go on with whatever they sell for themselves since.
 */
export const soldByFormerStaff = preparedSql<DayOfSales>(sql`
  select day, sum(cents)::bigint as cents, sum(pieces)::bigint as pieces,
    sum(earned)::bigint as earned
  from (${items}) item group by day`)
