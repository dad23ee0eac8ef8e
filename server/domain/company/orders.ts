import { and, desc, eq, gte, inArray, sql } from 'drizzle-orm'
import type { StaffOrderLine } from '@contract/families/companyApi'
import type { LowerOrder } from '@contract/families/userInfoApi'
import {
  staffOrderStates,
  staffOrderWords,
  type LowerOrderPeriod,
  type StaffOrderState,
} from '@contract/rules/company'
import type { MallState } from '@contract/rules/mallOrder'
import { wordOf } from '@contract/rules/steps'
import { yuan } from '@contract/rules/money'
import { parcelTotal } from '@contract/rules/orderMoney'
import { isIn, type OrderStage } from '@contract/rules/orderStages'
import { isStanding } from '@contract/rules/payment'
import { sum } from '@contract/rules/sum'
import { startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, whole, wholeList, type Days, type PageWish } from '../../db/lists'
import { orderItem, orderParcel, share, shopOrder } from '../../db/schema'
import { presentOrFormer, ruleText } from './staff'

type Parcel = typeof orderParcel.$inferSelect
type Order = typeof shopOrder.$inferSelect

/** The rows of each parcel; a spreadsheet has thousands of them. */
function byParcel<Row extends { parcelId: string }>(rows: Row[]) {
  const groups = new Map<string, Row[]>()
  for (const row of rows) {
    const group = groups.get(row.parcelId)
    if (group) group.push(row)
    else groups.set(row.parcelId, [row])
  }
  return (parcelId: string) => groups.get(parcelId) ?? []
}

/** The goods of each of these parcels, in a line. */
async function goodsOf(db: Db, parcels: Parcel[]) {
  const orderIds = parcels.map(({ orderId }) => orderId)
  const items = orderIds.length
    ? await db
        .select()
        .from(orderItem)
        .where(inArray(orderItem.orderId, orderIds))
        .orderBy(orderItem.id)
    : []
  const itemsIn = byParcel(items)
  return (parcelId: string) => {
    const inside = itemsIn(parcelId)
    return {
      name: [...new Set(inside.map(({ name }) => name))].join('、'),
      pieces: sum(inside, ({ num, pieces }) => num * pieces),
    }
  }
}

const staffStates: Record<MallState, StaffOrderState> = {
  unpaid: 'unpaid',
  paid: 'unsent',
  shipped: 'travelling',
  done: 'done',
  cancelled: 'calledOff',
  closed: 'calledOff',
}
/** What the parties have settled themselves nobody has refunded in the app. */
function staffStateOf({ payTime, state }: Parcel, { offline }: Order): StaffOrderState {
  return payTime && !offline && isIn(state, 'calledOff')
    ? 'givenBack'
    : staffStates[state as MallState]
}

/** Orders that came through one of the staff, with their pay for the goods that weren't given back. */
export async function ordersThrough(
  db: Db,
  companyId: string,
  staffId: string,
  { limit = 10, offset = 1, ...days }: PageWish & Days,
): Promise<StaffOrderLine[]> {
  const { rule } = await presentOrFormer(db, companyId, staffId)
  const rows = await db
    .select({ parcel: orderParcel, order: shopOrder })
    .from(orderParcel)
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(
      and(
        eq(orderParcel.staffId, staffId),
        eq(orderParcel.supplierId, companyId),
        sql`${orderParcel.staffId} <> ''`,
        eq(orderParcel.side, 'mall'),
        madeBetween(orderParcel.createTime, days),
      ),
    )
    .orderBy(desc(orderParcel.createTime), desc(orderParcel.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const goods = await goodsOf(
    db,
    rows.map((row) => row.parcel),
  )
  const orderIds = rows.map(({ order }) => order.id)
  const shares = orderIds.length
    ? await db.select().from(share).where(inArray(share.ofId, orderIds))
    : []
  const sharesOf = byParcel(shares.filter((one) => one.staffId === staffId && isStanding(one)))
  return rows.map(({ parcel: sent, order }) => {
    // An item that was paid in several ways has several shares.
    const items = new Map(
      sharesOf(sent.id).map(({ itemId, staffEarnings }) => [itemId, staffEarnings]),
    )
    const { name, pieces } = goods(sent.id)
    return {
      name: order.buyerName || order.receivingName,
      proName: name,
      proNum: pieces,
      orderPrice: yuan(parcelTotal(sent)),
      commissionTypeStr: ruleText(rule),
      commissionStr: yuan(sum([...items.values()], (cents) => cents)),
      orderStatus: staffOrderStates[staffStateOf(sent, order)],
    }
  })
}

/** The same as a spreadsheet. */
export async function staffOrderSheet(db: Db, companyId: string, staffId: string, days: Days) {
  const { name } = await presentOrFormer(db, companyId, staffId)
  const orders = whole(await ordersThrough(db, companyId, staffId, wholeList(days)))
  const heads = ['序号', '客户', '订单', '数量', '金额', '提成', '提成金额', '订单状态']
  const rows = orders.map((order, at) => [
    at + 1,
    order.name,
    order.proName,
    order.proNum,
    Number(order.orderPrice),
    order.commissionTypeStr,
    Number(order.commissionStr),
    staffOrderWords[wordOf(staffOrderStates, order.orderStatus)!],
  ])
  return { name: `${name}员工业绩`, rows: [heads, ...rows] }
}

interface LowerWish extends PageWish {
  states: MallState[]
  period: LowerOrderPeriod
}

/** The orders that a lower store sends itself. */
export async function ordersOfStore(
  db: Db,
  storeId: string,
  { states, period, limit = 10, offset = 1 }: LowerWish,
) {
  const which = and(
    eq(orderParcel.supplierId, storeId),
    eq(orderParcel.side, 'mall'),
    inArray(orderParcel.state, states),
    period === 'all' ? undefined : gte(orderParcel.createTime, startOf(period)),
  )
  const rows = await db
    .select({ parcel: orderParcel, order: shopOrder })
    .from(orderParcel)
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(which)
    .orderBy(desc(orderParcel.createTime), desc(orderParcel.id))
    .limit(limit + 1)
    .offset((offset - 1) * limit)
  const shown = rows.slice(0, limit)
  const goods = await goodsOf(
    db,
    shown.map((row) => row.parcel),
  )
  return {
    list: shown.map(({ parcel: sent, order }): LowerOrder => ({
      id: sent.id,
      name: order.buyerName || order.receivingName,
      proName: goods(sent.id).name,
      createTime: timeText(sent.createTime),
      payTime: timeText(sent.payTime),
      deliveryTime: timeText(sent.deliveryTime),
      receivingTime: timeText(sent.receivingTime),
    })),
    count: await db.$count(orderParcel, which),
    nextPage: rows.length > limit,
  }
}

export async function orderCountsOfStore(db: Db, storeId: string) {
  const rows = await db
    .select({ state: orderParcel.state, num: sql<number>`count(*)::int` })
    .from(orderParcel)
    .where(and(eq(orderParcel.supplierId, storeId), eq(orderParcel.side, 'mall')))
    .groupBy(orderParcel.state)
  const at = (stage: OrderStage) => sum(rows, ({ state, num }) => (isIn(state, stage) ? num : 0))
  return {
    notPayNum: at('unpaid'),
    notDeliveryNum: at('unsent'),
    notReceivingNum: at('travelling'),
    completeNum: at('received'),
  }
}
