import { sql } from 'drizzle-orm'
import { given, preparedSql } from '../../db/prepared'
import { parcel, share, staffMember } from '../../db/schema'

interface DayOfSales {
  /** "2027-01-31", when it was paid. */
  day: string
  cents: number
  pieces: number
  earned: number
}

/**
 * What was sold for a company through those who aren't among its staff any more, by days. It is read
 * from the payments: their own figures go on with whatever they sell for themselves since.
 */
export const soldByFormerStaff = preparedSql<DayOfSales>(sql`
  select day, sum(cents)::bigint as cents, sum(pieces)::bigint as pieces,
    sum(earned)::bigint as earned
  from (
    select to_char(min(paid.time) at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day,
      sum(paid.cents) as cents, max(paid.pieces) as pieces, max(paid.staff_earnings) as earned
    from ${parcel} sent join ${share} paid on paid.of_id = sent.order_id
      and paid.parcel_id = sent.id and paid.state <> 'takenBack'
    where sent.staff_id <> '' and sent.side = 'mall' and sent.supplier_id = ${given('companyId')}
      and sent.staff_id in (select user_id from ${staffMember}
        where company_id = ${given('companyId')} and user_id <> all(${given('staffIds')}))
    group by sent.id, paid.item_id) item
  group by day`)
