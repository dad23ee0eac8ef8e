import { and, desc, eq, gte, inArray, sql } from 'drizzle-orm'
import type { StaffOrderLine } from '@contract/families/companyApi'
import type { LowerOrder } from '@contract/families/userInfoApi'
import { staffOrderStates } from '@contract/rules/company'
import { statesOfQuery, type MallState } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { parcelTotal } from '@contract/rules/orderMoney'
import { isIn, type OrderStage } from '@contract/rules/orderStages'
import { isStanding } from '@contract/rules/payment'
import { startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, type Days, type PageWish } from '../../db/lists'
import { orderItem, parcel, share, shopOrder } from '../../db/schema'
import { memberOf, ruleText } from './staff'

/** What was ordered in each of these parcels, in a line. */
async function goodsOf(db: Db, parcels: (typeof parcel.$inferSelect)[]) {
  const orderIds = parcels.map(({ orderId }) => orderId)
  const items = orderIds.length
    ? await db
        .select()
        .from(orderItem)
        .where(inArray(orderItem.orderId, orderIds))
        .orderBy(orderItem.id)
    : []
  return (parcelId: string) => {
    const own = items.filter((item) => item.parcelId === parcelId)
    return {
      name: [...new Set(own.map(({ name }) => name))].join('、'),
      pieces: own.reduce((total, { num, pieces }) => total + num * pieces, 0),
    }
  }
}

/** The place of each state among `staffOrderStates`, from 1. */
const staffCodes: Record<MallState, number> = {
  unpaid: 1,
  paid: 2,
  shipped: 3,
  done: 5,
  cancelled: 6,
  closed: 6,
}
const givenBack = 7

/** Orders that came through one of the staff, with what they earn of what is still paid. */
export async function ordersThrough(
  db: Db,
  companyId: string,
  staffId: string,
  { limit = 10, offset = 1, ...days }: PageWish & Days,
): Promise<StaffOrderLine[]> {
  const { rule } = await memberOf(db, companyId, staffId)
  const rows = await db
    .select({ parcel, order: shopOrder })
    .from(parcel)
    .innerJoin(shopOrder, eq(shopOrder.id, parcel.orderId))
    .where(
      and(
        eq(parcel.staffId, staffId),
        sql`${parcel.staffId} <> ''`,
        eq(parcel.side, 'mall'),
        madeBetween(parcel.createTime, days),
      ),
    )
    .orderBy(desc(parcel.createTime), desc(parcel.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const goods = await goodsOf(
    db,
    rows.map(({ parcel }) => parcel),
  )
  const orderIds = rows.map(({ order }) => order.id)
  const shares = orderIds.length
    ? await db.select().from(share).where(inArray(share.ofId, orderIds))
    : []
  return rows.map(({ parcel, order }) => {
    const kept = shares.filter((row) => row.parcelId === parcel.id && isStanding(row))
    // An item that was paid in several ways has several shares.
    const items = new Map(kept.map(({ itemId, staffEarnings }) => [itemId, staffEarnings]))
    const { name, pieces } = goods(parcel.id)
    return {
      name: order.buyerName || order.receivingName,
      proName: name,
      proNum: pieces,
      orderPrice: yuan(parcelTotal(parcel)),
      commissionTypeStr: ruleText(rule),
      commissionStr: yuan([...items.values()].reduce((total, cents) => total + cents, 0)),
      orderStatus:
        parcel.payTime && isIn(parcel.state, 'calledOff')
          ? givenBack
          : staffCodes[parcel.state as MallState],
    }
  })
}

/** The same as a spreadsheet. */
export async function staffOrderSheet(db: Db, companyId: string, staffId: string, days: Days) {
  const { name } = await memberOf(db, companyId, staffId)
  const orders = await ordersThrough(db, companyId, staffId, { ...days, limit: 20_000 })
  const heads = ['序号', '客户', '订单', '数量', '金额', '提成', '提成金额', '订单状态']
  const rows = orders.map((order, at) => [
    at + 1,
    order.name,
    order.proName,
    order.proNum,
    Number(order.orderPrice),
    order.commissionTypeStr,
    Number(order.commissionStr),
    staffOrderStates[order.orderStatus - 1] ?? '',
  ])
  return { name: `${name}员工业绩`, rows: [heads, ...rows] }
}

const begins = { '1': 'day', '2': 'week', '3': 'month', '4': 'quarter' } as const

interface LowerWish extends PageWish {
  queryState: string
  queryTimeType: string
}

/** What a lower store sends, in one state. */
export async function ordersOfStore(
  db: Db,
  storeId: string,
  { queryState, queryTimeType, limit = 10, offset = 1 }: LowerWish,
) {
  const period = begins[queryTimeType as keyof typeof begins]
  const which = and(
    eq(parcel.supplierId, storeId),
    eq(parcel.side, 'mall'),
    inArray(parcel.state, statesOfQuery(Number(queryState))),
    period && gte(parcel.createTime, startOf(period)),
  )
  const rows = await db
    .select({ parcel, order: shopOrder })
    .from(parcel)
    .innerJoin(shopOrder, eq(shopOrder.id, parcel.orderId))
    .where(which)
    .orderBy(desc(parcel.createTime), desc(parcel.id))
    .limit(limit + 1)
    .offset((offset - 1) * limit)
  const shown = rows.slice(0, limit)
  const goods = await goodsOf(
    db,
    shown.map(({ parcel }) => parcel),
  )
  return {
    list: shown.map(({ parcel, order }): LowerOrder => ({
      id: parcel.id,
      name: order.buyerName || order.receivingName,
      proName: goods(parcel.id).name,
      createTime: timeText(parcel.createTime),
      payTime: timeText(parcel.payTime),
      deliveryTime: timeText(parcel.deliveryTime),
      receivingTime: timeText(parcel.receivingTime),
    })),
    count: await db.$count(parcel, which),
    nextPage: rows.length > limit,
  }
}

export async function orderCountsOfStore(db: Db, storeId: string) {
  const rows = await db
    .select({ state: parcel.state, num: sql<number>`count(*)::int` })
    .from(parcel)
    .where(and(eq(parcel.supplierId, storeId), eq(parcel.side, 'mall')))
    .groupBy(parcel.state)
  const at = (stage: OrderStage) =>
    rows.reduce((total, { state, num }) => total + (isIn(state, stage) ? num : 0), 0)
  return {
    notPayNum: at('unpaid'),
    notDeliveryNum: at('unsent'),
    notReceivingNum: at('travelling'),
    completeNum: at('received'),
  }
}
