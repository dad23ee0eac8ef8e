import { and, count, eq, lt, max } from 'drizzle-orm'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { follow, visit } from '../../db/schema'
import { countUp, daysAgo, figuresSince, type Change } from './figures'

const figures = {
  1: ['albumVisits', 'albumVisitors'],
  2: ['mallVisits', 'mallVisitors'],
} as const

type Visitor = Pick<typeof visit.$inferInsert, 'shopId' | 'side' | 'visitorId'>

/** Somebody who comes again counts as a visitor on the later day alone. */
export async function countVisit(db: Db, who: Visitor, time = now()) {
  const { shopId, side, visitorId } = who
  const day = dayText(time)
  const [visits, visitors] = figures[side]
  const own = and(eq(visit.shopId, shopId), eq(visit.side, side), eq(visit.visitorId, visitorId))
  const [first] = await db
    .insert(visit)
    .values({ ...who, day, time })
    .onConflictDoNothing()
    .returning()
  const changes: Change[] = [{ shopId, day, [visits]: 1, [visitors]: first ? 1 : 0 }]
  if (first) {
    const [before] = await db
      .select({ day: max(visit.day) })
      .from(visit)
      .where(and(own, lt(visit.day, day)))
    if (before?.day) changes.push({ shopId, day: before.day, [visitors]: -1 })
  } else
    await db
      .update(visit)
      .set({ time })
      .where(and(own, eq(visit.day, day)))
  await countUp(db, changes)
}

/** Distinct visitors, visits and new fans: today, within 7 and 30 days, in all. */
export async function visitorCounters(
  db: Db,
  shopId: string,
  side: '1' | '2',
): Promise<VisitorCounters> {
  const days = { day: daysAgo(0), week: daysAgo(7), mon: daysAgo(30), all: '' }
  const { day, week, mon, all } = (await figuresSince(db, [shopId], days))(shopId)
  const [visits, visitors] = figures[side]
  const [follows] = await db
    .select({ num: count() })
    .from(follow)
    .where(eq(follow.followerId, shopId))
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
    followNum: follows!.num,
    idolNum: follows!.num,
  }
}
