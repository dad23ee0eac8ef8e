import { sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { standingShares } from '@contract/rules/payment'
import { bareList } from '../../db/columns'
import { readRows, type Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel, share, shopDay, staffMember } from '../../db/schema'
import { countUp, soldBy, staffOf, type Change } from '../figures'

/** Each item once: it may have been paid in several ways, and each share of it names its pieces. */
const items = sql`
  select name.shop, to_char(min(${share.time}) at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day,
    sum(${share.cents}) as cents, max(${share.pieces}) as pieces,
    max(${share.staffEarnings}) as earned
  from ${orderParcel} join ${share} on ${share.ofId} = ${orderParcel.orderId}
    and ${share.parcelId} = ${orderParcel.id} and ${isOneOf(share.state, standingShares)}
  cross join lateral (values (${orderParcel.supplierId} || ${staffOf('')}),
    (${orderParcel.supplierId} || ${soldBy('', '')} || ${orderParcel.staffId})) name (shop)
  where ${orderParcel.staffId} <> '' and ${orderParcel.side} = 'mall'
    and ${orderParcel.distributorId} = '' and not exists (
      select from ${shopDay} where ${shopDay.shopId} = name.shop)
  group by name.shop, ${orderParcel.id}, ${share.itemId}`

/** Adds up what staff sold before there were sums of it, for their companies and for each of them. */
export const sumOldStaffSales = (db: Db) =>
  db.execute(sql`
    insert into ${shopDay} (${bareList(
      shopDay.shopId,
      shopDay.day,
      shopDay.turnover,
      shopDay.soldPieces,
      shopDay.staffEarnings,
    )})
    select shop, bucket.day, sum(cents), sum(pieces), sum(earned)
    from (${items}) item cross join lateral (values (item.day), ('')) bucket (day)
    group by shop, bucket.day`)

/** Takes off what an older version counted as income of staff, although their company got it. */
export async function correctStaffIncome(db: Db) {
  const isStaffs = (userId: AnyPgColumn) =>
    sql`${userId} in (select ${staffMember.userId} from ${staffMember})`
  const wrong = await readRows<Change>(
    db,
    sql`select id as "shopId", day, sum(cents)::bigint as income from (
      select ${share.userId} as id, ${share.cents} as cents,
        to_char(${share.time} at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day
      from ${share} where ${isStaffs(share.userId)} and ${isOneOf(share.state, standingShares)}
        and ${share.side} = 'mall' and ${share.role} <> 'advance' and ${share.source} <> 'bonus'
      union all
      select ${shopDay.shopId}, -${shopDay.income}, ${shopDay.day} from ${shopDay}
      where ${isStaffs(shopDay.shopId)} and ${shopDay.day} <> ''
    ) one group by id, day having sum(cents) <> 0`,
  )
  await countUp(db, wrong)
}
