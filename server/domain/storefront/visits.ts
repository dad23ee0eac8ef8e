/*
 * Writes down who visited a shop and reads it back as counters, as a paged list and as a
 * spreadsheet. countVisit keeps one visit row for a visitor, shop, side and day, and turns each
 * visit into changes of the daily figures through countUp. visitorsToday and visitorCounters read
 * those figures, so they don't go through the visit rows, while visitorsOf works on the rows
 * themselves. The figures and the rows must therefore move together, which is why countVisit does
 * both. visitorsOfCompany checks the staff member first and then leaves the reading to visitorsOf.
 */
import { aliasedTable, and, desc, eq, sql } from 'drizzle-orm'
import { frameTypes } from '@contract/rules/frames'
import type { ShopVisitor, VisitorCounters } from '@contract/families/shopDataApi'
import type { Account } from '@contract/rules/account'
import { dayText, momentOf, now, timeText } from '../../clock'
import type { Caller } from '../../context'
import { bare, bareList } from '../../db/columns'
import type { Db } from '../../db/connection'
import { whole, type PageWish } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { account, follow, relation, staffMember, visit, type Side } from '../../db/schema'
import { found } from '../../refusal'
import { bookOf, countUp, daysAgo, figuresSince, periods, soldBy, type Change } from '../figures'
import { isStaffOf } from '../people/belonging'
import { contactPhone, phonesOf, seesPhones } from '../people/phones'

/**
 * The names of two figures for each side, visits first and distinct visitors second. countVisit
 * and visitorCounters take them apart by position, so swapping a pair would swap the numbers
 * without any type error.
 */
const countsOf = {
  album: ['albumVisits', 'albumVisitors'],
  mall: ['mallVisits', 'mallVisitors'],
} as const

type Visitor = Pick<typeof visit.$inferInsert, 'shopId' | 'side' | 'visitorId'>

/**
 * Used twice in the statement below, by the update and by the search for an earlier day. It holds
 * placeholders, so the values come in with each run.
 */
const isVisitors = and(
  eq(visit.shopId, given('shopId')),
  eq(visit.side, given('side')),
  eq(visit.visitorId, given('visitorId')),
)

/** Whether it is the first visit on its day, and the last day with one before. */
const note = preparedSql<{ first: boolean; before: string | null }>(sql`
  with first as (
    insert into ${visit} (${bareList(visit.shopId, visit.side, visit.visitorId, visit.day, visit.time)})
    values (${given('shopId')}, ${given('side')}, ${given('visitorId')}, ${given('day')}, ${given('time')})
    on conflict do nothing returning ${visit.day}
  ), again as (
    update ${visit} set ${bare(visit.time)} = ${given('time')}
    where ${isVisitors} and ${visit.day} = ${given('day')}
  )
  select exists (select from first) as first, (
    select max(${visit.day}) from ${visit} where ${isVisitors} and ${visit.day} < ${given('day')}
  ) as before`)

/** The message by which an open app hears of it, when it opens and at each visit. */
export async function visitorsToday(db: Db, who: Account) {
  // The same kind of book that visitorCounters reads for the mall side, so the pushed number and
  // the counter on the page come from one place. Visits to the album are not in it.
  const shopId = bookOf(who)
  const figures = await figuresSince(db, [shopId], { today: daysAgo(0) })
  return { jsonType: frameTypes.visitors, visitorNum: figures(shopId).today.mallVisitors }
}

/** Somebody who comes again counts as a visitor on the later day alone. */
export async function countVisit(db: Db, who: Visitor, time = now()) {
  // Visits of one visitor are to be counted in order of time, as only days before the given one
  // are searched for an earlier visit.
  const { shopId, side } = who
  const today = dayText(time)
  const [visits, visitors] = countsOf[side]
  // All parts of the statement see the table as it was before. On the first visit of a day the
  // insert makes the row and the update finds none; on a later one the insert does nothing and the
  // update moves the time on. The last select has no table of its own, so exactly one row comes
  // back.
  const [noted] = await note(db, { ...who, day: today, time: time.toISOString() })
  // Somebody who came on 3 May and comes twice on 5 May adds 1 visit and 1 visitor to the 5th,
  // then 1 visit and 0 visitors.
  const changes: Change[] = [{ shopId, day: today, [visits]: 1, [visitors]: Number(noted!.first) }]
  // The first visit on 5 May also takes 1 visitor off 3 May, so a sum from any start day up to now
  // has each person once. Without it, the weekly number would count this person twice.
  if (noted!.first && noted!.before) changes.push({ shopId, day: noted!.before, [visitors]: -1 })
  await countUp(db, changes)
}

/** Distinct visitors, visits and new fans: today, this week, this month, in all. */
export async function visitorCounters(
  db: Db,
  caller: Caller,
  side: Side,
): Promise<VisitorCounters> {
  const { userId } = caller
  // Visits to the mall are kept under the book of the shop and visits to the album under the
  // account, whereas fans are read under the account for either side.
  const book = side === 'mall' ? bookOf(caller) : userId
  const figuresOf = await figuresSince(db, [userId, book], periods())
  const [figures, visited] = [figuresOf(userId), figuresOf(book)]
  const [visits, visitors] = countsOf[side]
  // One number for both followNum and idolNum below: how many accounts this one follows, not how
  // many follow it.
  const follows = await db.$count(follow, eq(follow.followerId, userId))
  const showVisitorPhone = await seesPhones(db, userId)
  // Visits and visitors come from visited, fans from figures. fansOrderNum changes its source with
  // the side: customers of the book for the mall, fans who bought for the album.
  return {
    dayVisitorNum: visited.day[visitors],
    weekVisitorNum: visited.week[visitors],
    monVisitorNum: visited.mon[visitors],
    visitorNum: visited.all[visitors],
    dayPopularity: visited.day[visits],
    weekPopularity: visited.week[visits],
    monPopularity: visited.mon[visits],
    popularity: visited.all[visits],
    dayFansNum: figures.day.fans,
    weekFansNum: figures.week.fans,
    monFansNum: figures.mon.fans,
    fansNum: figures.all.fans,
    fansOrderNum: side === 'mall' ? visited.all.customers : figures.all.buyingFans,
    followNum: follows,
    idolNum: follows,
    showVisitorPhone,
  }
}

/**
 * Both ends belong to the period, since the query compares with between. offset is a page number
 * that starts at 1, not a number of rows.
 */
interface VisitWish extends PageWish {
  startTime: string
  endTime: string
}

/**
 * A second look at the visit table beside the outer row: the visit to the shop of a staff member.
 * Its shopId is put together from the shop, ' staff ' and the id of the staff member, so shop 7
 * and member 9 give '7 staff 9'. The parts must match that spelling to the letter, or broughtBy
 * finds nobody and gives an empty name.
 */
const through = aliasedTable(visit, 'through')
/**
 * Another visit by the same visitor to the same shop and side, on a later day, that still lies
 * within the period.
 */
const later = aliasedTable(visit, 'later')

/** The staff through whose shop somebody came on a day, the last one of it; those who left, too. */
const broughtBy = sql<string>`coalesce((
  select staff.name from (
    select ${account.id} as id, ${account.staffName} as name from ${account}
      where ${isStaffOf(visit.shopId)}
    union all select ${staffMember.userId}, ${staffMember.name} from ${staffMember}
      where ${staffMember.companyId} = ${visit.shopId} and ${staffMember.state} = 'left') staff
    join ${visit} ${through} on ${through.shopId} = ${visit.shopId} || ' staff ' || staff.id and ${through.side} = 'mall'
      and ${through.visitorId} = ${visit.visitorId} and ${through.day} = ${visit.day}
  order by ${through.time} desc limit 1), '')`

/** The visitors of a shop in a period, each with their last visit in it, the latest first. */
export async function visitorsOf(
  db: Db,
  caller: Caller,
  side: Side,
  { startTime, endTime, limit = 15, offset = 1 }: VisitWish,
  staffId = '',
): Promise<ShopVisitor[]> {
  const { userId: ownerId } = caller
  const own = side === 'mall' ? bookOf(caller) : ownerId
  // An empty staffId stands for the whole shop; otherwise the book of that one staff member is
  // read in its place.
  const book = staffId ? soldBy(ownerId, staffId) : own
  const [from, to] = [momentOf(startTime), momentOf(endTime)]
  // A row stays if no later day of the same visitor falls in the period. With visits on 1, 3 and 8
  // May and a period from 1 to 5 May, the 8th is outside, the 1st gives way to the 3rd, and the
  // 3rd is shown. Page 2 with a limit of 15 skips 15 rows; visitorId settles equal times, so the
  // order between pages is fixed. The left join keeps visitors with whom the owner has no
  // relation, and isBlack is false for them.
  const rows = await db
    .select({
      userId: account.id,
      head: account.head,
      name: account.name,
      time: visit.time,
      telephone: contactPhone(ownerId),
      isBlack: sql<boolean>`coalesce(${relation.black}, false)`,
      staffName: side === 'mall' ? broughtBy : sql<string>`''`,
    })
    .from(visit)
    .innerJoin(account, eq(account.id, visit.visitorId))
    .leftJoin(relation, and(eq(relation.ownerId, ownerId), eq(relation.userId, visit.visitorId)))
    .where(
      and(
        eq(visit.shopId, book),
        eq(visit.side, side),
        sql`${visit.time} between ${from.toISOString()}::timestamptz and ${to.toISOString()}::timestamptz`,
        sql`not exists (select 1 from ${visit} ${later} where ${later.shopId} = ${visit.shopId}
          and ${later.side} = ${visit.side} and ${later.visitorId} = ${visit.visitorId}
          and ${later.day} > ${visit.day} and ${later.time} <= ${to.toISOString()}::timestamptz)`,
      ),
    )
    .orderBy(desc(visit.time), desc(visit.visitorId))
    .limit(limit)
    .offset((offset - 1) * limit)
  // Fetched once for the whole page; the function it gives is then applied to each telephone, so
  // no raw value from the query goes out past it.
  const shown = await phonesOf(db, ownerId)
  return rows.map(({ time, telephone, ...row }) => ({
    ...row,
    date: timeText(time),
    telephone: shown(telephone),
  }))
}

/** The visitors of a company, or of the shop of one of its staff. */
export async function visitorsOfCompany(
  db: Db,
  caller: Caller,
  staffId: string | undefined,
  wish: VisitWish,
) {
  if (!staffId) return visitorsOf(db, caller, 'mall', wish)
  // The staff member must belong to the caller before any visit is read, since staffId comes in
  // from outside and would otherwise choose the book unchecked.
  const [staff] = await db
    .select({ name: account.staffName })
    .from(account)
    .where(and(eq(account.id, staffId), isStaffOf(caller.userId)))
  const { name: staffName } = found(staff, '该员工已离开公司')
  const list = await visitorsOf(db, caller, 'mall', wish, staffId)
  // The name found above replaces the staffName that visitorsOf worked out for each row, because
  // the whole list belongs to this one member.
  return list.map((visitor) => ({ ...visitor, staffName }))
}

/** As a spreadsheet; the page that was on the screen doesn't matter. */
export function visitorSheet(visitors: ShopVisitor[], company = false) {
  // The staff column is added here and in the rows below under the same condition; the two must
  // stay in step, or the cells slip out from under their headings.
  const heads = ['昵称', '手机号', '访问时间', ...(company ? ['员工'] : [])]
  const rows = whole(visitors).map(({ name, telephone, date, staffName }) => [
    name,
    telephone,
    date,
    ...(company ? [staffName] : []),
  ])
  return { name: '访客', rows: [heads, ...rows] }
}
