import { and, desc, eq, exists, ilike, inArray, or, sql, type SQL } from 'drizzle-orm'
import type {
  BuyerOrderDetail,
  BuyerOrderRow,
  DistributorOrderDetail,
  DistributorOrderRow,
  MallCheckout,
  MallOrderItem,
  MallOrderPackage,
  SellerOrderDetail,
  SellerOrderRow,
} from '@contract/families/mallOrderApi'
import { statesOfQuery } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { packageTotal, rebateOf } from '@contract/rules/orderMoney'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, addressChange, mallItem, mallOrder, mallPackage } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { balanceOf } from '../wallet'
import type { Item, Order, Package } from './order'

export interface ListWish {
  queryStatus?: number
  queryKey: string
  limit?: number
  offset?: number
}

type Person = Pick<typeof account.$inferSelect, 'id' | 'name' | 'head' | 'telephone'>

/** Orders with everything that any screen shows of them. */
async function gather(db: Db, orders: Order[]) {
  const ids = orders.map(({ id }) => id)
  if (!ids.length) return []
  const [packages, items, changes] = await Promise.all([
    db.select().from(mallPackage).where(inArray(mallPackage.orderId, ids)).orderBy(mallPackage.id),
    db.select().from(mallItem).where(inArray(mallItem.orderId, ids)).orderBy(mallItem.id),
    db
      .select()
      .from(addressChange)
      .where(inArray(addressChange.orderId, ids))
      .orderBy(addressChange.id),
  ])
  const people = new Set([
    ...orders.flatMap(({ buyerId, sellerId }) => [buyerId, sellerId]),
    ...packages.flatMap(({ supplierId, distributorId }) => [supplierId, distributorId]),
  ])
  const accounts = await db
    .select({
      id: account.id,
      name: account.name,
      head: account.head,
      telephone: account.telephone,
    })
    .from(account)
    .where(inArray(account.id, [...people]))
  const persons = new Map(accounts.map((row) => [row.id, row]))
  const change = new Map(changes.map((row) => [row.orderId, row]))
  return orders.map((order) => ({
    order,
    packages: packages.filter(({ orderId }) => orderId === order.id),
    items: items.filter(({ orderId }) => orderId === order.id),
    change: change.get(order.id),
    person: (id: string): Person =>
      persons.get(id) ?? { id, name: id && '已注销用户', head: '', telephone: '' },
  }))
}

type Gathered = Awaited<ReturnType<typeof gather>>[number]

const phones = ({ telephone }: Person) => (telephone ? [telephone] : [])
const sum = <T>(rows: T[], amount: (row: T) => number) =>
  rows.reduce((total, row) => total + amount(row), 0)

const itemRecord = (item: Item): MallOrderItem => ({
  orderDetailId: item.id,
  afterSaleId: item.afterSaleId,
  productId: item.productId,
  mainImage: item.image,
  productName: item.name,
  productCode: item.code,
  color: item.color,
  size: item.size,
  num: String(item.num),
  price: yuan(item.price),
  goodsPrice: yuan(item.price),
  originalGoodsPrice: yuan(item.regularPrice),
  tagPrice: yuan(item.tagPrice),
  rebate: yuan(item.rebate),
  state: item.refundState,
  isReturnGoods: item.isReturnGoods,
})

const packageRecord = ({ items, person }: Gathered, pack: Package): MallOrderPackage => ({
  id: pack.id,
  supplierUserId: pack.supplierId,
  supplierUserName: person(pack.supplierId).name,
  supplierUserPhone: phones(person(pack.supplierId)),
  state: pack.state,
  reason: pack.reason,
  rebate: yuan(rebateOf(pack)),
  logisticsCode: pack.logisticsCode,
  logisticsCompany: pack.logisticsCompany,
  logisticsName: pack.logisticsCompany,
  logisticsNumber: pack.logisticsNumber,
  list: items.filter(({ packageId }) => packageId === pack.id).map(itemRecord),
})

/** The order's own sums leave out what was closed before it was paid. */
function amountsOf({ order, packages: all }: Gathered, packages: Package[]) {
  if (packages.length === all.length) return order
  return {
    goods: sum(packages, ({ goods }) => goods),
    coupon: sum(packages, ({ coupon }) => coupon),
    freight: sum(packages, ({ freight }) => freight),
    total: sum(packages, packageTotal),
  }
}

/** What an order is to somebody who sees only these packages of it. */
function facts(gathered: Gathered, packages: Package[]) {
  const { order, items, person } = gathered
  const amounts = amountsOf(gathered, packages)
  const ids = new Set(packages.map(({ id }) => id))
  const distributorId = packages.find((pack) => pack.distributorId)?.distributorId ?? ''
  const seller = person(order.sellerId)
  const buyer = person(order.buyerId)
  return {
    orderId: order.id,
    orderType: order.kind,
    paymentMethod: order.paymentMethod,
    pricechange: order.priceChanged,
    expertId: order.expertId,
    reason: order.reason || (packages[0]?.reason ?? ''),
    remark: order.remark,
    time: +order.createTime,
    createTime: timeText(order.createTime),
    goodsPrice: yuan(amounts.goods),
    freight: yuan(amounts.freight),
    orderPrice: yuan(amounts.total),
    num: String(
      sum(
        items.filter(({ packageId }) => ids.has(packageId)),
        ({ num }) => num,
      ),
    ),
    sellerId: order.sellerId,
    sellerName: seller.name,
    sellerHead: seller.head,
    buyId: order.buyerId,
    buyName: buyer.name,
    buyHead: buyer.head,
    distributionId: order.kind === '2' ? (packages[0]?.id ?? '') : '',
    distributorUserId: distributorId,
    distributorUserName: person(distributorId).name,
  }
}

function detailFacts(gathered: Gathered, packages: Package[]) {
  const { order, person } = gathered
  const short = facts(gathered, packages)
  const { coupon, freight, total } = amountsOf(gathered, packages)
  return {
    ...short,
    payTime: timeText(order.payTime),
    deliveryTime: timeText(packages.find((pack) => pack.deliveryTime)?.deliveryTime),
    receivingTime: timeText(order.receivingTime),
    closeTime: timeText(order.closeTime),
    goodsAfterDiscountPrice: yuan(total - freight),
    couponPrice: yuan(coupon),
    rebate: yuan(sum(packages, rebateOf)),
    discountStr: '',
    expertRebate: '',
    expertMyself: false,
    specialDisplayAmount: '',
    receivingId: order.receivingId,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    receivingAddress: order.receivingAddress,
    sellerPhone: phones(person(order.sellerId)),
    buyPhone: phones(person(order.buyerId)),
    distributorUserPhone: phones(person(short.distributorUserId)),
  }
}

/** By a product's name or article number, or by the order's own number. */
function matches(db: Db, queryKey: string): SQL | undefined {
  const key = queryKey.trim()
  if (!key) return undefined
  const like = `%${key.replace(/[\\%_]/g, '\\$&')}%`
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

/** Staff see the orders that came through their own staff shop. */
const throughStaff = (caller: Caller) =>
  caller.shopId === caller.userId ? undefined : eq(mallOrder.staffId, caller.userId)

export async function listForSeller(
  db: Db,
  caller: Caller,
  wish: ListWish,
): Promise<SellerOrderRow[]> {
  const rows = await page(
    db,
    wish,
    throughStaff(caller),
    withPackage(
      db,
      eq(mallPackage.supplierId, caller.shopId),
      eq(mallPackage.hiddenForSupplier, false),
      inArray(mallPackage.state, statesOfQuery(wish.queryStatus ?? 0)),
    ),
  )
  return rows.map((row) => {
    const [pack, items] = partOf(row, caller.shopId)
    return {
      ...facts(row, [pack]),
      orderStatus: pack.state,
      distributionOrderId: row.order.kind === '2' ? pack.id : '',
      map: {
        addressModificationId: row.change?.id ?? '',
        state: row.change?.state ?? '',
        allAddress: row.change?.address ?? '',
      },
      list: items.map(itemRecord),
    }
  })
}

/** An order holds one package of a supplier. */
function partOf({ packages, items }: Gathered, supplierId: string) {
  const pack = found(
    packages.find((row) => row.supplierId === supplierId),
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

async function one(db: Db, orderId: string) {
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
  const row = await one(db, orderId)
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
  const row = await one(db, orderId)
  const [pack, items] = partOf(row, caller.shopId)
  return {
    ...detailFacts(row, [pack]),
    orderStatus: pack.state,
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
  const row = await one(db, orderId)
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
  const packages = await db.select().from(mallPackage).where(eq(mallPackage.orderId, orderId))
  if (order?.buyerId === caller.userId) return 2
  if (packages.some(({ supplierId }) => supplierId === caller.shopId)) return 1
  return packages.some(({ distributorId }) => distributorId === caller.shopId) ? 3 : 0
}

export async function checkout(db: Db, caller: Caller, orderId: string): Promise<MallCheckout> {
  const { order, items } = await one(db, orderId)
  if (order.buyerId !== caller.userId) refuse('订单不存在')
  if (order.status !== '1') refuse(order.payTime ? '订单已付款' : '订单已关闭')
  const [buyer] = await db.select().from(account).where(eq(account.id, caller.userId))
  return {
    orderId,
    list: items.map((item) => ({
      mainImage: item.image,
      productName: item.name,
      color: item.color,
      size: item.size,
      num: String(item.num),
      originalGoodsPrice: yuan(item.regularPrice),
      price: yuan(item.price),
    })),
    total: String(sum(items, ({ num }) => num)),
    goodsTotalPrice: yuan(order.total - order.freight + order.coupon),
    freight: yuan(order.freight),
    couponId: order.couponId,
    couponPrice: yuan(order.coupon),
    orderTotalAmount: yuan(order.total),
    phone: buyer!.phone,
    isPayPassword: !!buyer!.payPasswordHash,
    walletBalance: yuan(await balanceOf(db, caller.userId)),
    isOfflineOrder: order.paymentMethod === '5',
    surplusAgencyStr: '',
    sellerUserId: order.sellerId,
    receivingId: order.receivingId,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    address: order.receivingAddress,
  }
}

export interface OrderCounters {
  all: string
  payNum: string
  deliverNum: string
  receivingNum: string
  saleAfterNum: string
}

/** How many orders wait for what, as a buyer, a seller or a distributor counts them. */
export async function countOrders(
  db: Db,
  caller: Caller,
  side: 'bought' | 'sold' | 'distributed',
): Promise<OrderCounters> {
  const mine = {
    bought: and(eq(mallOrder.buyerId, caller.userId), eq(mallOrder.hiddenForBuyer, false)),
    sold: and(
      eq(mallPackage.supplierId, caller.shopId),
      eq(mallPackage.hiddenForSupplier, false),
      throughStaff(caller),
    ),
    distributed: and(
      eq(mallPackage.distributorId, caller.shopId),
      eq(mallPackage.hiddenForDistributor, false),
    ),
  }[side]
  const state = side === 'bought' ? mallOrder.status : mallPackage.state
  const inState = (code: string) =>
    sql<string>`(count(distinct ${mallOrder.id}) filter (where ${state} = ${code}))::text`
  const [row] = await db
    .select({
      all: sql<string>`count(distinct ${mallOrder.id})::text`,
      payNum: inState('1'),
      deliverNum: inState('2'),
      receivingNum: inState('3'),
      saleAfterNum: sql<string>`(count(distinct ${mallItem.id})
        filter (where ${mallItem.refundState} = '2'))::text`,
    })
    .from(mallOrder)
    .innerJoin(mallPackage, eq(mallPackage.orderId, mallOrder.id))
    .innerJoin(mallItem, eq(mallItem.packageId, mallPackage.id))
    .where(mine)
  return row!
}
