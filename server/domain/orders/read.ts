import { and, desc, eq, exists, ilike, inArray, or, type SQL } from 'drizzle-orm'
import type {
  BuyerOrderDetail,
  BuyerOrderRow,
  DistributorOrderDetail,
  DistributorOrderRow,
  SellerOrderDetail,
  SellerOrderRow,
} from '@contract/families/mallOrderApi'
import { statesOfQuery } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { rebateOf } from '@contract/rules/orderMoney'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, type PageWish } from '../../db/lists'
import { mallItem, mallOrder, mallPackage } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { hiddenMark, packagesOf, sends, sentBy, sum, type Package } from './order'
import { detailFacts, facts, gather, itemRecord, packageRecord, type Gathered } from './records'

export interface ListWish extends PageWish {
  queryStatus?: number
  queryKey: string
}

/** By a product's name or article number, or by the order's own number. */
function matches(db: Db, queryKey: string): SQL | undefined {
  const key = queryKey.trim()
  if (!key) return undefined
  const like = containing(key)
  return or(
    eq(mallOrder.id, key),
    exists(
      db
        .select({ id: mallItem.id })
        .from(mallItem)
        .where(
          and(
            eq(mallItem.orderId, mallOrder.id),
            or(ilike(mallItem.name, like), ilike(mallItem.code, like)),
          ),
        ),
    ),
  )
}

async function page(db: Db, wish: ListWish, ...conditions: (SQL | undefined)[]) {
  const { limit = 10, offset = 1 } = wish
  const orders = await db
    .select()
    .from(mallOrder)
    .where(and(...conditions, matches(db, wish.queryKey)))
    .orderBy(desc(mallOrder.createTime), desc(mallOrder.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return gather(db, orders)
}

const withPackage = (db: Db, ...conditions: (SQL | undefined)[]) =>
  exists(
    db
      .select({ id: mallPackage.id })
      .from(mallPackage)
      .where(and(eq(mallPackage.orderId, mallOrder.id), ...conditions)),
  )

export async function listForBuyer(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<BuyerOrderRow[]> {
  const rows = await page(
    db,
    wish,
    eq(mallOrder.buyerId, caller.userId),
    eq(mallOrder.hiddenForBuyer, false),
    inArray(mallOrder.status, statesOfQuery(wish.queryStatus ?? 0)),
  )
  return rows.map((row) => ({
    ...facts(row, row.packages),
    orderStatus: row.order.status,
    state: row.change?.state ?? '',
    addressModificationId: row.change?.id ?? '',
    list: row.items.map(itemRecord),
  }))
}

export async function listForSeller(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<SellerOrderRow[]> {
  const rows = await page(
    db,
    wish,
    withPackage(
      db,
      sentBy(caller),
      eq(mallPackage[hiddenMark(caller)], false),
      inArray(mallPackage.state, statesOfQuery(wish.queryStatus ?? 0)),
    ),
  )
  return rows.map((row) => {
    const [pack, items] = partOf(row, caller)
    return {
      ...facts(row, [pack]),
      orderStatus: pack.state,
      distributionOrderId: row.order.kind === '2' ? pack.id : '',
      map: addressWish(row),
      list: items.map(itemRecord),
    }
  })
}

const addressWish = ({ change }: Gathered) => ({
  addressModificationId: change?.id ?? '',
  state: change?.state ?? '',
  allAddress: change?.address ?? '',
})

/** An order holds one package of a supplier. */
function partOf({ order, packages, items }: Gathered, caller: Caller) {
  const pack = found(
    packages.find((row) => sends(caller, order, row)),
    '订单不存在',
  )
  return [pack, items.filter(({ packageId }) => packageId === pack.id)] as const
}

export async function listForDistributor(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<DistributorOrderRow[]> {
  const rows = await page(
    db,
    wish,
    withPackage(
      db,
      eq(mallPackage.distributorId, caller.shopId),
      eq(mallPackage.hiddenForDistributor, false),
      inArray(mallPackage.state, statesOfQuery(wish.queryStatus ?? 0)),
    ),
  )
  return rows.map((row) => {
    const packages = row.packages.filter(({ distributorId }) => distributorId === caller.shopId)
    const short = facts(row, packages)
    return {
      ...short,
      orderStatus: row.order.status,
      orderGoodsNum: short.num,
      orderRebate: yuan(sum(packages, rebateOf)),
      list: packages.map((pack) => packageRecord(row, pack)),
    }
  })
}

export async function gatheredOrder(db: Db, orderId: string) {
  const [row] = await gather(db, await db.select().from(mallOrder).where(eq(mallOrder.id, orderId)))
  return found(row, '订单不存在')
}

function buyerDetail(row: Gathered, packages: Package[]): BuyerOrderDetail {
  return {
    ...detailFacts(row, packages),
    orderStatue: row.order.status,
    list: packages.map((pack) => packageRecord(row, pack)),
  }
}

/** The distributor of an order may ask this one too, to follow its parcels. */
export async function detailForBuyer(db: Db, caller: Caller, orderId: string) {
  const row = await gatheredOrder(db, orderId)
  const mine =
    row.order.buyerId === caller.userId ||
    row.packages.some(({ distributorId }) => distributorId === caller.shopId)
  return mine ? buyerDetail(row, row.packages) : refuse('订单不存在')
}

export async function detailForSeller(
  db: Db,
  caller: Caller,
  orderId: string,
): Promise<SellerOrderDetail> {
  const row = await gatheredOrder(db, orderId)
  const [pack, items] = partOf(row, caller)
  return {
    ...detailFacts(row, [pack]),
    orderStatus: pack.state,
    map: addressWish(row),
    logisticsCode: pack.logisticsCode,
    logisticsCompany: pack.logisticsCompany,
    logisticsName: pack.logisticsCompany,
    logisticsNumber: pack.logisticsNumber,
    list: items.map(itemRecord),
  }
}

export async function detailForDistributor(
  db: Db,
  caller: Caller,
  orderId: string,
): Promise<DistributorOrderDetail> {
  const row = await gatheredOrder(db, orderId)
  const packages = row.packages.filter(({ distributorId }) => distributorId === caller.shopId)
  if (!packages.length) refuse('订单不存在')
  const time = timeText(row.order.payTime)
  return {
    ...buyerDetail(row, packages),
    deliveryTimeList: packages.map(({ supplierId }) => ({
      time,
      name: row.person(supplierId).name,
    })),
  }
}

/** Who buys from the own shop is first of all the buyer. */
export async function roleIn(db: Db, caller: Caller, orderId: string) {
  const [order] = await db.select().from(mallOrder).where(eq(mallOrder.id, orderId))
  if (!order) return 0
  if (order.buyerId === caller.userId) return 2
  const packages = await packagesOf(db, orderId)
  if (packages.some((pack) => sends(caller, order, pack))) return 1
  return packages.some(({ distributorId }) => distributorId === caller.shopId) ? 3 : 0
}
