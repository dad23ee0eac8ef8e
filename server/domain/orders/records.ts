import { inArray } from 'drizzle-orm'
import type { MallOrderItem, MallOrderPackage } from '@contract/families/mallOrderApi'
import { yuan } from '@contract/rules/money'
import { rebateOf } from '@contract/rules/orderMoney'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { account, addressChange, mallItem, mallPackage } from '../../db/schema'
import { sum, sumsOf, type Item, type Order, type Package } from './order'

type Person = Pick<typeof account.$inferSelect, 'id' | 'name' | 'head' | 'telephone'>

/** Orders with everything that any screen shows of them. */
export async function gather(db: Db, orders: Order[]) {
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

export type Gathered = Awaited<ReturnType<typeof gather>>[number]

const phones = ({ telephone }: Person) => (telephone ? [telephone] : [])

export const itemRecord = (item: Item): MallOrderItem => ({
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

export const packageRecord = ({ items, person }: Gathered, pack: Package): MallOrderPackage => ({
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
const amountsOf = ({ order, packages: all }: Gathered, packages: Package[]) =>
  packages.length === all.length ? order : sumsOf(packages)

/** What an order is to somebody who sees only these packages of it. */
export function facts(gathered: Gathered, packages: Package[]) {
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

export function detailFacts(gathered: Gathered, packages: Package[]) {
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
