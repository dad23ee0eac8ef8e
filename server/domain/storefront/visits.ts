import { eq, sql } from 'drizzle-orm'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { follow, visit, type Side } from '../../db/schema'
import { countUp, figuresSince, periods, type Change } from '../figures'

const figures = {
  album: ['albumVisits', 'albumVisitors'],
  mall: ['mallVisits', 'mallVisitors'],
} as const

type Visitor = Pick<typeof visit.$inferInsert, 'shopId' | 'side' | 'visitorId'>

const [shopId, side, visitorId] = ['shopId', 'side', 'visitorId'].map(given)
const [day, time] = ['day', 'time'].map(given)

/** The day itself where it is the first visit on it, and the last one before. */
const note = preparedSql<{ first: boolean; before: string | null }>(sql`
  with first as (
    insert into ${visit} (shop_id, side, visitor_id, day, time)
    values (${shopId}, ${side}, ${visitorId}, ${day}, ${time}) on conflict do nothing returning day
  ), again as (
    update ${visit} set time = ${time}
    where shop_id = ${shopId} and side = ${side} and visitor_id = ${visitorId} and day = ${day}
  )
  select exists (select from first) as first, (
    select max(day) from ${visit}
    where shop_id = ${shopId} and side = ${side} and visitor_id = ${visitorId} and day < ${day}
  ) as before`)

/** Somebody who comes again counts as a visitor on the later day alone. */
export async function countVisit(db: Db, who: Visitor, time = now()) {
  const { shopId, side } = who
  const day = dayText(time)
  const [visits, visitors] = figures[side]
  const [noted] = await note(db, { ...who, day, time: time.toISOString() })
  const changes: Change[] = [{ shopId, day, [visits]: 1, [visitors]: Number(noted!.first) }]
  if (noted!.first && noted!.before) changes.push({ shopId, day: noted!.before, [visitors]: -1 })
  await countUp(db, changes)
}

/** Distinct visitors, visits and new fans: today, this week, this month, in all. */
export async function visitorCounters(
  db: Db,
  shopId: string,
  side: Side,
): Promise<VisitorCounters> {
  const { day, week, mon, all } = (await figuresSince(db, [shopId], periods()))(shopId)
  const [visits, visitors] = figures[side]
  const follows = await db.$count(follow, eq(follow.followerId, shopId))
  return {
    dayVisitorNum: day[visitors],
    weekVisitorNum: week[visitors],
    monVisitorNum: mon[visitors],
    visitorNum: all[visitors],
    dayPopularity: day[visits],
    weekPopularity: week[visits],
    monPopularity: mon[visits],
    popularity: all[visits],
    dayFansNum: day.fans,
    weekFansNum: week.fans,
    monFansNum: mon.fans,
    fansNum: all.fans,
    fansOrderNum: all.buyingFans,
    followNum: follows,
    idolNum: follows,
  }
}
