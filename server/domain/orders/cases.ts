import { and, desc, eq, inArray, type SQL } from 'drizzle-orm'
import type { AfterSaleCase } from '@contract/families/afterSaleApi'
import { afterSaleKinds, afterSaleStates, casesOfQuery } from '@contract/rules/afterSale'
import { paymentCodes } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import { afterSale, shopOrder } from '../../db/schema'
import { refuse } from '../../refusal'
import { hiddenMark, refundDue, sends, sentBy } from './order'
import { gather } from './records'

type Case = typeof afterSale.$inferSelect

/** What the buyer may read is a part of what the sellers read. */
async function caseRecords(db: Db, caller: Caller, cases: Case[]): Promise<AfterSaleCase[]> {
  const ids = cases.map(({ orderId }) => orderId)
  const orders = await gather(
    db,
    ids.length ? await db.select().from(shopOrder).where(inArray(shopOrder.id, ids)) : [],
  )
  return cases.map((row) => {
    const { order, items, parcels } = orders.find(({ order }) => order.id === row.orderId)!
    const item = items.find(({ id }) => id === row.itemId)!
    const parcel = parcels.find(({ id }) => id === row.parcelId)!
    const sells = row.buyerId !== caller.userId
    return {
      afterSaleId: row.id,
      orderId: row.orderId,
      isReturnGoods: afterSaleKinds[row.kind],
      state: afterSaleStates[row.state],
      reason: row.reason,
      explanation: row.explanation,
      images: row.images.join(),
      returnPrice: yuan(row.returned ?? refundDue(item, parcel, items)),
      rebate: sells && item.commission ? yuan(item.commission) : '',
      goodsPrice: yuan(item.price),
      num: String(item.num),
      color: item.color,
      size: item.size,
      skuImage: item.image,
      productName: item.name,
      shopName: order.sellerName,
      sellerId: order.sellerId,
      userHead: order.buyerHead,
      userName: order.buyerName,
      buyId: order.buyerId,
      buyHead: order.buyerHead,
      buyName: order.buyerName,
      distributionOrderId: row.distributorId && row.parcelId,
      distributorUserId: row.distributorId,
      paymentMethod: order.offline
        ? paymentCodes.parties
        : order.paidBy && paymentCodes[order.paidBy],
      types: row.images.length ? '2' : '1',
      createTime: timeText(row.createTime),
      createTimestamp: +row.createTime,
      examineTime: timeText(row.examineTime),
      examineTimestamp: +(row.examineTime ?? 0),
      examineRemark: row.examineRemark,
      deliveryTimestamp: +(row.postTime ?? 0),
      returnTime: row.state === 'refunded' ? timeText(row.endTime) : '',
      allAddress: row.returnAddress,
      receivingName: row.returnName,
      receivingPhone: row.returnPhone,
      logisticsCode: row.logisticsCode,
      logisticsNumber: row.logisticsNumber,
      logisticsName: row.logisticsCompany,
      logisticsCompany: row.logisticsCompany,
    }
  })
}

interface CasesWish extends PageWish {
  queryState?: number
}

async function page(
  db: Db,
  caller: Caller,
  { limit = 10, offset = 1, queryState = 0 }: CasesWish,
  whose: SQL | undefined,
) {
  const states = queryState ? inArray(afterSale.state, [...casesOfQuery[queryState]!]) : undefined
  const cases = await db
    .select()
    .from(afterSale)
    .where(and(whose, states))
    .orderBy(desc(afterSale.createTime), desc(afterSale.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return { list: await caseRecords(db, caller, cases) }
}

export const casesOfBuyer = (db: Db, caller: Caller, wish: CasesWish) =>
  page(db, caller, wish, eq(afterSale.buyerId, caller.userId))

export const casesOfSupplier = (db: Db, caller: Caller, wish: CasesWish) =>
  page(db, caller, wish, and(sentBy(caller, afterSale), eq(afterSale[hiddenMark(caller)], false)))

export const casesOfDistributor = (db: Db, caller: Caller, wish: CasesWish) =>
  page(db, caller, wish, eq(afterSale.distributorId, caller.shopId))

export async function caseFor(db: Db, caller: Caller, id: string) {
  const [row] = await db.select().from(afterSale).where(eq(afterSale.id, id))
  const theirs =
    row &&
    (row.buyerId === caller.userId || sends(caller, row) || row.distributorId === caller.shopId)
  if (!theirs) refuse('售后申请不存在')
  const [record] = await caseRecords(db, caller, [row])
  return record!
}
