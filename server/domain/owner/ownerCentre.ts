import { and, count, countDistinct, eq, exists, gte, isNotNull, isNull, sql } from 'drizzle-orm'
import type { MallUserInfo } from '@contract/families/shoppingMall/owner'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import { yuan } from '@contract/rules/money'
import { dayText, momentOf, now, thisMonth, today } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import {
  favourite,
  follow,
  parcel,
  partnership,
  product,
  shop,
  shopDay,
  shopOrder,
  visit,
} from '../../db/schema'
import { unreadNotices } from '../../notices'
import { accountOf } from '../accounts/accounts'
import { countBought, countSold } from '../orders/counts'
import { moneyOnItsWay } from '../wallet/shares'
import { balanceOf } from '../wallet/wallet'

/** What sales brought, to staff what came through their own shop. */
async function income(db: Db, caller: Caller) {
  const since = (day: string) =>
    sql<number>`coalesce(sum(${shopDay.income}) filter (where ${shopDay.day} >= ${day}), 0)`.mapWith(
      Number,
    )
  const [month, day] = [dayText(thisMonth()), dayText(today())]
  const [row] = await db
    .select({ month: since(month), day: since(day) })
    .from(shopDay)
    .where(and(eq(shopDay.shopId, caller.userId), gte(shopDay.day, month)))
  const [ever] = await db
    .select({ all: sql<number>`coalesce(sum(${shopDay.income}), 0)`.mapWith(Number) })
    .from(shopDay)
    .where(and(eq(shopDay.shopId, caller.userId), eq(shopDay.day, '')))
  return { ...row!, ...ever! }
}

async function likes(db: Db, userId: string) {
  const [row] = await db
    .select({ num: count() })
    .from(favourite)
    .innerJoin(product, and(eq(product.id, favourite.targetId), isNull(product.deletedTime)))
    .where(eq(favourite.userId, userId))
  return row!.num
}

async function partnerApplications(db: Db, shopId: string) {
  const [row] = await db
    .select({ num: count() })
    .from(partnership)
    .where(and(eq(partnership.supplierId, shopId), eq(partnership.state, '1')))
  return row!.num
}

/** The account at a glance; `asOwner` adds what it sells. */
export async function ownerSummary(
  db: Db,
  caller: Caller,
  asOwner: boolean,
): Promise<MallUserInfo> {
  const { userId } = caller
  const own = await accountOf(db, userId)
  const [settings] = await db.select().from(shop).where(eq(shop.userId, userId))
  const earned = await income(db, caller)
  return {
    head: own.head,
    name: own.name,
    phone: own.phone,
    telephone: own.telephone,
    wechat: own.wechat,
    wechatImage: own.wechatImage,
    incomeAll: yuan(earned.all),
    incomeMon: yuan(earned.month),
    incomeDay: yuan(earned.day),
    sysNum: String(await unreadNotices(db, userId, 'order')),
    purchaseOrder: await countBought(db, userId),
    ...(asOwner && {
      salesOrder: await countSold(db, caller, 'supplier'),
      distributionOrder: await countSold(db, caller, 'distributor'),
    }),
    upcomingAmount: yuan(await moneyOnItsWay(db, userId)),
    accountBalance: yuan(await balanceOf(db, userId)),
    meShopType: own.shopType,
    isExpert: own.isExpert,
    mapOpen: Boolean(settings?.more.mapOpen),
    likeNum: String(await likes(db, userId)),
    distributionApplicationNum: String(await partnerApplications(db, userId)),
    subordinateUserNum: '0',
    certificatesState: settings?.certificatesState ?? '0',
  }
}

const daysAgo = (days: number) => momentOf(dayText(new Date(+now() - days * 24 * 3600_000)))

/**
 * Distinct visitors, visits and new fans: today, within 7 and 30 days, in all. The lists behind the
 * numbers cover the same days.
 */
export async function visitorCounters(
  db: Db,
  shopId: string,
  side: '1' | '2',
): Promise<VisitorCounters> {
  const since = (column: typeof visit.time | typeof follow.createTime, days: number) =>
    sql`${column} >= ${daysAgo(days).toISOString()}`
  const people = (days: number) =>
    sql<number>`count(distinct ${visit.visitorId}) filter (where ${since(visit.time, days)})::int`
  const visits = (days: number) =>
    sql<number>`count(*) filter (where ${since(visit.time, days)})::int`
  const fans = (days: number) =>
    sql<number>`count(*) filter (where ${since(follow.createTime, days)})::int`
  const [came] = await db
    .select({
      dayVisitorNum: people(0),
      weekVisitorNum: people(7),
      monVisitorNum: people(30),
      visitorNum: countDistinct(visit.visitorId),
      dayPopularity: visits(0),
      weekPopularity: visits(7),
      monPopularity: visits(30),
      popularity: count(),
    })
    .from(visit)
    .where(and(eq(visit.shopId, shopId), eq(visit.side, side)))
  const haveBought = exists(
    db
      .select({ id: shopOrder.id })
      .from(shopOrder)
      .innerJoin(parcel, eq(parcel.orderId, shopOrder.id))
      .where(
        and(
          eq(shopOrder.buyerId, follow.followerId),
          eq(shopOrder.sellerId, shopId),
          isNotNull(parcel.payTime),
        ),
      ),
  )
  const [followed] = await db
    .select({
      dayFansNum: fans(0),
      weekFansNum: fans(7),
      monFansNum: fans(30),
      fansNum: count(),
      fansOrderNum: sql<number>`count(*) filter (where ${haveBought})::int`,
    })
    .from(follow)
    .where(eq(follow.followedId, shopId))
  const [follows] = await db
    .select({ num: count() })
    .from(follow)
    .where(eq(follow.followerId, shopId))
  return { ...came!, ...followed!, followNum: follows!.num, idolNum: follows!.num }
}
