import { eq, sql } from 'drizzle-orm'
import { paperStates, waitingApplications } from '@contract/rules/application'
import type { MallUserInfo } from '@contract/families/shoppingMall/owner'
import { yuan } from '@contract/rules/money'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import {
  account,
  favourite,
  lowerStore,
  partnership,
  product,
  regionUser,
  shop,
} from '../../db/schema'
import { unreadNotices } from '../../notices'
import { found } from '../../refusal'
import { countBought, countDistributions, countSales } from '../orders/counts'
import { figuresSince, incomeOf, periods } from '../figures'
import { employerOf } from '../people/belonging'
import { moneyOnItsWay } from '../wallet/shares'
import { balanceOf } from '../wallet/wallet'

const factsOf = prepared((db) =>
  db
    .select({
      own: account,
      certificatesState: shop.certificatesState,
      likes: sql<string>`(select count(*)::text from ${favourite}
        join ${product} on ${product.id} = ${favourite.targetId} and ${product.deletedTime} is null
        where ${favourite.userId} = ${account.id})`,
      brought: sql<string>`(select count(*)::text from ${lowerStore}
        where ${lowerStore.staffId} = ${account.id} and ${lowerStore.staffId} <> ''
          and ${lowerStore.companyId} = coalesce(${employerOf()}, ${account.id}))`,
      applications: sql<string>`(select count(*)::text from ${partnership}
        where ${partnership.supplierId} = ${account.id}
          and ${isOneOf(partnership.state, waitingApplications)})`,
      /** Whoever can sign in to some company's map finds the way there. */
      mapOpen: sql<boolean>`exists (select 1 from ${regionUser}
        where ${regionUser.phone} = ${account.phone} and ${regionUser.kind} <> 'store')`,
    })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.id))
    .where(eq(account.id, given('userId'))),
)

/** The account at a glance; `asOwner` adds its sales. */
export async function ownerSummary(
  db: Db,
  caller: Caller,
  asOwner: boolean,
): Promise<MallUserInfo> {
  const { userId } = caller
  const [[facts], figures, notices, onItsWay, balance] = await Promise.all([
    factsOf(db, { userId }),
    figuresSince(db, [userId], periods()),
    unreadNotices(db, userId),
    moneyOnItsWay(db, userId),
    balanceOf(db, userId),
  ])
  const { own, certificatesState, likes, brought, applications, mapOpen } = found(
    facts,
    '账号不存在',
  )
  const { all, mon, day } = figures(userId)
  const income = (period: typeof all) => yuan(incomeOf(period))
  return {
    head: own.head,
    name: own.name,
    phone: own.phone,
    telephone: own.telephone,
    wechat: own.wechat,
    wechatImage: own.wechatImage,
    incomeAll: income(all),
    incomeMon: income(mon),
    incomeDay: income(day),
    sysNum: String(notices.orders),
    purchaseOrder: await countBought(db, caller, all),
    ...(asOwner && {
      salesOrder: await countSales(db, caller, all),
      distributionOrder: await countDistributions(db, caller, all),
    }),
    upcomingAmount: yuan(onItsWay),
    accountBalance: yuan(balance),
    meShopType: own.shopType,
    isExpert: own.isExpert,
    mapOpen,
    likeNum: likes,
    distributionApplicationNum: applications,
    subordinateUserNum: brought,
    certificatesState: paperStates[certificatesState],
  }
}
