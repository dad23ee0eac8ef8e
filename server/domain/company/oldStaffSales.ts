import { sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { standingShares } from '@contract/rules/payment'
import { readRows, type Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { share, shopDay, staffMember } from '../../db/schema'
import { countUp, type Change } from '../figures'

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
