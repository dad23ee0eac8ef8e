import { and, count, eq, isNull } from 'drizzle-orm'
import type { MallUserInfo } from '@contract/families/shoppingMall/owner'
import { yuan } from '@contract/rules/money'
import { dayText, thisMonth } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { favourite, partnership, product, shop } from '../../db/schema'
import { unreadNotices } from '../../notices'
import { accountOf } from '../accounts/accounts'
import { countBought, countDistributions, countSales } from '../orders/counts'
import { daysAgo, figuresSince } from '../storefront/figures'
import { moneyOnItsWay } from '../wallet/shares'
import { balanceOf } from '../wallet/wallet'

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
  const days = { all: '', month: dayText(thisMonth()), day: daysAgo(0) }
  // To staff, what came through their own shop.
  const { all, month, day } = (await figuresSince(db, [userId], days))(userId)
  return {
    head: own.head,
    name: own.name,
    phone: own.phone,
    telephone: own.telephone,
    wechat: own.wechat,
    wechatImage: own.wechatImage,
    incomeAll: yuan(all.income),
    incomeMon: yuan(month.income),
    incomeDay: yuan(day.income),
    sysNum: String(await unreadNotices(db, userId, 'order')),
    purchaseOrder: await countBought(db, userId, all),
    ...(asOwner && {
      salesOrder: await countSales(db, caller, all),
      distributionOrder: await countDistributions(db, caller, all),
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
