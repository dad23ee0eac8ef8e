import { and, count, eq, inArray, isNull, sql, type SQL } from 'drizzle-orm'
import type { MallUserInfo, OrderCounters } from '@contract/families/shoppingMall/owner'
import type { MallOrderStatus } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { thisMonth, today } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import {
  favourite,
  mallItem,
  mallOrder,
  mallPackage,
  partnership,
  product,
  shop,
} from '../../db/schema'
import { unreadNotices } from '../../notices'
import { accountOf } from '../accounts/accounts'
import { hiddenMark, sentBy } from '../orders/order'
import { balanceOf, moneyOnItsWay } from '../wallet/wallet'

/** Counts orders, by the column that holds their state or that of their packages. */
function counters(
  order: typeof mallOrder.id | typeof mallPackage.orderId,
  state: typeof mallOrder.status | typeof mallPackage.state,
  cases: SQL,
) {
  const counted = (status: MallOrderStatus) =>
    sql<string>`count(distinct ${order}) filter (where ${eq(state, status)})::text`
  return {
    all: sql<string>`count(distinct ${order})::text`,
    payNum: counted('1'),
    deliverNum: counted('2'),
    receivingNum: counted('3'),
    saleAfterNum: sql<string>`coalesce(sum(${cases}), 0)::text`,
  }
}

// The state stands in the text, because only then its own small index serves.
const openCases = (place: SQL) =>
  sql`(select count(*) from ${mallItem} where ${place} and ${mallItem.refundState} = '2')`

async function bought(db: Db, userId: string): Promise<OrderCounters> {
  const [row] = await db
    .select(counters(mallOrder.id, mallOrder.status, openCases(eq(mallItem.orderId, mallOrder.id))))
    .from(mallOrder)
    .where(and(eq(mallOrder.buyerId, userId), eq(mallOrder.hiddenForBuyer, false)))
  return row!
}

type Role = 'supplier' | 'distributor'

const partOf = (caller: Caller, role: Role) =>
  role === 'supplier' ? sentBy(caller) : eq(mallPackage.distributorId, caller.shopId)

/** As the lists show it: without what was deleted there. */
async function sold(db: Db, caller: Caller, role: Role) {
  const hidden = mallPackage[role === 'supplier' ? hiddenMark(caller) : 'hiddenForDistributor']
  const [row] = await db
    .select(
      counters(
        mallPackage.orderId,
        mallPackage.state,
        openCases(eq(mallItem.packageId, mallPackage.id)),
      ),
    )
    .from(mallPackage)
    .innerJoin(mallOrder, eq(mallOrder.id, mallPackage.orderId))
    .where(and(partOf(caller, role), eq(hidden, false)))
  return row!
}

/** What paid orders bring: to the supplier their total without the partner's part, to a partner that part. */
async function income(db: Db, caller: Caller, role: Role) {
  const goods = sql`greatest(0, coalesce(${mallPackage.newPrice}, ${mallPackage.goods}) - ${mallPackage.coupon})`
  const rebate = sql`least(${mallPackage.rebate}, ${goods})`
  const earned = role === 'supplier' ? sql`${goods} + ${mallPackage.freight} - ${rebate}` : rebate
  const since = (start: Date) =>
    sql<number>`coalesce(sum(${earned}) filter (where ${mallOrder.payTime} >= ${start.toISOString()}), 0)::bigint`.mapWith(
      Number,
    )
  const [row] = await db
    .select({
      all: since(new Date(0)),
      month: since(thisMonth()),
      day: since(today()),
    })
    .from(mallPackage)
    .innerJoin(mallOrder, eq(mallOrder.id, mallPackage.orderId))
    .where(and(partOf(caller, role), inArray(mallPackage.state, ['2', '3', '5'])))
  return row!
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
  const role = own.shopType === '2' ? 'distributor' : 'supplier'
  const [settings] = await db.select().from(shop).where(eq(shop.userId, userId))
  const earned = await income(db, caller, role)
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
    purchaseOrder: await bought(db, userId),
    ...(asOwner && {
      salesOrder: await sold(db, caller, 'supplier'),
      distributionOrder: await sold(db, caller, 'distributor'),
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
