import { sql } from 'drizzle-orm'
import { standingShares } from '@contract/rules/payment'
import { bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { orderParcel, share, shopDay } from '../../db/schema'
import { soldBy, staffOf } from '../figures'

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
