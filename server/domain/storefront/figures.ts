import { sql } from 'drizzle-orm'
import { dayText } from '../../clock'
import type { Db } from '../../db/connection'
import { shopDay } from '../../db/schema'

/**
 * Adds to what a shop or a staff account earned, on the day of the payment. What is given back
 * later is counted below 0, with the time of that payment.
 */
export async function countIncome(db: Db, shopId: string, cents: number, time: Date) {
  await db.execute(sql`
    with wanted (day) as (values (${dayText(time)}), ('')),
    free as (
      select row.id from wanted cross join lateral (
        select id from ${shopDay} where shop_id = ${shopId} and day = wanted.day
        limit 1 for update skip locked
      ) row
    ),
    counted as (
      update ${shopDay} set income = income + ${cents}::bigint from free
      where ${shopDay.id} = free.id returning day
    )
    insert into ${shopDay} (shop_id, day, income)
    select ${shopId}, day, ${cents}::bigint from wanted where day not in (select day from counted)`)
}
